// Adverts in the whole app: chosen by the server's configuration, shown by simulated advertising networks,
// and rewarded with fighters and hats.
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "fighters/Hat.h"
#include "online/LoginHelper.h"
#include "online/ServerConnection.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/QuickMatch.h"
#include "ui/framework/MenuType.h"
#include "ui/hats/UIMenuShop.h"
#include "ui/screens/UIMenuPause.h"

namespace {

// Records whether the game ran no frame while it was last in the background.
struct Sleep : RefTarget {
    explicit Sleep(World& game) : world(game)
    {
        world.Get<Screen>().onBackground.Add(*this, [this](bool inBackground) {
            inBackground ? void(from = world.clock.frame) : void(slept = world.clock.frame == from);
        });
    }
    World& world;
    uint64_t from = 0;
    bool slept = false;
};

TEST(Adverts, RewardThePlayerOnceAndOnlyIfWatchedToTheEnd)
{
    // The server disconnects clients that send nothing for `silenceLimit`, but not while they show an advert.
    Phones([](Settings& settings) { settings.silenceLimit = 6.0f; }).Play({[](PersonsPhone& anna) {
        Sleep sleep(anna.world);
        StoredSettings::SetInt("freeGetCharacter", 1);
        anna.Wait(10.0); // adverts load
        UIMenuLobby& lobby = anna.Lobby();
        lobby.setCharacterIndex(3, true); // one advert unlocks it
        const auto hasWon = [&] { return UIMenuLobby::IsGridCellUnlocked(*lobby.characterGridCells[3]); };
        const auto connection = LoginHelper::gate;
        const double before = anna.Now();

        // The options button is under the advert's close button. A double tap there must not press it.
        anna.world.Get<Screen>().onBackground.Add(lobby, [&](bool inBackground) {
            const Control* gear = anna.person.FindControl("Options");
            if (inBackground || !gear)
                return;
            anna.world.Get<Touches>().Down(1, MiddleOf(*gear));
            anna.world.Get<Touches>().Up(1, MiddleOf(*gear));
        });
        anna.viewer.patience = 4.0;
        ASSERT_TRUE(anna.Press("Advert"));
        anna.Wait(5.0);
        EXPECT_TRUE(anna.Shows(MenuType::Lobby));
        EXPECT_EQ(anna.viewer.seen, 1);
        EXPECT_FALSE(hasWon());
        EXPECT_FALSE(anna.Shows(MenuType::Unlocked));

        anna.viewer.patience = 60.0;
        ASSERT_TRUE(anna.Press("Advert"));
        anna.Wait(3.0);
        EXPECT_EQ(anna.viewer.seen, 2);
        EXPECT_TRUE(sleep.slept);
        EXPECT_GT(anna.Now() - before, 4.0 + Advert::seconds);
        EXPECT_TRUE(hasWon());
        EXPECT_TRUE(anna.Shows(MenuType::Unlocked));
        ASSERT_TRUE(anna.Press("BTN_Continue"));
        EXPECT_EQ(LoginHelper::gate, connection) << "the server must not close the connection";

        ASSERT_TRUE(anna.Press("Shop"));
        anna.Wait(1.0);
        auto& shop = *anna.ui.GetMenu<UIMenuShop>(MenuType::Shop);
        shop.SelectShopItem(int(HatType::Chef)); // costs two adverts
        ASSERT_TRUE(anna.Press("Watch"));
        anna.Wait(5.0);
        EXPECT_EQ(StoredSettings::GetInt("GoodsADTimes_Chef"), 1);
        EXPECT_FALSE(anna.Shows(MenuType::Unlocked));
        ASSERT_TRUE(anna.Press("Watch"));
        anna.Wait(3.0);
        EXPECT_TRUE(anna.Shows(MenuType::Unlocked));
        EXPECT_EQ(StoredSettings::GetInt("Goods_Chef"), 1);
        EXPECT_EQ(anna.viewer.seen, 4);
    }});
}

// Two players press the same button at once, one with a pad and the other on the screen.
TEST(Adverts, AreShownOnceIfTwoPlayersPressTheButtonTogether)
{
    Phones().Play({[](PersonsPhone& anna) {
        StoredSettings::SetInt("freeGetCharacter", 1);
        InputMapping& input = anna.world.Get<InputMapping>();
        input.PadConnected(1, "pad", "A pad", false);
        anna.Wait(10.0); // adverts load
        const auto pressBoth = [&](std::string_view button) {
            for (PadButton each : {PadButton::Down, PadButton::South}) { // the first only shows the focus
                anna.world.Get<Selection>().Select(&anna.person.FindControl(button)->gameObject(), By::Keys);
                input.PadButtonChanged(1, each, true);
                anna.Wait(0.05);
                input.PadButtonChanged(1, each, false);
            }
            ASSERT_TRUE(anna.Press(button));
            anna.Wait(20.0);
            EXPECT_TRUE(anna.Shows(MenuType::Unlocked));
        };
        anna.Lobby().setCharacterIndex(3, true);
        pressBoth("Advert");
        EXPECT_EQ(anna.viewer.seen, 1);

        ASSERT_TRUE(anna.Press("BTN_Continue"));
        ASSERT_TRUE(anna.Press("Shop"));
        anna.Wait(1.0);
        anna.ui.GetMenu<UIMenuShop>(MenuType::Shop)->SelectShopItem(int(HatType::Bow));
        pressBoth("Watch");
        EXPECT_EQ(anna.viewer.seen, 2);
    }});
}

TEST(Adverts, DoNotEndTheConnectionToTheServer)
{
    Phones([](Settings& settings) { settings.silenceLimit = 6.0f; }).Play({[](PersonsPhone& anna) {
        StoredSettings::SetInt("freeGetCharacter", 1);
        anna.Wait(10.0);
        const auto connection = LoginHelper::gate;
        EXPECT_TRUE(AdMgrHelper::ShowAD(4));
        anna.Wait(5.0);
        EXPECT_EQ(anna.viewer.seen, 1);
        EXPECT_TRUE(connection->IsOpen());

        ASSERT_TRUE(anna.Press("Single"));
        anna.Lobby().setCharacterIndex(3, true);
        ASSERT_TRUE(anna.Press("Advert"));
        anna.Wait(5.0);
        EXPECT_EQ(anna.viewer.seen, 2);
        EXPECT_TRUE(connection->IsOpen());
    }});
}

// An advert that a player watches after a death may last until the end of the next round, a little longer, or
// until the match is over.
TEST(Adverts, LongOnesDoNotKeepThePlayerFromTheMatchsEnd)
{
    for (const auto& [seconds, goal] : {std::pair(27.5, 5), {29.0, 5}, {43.0, 2}}) {
        SCOPED_TRACE(seconds);
        const auto play = [length = seconds](PersonsPhone& phone) {
            BeginMatch(phone);
            Player& own = phone.match.getMyPlayer();
            const bool isFirst = own.userInfo->RoomIndex == 0;
            bool watches = !isFirst;
            double nextKill = 0.0;
            EXPECT_TRUE(FightUntil(phone, [&] {
                if (watches && !own.IsAlive()) {
                    watches = false;
                    LoginHelper::sendSwitchHeartBeatState(1);
                    phone.PutAway(length);
                    LoginHelper::sendSwitchHeartBeatState(0);
                }
                if (isFirst && phone.Now() >= nextKill) {
                    nextKill = phone.Now() + 1.0;
                    FighterAt(phone, 1).GetKilled(&own, {ServerKillerType::Melee1});
                }
                return phone.Shows(MenuType::MatchEnd);
            }));
        };
        Phones([matchGoal = goal](Settings& settings) {
            settings.roomSize = 3;
            settings.teamGoal = matchGoal;
        }).Play({play, play});
    }
}

// Fighters keep their powerups in later rounds, so a client that has missed a round must learn of them.
TEST(Adverts, PowerupsTakenDuringOneAreKnownAfterwards)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone);
        LoginHelper::sendSwitchHeartBeatState(1);
        phone.PutAway(40.0);
        LoginHelper::sendSwitchHeartBeatState(0);
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("found") && phone.IsPlaying(); }));
        phone.Wait(0.5);
        const std::string power = fmt::format("found {}.", FighterAt(phone, 1).activePowerup);
        EXPECT_TRUE(phone.HasSignal(power)) << power;
        phone.Signal("seen");
    };
    const auto ben = [](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone);
        ASSERT_TRUE(FightUntil(phone, [&] { return !phone.IsPlaying(); }));
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        Player& own = phone.match.getMyPlayer();
        ASSERT_TRUE(phone.Until([&] {
            for (GameObject* powerup : phone.match.spawnedPowerups)
                own.SetPosition2D(powerup->Position2D());
            return own.activePowerup != 0;
        }));
        phone.Signal(fmt::format("found {}.", own.activePowerup));
        ASSERT_TRUE(FightUntil(phone, [&] { return !phone.IsPlaying(); }));
        phone.Until([&] { return phone.HasSignal("seen"); });
    };
    Phones([](Settings& settings) {
        settings.roomSize = 2;
        settings.powerupsFromRound = 2;
        settings.powerupInterval = 1.0f;
    }).Play({ann, ben});
}

// Adverts at moments that the server's configuration chooses: after a death, with a minimum interval, and
// when the player leaves a match. The game must be stopped behind them.
TEST_F(ScriptedMatch, AdvertsAfterDeathsAndAtTheExitStopTheGame)
{
    Viewer viewer(world);
    ConfigDyncmicClient& config = ConfigDyncmicClient::ins = {};
    Viewer::OpenNetworks();
    const double opened = world.clock.real;
    config.EnableADBattleDie = 2;
    config.EnableADDieIntervalTime = 60;
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(1, "pad", "A pad", true);
    for (bool isDown : {true, false}) // a pad that isn't used wouldn't vibrate
        input.PadButtonChanged(1, PadButton::Up, isDown);
    float rumble = 0.0f, strongest = 0.0f;
    input.onRumble = [&](int, float strength) { strongest = std::max(strongest, rumble = strength); };
    world.Get<Screen>().onBackground.Add(game, [&](bool) { EXPECT_EQ(rumble, 0.0f); });
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    Run(60.0 - (world.clock.real - opened));
    const auto die = [&] {
        Kill(1, 0);
        Run(0.5);
        Viewer::AwaitAdverts();
        return viewer.seen;
    };
    EXPECT_EQ(die(), 1);
    EXPECT_EQ(strongest, 1.0f) << "the pad must rumble before the advert appears";
    Kill(1, 2);
    Kill(1, 3);
    RunUntil([&] { return game.gameState != GameState::Playing; });
    RunTo(GameState::Playing);
    EXPECT_EQ(die(), 1) << "another advert must not follow so soon";

    config.EnableADPauseExitS = 2;
    UIManager::Instance().GetMenu<UIMenuPause>(MenuType::Pause)->UIResponse_Quit();
    Run(3.0);
    EXPECT_EQ(viewer.seen, 2);
    Viewer::AwaitAdverts();
    input.onRumble = nullptr;
    config = {};
}

} // namespace
