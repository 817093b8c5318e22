// Random numbers that are the same on every machine: the generator and its ranges are our own code.
//
// Three streams keep equal matches equal. `Random::Play()` decides play and is reseeded alike by every
// client of a room; one draw too many from it splits an online match. What each client decides for itself
// draws from `Random::Own()`: bots, a fighter's luck, how a bush burns. Sparks, shakes, faces and sounds draw
// from `Random::Show()`, which changes no match.
#pragma once

#include "engine/Common.h"

class Random {
public:
    explicit Random(int32_t seed = 0) { Seed(seed); }

    static Random& Play();
    static Random& Show();
    static Random& Own();

    void Seed(int32_t seed);

    // 32 fresh bits.
    uint32_t Next();

    // From `from` up to, not including, `to`; `from` when the range is empty.
    int Range(int from, int to);
    float Range(float from, float to);

    // 0 up to, not including, 1.
    float Unit() { return float(Next() >> 8) * 0x1p-24f; }

    // A point inside the circle of radius 1, and one on its edge.
    Vec2 InCircle();
    Vec2 OnCircle();

private:
    uint64_t state = 0;
};
