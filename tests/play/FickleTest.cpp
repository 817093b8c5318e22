// Friends who change their minds on their way into matches. Their phones and the server soon agree all the
// same on who is where and with whom: nobody waits for what never comes.
#include "online/ChatData.h"
#include "online/LoginHelper.h"
#include "tests/play/QuickMatch.h"
#include "ui/people/WorldRecruit.h"

namespace {

// Answers the last call of another. False: there is none.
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

} // namespace

// He answers a call just as its host begins to search, and turns back before his phone shows the party.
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
