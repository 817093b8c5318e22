// A second player on the same phone, with a second pad, takes over a bot in an online match.
#include "bots/PlayerAI.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Graphic.h"
#include "fighters/AlertBar.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "settings/SettingsManager.h"
#include "tests/play/QuickMatch.h"

namespace {

Player& Friend(PersonsPhone& phone)
{
    return FighterAt(phone, 2);
}

void PressStart(PersonsPhone& phone)
{
    InputMapping& input = phone.world.Get<InputMapping>();
    input.PadButtonChanged(2, PadButton::Start, true);
    phone.Wait(0.1);
    input.PadButtonChanged(2, PadButton::Start, false);
    phone.Wait(0.3);
}

void Join(PersonsPhone& phone)
{
    for (int pad : {1, 2})
        phone.world.Get<InputMapping>().PadConnected(pad, "abc", "Pad", false);
    phone.Wait(0.3);
    PressStart(phone);
}

void MakeInvulnerable(PersonsPhone& phone)
{
    for (Player* player : phone.match.players)
        if (player->IsControlledHere())
            player->SetIsInvulnerable(true);
}

void ExpectFriendWalks(PersonsPhone& phone)
{
    phone.world.Get<InputMapping>().PadAxisChanged(2, PadAxis::LeftX, 1.0f);
    phone.Wait(0.3);
    EXPECT_EQ(Friend(phone).playerInput->inputMove.x, 1.0f);
}

// Puts the phone away for a while, so that the other phone becomes the host and simulates the friend's
// fighter. "Go" tells the other phone that this was checked.
void LetOtherPhoneBeHost(PersonsPhone& phone)
{
    phone.PutAway(6.0);
    phone.Wait(1.0);
    EXPECT_FALSE(Friend(phone).IsControlledHere());
    phone.Signal("Go");
}

void BeHostUntilGo(PersonsPhone& phone)
{
    phone.Wait(0.1);
    BeginMatch(phone);
    phone.Until([&] {
        MakeInvulnerable(phone);
        return phone.HasSignal("Go");
    });
}

void BeHostUntilGoAndDie(PersonsPhone& phone)
{
    BeHostUntilGo(phone);
    phone.Die();
}

} // namespace

TEST(SecondPad, ServerMessagesAreAppliedOncePerPhone)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone, GameMode::death);
        ASSERT_FALSE(SettingsManager::Instance().teamMatch);
        Join(phone);
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::RoundEnd); }));
        int stoodLast = 0;
        for (const Player* player : phone.match.players)
            stoodLast += player->metadata.LastPlayerStanding;
        EXPECT_EQ(stoodLast, 1);

        const auto& powerups = phone.match.spawnedPowerups;
        ASSERT_TRUE(phone.Until([&] { return !powerups.empty(); }));
        EXPECT_EQ(powerups.size(), 1u);
        const auto isWon = [&] {
            Player& winner = FighterAt(phone, 0);
            for (Player* victim : phone.match.players)
                if (phone.IsPlaying() && victim != &winner && victim->IsAlive() && victim->IsControlledHere())
                    victim->GetKilled(&winner, {ServerKillerType::Melee1});
            return phone.Shows(MenuType::MatchEnd);
        };
        EXPECT_TRUE(phone.Until(isWon, 400.0));
    };
    Phones([](Settings& settings) {
        settings.roomSize = 3;
        settings.killGoal = 4;
        settings.powerupsFromRound = 2;
    }).Play({ann});
}

TEST(SecondPad, ControlsItsFighterAgainOnceThePhoneIsHostAgain)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone);
        Join(phone);
        ASSERT_TRUE(Friend(phone).Get<LocalController>());
        MakeInvulnerable(phone);
        LetOtherPhoneBeHost(phone);
        ASSERT_TRUE(phone.Until([&] { return Friend(phone).IsControlledHere(); }, 10.0));
        phone.Wait(0.5);
        const auto* bot = Friend(phone).Get<PlayerAI>();
        EXPECT_FALSE(bot && bot->IsEnabled());
        ExpectFriendWalks(phone);
        for (const Player* player : phone.match.players)
            EXPECT_EQ(player->playerMe->IsActive(), player->IsAlive() && player->Get<LocalController>());
        PressStart(phone);
        ASSERT_TRUE(phone.Shows(MenuType::Pause));
        phone.world.Get<InputMapping>().PadButtonChanged(2, PadButton::North, true);
        phone.Wait(0.1);
        phone.world.Get<InputMapping>().PadButtonChanged(2, PadButton::North, false);
        EXPECT_EQ(Friend(phone).playerInput->inputMove.x, 0.0f) << "the fighter moves while the menu is open";
        EXPECT_FALSE(Friend(phone).playerInput->inputWave) << "the fighter waves while the menu is open";
        ASSERT_TRUE(phone.Press("Options"));
        const GameObject& page =
            *phone.ui.FindMenu(MenuType::Options)->gameObject().Find("Wrapper/Panel/Home/List/Content");
        EXPECT_TRUE(page.Find("Hints")->IsActive());
        EXPECT_FALSE(page.Find("Shared")->IsActive())
            << "keyboard sharing must not be changed during a match";
    };
    Phones(QuickMatches).Play({ann, BeHostUntilGoAndDie});
}

TEST(SecondPad, ControlsItsFighterAgainInTheNextRound)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone);
        Join(phone);
        LetOtherPhoneBeHost(phone);
        ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::RoundEnd); }));
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        phone.Wait(0.5);
        EXPECT_TRUE(Friend(phone).IsControlledHere());
        EXPECT_EQ(Friend(phone).alertBar->text->text, "P3") << "the banner calls a person a bot";
        ExpectFriendWalks(phone);
    };
    const auto ben = [](PersonsPhone& phone) {
        BeHostUntilGo(phone);
        FightUntil(phone, [&] { return phone.Shows(MenuType::RoundEnd); });
    };
    Phones(QuickMatches).Play({ann, ben});
}

TEST(SecondPad, CannotTakeOverABotThatAnotherPhoneSimulates)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone);
        MakeInvulnerable(phone);
        phone.PutAway(6.0);
        phone.Wait(1.0);
        Join(phone);
        EXPECT_FALSE(Friend(phone).Get<LocalController>())
            << "the pad must not control a fighter that another phone simulates";
        phone.Signal("Go");
    };
    Phones(QuickMatches).Play({ann, BeHostUntilGoAndDie});
}
