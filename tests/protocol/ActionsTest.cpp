#include "protocol/Actions.h"
#include "protocol/messages/PlayMessages.h"

#include <gtest/gtest.h>

namespace {

constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
constexpr float infinity = std::numeric_limits<float>::infinity();

using Ints = std::vector<int>;
using Floats = std::vector<float>;

C2C_Actor_Brocast Message(int type, Ints ints, Floats floats)
{
    return {{}, 7, type, std::move(ints), std::move(floats)};
}

} // namespace

TEST(Actions, AreEncodedInTheAgreedFields)
{
    Ints counts(44);
    counts.front() = 3;
    counts.back() = 5;
    Floats sums(17);
    sums.front() = 20000;
    const Action::Operation start{{1, 2}, {0, 1}, {1, 0}};
    const struct {
        FighterAction action;
        int type;
        Ints ints;
        Floats floats;
    } table[] = {
        {Action::Dash{start}, 1, {}, {1, 2, 0, 1, 1, 0}},
        {Action::Attack{start}, 2, {}, {1, 2, 0, 1, 1, 0}},
        {Action::Throw{start, {3, 4}, 0.5f, 9, 30, PowerupType::MultiDisc},
         3,
         {9, 64},
         {1, 2, 0, 1, 1, 0, 3, 4, 0.5f, 30}},
        {Action::ThrowHeldStart{0.25f}, 4, {}, {0.25f}},
        {Action::ThrowHeldEnd{start}, 5, {}, {1, 2, 0, 1, 1, 0}},
        {Action::Fall{start}, 6, {}, {1, 2, 0, 1, 1, 0}},
        {Action::ThrowState{9, DiscMovement::Free, true, {1, 2, 3}, 1, 0.5f},
         7,
         {9, 2, 1, 1},
         {1, 2, 3, 0.5f}},
        {Action::ThrowPickedUp{PickType::Vanished, 9, DiscMovement::Dropped, false, 2, {1, 2, 3}},
         8,
         {2, 9, 3, 0, 2},
         {1, 2, 3}},
        {Action::ThrowTeleportal{9, 4}, 9, {9, 4}, {}},
        {Action::Switch{4, 12500}, 10, {4, 12500}, {}},
        {Action::Teleportal{4}, 11, {4}, {}},
        {Action::GoldsThrowState{0, GoldenDiscState::IsDropped}, 12, {0, 3, 0}, {0, 0, 0}},
        {Action::PowerupDisguise{true, 5}, 13, {1, 5}, {}},
        {Action::PowerupTeleport{9}, 14, {9}, {}},
        {Action::MiniThrow{PowerupType::MultiDisc, 9, {10, 11, 12}, {0, 1}, {1, 2, 3}},
         15,
         {64, 9, 3, 10, 11, 12},
         {0, 1, 1, 2, 3}},
        {Action::IsFrozen{true}, 16, {1}, {}},
        {Action::Shield{ShieldHit::Disc, {0, 1}, {1, 2}}, 17, {1}, {0, 1, 1, 2}},
        {Action::Shield{ShieldHit::Explosion}, 17, {3}, {}},
        {Action::IsFire{false, true}, 18, {0, 1}, {}},
        {Action::DestructableObstacle{3, true, {1, 2}}, 19, {3, 1}, {1, 2}},
        {Action::ThrowStateChange{9}, 20, {9, 0}, {}},
        {Action::DropDisc{DropType::Disarmed,
                          {1, 0, 0},
                          {{9, true, {0, 1, 0}, {1, 2, 3}}, {10, false, {1, 1, 0}, {4, 5, 6}}}},
         21,
         {2, 2, 9, 1, 10, 0},
         {1, 0, 0, 0, 1, 0, 1, 2, 3, 1, 1, 0, 4, 5, 6}},
        {Action::Rivive{{1, 2, 3}}, 22, {}, {1, 2, 3}},
        {Action::ShrinkingBounds{{1, 2, 3}, 12.5f}, 23, {}, {1, 2, 3, 12.5f}},
        {Action::SpawnGoldenDisc{9, {1, 2, 3}}, 24, {9}, {1, 2, 3}},
        {Action::FallEnd{}, 25, {1}, {}},
        {Action::SelectPower{PowerupType::Shield}, 26, {16}, {}},
        {Action::Emoji{4}, 27, {4}, {}},
        {Action::Metadata{{.MoveDistance = 20000, .Dashes = 3, .ReviveTimes = 5}}, 28, counts, sums},
        {Action::Strike{4, 33}, 29, {4, 33}, {}},
        {Action::Stun{0.5f, {0, 1}}, 30, {}, {0.5f, 0, 1}},
        {Action::Gesture{GestureType::HeroPose, {0, 1}}, 31, {1}, {0, 1}},
    };
    for (const auto& row : table) {
        SCOPED_TRACE(row.type);
        C2C_Actor_Brocast sent = Message(0, {8, 8}, {8, 8});
        row.action.Write(sent);
        EXPECT_EQ(sent.Type, row.type);
        EXPECT_EQ(sent.IParams, row.ints);
        EXPECT_EQ(sent.FParams, row.floats);

        // Values that are left over from an earlier message may follow at the end. They are ignored.
        C2C_Actor_Brocast received = sent, again;
        received.IParams.push_back(99);
        received.FParams.push_back(99);
        std::optional<FighterAction> read = FighterAction::Read(received);
        ASSERT_TRUE(read);
        read->Write(again);
        EXPECT_EQ(again.Type, row.type);
        EXPECT_EQ(again.IParams, row.ints);
        EXPECT_EQ(again.FParams, row.floats);

        if (!row.ints.empty()) {
            received = sent;
            received.IParams.pop_back();
            // Optional: a disc's powers, whether it is the golden disc, and when a lever was switched.
            const bool isOptional = row.type == 3 || row.type == 7 || row.type == 10;
            EXPECT_EQ(FighterAction::Read(received).has_value(), isOptional);
        }
        if (!row.floats.empty()) {
            received = sent;
            received.FParams.pop_back();
            // Optional: a disc's curve, its recall, and when the arena edge shrinks.
            const bool isOptional = row.type == 3 || row.type == 7 || row.type == 23;
            EXPECT_EQ(FighterAction::Read(received).has_value(), isOptional);
            received.FParams.push_back(notANumber);
            EXPECT_FALSE(FighterAction::Read(received));
        }
    }
}

TEST(Actions, LeverSwitchesMayLackTheirTime)
{
    std::optional<FighterAction> read = FighterAction::Read(Message(10, {4}, {}));
    ASSERT_TRUE(read);
    C2C_Actor_Brocast again;
    read->Write(again);
    EXPECT_EQ(again.IParams, std::vector{4});
    EXPECT_TRUE(again.FParams.empty());
}

TEST(Actions, WithImpossibleValuesAreRefused)
{
    const C2C_Actor_Brocast table[] = {
        Message(0, {1, 1, 1}, {1, 1, 1}),                       // there is no type 0
        Message(32, {1, 1, 1}, {1, 1, 1}),                      // not defined yet
        Message(-1, {1, 1, 1}, {1, 1, 1}),                      //
        Message(16, {2}, {}),                                   // frozen can only be 0 or 1
        Message(7, {9, 6, 0}, {1, 2, 3}),                       // an unknown movement
        Message(12, {0, -1, 0}, {0, 0, 0}),                     //
        Message(26, {3}, {}),                                   // two powerups at once
        Message(24, {9}, {1, infinity, 3}),                     //
        Message(24, {9}, {1, 1e30f, 3}),                        // outside every arena
        Message(15, {64, 9, 1 << 30, 1}, {0, 1, 1, 2, 3}),      // more pieces than a disc has
        Message(15, {64, 9, -1, 1}, {0, 1, 1, 2, 3}),           //
        Message(21, {1, 2, 9, 0}, {0, 0, 0, 1, 1, 1, 1, 1, 1}), // the second disc is missing
    };
    for (const C2C_Actor_Brocast& message : table)
        EXPECT_FALSE(FighterAction::Read(message)) << message.Type;
}

TEST(Deaths, AreEncodedInTheAgreedFields)
{
    const struct {
        Death death;
        Ints ints;
        Floats floats;
    } table[] = {
        {{ServerKillerType::Disc1, true, DiscMovement::Controlled, {1, 2, 3}}, {1, 5}, {1, 2, 3}},
        {{.type = ServerKillerType::Explosion, .from = {1, 2, 3}}, {}, {1, 2, 3}},
        {{ServerKillerType::Telefrag, true}, {1}, {}},
        {{ServerKillerType::Fall}, {}, {}},
    };
    for (const auto& row : table) {
        C2MP_Actor_Killed report;
        row.death.Write(report);
        EXPECT_EQ(report.KillType, int(row.death.type));
        EXPECT_EQ(report.IParams, row.ints);
        EXPECT_EQ(report.FParams, row.floats);

        std::optional<Death> read =
            Death::Read(MP2C_Actor_Kill{{}, 1, 2, report.KillType, row.ints, row.floats});
        ASSERT_TRUE(read);
        EXPECT_EQ(read->isGoldenDisc, row.death.isGoldenDisc);
        EXPECT_EQ(read->discMovement, row.death.discMovement);
        EXPECT_EQ(read->from, row.death.from);
    }
    EXPECT_FALSE(Death::Read(C2MP_Actor_Killed{{}, 1, 2, 5, {1, 5}, {1, 2}}));
    EXPECT_FALSE(Death::Read(C2MP_Actor_Killed{{}, 1, 2, 12, {}, {}}));
    EXPECT_FALSE(Death::Read(C2MP_Actor_Killed{{}, 1, 2, 0, {}, {}}));
}
