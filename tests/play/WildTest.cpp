// Friends with random input, each on a phone that is frozen, put away or disconnected now and then.
// Afterwards, sensible input must bring each of them back to the lobby, and all of them into a match.
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "tests/play/Monkey.h"
#include "tests/play/QuickMatch.h"
#include "tests/play/Tries.h"
#include "ui/framework/MenuType.h"
#include "ui/people/WorldRecruit.h"

namespace {

constexpr int Friends = 3;
constexpr double RandomInputTime = 150.0; // seconds of random input
constexpr double Patience = 60.0;         // seconds within which a control, the lobby or a match must appear

class WildOwner {
public:
    WildOwner(PersonsPhone& given, int seed)
        : phone(given), monkey(given.world, seed, [&](double seconds) { phone.Wait(seconds); })
    {
        monkey.preferred = {"Ok",       "BTN_Continue", "BTN_START", "Together", "Rematch",
                            "Continue", "BTN_CLOSE",    "Ranked",    "BTN_BACK"};
    }

    void MakeRandomInput()
    {
        for (int other = 1; other <= Friends; ++other)
            LoginHelper::MakeFriend(other);
        const double end = phone.Now() + RandomInputTime;
        double stuckSince = phone.Now();
        while (phone.Now() < end) {
            const double before = phone.Now();
            if (DoSomething())
                stuckSince += phone.Now() - before; // no input was possible in this time
            if (phone.IsPlaying() || !monkey.WithinReach().empty())
                stuckSince = phone.Now();
            RecordMenu();
            ASSERT_LT(phone.Now() - stuckSince, Patience)
                << "no control can be pressed. Match state " << int(phone.match.gameState)
                << ", server state " << ServerConfig::ins.mServerGameState
                << (ServerConfig::ins.mServerGameLoadOK ? ", all clients have loaded" : "")
                << (ServerConfig::ins.mLogin ? "" : ", not logged in") << ": " << history;
            phone.world.Get<Screen>().wantsToQuit = false;
        }
    }

    void ReturnToLobby()
    {
        history += "| ";
        phone.world.Get<Touches>().CancelAll();
        const auto isInLobby = [&] {
            return phone.Shows(MenuType::Lobby) && phone.Lobby().WhatIsShown().main;
        };
        ASSERT_TRUE(PressOnUntil(isInLobby, {"Close", "BTN_CLOSE", "Play", "Quit", "BTN_CANCEL_MATCH",
                                             "BTN_Continue", "BTN_BACK", "Back", "Ok", "Continue", "Alone"}))
            << history;
    }

    void FindMatch()
    {
        phone.Signal("x");
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal(std::string(Friends, 'x')); }, 2.0 * Patience));
        ASSERT_TRUE(PressOnUntil([&] { return phone.IsPlaying(); }, {"Close", "Ok", "BTN_START", "Together"}))
            << history;
    }

    void CheckLog() const
    {
        // Errors that are expected without a phone's SDKs or after a lost connection.
        constexpr std::string_view harmless[]{"init sdk fail",
                                              "Bridge",
                                              "Can't connect to",
                                              "can't be sent",
                                              "Rpc Error",
                                              "The login has failed",
                                              "didn't send the player's profile"};
        for (const auto& [level, line] : phone.log.lines)
            if (level == Log::Level::Error &&
                std::none_of(std::begin(harmless), std::end(harmless),
                             [&](std::string_view part) { return line.find(part) != std::string::npos; }))
                ADD_FAILURE() << line;
    }

private:
    // Makes one random input, or interrupts the phone or its connection. Returns true in the second case.
    bool DoSomething()
    {
        Random& random = monkey.random;
        // Interruptions are more frequent during the vote: most can go wrong while a match starts.
        switch (random.Range(0, phone.Shows(MenuType::MatchSettings) ? 20 : 100)) {
        case 0:
            history += "(frozen) ";
            phone.Freeze(random.Range(1.0f, 12.0f));
            return true;
        case 1:
            history += "(away) ";
            phone.PutAway(random.Range(1.0f, 30.0f));
            return true;
        case 2:
            history += "(cut off) ";
            phone.LoseConnection(random.Range(0.0f, 15.0f));
            return true;
        case 3:
            history += "(recruits) ";
            WorldRecruit::SendInvitation();
            break;
        case 4:
            LoginHelper::sendChatMsg(random.Range(0, 3), "Hello!", random.Range(1, Friends + 1), 0);
            break;
        case 5:
            LoginHelper::sendInviteOther(1000 + random.Range(1, Friends + 1),
                                         MatchmakingType(random.Range(0, 2)));
            break;
        default:
            if (phone.IsPlaying() && random.Range(0, 8) == 0)
                EndRound(phone);
            monkey.Act();
        }
        return false;
    }

    // Presses the first of these buttons that is there, again and again, until `isDone` returns true. Returns
    // false if that takes too long.
    bool PressOnUntil(const std::function<bool()>& isDone, const std::vector<std::string_view>& buttons)
    {
        for (const double end = phone.Now() + Patience; !isDone(); RecordMenu()) {
            if (phone.Now() > end)
                return false;
            const std::vector<Control*> controls = monkey.WithinReach();
            const auto press = [&](std::string_view button) {
                return std::any_of(controls.begin(), controls.end(), [&](Control* control) {
                    return control->gameObject().Name() == button && Press(*control);
                });
            };
            if (phone.Shows(MenuType::Game))
                phone.ui.Pause(nullptr);
            else if (!std::any_of(buttons.begin(), buttons.end(), press) && !controls.empty())
                Press(*controls.front()); // such as a list that is open
            phone.Wait(0.5);
        }
        return true;
    }
    bool Press(const Control& control)
    {
        history += fmt::format("{} ", control.gameObject().Name());
        Touches& touches = phone.world.Get<Touches>();
        const Vec2 at = MiddleOf(control);
        touches.Down(0, at);
        phone.Wait(0.05);
        touches.Up(0, at);
        return true;
    }

    void RecordMenu()
    {
        const UIMenuBase* menu = phone.ui.GetCurrentMenu();
        history += menu ? NameOf(menu->MenuID) : "None";
        if (phone.Shows(MenuType::Lobby))
            history += fmt::format("{}", int(phone.Lobby().view));
        history += phone.store.IsTeamGame() ? "+ " : " ";
        if (history.size() > 1500)
            history.erase(0, 300);
    }

    PersonsPhone& phone;
    Monkey monkey;
    std::string history; // menus, presses and interruptions so far, for failure messages
};

} // namespace

TEST(Wild, FriendsReachTheLobbyAndAMatchAfterRandomInput)
{
    PlayTries(2, [](int seed) {
        std::vector<std::function<void(PersonsPhone&)>> owners;
        for (int i = 0; i < Friends; ++i)
            owners.emplace_back([=](PersonsPhone& phone) {
                WildOwner owner(phone, seed * Friends + i);
                owner.MakeRandomInput();
                if (!testing::Test::HasFatalFailure())
                    owner.ReturnToLobby();
                if (!testing::Test::HasFatalFailure())
                    owner.FindMatch();
                if (!testing::Test::HasFatalFailure())
                    owner.ReturnToLobby();
                EXPECT_TRUE(phone.Until([&] { return phone.Matches() == 0; }))
                    << "the match must end on the server";
                owner.CheckLog();
            });
        Phones phones([seed](Settings& settings) {
            QuickMatches(settings);
            if (seed % 2 == 0)
                UseRealWaitingTimes(settings);
        });
        phones.delay = Random(seed).Range(0.0f, 0.3f);
        phones.Play(owners);
        return "";
    });
}
