// A real client without picture or sound, whose human is played by a bot.
#include "arena/LevelManager.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/MatchRunner.h"
#include "core/Scoreboard.h"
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
#include "tools/online/Seat.h"
#include "ui/framework/UILoadingOverlay.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UILobbyPlayer.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuPause.h"

#include <unistd.h>

using MenuType = UIMenuBase::MenuType;

namespace {

class Client : public ServerConnection {
public:
    explicit Client(const ClientPlan& given) : plan(given) {}

    void Login(int64_t key)
    {
        Call<G2C_LoginGate>(C2G_LoginGate{{}, key});
        Call<G2C_MatchResult>(
            C2G_StartMatch{{}, 1, 0, GamerBundle{0, fmt::format("P{}", plan.number), plan.number * 3, 0}});
    }

    bool hasStarted = false, isToStart = false; // the first map is known
    ServerGameState phase = ServerGameState::None;
    std::array<int, Places> deaths{}, killers{}; // of the round

protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        if (const auto* room = As<Actor_GamerEnterRoom_Ntt>(kind, message)) {
            PlayerManager::Instance().ClearPlayer();
            PlayerManager::Instance().setMyPlayer(*room->MyGamer);
            for (const GamerInfo& gamer : room->Gamers)
                PlayerManager::Instance().AddPlayer(gamer);
        }
        if (const auto* state = As<Actor_SyncGameState_Ntt>(kind, message)) {
            phase = ServerGameState(state->GameState);
            if (phase == ServerGameState::ModeVote)
                Send(C2MP_Actor_SelectMode_Ntt{{}, plan.mode});
        }
        if (const auto* vote = As<MP2C_Actor_ModeVoteResult_Ntt>(kind, message)) {
            ServerConfig::ins.mGameMode = vote->Mode;
            ServerConfig::ins.mMatchScoreGoal = vote->Score;
        }
        if (const auto* teams = As<MP2C_Actor_SyncTeam_Ntt>(kind, message)) {
            for (int64_t user : teams->Team0)
                PlayerManager::Instance().getPlayer(user)->teamId = 1;
            for (int64_t user : teams->Team1)
                PlayerManager::Instance().getPlayer(user)->teamId = 2;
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
        const bool wasAlive = victim && !victim->IsDead(); // who came late is told again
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
    template <class Message>
    static const Message* As(const MessageKind& kind, const void* message)
    {
        return kind.opcode == Message::opcode ? static_cast<const Message*>(message) : nullptr;
    }

    ClientPlan plan;
};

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
    settings.numBots = 1; // or his bot's hands would find no way
    ui.uiLoadingOverlay = nullptr;
    ui.WaitForMatchStartThenClose(nullptr, false);

    // A bot's hands in place of thumbs.
    Player& own = GameManager::Instance().getMyPlayer();
    own.Get<LocalController>()->playerInput = nullptr;
    auto& hands = own.gameObject().Add<PlayerAI>();
    hands.InitPathSettings();
    hands.botDifficulty = BotDifficulty::hard;
}

void Meet(Seat::Event event, const Client& client)
{
    if (event == Seat::Event::Leaves) {
        auto* pause = As<UIMenuPause>(UIManager::Instance().GetMenu(MenuType::Pause));
        if (client.hasStarted && pause)
            pause->UIResponse_Quit();
        else
            LoginHelper::LeaveGame();
    } else if (event != Seat::Event::None) {
        World::Current().Get<Screen>().TellBackground(event == Seat::Event::Sleeps);
    }
}

void Look(const Client& client, Glimpse& glimpse)
{
    const GameManager& game = GameManager::Instance();
    Scoreboard& scores = Scoreboard::Instance();
    const UIMenuBase* menu = UIManager::Instance().GetCurrentMenu();
    const std::string& level = LevelManager::Instance().currentScene;
    glimpse.round = scores.roundNumber;
    glimpse.state = int(game.gameState);
    glimpse.phase = int(client.phase);
    glimpse.isSettled = client.phase == ServerGameState::Settle || client.phase == ServerGameState::GameOver;
    glimpse.isOver = menu && menu->MenuID == MenuType::MatchEnd;
    glimpse.winner = -1;
    glimpse.level[level.copy(glimpse.level, sizeof glimpse.level - 1)] = 0;
    glimpse.fighters = {};
    for (const Player* player : game.players) {
        const size_t place = size_t(player->userInfo->RoomIndex);
        const int row = scores.GetRowID(*player);
        glimpse.fighters[place] = {true,
                                   player->IsDead(),
                                   player->Decides(),
                                   player->isSpawningIn,
                                   player->Position().x,
                                   player->Position().y,
                                   player->HasDiscs(),
                                   player->activePowerup,
                                   scores.GetMatchScore(row).Net(),
                                   client.deaths[place],
                                   client.killers[place],
                                   player->IsFrozen(),
                                   player->isOnFire,
                                   int(player->HasGoldenDisc())};
        if (scores.matchWinners.size() == 1 && scores.matchWinners.front() == row)
            glimpse.winner = SettingsManager::Instance().teamMatch ? player->team : int(place);
    }
}

} // namespace

void PlayAsClient(Seat& seat, const ClientPlan& plan)
{
    StoredFiles::ForThisRun stored;
    MatchRunner runner;
    UIManager::Instance().PopAllMenus(); // the lobby would lead the room by itself
    for (Random* random : {&Random::Play(), &Random::Show(), &Random::Bots()})
        random->Seed(plan.seed * 10 + plan.number);
    ServerConfig& online = ServerConfig::ins;
    online.mRemoteMode = online.mInit = online.mConnect = online.mLogin = true;
    online.mEvent.clear();
    auto line = std::make_shared<Client>(plan);
    LoginHelper::gate = line;

    bool isLoggedIn = false;
    double nextBeat = 0.0;
    while (true) {
        sem_wait(&seat.play);
        if (seat.isLast)
            _exit(0);
        if (!std::exchange(isLoggedIn, true))
            line->Login(seat.key);
        if (seat.sizeIn)
            line->Receive({seat.bytesIn, seat.sizeIn});
        if (std::exchange(line->isToStart, false))
            StartMatch(plan);
        Meet(seat.event, *line);
        if (runner.world.clock.real >= nextBeat) {
            nextBeat = runner.world.clock.real + 3.0;
            line->Call<R2C_HeartBeat>(C2R_HeartBeat());
        }
        runner.world.Frame(seat.passed);
        seat.sizeOut = std::min(line->outgoing.size(), Seat::Room);
        line->outgoing.copy(seat.bytesOut, seat.sizeOut);
        line->outgoing.erase(0, seat.sizeOut);
        Look(*line, seat.glimpse);
        sem_post(&seat.played);
    }
}
