// Writes down what a phone shows, what its menus read and what it sends, whenever it changes. Two records
// must be equal if the same has happened, whatever the phone was used for before.
#pragma once

#include "arena/Camera3D.h"
#include "engine/data/Random.h"
#include "engine/data/WholeRecord.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "online/BattleOverData.h"
#include "online/ChatData.h"
#include "online/HeartBeatComponent.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "online/StateAge.h"
#include "protocol/messages/AccountMessages.h"
#include "services/voice/VoiceChatController.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "tests/play/Phones.h"
#include "throwables/Projectile.h"

#include <fstream>
#include <regex>
#include <set>

namespace detail {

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
concept IsListed = requires { sizeof(Fields<T>); };

template <class T>
constexpr bool AreAllListed()
{
    int listed = 0;
    Unconstructed<T> storage;
    Fields<T>::VisitFields(storage.record, [&](std::string_view, auto&) { ++listed; });
    return listed == MemberCount<T>();
}
static_assert(AreAllListed<ServerConfig>() && AreAllListed<UserInfo>() && AreAllListed<RoleData>(),
              "list the new field above");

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
constexpr std::string_view AlwaysKept[]{"/Packages/",
                                        "PlayerManager.mServerTime",
                                        "PlayerManager.profilesReceived",
                                        "ServerConfig.mGoldenDiscTime",
                                        "ServerConfig.mPowerUpPosSeed",
                                        "ServerConfig.mPowerUpTypeSeed"};
constexpr std::string_view KeptUntilLogin[]{"/MenuChat/", "PlayerManager.chat"};
constexpr std::string_view KeptUntilOnlineMatch[]{"PlayerManager.roleData.info",
                                                  "PlayerManager.roleData.roomId",
                                                  "PlayerManager.teamMatchEndCount",
                                                  "ServerConfig.mGameMode",
                                                  "ServerConfig.mMapId",
                                                  "ServerConfig.mMatchScoreGoal",
                                                  "ServerConfig.mMatchType",
                                                  "ServerConfig.mSeed",
                                                  "ServerConfig.mSelectModeTime"};

} // namespace detail

class PhoneRecord {
public:
    PhoneRecord(PersonsPhone& ofPhone, const std::filesystem::path& file, bool afterLogin)
        : phone(ofPhone), out(file), isAfterLogin(afterLogin)
    {
        Camera3D::Instance().steadicamStrength = 0.0f; // its sway goes on from match to match
        GameOptions& options = SettingsManager::Instance().GameOptions;
        options.screenShakeEnabled = options.showButtonHints = options.teachMode = false;
        phone.world.Get<InputMapping>().lastUsed = InputKind::Fingers;
        phone.world.Get<Selection>().HideFocus();
        Projectile::discCountId = 0;
        for (HeartBeatComponent* heartbeat : phone.world.FindAll<HeartBeatComponent>())
            heartbeat->HeartBeatTimer = 0.0f;
        StateAge::Reset();
        // Game time stands still in the lobby until UIMenuUnlocked has been shown over it. Only the idle
        // animation of new fighters would show this, since their first frame still belongs to the lobby.
        phone.world.clock.SetScale(0.0f);
    }
    static std::shared_ptr<PhoneRecord> Begin(PersonsPhone& phone, const std::filesystem::path& file,
                                              bool afterLogin)
    {
        auto record = std::make_shared<PhoneRecord>(phone, file, afterLogin);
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
        const std::pair<GameState, const UIMenuBase*> before = situation;
        situation = {phone.match.gameState, phone.ui.GetCurrentMenu()};
        if (situation != before || phone.match.gameState == GameState::Menu)
            // Faces and effects in the menus may have drawn a different number of values.
            for (Random* random : {&Random::Effects(), &Random::Local()})
                random->Seed(frames);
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
        // In menus and while a level loads, the arena is covered.
        const bool showsArena = isInMatch && phone.match.gameState != GameState::Loading;
        for (const Camera* camera : drawn.cameras) {
            if (!showsArena)
                continue;
            const Vec3 at = camera->Position();
            shown[PathOf(camera->gameObject())] +=
                fmt::format(" at {:.1f}, {:.1f}, {:.1f} {}", at.x, at.y, at.z, camera->fieldOfView);
        }
        std::map<std::string, std::multiset<std::string>> renderers; // in any order
        const auto add = [&](const Renderer& renderer) {
            const Vec3 at = renderer.Position();
            if (renderer.isVisible && showsArena)
                renderers[PathOf(renderer.gameObject())].insert(
                    fmt::format("{} at {:.2f}, {:.2f}", renderer.material, at.x, at.y));
        };
        for (const MeshRenderer* mesh : drawn.meshes)
            add(*mesh);
        for (const SpriteRenderer* sprite : drawn.sprites)
            add(*sprite);
        for (const auto& [path, looks] : renderers)
            shown[path] += detail::ToText(looks);
        AddFields("ServerConfig", ServerConfig::ins);
        AddFields("PlayerManager", phone.store);
        for (const int type : {0, 1, 2})
            AddFields(fmt::format("PlayerManager.chat{}", type), phone.store.GetChatDatas(type));
        if (const VoiceChatController* voice = VoiceChatController::ins)
            shown["Voice room"] = fmt::format(" {} {}", voice->RoomId(), detail::ToText(voice->uuidList));
        shown["Rules"] = " " + detail::ToText(SettingsManager::Instance().MatchSettings);
        Drop(detail::AlwaysKept);
        if (!isAfterLogin)
            Drop(detail::KeptUntilLogin);
        if (!isInMatch || !ServerConfig::ins.mRemoteMode)
            Drop(detail::KeptUntilOnlineMatch);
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
        if constexpr (detail::IsListed<T>)
            detail::Fields<T>::VisitFields(value, [&](std::string_view field, auto& inner) {
                AddFields(fmt::format("{}.{}", name, field), inner);
            });
        else
            shown[name] = " " + WithoutIds(detail::ToText(value));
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
    std::pair<GameState, const UIMenuBase*> situation;
    std::map<std::string, std::string> shown;
};
