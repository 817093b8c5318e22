// What happened before must not change the next online match, the next login, or a local match after an
// online one. Each test plays the same twice: once right after an eventful evening, and once after the same
// evening, but with the programs on all phones started again in between. Everything that the players see,
// what the menus read and all messages that the phones send must be the same.
#include "engine/data/StoredFiles.h"
#include "online/LoginHelper.h"
#include "online/OwnProfile.h"
#include "online/ServerConfig.h"
#include "protocol/messages/AccountMessages.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "tests/play/PhoneRecord.h"
#include "tests/play/QuickMatch.h"
#include "tests/play/RandomFightInput.h"
#include "tests/play/Tries.h"
#include "ui/framework/UIMenuToast.h"
#include "ui/screens/UIMenuPause.h"

namespace {

// The owner of one of the two phones. Both draw the same numbers from `common`, so that they agree on what
// they do together.
class Owner {
public:
    Owner(PersonsPhone& ofPhone, bool isFirstPhone, int withSeed)
        : phone(ofPhone), isFirst(isFirstPhone), seed(withSeed), common(seed), own(2 * seed + isFirst)
    {}

    // Two eventful online matches. Both owners are in the lobby before and afterwards.
    void SpendEvening();
    void LogInAgain();
    void PlayOnline();
    void PlayAlone();
    void LookAround(); // and lose the connection

private:
    void PlayMatch(GameMode mode, int incidents);
    void EnterRoom(bool isRanked);
    void FormParty(bool isRanked);
    void ReturnToLobby();
    void Meet();
    int64_t OtherAccount() const { return phone.store.roleData.AccountID == 1 ? 2 : 1; }

    // Does what the menus ask for, fights, and ends each round after a few seconds, until `isDone`.
    template <class Condition>
    void PlayUntil(Condition isDone)
    {
        ASSERT_TRUE(phone.Until(
            [&] {
                GoOn();
                return isDone();
            },
            400.0));
        fight.ReleaseAll();
    }
    void GoOn();

    PersonsPhone& phone;
    const bool isFirst;
    const int seed;
    Random common, own;
    GameMode mode = GameMode::death;
    double roundBegan = 0.0;
    int meetings = 0;
    RandomFightInput fight{[this](size_t control, bool isDown) {
        using enum Key;
        constexpr std::array<Key, RandomFightInput::Count> keys{A, W, D, S, Space, J, K, P};
        phone.world.Get<InputMapping>().KeyChanged(keys[control], isDown);
    }};
};

// Moments of a match.
constexpr bool (*Moments[])(const PersonsPhone&){
    [](const PersonsPhone& phone) { return phone.Shows(MenuType::MatchSettings); },
    [](const PersonsPhone& phone) { return phone.match.gameState == GameState::Loading; },
    [](const PersonsPhone& phone) { return phone.IsPlaying(); },
    [](const PersonsPhone& phone) { return phone.Shows(MenuType::RoundEnd); },
    [](const PersonsPhone& phone) { return phone.Shows(MenuType::MatchEnd); },
};

void LeaveMatch(PersonsPhone& phone)
{
    phone.ui.GetMenu<UIMenuPause>(MenuType::Pause)->UIResponse_Quit();
}

// Loses the connection for so long that several logins fail.
void LoseConnection(PersonsPhone& phone)
{
    phone.LoseConnection(4.0);
    ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::Tips); })) << "the loss must be reported";
    phone.ui.GetCurrentMenu()->UIResponse_Close();
    phone.LoseConnection(7.0);
    ASSERT_TRUE(phone.Until([] { return ServerConfig::ins.mLogin; }));
}

// Another person takes over a bot on the same phone, with a second pad.
void ShareWithFriend(PersonsPhone& phone)
{
    InputMapping& input = phone.world.Get<InputMapping>();
    for (int pad : {1, 2})
        input.PadConnected(pad, "abc", "Pad", false);
    phone.Wait(0.3);
    for (const bool isDown : {true, false}) {
        input.PadButtonChanged(2, PadButton::Start, isDown);
        phone.Wait(0.3);
    }
    phone.Wait(2.0);
    for (int pad : {1, 2})
        input.PadDisconnected(pad);
}

// What happens to one of the phones in a match.
constexpr void (*Incidents[])(PersonsPhone&){
    [](PersonsPhone&) {},
    &LeaveMatch,
    &LoseConnection,
    &ShareWithFriend,
    [](PersonsPhone& phone) { phone.PutAway(6.0); },
    [](PersonsPhone& phone) { phone.LogInAgain(); },
};

void Owner::GoOn()
{
    if (phone.Shows(MenuType::MatchSettings)) {
        auto& vote = *phone.ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings);
        vote.wrapper->UpdatePosition(); // as if it was drawn, because the page slides in
        if (!vote.hasChosen)
            vote.OnClickMode(mode);
    } else if (phone.Shows(MenuType::Unlocked)) {
        phone.person.Press("BTN_Continue");
    } else if (phone.Shows(MenuType::Tips)) {
        phone.ui.GetCurrentMenu()->UIResponse_Close();
    }
    if (!phone.IsPlaying()) {
        fight.ReleaseAll();
        roundBegan = phone.Now();
        return;
    }
    fight.Fight(own);
    if (phone.Now() > roundBegan + 3.0 && ServerConfig::ins.mGameMode != GameMode::golden)
        EndRound(phone);
}

// Waits for the other owner.
void Owner::Meet()
{
    ++meetings;
    const auto signal = [&](bool ofFirst) { return fmt::format("<{} {} {}>", seed, meetings, ofFirst); };
    phone.Signal(signal(isFirst));
    ASSERT_TRUE(phone.Until([&] { return phone.HasSignal(signal(!isFirst)); }, 200.0));
}

void Owner::EnterRoom(bool isRanked)
{
    if (!isRanked)
        return phone.OpenRoom();
    ASSERT_TRUE(phone.Press("Ranked"));
    ASSERT_TRUE(phone.Press("Continue"));
}

// The first owner invites the second one from the list of friends.
void Owner::FormParty(bool isRanked)
{
    if (isFirst) {
        EnterRoom(isRanked);
        ASSERT_TRUE(phone.Until([&] {
            const C_FriendData* other = phone.store.getFriend(OtherAccount());
            return other && other->PlayerState == PlayerManager::Online;
        }));
        ASSERT_TRUE(phone.Press("BTN_INVITE"));
        ASSERT_TRUE(phone.Press("Action"));
        ASSERT_TRUE(phone.Until([&] { return phone.Lobby().uiPlayers[1]->gameObject().IsActive(); }));
        LoginHelper::sendChatMsg(2, "Ready?", 0, 0);
    } else {
        auto& toast = *phone.ui.GetMenu<UIMenuToast>(MenuType::Toast);
        ASSERT_TRUE(phone.Until([&] {
            if (phone.ui.IsOverlayMenu(&toast) && toast.typeId == ToastType::InviteGame)
                toast.onClickOK();
            return phone.Lobby().WhatIsShown().party;
        }));
    }
    phone.Wait(1.0);
}

void Owner::PlayMatch(GameMode votes, int incidents)
{
    mode = votes;
    const bool isRanked = common.Range(0, 4) == 0, isParty = common.Range(0, 4) > 0;
    const auto hasCome = Moments[common.Range(0, int(std::size(Moments)))];
    const auto happen = Incidents[common.Range(0, incidents)];
    const bool isUnlucky = common.Range(0, 2) == int(isFirst), playsAgain = common.Range(0, 2) == 0;
    const auto hasLeft = [&] { return phone.store.players.empty(); };

    ASSERT_NO_FATAL_FAILURE(Meet());
    ASSERT_NO_FATAL_FAILURE(isParty ? FormParty(isRanked) : EnterRoom(isRanked));
    if (isFirst || !isParty) {
        ASSERT_TRUE(phone.Press("BTN_START"));
    }
    ASSERT_TRUE(phone.Until([&] { return !hasLeft(); }));
    ASSERT_NO_FATAL_FAILURE(PlayUntil([&] { return hasCome(phone) || hasLeft(); }));
    if (isUnlucky) {
        ASSERT_NO_FATAL_FAILURE(happen(phone));
    }
    ASSERT_NO_FATAL_FAILURE(PlayUntil([&] { return phone.Shows(MenuType::MatchEnd) || hasLeft(); }));
    if (playsAgain && !hasLeft()) {
        phone.Wait(isFirst ? 0.0 : 3.0);
        ASSERT_TRUE(PlayAgain(phone));
        phone.Wait(1.0);
    }
    ASSERT_NO_FATAL_FAILURE(ReturnToLobby());
}

// Leaves the last screen, the next search and the party. Then waits until all suggestions to follow somebody
// have come.
void Owner::ReturnToLobby()
{
    double returnedAt = phone.Now();
    ASSERT_TRUE(phone.Until([&] {
        const UIMenuLobby::Shown shown = phone.Lobby().WhatIsShown();
        const bool isInLobby = phone.Shows(MenuType::Lobby);
        if (phone.Shows(MenuType::MatchEnd)) {
            for (std::string_view button : {"Continue", "Quit"})
                phone.person.Press(button);
        } else if (phone.Shows(MenuType::Toast)) {
            phone.ui.RemoveAllOverlayMenu(true);
        } else if (phone.Shows(MenuType::RankLobby)) {
            phone.ui.GetCurrentMenu()->OnBack();
        } else if (phone.Shows(MenuType::Unlocked) || phone.Shows(MenuType::Tips)) {
            GoOn();
        } else if (!phone.store.players.empty()) {
            LeaveMatch(phone); // the next one has already begun
        } else if (shown.cancel) {
            phone.Lobby().OnClickToCancelMatch();
        } else if (!shown.main) {
            phone.Lobby().OnClickToBack();
        }
        if (!isInLobby || !shown.main || !ServerConfig::ins.mLogin)
            returnedAt = phone.Now();
        return phone.Now() > returnedAt + 8.0;
    })) << "from "
        << NameOf(phone.ui.GetCurrentMenu()->MenuID);
    phone.ui.RemoveAllOverlayMenu(true);
}

void Owner::SpendEvening()
{
    SettingsManager::Instance().ChangeRules().discsHaveKnockback = false; // for local matches
    OwnProfile::ChangeName(isFirst ? "Ann" : "Ben");
    LoginHelper::MakeFriend(OtherAccount());
    LoginHelper::sendChatMsg(1, "Hello!", OtherAccount(), OtherAccount());
    phone.Wait(1.0);
    for (int match = 0; match < 2; ++match)
        ASSERT_NO_FATAL_FAILURE(PlayMatch(GameMode(common.Range(0, 3)), int(std::size(Incidents))));
}

void Owner::PlayOnline()
{
    // Without the last incident: when the server disconnects the phone depends on its last heartbeat.
    PlayMatch(GameMode(seed % 3), int(std::size(Incidents)) - 1);
}

void Owner::LogInAgain()
{
    ASSERT_NO_FATAL_FAILURE(SpendEvening());
    ASSERT_NO_FATAL_FAILURE(LoseConnection(phone));
    phone.Wait(1.0);
}

void Owner::LookAround()
{
    phone.Wait(1.0);
    for (std::string_view button : {"Chat", "Private", "BTN_CLOSE", "Friends", "BTN_BACK", "Ranked"})
        ASSERT_TRUE(phone.Press(button)) << button;
    phone.Wait(1.0);
    phone.ui.GetCurrentMenu()->OnBack();
    phone.OpenRoom();
    for (std::string_view button : {"BTN_INVITE", "BTN_BACK"})
        ASSERT_TRUE(phone.Press(button)) << button;
    LoseConnection(phone);
    phone.Wait(1.0);
}

void Owner::PlayAlone()
{
    for (std::string_view button : {"Single", "BTN_NEXT", "BTN_ADD", "BTN_READY", "BTN_Fight"})
        ASSERT_TRUE(phone.Press(button)) << button;
    for (int round = 0; round < 2; ++round) {
        ASSERT_NO_FATAL_FAILURE(PlayUntil([&] { return phone.Shows(MenuType::RoundEnd); }));
        ASSERT_TRUE(phone.Press("Continue"));
    }
}

void EventfulMatches(Settings& settings)
{
    settings.roomSize = 4;
    settings.killGoal = 6;
    settings.teamGoal = 4; // enough rounds for the first powerup cards
    settings.goldenGoal = 2;
    settings.goldenTime = 1.0f;
    settings.matchWait = settings.loneWait = 3.0f; // so that both players get into the same match
    settings.powerTime = 3.0f;
    settings.powerupsFromRound = 2;
}

using Part = void (Owner::*)();

// Expects that `past` doesn't change how `present` goes: everything that the phones show and send in it must
// be the same if their programs are started again in between.
void ExpectNoInfluence(int seed, Part past, Part present, bool isAfterLogin = false)
{
    const StoredFiles::TemporaryFolder folder;
    const auto fileOf = [&](bool isFirst, bool restarts) {
        return folder.path / fmt::format("{}{}", isFirst ? "first" : "second", restarts ? "-restarted" : "");
    };
    for (const bool restarts : {true, false}) {
        const auto play = [&](PersonsPhone& phone, bool isFirst) {
            SettingsManager::Instance().LoadModifiedMatchSettings(); // as the app does at its start
            if (!phone.isRestarted) {
                (Owner(phone, isFirst, seed).*past)();
                if (restarts && !testing::Test::HasFailure())
                    phone.Restart();
            }
            if (testing::Test::HasFailure())
                return;
            phone.Synchronise();
            const auto record = PhoneRecord::Begin(phone, fileOf(isFirst, restarts), isAfterLogin);
            (Owner(phone, isFirst, seed + 1000).*present)();
            record->End();
        };
        Phones phones(EventfulMatches);
        phones.areInTurn = true;
        phones.Play({[&](PersonsPhone& phone) { play(phone, true); },
                     [&](PersonsPhone& phone) { play(phone, false); }});
    }
    for (const bool isFirst : {true, false}) {
        std::ifstream here(fileOf(isFirst, false)), fresh(fileOf(isFirst, true));
        std::string line, freshLine;
        int same = -1;
        do {
            ++same;
            line = freshLine = "the end";
            std::getline(here, line);
            std::getline(fresh, freshLine);
        } while (here && fresh && line == freshLine);
        EXPECT_GT(same, 200) << "too little has happened"; // a phone may leave before the first round
        EXPECT_EQ(line, freshLine) << "first difference on phone " << (isFirst ? 1 : 2)
                                   << "; the second line is that of the restarted program";
    }
}

} // namespace

TEST(OnlineLeftovers, AnOnlineMatchGoesLikeTheFirst)
{
    PlayTries(4, [](int seed) {
        ExpectNoInfluence(seed, &Owner::SpendEvening, &Owner::PlayOnline);
        return "";
    });
}

TEST(OnlineLeftovers, ALoginIsLikeTheFirst)
{
    PlayTries(2, [](int seed) {
        ExpectNoInfluence(seed, &Owner::LogInAgain, &Owner::LookAround, true);
        return "";
    });
}

TEST(OnlineLeftovers, ALocalMatchAfterAnOnlineMatchGoesLikeTheFirst)
{
    PlayTries(1, [](int seed) {
        ExpectNoInfluence(seed, &Owner::SpendEvening, &Owner::PlayAlone);
        return "";
    });
}
