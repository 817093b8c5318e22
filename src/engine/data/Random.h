// Random numbers that are the same on every machine, since the generator and its ranges are our own code.
//
// There are three streams, so that the clients of an online match stay in sync. `Random::Synced()` is for the
// rules of play. All clients of a room seed it alike and must draw the same numbers from it; a single extra
// draw makes the match differ between them. `Random::Local()` is for what each client decides alone: bots,
// the powerup cards for a player, how a bush burns. `Random::Effects()` is for effects and sounds, which
// don't affect the match.
#pragma once

#include "engine/Common.h"

class Random {
public:
    explicit Random(int32_t seed = 0) { Seed(seed); }

    static Random& Synced();
    static Random& Effects();
    static Random& Local();

    void Seed(int32_t seed);

    // Returns 32 random bits.
    uint32_t Next();

    // Returns a number from `from` up to, but not including, `to`; `from` if both are equal.
    int Range(int from, int to);
    float Range(float from, float to);

    // Returns a number from 0 up to, but not including, 1.
    float Unit() { return float(Next() >> 8) * 0x1p-24f; }

    // InCircle returns a point inside the circle with radius 1, OnCircle one on its edge.
    Vec2 InCircle();
    Vec2 OnCircle();

    template <class List>
    void Shuffle(List&& list)
    {
        const int count = int(list.size());
        for (int i = 0; i < count; ++i)
            std::swap(list[size_t(i)], list[size_t(Range(i, count))]);
    }

private:
    uint64_t state = 0;
};
