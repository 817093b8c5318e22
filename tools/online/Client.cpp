// A real client without picture or sound, whose player is controlled by a bot.
#include "app/MatchRunner.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "tools/online/IgnoredMessage.h"
#include "tools/online/SnapshotWriter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UILobbyPlayer.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuPause.h"

#include <unistd.h>

namespace {

class Client : public ServerConnection {
public:
    explicit Client(const ClientPlan& given)
        : plan(given), ignored(given.ignore.empty() ? nullptr : &IgnoredMessage::Find(given.ignore))
    {}

    void Login(int64_t key)
    {
        Call<G2C_LoginGate>(C2G_LoginGate{{}, key});
        Call<G2C_MatchResult>(
            C2G_StartMatch{{},
                           int(GameMode::team),
                           int(MatchmakingType::Normal),
                           GamerBundle{0, fmt::format("P{}", plan.number), plan.number * 3, 0}});
    }

    // Every client gives the powerup to all fighters, so no message is needed.
    void GivePower() const
    {
        if (plan.power == PowerupType::None || !GameManager::IsPlaying())
            return;
        for (Player* player : GameManager::Instance().players)
            if (!player->HasPowerup(plan.power))
                player->StartPowerup(plan.power);
    }

    // Both become true when the first map is known, and isToStart false again when the match is started.
    bool hasStarted = false, isToStart = false;
    // Adds what this client knows only from the server's messages.
    void AddServerState(Snapshot& snapshot) const
    {
        snapshot.phase = int(phase);
        snapshot.isSettled = phase == ServerGameState::Settle || phase == ServerGameState::GameOver;
        for (size_t place = 0; place < Places; ++place) {
            snapshot.fighters[place].deaths = deaths[place];
            snapshot.fighters[place].killer = killers[place];
        }
    }

protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        if (ignored && ignored->Matches(kind, message))
            return;
        if (const auto* room = As<Actor_GamerEnterRoom_Ntt>(kind, message)) {
            PlayerManager::Instance().ClearPlayer();
            PlayerManager::Instance().setMyPlayer(*room->MyGamer);
            for (const GamerInfo& gamer : room->Gamers)
                PlayerManager::Instance().AddPlayer(gamer);
            return; // otherwise the lobby, which isn't open here, would react too
        }
        if (const auto* state = As<Actor_SyncGameState_Ntt>(kind, message)) {
            phase = ServerGameState(state->GameState);
            if (phase == ServerGameState::ModeVote)
                Send(C2MP_Actor_SelectMode_Ntt{{}, int(plan.mode)});
        }
        if (const auto* vote = As<MP2C_Actor_ModeVoteResult_Ntt>(kind, message)) {
            ServerConfig::ins.mGameMode = GameMode(vote->Mode);
            ServerConfig::ins.mMatchScoreGoal = vote->Score;
        }
        if (const auto* teams = As<MP2C_Actor_SyncTeam_Ntt>(kind, message)) {
            for (int64_t user : teams->Team0)
                PlayerManager::Instance().getPlayer(user)->teamId = Teams::One;
            for (int64_t user : teams->Team1)
                PlayerManager::Instance().getPlayer(user)->teamId = Teams::Two;
        }
        if (const auto* change = As<MP2C_Actor_MapChange_Ntt>(kind, message)) {
            phase = ServerGameState::Ready;
            deaths = killers = {};
            if (!hasStarted) {
                hasStarted = isToStart = true;
                ServerConfig::ins.mMapId = change->MapInfo->MapId;
                ServerConfig::ins.mSeed = change->MapInfo->RandomSeed;
            }
        }
        const auto* kill = As<MP2C_Actor_Kill>(kind, message);
        const Player* victim = kill ? GameManager::Instance().getPlayer(kill->Killed) : nullptr;
        // Only new deaths count: a client that joined late also gets the messages about earlier ones.
        const bool wasAlive = victim && !victim->IsDead();
        ServerConnection::OnMessage(kind, message);
        if (wasAlive)
            NoteDeath(victim);
    }

private:
    static int PlaceOf(const Actor* actor)
    {
        return actor && actor->userInfo ? actor->userInfo->RoomIndex : -1;
    }
    void NoteDeath(const Player* victim)
    {
        if (!victim || !victim->IsDead())
            return;
        const size_t place = size_t(PlaceOf(victim));
        ++deaths[place];
        killers[place] = PlaceOf(victim->killer);
    }

    ClientPlan plan;
    const IgnoredMessage* ignored;
    ServerGameState phase = ServerGameState::None;
    std::array<int, Places> deaths{}, killers{}; // in this round, by the victim's place
};

// Lets a bot control the player, and returns the bot.
PlayerAI& AddBotControl(Player& player)
{
    player.Get<LocalController>()->playerInput = nullptr;
    auto& bot = player.gameObject().Add<PlayerAI>();
    bot.InitPathSettings();
    bot.botDifficulty = BotDifficulty::hard;
    return bot;
}

void StartMatch(const ClientPlan& plan)
{
    SettingsManager& settings = SettingsManager::Instance();
    settings.MatchSettings = {};
    settings.MatchSettings.includeTutorial = false;
    settings.GameOptions.teachMode = settings.GameOptions.showButtonHints = false;
    settings.SelectMatchType(plan.mode);
    settings.PrepareMatchLength();

    UIManager& ui = UIManager::Instance();
    auto& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    lobby.ResetAllPlayers();
    size_t next = 0;
    for (const auto& info : PlayerManager::Instance().players) {
        UILobbyPlayer& slot = *lobby.uiPlayers[next++];
        if (PlayerManager::Instance().checkPlayerIsMe(info->UserID)) {
            slot.SelectGridCell(lobby.GetAvailableGridCell(info->CharacterId));
            slot.SetReadyState(UILobbyPlayer::ReadyState::Ready);
        } else {
            slot.SetRemote(info->CharacterId, info->HeadId);
        }
        slot.SetTeam(info->teamId);
        slot.userInfo = info;
    }
    settings.numPlayers = 1;
    settings.numBots = 1; // otherwise there is no path-finding for the bot that controls the player
    ui.uiLoadingOverlay = nullptr;
    ui.WaitForMatchStartThenClose(nullptr, false);

    AddBotControl(GameManager::Instance().getMyPlayer());
}

// Lets further players join at this client, as if they pressed Start, until there are `people`. Their bots
// are enabled only while this client simulates their fighters.
void LetFriendsPlay(int people)
{
    GameManager& game = GameManager::Instance();
    if (people < 2 || !GameManager::IsPlaying())
        return;
    PlayerAI* free = nullptr;
    int there = 0;
    for (Player* player : game.players) {
        auto* brain = player->Get<PlayerAI>();
        if (!player->Get<LocalController>()) {
            free = brain && brain->IsEnabled() ? brain : free;
            continue;
        }
        ++there;
        if (!brain)
            AddBotControl(*player).Init();
        else if (player->IsControlledHere() != brain->IsEnabled())
            brain->SetEnabled(player->IsControlledHere());
    }
    if (free && there < people)
        game.Start(game.TakeOverAI(free, there));
}

void HandleEvent(SharedMemory::Event event, const Client& client)
{
    if (event == SharedMemory::Event::Leaves) {
        auto* pause = As<UIMenuPause>(UIManager::Instance().GetMenu(MenuType::Pause));
        if (client.hasStarted && pause)
            pause->UIResponse_Quit();
        else
            LoginHelper::LeaveGame();
    } else if (event != SharedMemory::Event::None) {
        World::Current().Get<Screen>().TellBackground(event == SharedMemory::Event::Sleeps);
    }
}

// Waits until the tool asks for the next frames. Returns false if the match is over or the tool has ended.
bool WaitForFrames(SharedMemory& memory)
{
    timespec latest{};
    do {
        if (getppid() != memory.tool)
            return false;
        clock_gettime(CLOCK_REALTIME, &latest);
        latest.tv_sec += 1;
    } while (sem_timedwait(&memory.play, &latest) != 0);
    return !memory.mustExit;
}

} // namespace

void PlayAsClient(SharedMemory& memory, const ClientPlan& plan)
{
    StoredFiles::TemporaryStorage stored;
    MatchRunner runner;
    UIManager::Instance().PopAllMenus(); // otherwise the lobby would react to the room's messages
    for (Random* random : {&Random::Synced(), &Random::Effects(), &Random::Local()})
        random->Seed(plan.seed * 10 + plan.number);
    ServerConfig& online = ServerConfig::ins;
    online.mRemoteMode = online.mInit = online.mConnect = online.mLogin = true;
    online.mEvent.clear();
    auto line = std::make_shared<Client>(plan);
    LoginHelper::gate = line;

    bool isLoggedIn = false;
    double nextBeat = 0.0;
    SnapshotWriter writer;
    const Snapshot* shown = &memory.frames[0].snapshot;
    while (WaitForFrames(memory)) {
        if (!std::exchange(isLoggedIn, true))
            line->Login(memory.loginKey);
        for (SharedMemory::Frame& frame : std::span(memory.frames, size_t(memory.count))) {
            if (frame.seconds == 0.0) {
                frame.snapshot = *shown;
                frame.sizeOut = 0;
                continue;
            }
            if (frame.sizeIn)
                line->Receive({frame.bytesIn, frame.sizeIn});
            if (std::exchange(line->isToStart, false))
                StartMatch(plan);
            HandleEvent(std::exchange(memory.event, SharedMemory::Event::None), *line);
            if (runner.world.clock.real >= nextBeat) {
                nextBeat = runner.world.clock.real + 3.0;
                line->Call<R2C_HeartBeat>(C2R_HeartBeat());
            }
            line->GivePower();
            LetFriendsPlay(plan.friends);
            runner.world.Frame(frame.seconds);
            frame.sizeOut = std::min(line->outgoing.size(), SharedMemory::Capacity);
            line->outgoing.copy(frame.bytesOut, frame.sizeOut);
            line->outgoing.erase(0, frame.sizeOut);
            writer.Write(frame.snapshot);
            line->AddServerState(frame.snapshot);
            shown = &frame.snapshot;
        }
        sem_post(&memory.played);
    }
}
