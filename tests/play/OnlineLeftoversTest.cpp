// What happened before must not change the next online match, the next login, or a local match after an
// online one. Each test plays the same twice: once right after an eventful evening, and once after the same
// evening, but with the programs on all phones started again in between. Everything that the players see,
// what the menus read and all messages that the phones send must be the same.
#include "arena/Camera3D.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/WholeRecord.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "online/BattleOverData.h"
#include "online/ChatData.h"
#include "online/LoginHelper.h"
#include "online/OwnProfile.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "online/StateAge.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "services/voice/VoiceChatController.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "tests/play/QuickMatch.h"
#include "tests/play/RandomFightInput.h"
#include "ui/people/WorldRecruit.h"

#include <fstream>
#include <regex>

namespace {

// The fields of what the client knows about online play. The test doesn't compile if one is missing here.
template <class T>
struct Fields;
template <>
struct Fields<ServerConfig> {
    FIELDS(ServerConfig, mDefaultRemoteMode, mRemoteSelect, mRemoteMode, mTeachLevel, mVoiceChat, mOpenBot,
           mEvent, mInit, mConnecting, mConnect, mLogin, mReConnect, mStopServer, mLoginIP,
           mUseLoadResFromWeb, mCheckUpdate, mMatchType, mGameMode, mMatchScoreGoal, mGoldenDiscTime,
           mHostUserId, mMapId, mSeed, mServerGameState, mServerGameLoadOK, mSelectModeTime, mPowerUpTypeSeed,
           mPowerUpPosSeed, mGameOver, mWinPlayerId, mGameRounds, mGameRank, isDominant, mAgainMatchGame,
           mInviteList, mRecruitTime)
};
template <>
struct Fields<UserInfo> {
    FIELDS(UserInfo, UserID, UserName, CharacterId, HeadId, RoomIndex, isBot, botDifficulty, teamId,
           AccountID, Score, Rank)
};
template <>
struct Fields<RoleData> {
    FIELDS(RoleData, info, AccountID, Name, rankScore, protectScore, protect, credit, NoramlFininshCount,
           RankFininshCount, headIndex, likesCount, roomId)
};
template <>
struct Fields<PlayerManager> {
    FIELDS(PlayerManager, mInit, profilesReceived, mServerTime, roleData, players, settleRank, friendFansData,
           friendIdolsData, teamList, chatFriendsNum, teamMatchEndCount)
};

template <class T>
concept IsListed = requires
{
    sizeof(Fields<T>);
};

template <class T>
constexpr bool AreAllListed()
{
    int listed = 0;
    detail::Unconstructed<T> storage;
    Fields<T>::VisitFields(storage.record, [&](std::string_view, auto&) { ++listed; });
    return listed == detail::MemberCount<T>();
}
static_assert(AreAllListed<ServerConfig>() && AreAllListed<UserInfo>() && AreAllListed<RoleData>());

// Returns the values of a record with FIELDS, or of anything that consists of such records.
template <class T>
std::string ToText(const T& value)
{
    std::string text;
    if constexpr (std::is_arithmetic_v<T>) {
        text = fmt::format("{}", value);
    } else if constexpr (std::is_enum_v<T>) {
        text = fmt::format("{}", int(value));
    } else if constexpr (std::is_convertible_v<T, std::string>) {
        text = value;
    } else if constexpr (HasFields<T>) {
        T::VisitFields(value, [&](std::string_view name, auto& field) {
            text += fmt::format("{}={} ", name, ToText(field));
        });
    } else if constexpr (IsListed<T>) {
        Fields<T>::VisitFields(value, [&](std::string_view name, auto& field) {
            text += fmt::format("{}={} ", name, ToText(field));
        });
    } else if constexpr (requires { value.begin(); }) {
        for (const auto& entry : value)
            text += "[" + ToText(entry) + "]";
    } else if constexpr (requires { value.first; }) {
        text = ToText(value.first) + ": " + ToText(value.second);
    } else if constexpr (requires { *value; }) {
        text = value ? ToText(*value) : "none";
    }
    return text;
}

// What may depend on the past: always, until the next login, and until the next online match.
constexpr std::string_view ChangesWithTime[]{"/Packages/", "PlayerManager.mServerTime",
                                             "PlayerManager.profilesReceived"};
constexpr std::string_view KeptUntilLogin[]{"/MenuChat/", "PlayerManager.chat"};
constexpr std::string_view KeptUntilOnlineMatch[]{
    "PlayerManager.roleData.info", "PlayerManager.roleData.roomId", "ServerConfig.mGameMode",
    "ServerConfig.mMapId",         "ServerConfig.mMatchScoreGoal",  "ServerConfig.mMatchType",
    "ServerConfig.mSeed",          "ServerConfig.mSelectModeTime"};

// Writes down what a phone shows and sends, whenever it changes.
class Record {
public:
    Record(PersonsPhone& ofPhone, const std::filesystem::path& file, bool afterLogin)
        : phone(ofPhone), out(file), isAfterLogin(afterLogin)
    {
        Camera3D::Instance().steadicamStrength = 0.0f; // its sway goes on from match to match
        GameOptions& options = SettingsManager::Instance().GameOptions;
        options.screenShakeEnabled = options.showButtonHints = options.teachMode = false;
        for (int i = 0; i < 1000; ++i) { // the estimate of the connection's delay is kept, too
            MP2C_Actor_SyncPR_Ntt states;
            states.SyncGamerDatas.push_back({0, GamerData{float(i), 0.0f}});
            StateAge::OnPositionSent({float(i), 0.0f});
            StateAge::OnStatesReceived(states);
        }
    }
    static std::shared_ptr<Record> Begin(PersonsPhone& phone, const std::filesystem::path& file,
                                         bool afterLogin)
    {
        auto record = std::make_shared<Record>(phone, file, afterLogin);
        phone.world.At(Stage::CleanUp, [record] { record->Update(); });
        return record;
    }
    void End() { out.close(); }

private:
    void Update()
    {
        if (!out.is_open())
            return;
        if (LoginHelper::gate)
            NoteSent(LoginHelper::gate->outgoing);
        if (++frames % 6 == 0)
            NoteShown();
    }

    void Note(const std::string& what)
    {
        out << fmt::format("{:.2f} s: {}\n", phone.world.clock.real - start, what);
    }

    void NoteSent(std::string_view bytes)
    {
        const auto number = [&](size_t at) {
            return size_t(uint8_t(bytes[at])) | size_t(uint8_t(bytes[at + 1])) << 8;
        };
        while (bytes.size() >= 4) {
            const size_t length = number(0);
            const MessageKind& kind = *MessageKind::Find(int(number(2)));
            kind.decode(bytes.substr(4, length - 2), kind.received, nullptr);
            if (kind.opcode != C2R_HeartBeat::opcode)
                Note(fmt::format("sends {} {}", kind.name, WithoutIds(kind.dump(kind.received))));
            bytes.remove_prefix(2 + length);
        }
    }

    // Replaces the numbers of requests and bots, which count up as long as the programs run.
    std::string WithoutIds(const std::string& message)
    {
        static const std::regex counted("RpcId: \\d+|\\d{13,}");
        return std::regex_replace(message, counted, "...");
    }

    void NoteShown()
    {
        std::map<std::string, std::string> before = std::exchange(shown, {});
        const RenderWorld& drawn = phone.world.Get<RenderWorld>();
        for (const Canvas* canvas : drawn.canvases)
            Look(canvas->gameObject(), "");
        const bool isInMatch = phone.match.gameState != GameState::Menu;
        for (const Camera* camera : drawn.cameras) {
            if (!isInMatch || phone.match.gameState == GameState::Loading)
                continue;
            const Vec3 at = camera->Position();
            shown[PathOf(camera->gameObject())] +=
                fmt::format(" at {:.3f}, {:.3f}, {:.3f} {}", at.x, at.y, at.z, camera->fieldOfView);
        }
        for (const MeshRenderer* mesh : drawn.meshes)
            AddRenderer(*mesh, PathOf(mesh->gameObject()));
        for (const SpriteRenderer* sprite : drawn.sprites)
            AddRenderer(*sprite, PathOf(sprite->gameObject()));
        AddFields("ServerConfig", ServerConfig::ins);
        AddFields("PlayerManager", phone.store);
        for (const int type : {0, 1, 2})
            AddFields(fmt::format("PlayerManager.chat{}", type), phone.store.GetChatDatas(type));
        if (const VoiceChatController* voice = VoiceChatController::ins)
            shown["Voice room"] = fmt::format(" {} {}", voice->RoomId(), ToText(voice->uuidList));
        shown["Rules"] = " " + ToText(SettingsManager::Instance().MatchSettings);
        Drop(ChangesWithTime);
        if (!isAfterLogin)
            Drop(KeptUntilLogin);
        if (!isInMatch || !ServerConfig::ins.mRemoteMode)
            Drop(KeptUntilOnlineMatch);
        for (const auto& [path, look] : shown)
            if (const auto old = before.find(path); old == before.end() || old->second != look)
                Note(path + ":" + look);
        for (const auto& [path, look] : before)
            if (!shown.contains(path))
                Note(path + " has disappeared");
    }

    template <class T>
    void AddFields(const std::string& name, const T& value)
    {
        if constexpr (IsListed<T>)
            Fields<T>::VisitFields(value, [&](std::string_view field, auto& inner) {
                AddFields(fmt::format("{}.{}", name, field), inner);
            });
        else
            shown[name] = " " + WithoutIds(ToText(value));
    }
    void Drop(std::span<const std::string_view> names)
    {
        std::erase_if(shown, [&](const auto& entry) {
            return std::ranges::any_of(
                names, [&](std::string_view name) { return entry.first.find(name) != std::string::npos; });
        });
    }

    // Adds everything that is visible at and below this object of a menu.
    void Look(const GameObject& object, std::string path)
    {
        const auto* canvas = object.Get<Canvas>();
        const auto* group = object.Get<CanvasGroup>();
        if (!object.IsActive() || (canvas && !canvas->IsEnabled()) || (group && group->alpha <= 0.0f) ||
            object.Scale().x == 0.0f)
            return;
        path += "/" + object.Name();
        if (const auto* graphic = object.Get<Graphic>();
            graphic && graphic->isVisible && graphic->IsEnabled() && graphic->color.a > 0.0f) {
            const Vec2 at = graphic->Rect().LocalToScreen({0.0f, 0.0f});
            if (const auto* text = dynamic_cast<const Text*>(graphic))
                shown[path] += fmt::format(" \"{}\" at {}, {}", text->text, Rounded(at.x), Rounded(at.y));
            else if (const auto* image = dynamic_cast<const Image*>(graphic))
                shown[path] += fmt::format(" {} {:.2f}", image->sprite, image->fillAmount);
        }
        if (const auto* renderer = object.Get<Renderer>(); renderer && renderer->isVisible)
            shown[path] += " " + renderer->material;
        for (int i = 0; i < object.ChildCount(); ++i)
            Look(object.Child(i), path);
    }
    void AddRenderer(const Renderer& renderer, const std::string& path)
    {
        const Vec3 at = renderer.Position();
        if (renderer.isVisible)
            shown[path] += fmt::format(" {} at {:.2f}, {:.2f}", renderer.material, at.x, at.y);
    }

    // Rounds pixels so coarsely that the tiny errors from earlier movements don't matter.
    static int Rounded(float pixels) { return int(std::floor(pixels * 0.1f + 0.033f)) * 10; }
    static std::string PathOf(const GameObject& object)
    {
        return object.Parent() ? PathOf(*object.Parent()) + "/" + object.Name() : object.Name();
    }

    PersonsPhone& phone;
    std::ofstream out;
    const bool isAfterLogin; // the programs have logged in since the past: the chat begins anew, too
    const double start = phone.world.clock.real;
    int frames = 0;
    std::map<std::string, std::string> shown;
};

void EventfulMatches(Settings& settings)
{
    QuickMatches(settings);
    settings.powerupsFromRound = 2;
}

// Two phones whose owners do something and then something else. `isFirst` tells them apart.
using Part = void (*)(PersonsPhone& phone, bool isFirst);

// Expects that `past` doesn't change how `present` goes: everything that the phones show and send in it must
// be the same if their programs are started again in between.
void ExpectNoInfluence(Part past, Part present, bool isAfterLogin = false)
{
    const StoredFiles::TemporaryFolder folder;
    const auto fileOf = [&](bool isFirst, bool restarts) {
        return folder.path / fmt::format("{}{}", isFirst ? "first" : "second", restarts ? "-restarted" : "");
    };
    for (const bool restarts : {true, false}) {
        const auto play = [&](PersonsPhone& phone, bool isFirst) {
            SettingsManager::Instance().LoadModifiedMatchSettings(); // as the app does at its start
            if (!phone.isRestarted) {
                past(phone, isFirst);
                if (restarts && !testing::Test::HasFailure())
                    phone.Restart();
            }
            if (testing::Test::HasFailure())
                return;
            phone.Synchronise();
            const auto record = Record::Begin(phone, fileOf(isFirst, restarts), isAfterLogin);
            present(phone, isFirst);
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
        EXPECT_GT(same, 500) << "too little has happened";
        EXPECT_EQ(line, freshLine) << "first difference on phone " << (isFirst ? 1 : 2)
                                   << "; the second line is that of the restarted program";
    }
}

int64_t OtherAccount(const PersonsPhone& phone)
{
    return phone.store.roleData.AccountID == 1 ? 2 : 1;
}

void FormParty(PersonsPhone& phone, bool isFirst)
{
    if (isFirst) {
        phone.OpenRoom();
        ASSERT_TRUE(phone.Until([] { return ServerConfig::ins.mRecruitTime <= 0.0f; }));
        WorldRecruit::SendInvitation();
        ASSERT_TRUE(phone.Until([&] { return phone.Lobby().uiPlayers[1]->gameObject().IsActive(); }));
    } else {
        phone.JoinPartyFromChat();
    }
    LoginHelper::sendChatMsg(2, "Ready?", 0, 0);
    phone.Wait(1.0);
}

void LeaveLastScreen(PersonsPhone& phone)
{
    ASSERT_TRUE(phone.Until([&] {
        phone.person.Press("BTN_Continue"); // closes the screen for an unlocked item
        phone.person.Press("Continue");
        return phone.person.Press("Quit");
    }));
}

void ReturnToLobby(PersonsPhone& phone)
{
    phone.Wait(8.0);
    phone.ui.RemoveAllOverlayMenu(true);
    if (!phone.Lobby().WhatIsShown().main)
        phone.Lobby().OnClickToBack();
    ASSERT_TRUE(phone.Until([&] { return phone.Lobby().WhatIsShown().main; }));
}

// A party plays a match of another mode, in which the host sleeps for a while and a friend joins at the same
// phone. The next match is ranked, and the host leaves it early.
void SpendEvening(PersonsPhone& phone, bool isFirst)
{
    SettingsManager::Instance().ChangeRules().discsHaveKnockback = false; // for local matches
    OwnProfile::ChangeName(isFirst ? "Ann" : "Ben");
    LoginHelper::MakeFriend(OtherAccount(phone));
    LoginHelper::sendChatMsg(1, "Hello!", OtherAccount(phone), OtherAccount(phone));
    ASSERT_NO_FATAL_FAILURE(FormParty(phone, isFirst));
    if (isFirst) {
        ASSERT_TRUE(phone.Press("BTN_START"));
    }
    ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::MatchSettings); }));
    phone.Wait(0.5);
    phone.ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings)->OnClickMode(GameMode::death);
    ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
    if (isFirst) {
        InputMapping& input = phone.world.Get<InputMapping>();
        for (int pad : {1, 2})
            input.PadConnected(pad, "abc", "Pad", false);
        phone.Wait(0.3);
        for (const bool isDown : {true, false}) {
            input.PadButtonChanged(2, PadButton::Start, isDown);
            phone.Wait(0.3);
        }
        phone.PutAway(6.0);
        for (int pad : {1, 2})
            input.PadDisconnected(pad);
        input.lastUsed = InputKind::Fingers;
    }
    ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
    ASSERT_NO_FATAL_FAILURE(LeaveLastScreen(phone));
    ASSERT_NO_FATAL_FAILURE(ReturnToLobby(phone));

    ASSERT_TRUE(phone.Press("Ranked"));
    ASSERT_TRUE(phone.Press("Continue"));
    ASSERT_TRUE(phone.Press("BTN_START"));
    ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
    if (isFirst) {
        phone.Wait(2.0);
        phone.ui.Pause(nullptr);
        ASSERT_TRUE(phone.Press("Quit"));
    } else {
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
        ASSERT_NO_FATAL_FAILURE(LeaveLastScreen(phone));
    }
    ASSERT_NO_FATAL_FAILURE(ReturnToLobby(phone));
}

// Fights at random for some seconds of each round.
void Fight(PersonsPhone& phone, bool isFirst)
{
    InputMapping& input = phone.world.Get<InputMapping>();
    RandomFightInput fight{[&](size_t control, bool isDown) {
        using enum Key;
        constexpr std::array<Key, RandomFightInput::Count> keys{A, W, D, S, Space, J, K, P};
        input.KeyChanged(keys[control], isDown);
    }};
    Random random(isFirst);
    ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
    phone.Until(
        [&] {
            fight.Fight(random);
            return !phone.IsPlaying();
        },
        6.0);
    fight.ReleaseAll();
}

void PlayOnline(PersonsPhone& phone, bool isFirst)
{
    BeginMatch(phone);
    for (int round = 0; round < 2; ++round) {
        ASSERT_NO_FATAL_FAILURE(Fight(phone, isFirst));
        ASSERT_TRUE(FightUntil(phone, [&] { return !phone.IsPlaying(); }));
    }
    ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::MatchEnd); }));
    phone.Wait(5.0);
}

void LogInAgain(PersonsPhone& phone, bool isFirst)
{
    ASSERT_NO_FATAL_FAILURE(SpendEvening(phone, isFirst));
    ASSERT_NO_FATAL_FAILURE(phone.LogInAgain());
    phone.Wait(1.0);
}

void LookAround(PersonsPhone& phone, bool)
{
    phone.Wait(1.0);
    for (std::string_view button : {"Chat", "Private", "BTN_CLOSE", "Friends", "BTN_BACK", "Ranked"})
        ASSERT_TRUE(phone.Press(button)) << button;
    phone.Wait(1.0);
    phone.ui.GetCurrentMenu()->OnBack();
    phone.OpenRoom();
    for (std::string_view button : {"BTN_INVITE", "BTN_BACK"})
        ASSERT_TRUE(phone.Press(button)) << button;
    phone.Wait(1.0);
}

void PlayAlone(PersonsPhone& phone, bool isFirst)
{
    for (std::string_view button : {"Single", "BTN_NEXT", "BTN_ADD", "BTN_READY", "BTN_Fight"})
        ASSERT_TRUE(phone.Press(button)) << button;
    for (int round = 0; round < 2; ++round) {
        ASSERT_NO_FATAL_FAILURE(Fight(phone, isFirst));
        ASSERT_TRUE(FightUntil(phone, [&] { return phone.Shows(MenuType::RoundEnd); }));
        ASSERT_TRUE(phone.Press("Continue"));
    }
}

} // namespace

TEST(OnlineLeftovers, AnOnlineMatchGoesLikeTheFirst)
{
    ExpectNoInfluence(SpendEvening, PlayOnline);
}

TEST(OnlineLeftovers, ALoginIsLikeTheFirst)
{
    ExpectNoInfluence(LogInAgain, LookAround, true);
}

TEST(OnlineLeftovers, ALocalMatchAfterAnOnlineMatchGoesLikeTheFirst)
{
    ExpectNoInfluence(SpendEvening, PlayAlone);
}
