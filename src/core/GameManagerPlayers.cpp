// Creates, spawns and removes the players of a match. Also decides which fighters are opponents, and counts
// the players or teams that are still alive.
#include "core/GameManager.h"

#include "arena/Camera3D.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingObstacle.h"
#include "bots/PlayerAI.h"
#include "core/Entrant.h"
#include "core/Roster.h"
#include "core/Scoreboard.h"
#include "core/Tags.h"
#include "engine/input/InputMapping.h"
#include "fighters/AlertBar.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "input/RemoteController.h"
#include "online/MsgListener.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/Powerup.h"
#include "throwables/PowerupBar.h"

using ActorState = Actor::ActorState;

void GameManager::CreatePlayer(const Entrant& entrant)
{
    if (players.size() >= maxPlayers) {
        Log::Error("A match can't have more than {0} players. One was left out", maxPlayers);
        return;
    }
    if (!playerTemplate) {
        Log::Error("No player can be created: the player's template is missing");
        return;
    }
    if (!entrant.character || !Roster::Instance().GetCharacterTemplate(entrant.character->characterType)) {
        Log::Error("Player {0} has no character and is left out", entrant.playerID);
        return;
    }

    // Players wait far outside every arena until the round places them.
    float away = 10.0f * float(entrant.playerID) + 1000.0f;
    Player* player = playerTemplate->Make(nullptr, {away, away, Actor::zPos}).Get<Player>();
    players.push_back(player);
    player->gameObject().ForgetPastPoses();

    player->isLocalHuman = entrant.playerType == PlayerType::Human;
    switch (entrant.playerType) {
    case PlayerType::Remote:
        player->isRemote = true;
        player->gameObject().Add<RemoteController>();
        break;
    case PlayerType::Bot: {
        auto& bot = player->gameObject().Add<PlayerAI>();
        bot.InitPathSettings();
        bot.botDifficulty = SettingsManager::Instance().botDifficulty;
        break;
    }
    case PlayerType::Human: {
        auto& controller = player->gameObject().Add<LocalController>();
        controller.SetInputPlayerID(entrant.inputPlayerID);
        controller.player = player;
        if (ServerConfig::ins.mRemoteMode && entrant.userInfo)
            Projectile::SetDiscIdRange(entrant.userInfo->RoomIndex);
        break;
    }
    }
    player->playerType = entrant.playerType;
    player->playerID = entrant.playerID;
    player->team = entrant.team;
    player->isFocus = true;
    player->userInfo = entrant.userInfo;
    player->SetupCharacter(*entrant.character);

    if (UIOffscreenPointer && UIGameplay)
        if (auto* pointer = UIOffscreenPointer->Make(UIGameplay, {0.0f, 0.0f, -2.0f}).Get<OffscreenPointer>())
            pointer->AssignTarget(*player);
}

Sequence GameManager::SpawnPlayer(Ref<Player> player)
{
    SettingsManager& settings = SettingsManager::Instance();
    if (settings.tieBreaker && !Scoreboard::Instance().IsMatchWinner(*player))
        co_return;

    size_t index = size_t(std::find(players.begin(), players.end(), player) - players.begin());
    PowerupBar* powerups = index < powerupBars.size() ? powerupBars[index].Get() : nullptr;
    AlertBar* alert = index < alertBars.size() ? alertBars[index].Get() : nullptr;
    bool areFew = players.size() <= 4;
    Vec3 place = player->Position();

    player->GetReady();
    co_await WaitInOpening(areFew ? 0.4f : 0.35f);

    // The banner delays the start of the round. Online IsBot is the same on all clients, so all of them wait
    // equally long.
    const bool hasBanner = alert && player->IsBot() && !settings.showcaseMode && !settings.trailerMode;
    if (hasBanner)
        alert->ShowAlert(AlertBar::AlertType::PlayerID, 0.0f, 0.0f);

    bool isAway = player->playerInput && player->playerInput->IsAway();
    if (isAway && Player::AreIdlePlayersReplaced() && !settings.trailerMode) {
        Log::Info("too many rounds since last input");
        player->DropInAI();
        co_await WaitInOpening(2.0f);
    } else {
        if (Scoreboard::Instance().IsLeadingPlayer(*player) && player->character)
            player->character->SetFacialExpression(FacialExpression::happy, 0.7f);
        if (hasBanner) { // even if a powerup alert replaced the banner, so that all clients wait equally long
            if ((powerups && powerups->GetNumIcons(PowerupType(player->activePowerup)) > 0) ||
                player->IsPlayerElligibleForAutobalanceShield()) {
                co_await WaitInOpening(areFew ? 0.5f : 0.4f);
                alert->HideAlert(0.0f);
            } else {
                alert->HideAlert(0.7f);
                co_await WaitInOpening(0.2f);
            }
        }
    }

    if (powerups) {
        ShowPowerupBar(*powerups, *player, place, player->IsPlayerElligibleForAutobalanceShield());
        co_await WaitInOpening(0.1f * float(powerups->iconsShowing));
    }
}

void GameManager::ShowPowerupBar(PowerupBar& bar, Player& player, Vec3 place, bool addShield)
{
    bar.gameObject().SetActive(true);
    bar.SetPosition(place);
    bar.Init(player, addShield);
}

void GameManager::RespawnPlayer(Player& candidate, float delay)
{
    candidate.respawnRoutine.Stop();
    candidate.respawnRoutine = Start(RespawnPlayerAfterDelay(candidate, delay));
}

Sequence GameManager::RespawnPlayerAfterDelay(Ref<Player> player, float delay)
{
    // The more players there are, the longer a respawn takes.
    delay *= 1.0f + 0.25f * float(players.size());
    constexpr float evaporation = 0.3f;
    if (delay > evaporation) {
        co_await Wait(delay - evaporation);
        player->Evaporate();
        co_await Wait(evaporation);
        if (gameState != GameState::Playing)
            co_return;
    } else {
        co_await Wait(delay);
    }

    LevelManager& levels = LevelManager::Instance();
    bool isLearning = levels.level && levels.level->isTutorialLevel && !player->hasCompletedTutorial;
    PutBackInPlay(*player, isLearning ? levels.FindNearestRespawnPoint(player->Position())
                                      : levels.FindRandomPlayerRespawnPoint());
    // Each client runs this delay by itself. One that was in the background is late, so the owner's client
    // sends the respawn, too.
    if (player->IsControlledHere())
        player->SendBrocastMsg(Action::Rivive{player->Position()});
}

void GameManager::PutBackInPlay(Player& player, Vec3 place)
{
    player.respawnRoutine.Stop();
    player.SetPosition(place);
    player.gameObject().ForgetPastPoses();
    player.Init(Player::Entry::Respawn);
    if (auto* bot = player.Get<PlayerAI>())
        bot->Init();

    size_t index = size_t(std::find(players.begin(), players.end(), &player) - players.begin());
    if (index < powerupBars.size()) {
        ShowPowerupBar(*powerupBars[index], player, player.Position(), false);
        powerupBars[index]->HideBar(1.0f);
    }
    Camera3D::Instance().AddCameraTarget(player.gameObject(), 1.0f, 0.0f);
}

void GameManager::ShowMarkers(bool isShown)
{
    for (Player* player : players) {
        player->setPlayerTeam(isShown && !player->disguise->IsDisguised());
        if (isShown)
            continue;
        player->StopEmoji();
        if (player->playerName) // shown while an online round begins
            player->playerName->SetActive(false);
    }
}

bool GameManager::IsInputPlayerAlreadyAssigned(const InputPlayer& inputPlayer) const
{
    return std::any_of(players.begin(), players.end(), [&](Player* player) {
        auto* controller = player->Get<LocalController>();
        return controller && controller->inputPlayerID() == inputPlayer.id;
    });
}

PlayerAI* GameManager::FindAvailableAI() const
{
    PlayerAI* dead = nullptr;
    for (Player* player : players) {
        PlayerAI* bot = player->Get<PlayerAI>();
        if (!bot || !bot->IsEnabled()) // another client may simulate it by now
            continue;
        if (player->IsAlive())
            return bot;
        if (!dead)
            dead = bot;
    }
    return dead;
}

Sequence GameManager::TakeOverAI(Ref<PlayerAI> bot, int inputPlayerID)
{
    co_await NextFrame();
    while (gameState == GameState::Paused)
        co_await NextFrame();
    // Another controller may have taken over the bot meanwhile.
    InputPlayer* inputPlayer = World::Current().Get<InputMapping>().Find(inputPlayerID);
    if (!bot || !inputPlayer || IsInputPlayerAlreadyAssigned(*inputPlayer))
        co_return;

    Player* player = bot->Get<Player>();
    auto& controller = player->gameObject().Add<LocalController>();
    controller.SetInputPlayerID(inputPlayerID);
    controller.player = player;
    player->playerInput->localController = controller; // so that DropInPlayer can make the pad vibrate
    player->DropInPlayer();
    bot->RemoveComponent();
    --SettingsManager::Instance().numBots;
    ++SettingsManager::Instance().numPlayers;
}

Player* GameManager::getPlayer(int64_t userId) const
{
    for (Player* player : players)
        if (player->userInfo && player->userInfo->UserID == userId)
            return player;
    return nullptr;
}

Player& GameManager::getMyPlayer() const
{
    return *players.front();
}

void GameManager::CleanUpPlayers()
{
    StopListening(*this);
    for (Player* player : players) {
        Camera3D::Instance().RemoveCameraTarget(player->gameObject(), 1.5f);
        // Otherwise it would still handle server messages in this frame.
        player->gameObject().SetActive(false);
        player->gameObject().Destroy();
    }
    players.clear();
    if (UIGameplay)
        for (OffscreenPointer* pointer : UIGameplay->GetAllInChildren<OffscreenPointer>(true))
            pointer->gameObject().Destroy();
}

void GameManager::CleanUpDiscs()
{
    for (Disc* disc : World::Current().FindAll<Disc>()) // those that fade out aren't in activeDiscs any more
        if (std::find(activeDiscs.begin(), activeDiscs.end(), disc) == activeDiscs.end())
            ObjectPool::Recycle(disc->gameObject());
    for (Disc* disc : std::exchange(activeDiscs, {})) {
        if (!disc)
            continue;
        Camera3D::Instance().RemoveCameraTarget(disc->gameObject(), 1.5f);
        disc->gameObject().SetActive(false); // otherwise its grenade could still explode in this frame
        disc->gameObject().Destroy();
    }
}

void GameManager::CleanUpExplosives()
{
    for (GameObject* explosive : activeExplosives)
        if (explosive)
            Camera3D::Instance().RemoveCameraTarget(*explosive, 1.5f);
    RecycleAll(activeExplosives);
}

void GameManager::CleanUpFires()
{
    RecycleAll(activeFires);
}

void GameManager::CleanUpSlimes()
{
    RecycleAll(activeSlimes);
}

void GameManager::RecycleAll(PoolVector<Ref<GameObject>>& objects)
{
    // Recycling an object may remove it from the list, so this iterates over a copy.
    for (GameObject* object : std::exchange(objects, {}))
        if (object)
            ObjectPool::Recycle(*object);
}

void GameManager::CleanUpPowerups()
{
    for (auto* powerups : {&spawnedPowerups, &preparedPowerups})
        for (GameObject* powerup : std::exchange(*powerups, {}))
            if (powerup)
                powerup->Destroy();
    activePowerup = nullptr;
}

bool GameManager::AreOpponents(const Actor* actor1, const Actor* actor2) const
{
    auto* player1 = dynamic_cast<const Player*>(actor1);
    auto* player2 = dynamic_cast<const Player*>(actor2);
    if (!player1 || !player2)
        return player1 || player2;
    return player1->team == Teams::None || player2->team == Teams::None || player1->team != player2->team;
}

bool GameManager::AreOpponents(const Actor& actor, const Disc& disc) const
{
    const Player* owner = disc.DiscOwner();
    return owner && AreOpponents(owner, &actor);
}

bool GameManager::AreOpponents(const Actor& actor, const Projectile& projectile) const
{
    const Actor* owner = projectile.owner;
    return owner && AreOpponents(owner, &actor);
}

bool GameManager::AreOpponents(const GameObject& object1, const GameObject& object2) const
{
    if (object1.Is(Tags::Disc) && object2.Is(Tags::Player))
        return AreOpponents(object2, object1);
    const Player* player = object1.Is(Tags::Player) ? object1.Get<Player>() : nullptr;
    if (player && object2.Is(Tags::Player))
        return AreOpponents(player, object2.Get<Player>());
    const Disc* disc = object2.Is(Tags::Disc) ? object2.Get<Disc>() : nullptr;
    return player && disc && AreOpponents(*player, *disc);
}

int GameManager::OpponentsLeftStandingNow()
{
    const Level* level = LevelManager::Instance().level;
    bool isTutorial = level && level->isTutorialLevel;
    bool isTeamMatch = SettingsManager::Instance().teamMatch;
    int standing = 0;
    int ofTeam[3] = {0, 0, 0};
    lastPlayerStanding = nullptr;
    for (Player* player : players) {
        if (player->IsDead() && !(isTutorial && !player->hasCompletedTutorial))
            continue;
        // If several teammates are left, all clients choose the same one, although each client lists its own
        // player first.
        if (!lastPlayerStanding || player->PlaceInRoom() >= lastPlayerStanding->PlaceInRoom())
            lastPlayerStanding = player;
        ++standing;
        ++ofTeam[Teams::Index(player->team)];
    }
    return isTeamMatch ? (ofTeam[Teams::One] > 0) + (ofTeam[Teams::Two] > 0) : standing;
}

bool GameManager::AreDangersPresentForPlayer(const Player& player) const
{
    const LevelManager& levels = LevelManager::Instance();
    if (player.actorState == ActorState::Falling || player.IsDashing() || !activeExplosives.empty() ||
        (levels.level && levels.level->isFallingApart) || !levels.IsInBounds(player.Position2D()) ||
        AreAnyObstaclesMoving())
        return true;
    return std::any_of(activeDiscs.begin(), activeDiscs.end(), [&](const Disc* disc) {
        return disc && disc->owner && disc->owner != &player &&
               disc->movement != Projectile::Movement::Dropped &&
               disc->movement != Projectile::Movement::Squished;
    });
}

bool GameManager::AreAnyObstaclesMoving() const
{
    const Level* level = LevelManager::Instance().level;
    return level && std::any_of(level->allMovingObstacles.begin(), level->allMovingObstacles.end(),
                                [](const MovingObstacle* obstacle) {
                                    return obstacle &&
                                           obstacle->movementState == MovingObstacle::MovementState::Moving;
                                });
}
