// Friends join and leave parties, searches and matches at random. Soon afterwards, their phones and the
// server must agree on where each player is and with whom. Otherwise a player could wait for ever. Half of
// the tries begin with the first start of new installations, and with the real server's settings.
#include "online/ChatData.h"
#include "online/LoginHelper.h"
#include "tests/play/FirstStart.h"
#include "tests/play/Monkey.h"
#include "tests/play/QuickMatch.h"
#include "tests/play/Tries.h"
#include "ui/people/WorldRecruit.h"

namespace {

// Accepts the last invitation to everybody that another player has sent to the chat. Returns false if there
// is none.
bool AcceptLastInvitation(PersonsPhone& phone)
{
    const ChatLines lines = phone.store.GetChatDatas(0);
    for (auto line = lines.rbegin(); line != lines.rend(); ++line) {
        const WorldInviteData* invitation = phone.store.GetWorldInviteData((*line)->param);
        if (!invitation || (*line)->friendData.AccountID == phone.store.roleData.AccountID)
            continue;
        LoginHelper::JoinTeam(invitation->GateTeamActorID, invitation->Key);
        return true;
    }
    return false;
}

void DoSomething(PersonsPhone& phone, Random& random)
{
    const int choice = random.Range(0, 100);
    if (choice < 4 && phone.Lobby().view == UIMenuLobby::View::Room)
        WorldRecruit::SendInvitation();
    else if (choice < 10)
        AcceptLastInvitation(phone);
    else if (choice < 20)
        EndRound(phone);
    else if (choice == 20)
        phone.ui.Pause(nullptr);
    else if (choice == 21)
        phone.Freeze(random.Range(0.5f, 12.0f));
    else if (choice == 22)
        phone.LoseConnection(random.Range(0.0f, 5.0f));
}

void PlayRandomly(PersonsPhone& phone, int seed, bool isNew)
{
    if (isNew) {
        BeginFirstStart();
        phone.Wait(1.0);
    }
    Monkey monkey(phone.world, seed, [&](double seconds) { phone.Wait(0.4 * seconds); });
    monkey.preferred = {"Ok",       "BTN_START", "BTN_CANCEL_MATCH", "Together",
                        "Continue", "Rematch",   "BTN_Continue",     "BTN_BACK"};
    monkey.avoided = {"Options", "Hats", "Shop", "Packages", "Friends", "Chat", "Credits"};
    std::string history;
    for (const double end = phone.Now() + 200.0; phone.Now() < end && !testing::Test::HasFailure();) {
        DoSomething(phone, monkey.random);
        monkey.Act();
        phone.world.Get<Screen>().wantsToQuit = false;
        const UIMenuBase* menu = phone.ui.GetCurrentMenu();
        history += menu ? fmt::format("{} ", NameOf(menu->MenuID)) : "- ";
        if (monkey.random.Range(0, 15) > 0)
            continue;
        EXPECT_TRUE(phone.Until(
            [&] { return phone.StateOnServer().empty() || phone.StateOnServer() == phone.StateOnPhone(); },
            20.0))
            << "The phone shows " << phone.StateOnPhone() << ", the server has " << phone.StateOnServer()
            << ", after the menus " << history.substr(history.size() - std::min<size_t>(history.size(), 600));
    }
}

} // namespace

TEST(Fickle, PhonesAndServerAgreeAfterRandomJoinsAndLeaves)
{
    PlayTries(2, [](int seed) {
        Random random(seed);
        const bool isNew = random.Range(0, 2) == 0;
        std::vector<std::function<void(PersonsPhone&)>> owners;
        for (int i = random.Range(2, 5); i > 0; --i)
            owners.emplace_back([=](PersonsPhone& phone) { PlayRandomly(phone, seed * 7 + i, isNew); });
        Phones phones([&](Settings& settings) {
            if (isNew)
                return UseRealWaitingTimes(settings);
            QuickMatches(settings);
            settings.matchWait = random.Range(0.2f, 2.0f);
        });
        phones.delay = random.Range(0.0f, 1.0f);
        phones.Play(owners);
        return "";
    });
}

// A guest joins a party just as its master starts a search, and leaves their own room or match before their
// phone shows the party.
TEST(Fickle, PhoneAndServerAgreeIfAGuestLeavesRightAfterJoining)
{
    const auto leavesRoom = [](PersonsPhone& phone) { phone.Lobby().OnClickToBack(); };
    const auto quits = [](PersonsPhone& phone) {
        phone.ui.Pause(nullptr);
        ASSERT_TRUE(phone.Press("Quit"));
    };
    const struct {
        const char* from;
        float matchWait;
        std::function<void(PersonsPhone&)> begin, leave;
        const char* then;
    } cases[]{
        {"a room", 5.0f, &PersonsPhone::OpenRoom, leavesRoom, "idle"},
        {"a room, as the match starts", 0.1f, &PersonsPhone::OpenRoom, leavesRoom, "fighting"},
        {"a match", 0.1f, [](PersonsPhone& phone) { BeginMatch(phone); }, quits, "fighting"},
    };
    for (const auto& [from, matchWait, begin, leave, then] : cases) {
        SCOPED_TRACE(from);
        const auto host = [](PersonsPhone& phone) {
            phone.OpenRoom();
            WorldRecruit::SendInvitation();
            ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("I come"); }));
            phone.Lobby().OnClickToStartMatch();
            phone.Wait(5.0);
        };
        const auto guest = [&](PersonsPhone& phone) {
            begin(phone);
            ASSERT_TRUE(phone.Until([&] { return AcceptLastInvitation(phone); }));
            phone.Signal("I come");
            phone.Wait(0.5);
            leave(phone);
            phone.Wait(3.0);
            EXPECT_EQ(phone.StateOnServer(), then);
            EXPECT_EQ(phone.StateOnPhone(), then);
        };
        Phones phones([&](Settings& settings) {
            QuickMatches(settings);
            settings.matchWait = matchWait;
        });
        phones.delay = 0.6f;
        phones.Play({host, guest});
    }
}
