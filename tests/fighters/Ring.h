// Test fixture with a Bout (Bout.h). Tests place the floor, walls and fighters, and decide how much time
// passes.
#pragma once

#include "core/Tags.h"
#include "tests/Content.h"
#include "tests/fighters/Bout.h"

#include <gtest/gtest.h>

class Ring : public testing::Test {
protected:
    Ring()
    {
        UseGameContent();
        bout.emplace();
    }

    GameObject& Floor(Vec2 centre, Vec2 size) { return bout->Block(Layers::Floor, centre, size); }
    GameObject& Wall(Vec2 centre, Vec2 size) { return bout->Block(Layers::Obstacle, centre, size); }
    Player& Fighter(Vec2 at, int team = 0, int discs = 1) { return bout->AddFighter(at, team, discs); }

    void Run(float seconds) { world.Run(seconds); }
    void Step(int count = 1)
    {
        for (int i = 0; i < count; ++i)
            world.Frame(1.0 / 60.0);
    }

    World world;
    std::optional<Bout> bout;
};
