// Friends join and leave parties, searches and matches at random. Afterwards, their phones and the server
// must soon agree on who is where and with whom. Otherwise somebody would wait for ever.
#include "online/ChatData.h"
#include "online/LoginHelper.h"
#include "tests/play/Monkey.h"
#include "tests/play/QuickMatch.h"
#include "tests/play/Tries.h"
#include "ui/people/WorldRecruit.h"

namespace {

// Joins the party of the last player who has called for others in the chat. Returns false if there is none.
bool Follow(PersonsPhone& phone)
{
    const ChatLines lines = phone.store.GetChatDatas(0);
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) {
        const WorldInviteData* call = phone.store.GetWorldInviteData((*line)->param);
        if (!call || (*line)->friendData.AccountID == phone.store.roleData.AccountID)
            continue;
        LoginHelper::JoinTeam(call->GateTeamActorID, call->Key);
        return true;
    }
    return false;
}

void DoSomething(PersonsPhone& phone, Random& random)
{
    const int whim = random.Range(0, 100);
    if (whim < 4 && phone.Lobby().view == UIMenuLobby::View::Room)
        WorldRecruit::Call();
    else if (whim < 10)
        Follow(phone);
    else if (whim < 20)
        EndRound(phone);
    else if (whim == 20)
        phone.ui.Pause(nullptr);
    else if (whim == 21)
        phone.Freeze(random.Range(0.5f, 12.0f));
    else if (whim == 22)
        phone.LoseLine(random.Range(0.0f, 5.0f));
}

void ChangeYourMind(PersonsPhone& phone, int seed)
{
    Monkey monkey(phone.world, seed, [&](double seconds) { phone.Wait(0.4 * seconds); });
    monkey.onward = {"Ok",       "BTN_START", "BTN_CANCEL_MATCH", "Together",
                     "Continue", "Rematch",   "BTN_Continue",     "BTN_BACK"};
    monkey.shuns = {"Options", "Hats", "Shop", "Packages", "Friends", "Chat", "Credits"};
    std::string way;
    for (const double end = phone.Now() + 200.0; phone.Now() < end && !testing::Test::HasFailure();) {
        DoSomething(phone, monkey.random);
        monkey.Act();
        phone.world.Get<Screen>().wantsToQuit = false;
        const UIMenuBase* menu = phone.ui.GetCurrentMenu();
        way += menu ? fmt::format("{} ", NameOf(menu->MenuID)) : "- ";
        if (monkey.random.Range(0, 15) > 0)
            continue;
        EXPECT_TRUE(
            phone.Until([&] { return phone.Known().empty() || phone.Known() == phone.Shown(); }, 20.0))
            << "His phone " << phone.Shown() << ", for the server he " << phone.Known() << ": "
            << way.substr(way.size() - std::min<size_t>(way.size(), 600));
    }
}

} // namespace

TEST(Fickle, NobodyWaitsForWhatNeverComes)
{
    PlayTries(2, [](int seed) {
        Random random(seed);
        std::vector<std::function<void(PersonsPhone&)>> owners;
        for (int i = random.Range(2, 5); i > 0; --i)
            owners.emplace_back([=](PersonsPhone& phone) { ChangeYourMind(phone, seed * 7 + i); });
        Phones phones([&](Settings& settings) {
            QuickMatches(settings);
            settings.matchWait = random.Range(0.2f, 2.0f);
        });
        phones.delay = random.Range(0.0f, 1.0f);
        phones.Play(owners);
        return "";
    });
}

// A guest joins a party just as its master starts a search, and leaves their current place before their phone
// shows the party.
TEST(Fickle, WhoTurnsBackAtOnceIsWhereHisPhoneShows)
{
    const auto goesBack = [](PersonsPhone& phone) { phone.Lobby().OnClickToBack(); };
    const auto quits = [](PersonsPhone& phone) {
        phone.ui.Pause(nullptr);
        ASSERT_TRUE(phone.Press("Quit"));
    };
    const struct {
        const char* from;
        float matchWait;
        std::function<void(PersonsPhone&)> begin, turnBack;
        const char* then;
    } cases[]{
        {"a room", 5.0f, &PersonsPhone::OpenRoom, goesBack, "is there"},
        {"a room, as the match comes", 0.1f, &PersonsPhone::OpenRoom, goesBack, "fights"},
        {"a match", 0.1f, [](PersonsPhone& phone) { BeginMatch(phone); }, quits, "fights"},
    };
    for (const auto& [from, matchWait, begin, turnBack, then] : cases) {
        SCOPED_TRACE(from);
        const auto host = [](PersonsPhone& phone) {
            phone.OpenRoom();
            WorldRecruit::Call();
            ASSERT_TRUE(phone.Until([&] { return phone.Hears("I come"); }));
            phone.Lobby().OnClickToStartMatch();
            phone.Wait(5.0);
        };
        const auto guest = [&](PersonsPhone& phone) {
            begin(phone);
            ASSERT_TRUE(phone.Until([&] { return Follow(phone); }));
            phone.Say("I come");
            phone.Wait(0.5);
            turnBack(phone);
            phone.Wait(3.0);
            EXPECT_EQ(phone.Known(), then);
            EXPECT_EQ(phone.Shown(), then);
        };
        Phones phones([&](Settings& settings) {
            QuickMatches(settings);
            settings.matchWait = matchWait;
        });
        phones.delay = 0.6f;
        phones.Play({host, guest});
    }
}
