// A match played with two thumbs, as on a phone.
#include "core/GameManager.h"
#include "core/MatchRunner.h"
#include "engine/device/Screen.h"
#include "engine/ui/Touches.h"
#include "fighters/Player.h"
#include "input/InputJoyStick.h"
#include "input/TouchButtons.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

namespace {

struct Thumbs : testing::Test {
    std::unique_ptr<MatchRunner> match;
    Touches* touches = nullptr;
    Player* me = nullptr;

    void SetUp() override
    {
        UseGameContent();
        match = std::make_unique<MatchRunner>();
        MatchPlan plan;
        plan.fighters = 2;
        plan.hasHuman = true;
        plan.level = "Chopping_Board";
        plan.difficulty = MatchPlan::Difficulty::easy;
        match->Begin(plan);
        for (int i = 0; i < 3000 && match->Game().gameState != GameState::Playing; ++i)
            match->Frame();
        ASSERT_EQ(match->Game().gameState, GameState::Playing);
        touches = &match->world.Get<Touches>();
        me = &match->Game().getMyPlayer();
        Run(0.3);
    }
    void Run(double seconds)
    {
        for (int i = 0; i < int(seconds * 60.0); ++i)
            match->Frame();
    }
    static Vec2 PlaceOf(const Component* widget)
    {
        const UIRect& rect = *widget->Get<UIRect>();
        return rect.LocalToScreen(rect.Inside().Middle());
    }
};

} // namespace

TEST_F(Thumbs, WalkAndThrowAtOnce)
{
    ASSERT_TRUE(InputJoyStick::ins());
    Vec2 stick = PlaceOf(InputJoyStick::ins());
    float before = me->Position().x;
    float way = before < 0.0f ? 1.0f : -1.0f; // towards the middle
    touches->Down(1, stick);
    touches->Move(1, stick + Vec2(way * 300.0f, 0.0f)); // far off the ring: the thumb still steers
    Run(0.4);
    EXPECT_GT((me->Position().x - before) * way, 2.0f);

    size_t thrown = me->thrownDiscs.size();
    touches->Down(2, PlaceOf(InputThrow::ins));
    Run(0.3);
    touches->Up(2, PlaceOf(InputThrow::ins));
    Run(0.2);
    EXPECT_EQ(me->thrownDiscs.size(), thrown + 1);

    touches->Up(1, stick);
    Run(0.4);
    float rest = me->Position().x;
    Run(0.3);
    EXPECT_NEAR(me->Position().x, rest, 0.3f);
}
