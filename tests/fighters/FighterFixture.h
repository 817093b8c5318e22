// Test fixture with an EmptyRound (EmptyRound.h). Tests place the floor, walls and fighters, and decide how
// much time passes.
#pragma once

#include "core/Tags.h"
#include "tests/Content.h"
#include "tests/fighters/EmptyRound.h"

#include <gtest/gtest.h>

class FighterTest : public testing::Test {
protected:
    FighterTest()
    {
        UseGameContent();
        round.emplace();
    }

    GameObject& Floor(Vec2 centre, Vec2 size) { return round->Block(Layers::Floor, centre, size); }
    GameObject& Wall(Vec2 centre, Vec2 size) { return round->Block(Layers::Obstacle, centre, size); }
    Player& Fighter(Vec2 at, int team = Teams::None, int discs = 1)
    {
        return round->AddFighter(at, team, discs);
    }

    void Run(float seconds) { world.Run(seconds); }
    void Step(int count = 1)
    {
        for (int i = 0; i < count; ++i)
            world.Frame(1.0 / 60.0);
    }

    World world;
    std::optional<EmptyRound> round;
};
