#include "input/RemoteController.h"

#include "arena/LevelManager.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/VectorExt.h"
#include "fighters/Player.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "online/ClientMsgListener.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/StateAge.h"
#include "online/StateTicks.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "throwables/Disc.h"

namespace {
constexpr float longestSmoothed = 1.0f;   // position changes larger than this aren't smoothed
constexpr float longestPrediction = 0.3f; // seconds, six times the usual interval between two messages
constexpr float standingDistance = 0.03f; // a fighter that moved less between two messages stands still
constexpr float teleportDistance = 6.0f;  // a fighter that moved farther between two messages has teleported
} // namespace

void RemoteController::OnCreated()
{
    player = Get<Player>();
    playerInput = Get<PlayerInput>();
}

void RemoteController::OnEnabled()
{
    ClientMsgListener::AddListener(ClientListenerType::RemoteOperationMsg, this,
                                   &RemoteController::ClientOperationOver);
    MsgListener::AddListener(ListenerType::MP2C_Actor_SyncPR_Ntt, this, &RemoteController::Actor_SyncPR);
    MsgListener::AddListener(ListenerType::MP2C_Actor_LeaveGame_Ntt, this,
                             &RemoteController::Actor_LeaveGame);
}

void RemoteController::OnDisabled()
{
    StopListening(*this);
}

void RemoteController::Enqueue(const Action::Dash& dash)
{
    operationQueue.push_back(dash);
}

void RemoteController::ResetOperationQueue()
{
    operationQueue.clear();
    isDashing = false;
}

void RemoteController::OnFrame()
{
    const GameState state = GameManager::Instance().gameState;
    if (!player || !playerInput)
        return;
    while (!isDashing && !operationQueue.empty() &&
           (state == GameState::Playing || state == GameState::TransitionIn)) {
        const Action::Dash dash = operationQueue.front();
        operationQueue.pop_front();
        if (player->IsDead())
            continue;
        player->SyncOperationMsg(dash);
        isDashing = player->Dash(dash.direction); // false if the fighter is frozen
        CatchUp(StateAge::Seconds());
    }
    if (float length = glm::length(playerInput->inputMove); length > 1.0f)
        playerInput->inputMove /= length;
}

void RemoteController::OnStep()
{
    if (!player)
        return;
    // The copy runs at double speed until it has caught up with the owner's fighter.
    if ((player->isLunging || player->IsDashing()) && lag > 0.0f) {
        lag -= Clock::Step;
        player->OnStep();
    }
    sinceReceived += Clock::Step;
    if (player->isRemotePos && player->IsAlive() && !player->IsDashing())
        PredictPosition();
}

// Predicts where the owner's fighter is now: positions arrive late, and the copy takes time to move there.
// Stops at walls.
void RemoteController::PredictPosition()
{
    constexpr float easing = 1.0f / 16.0f, farthest = 4.0f;
    if (player->syncPosition != predictedPosition) {
        isResting = glm::distance(basePosition, player->syncPosition) < standingDistance;
        basePosition = player->syncPosition;
        sinceReceived = 0.0f;
    }
    if (sinceReceived > longestPrediction)
        playerInput->inputMove = Vec2(0.0f); // the fighter may have changed direction since
    Vec2 ahead(0.0f);
    if (!player->isFocus && !isResting) { // isFocus: the owner is absent, and the fighter stands
        const float since = StateAge::Seconds() + std::min(sinceReceived, longestPrediction) + easing;
        const float turning = (1.0f - std::exp(-player->drag * since)) / player->drag;
        ahead = VectorExt::ClampLength(
            player->steadyWalkVelocity * since + (velocity - player->steadyWalkVelocity) * turning, farthest);
    }
    const Hit wall = Physics::CastCircle(Flat(basePosition), player->physicsColliderRadius - 0.05f, ahead,
                                         glm::length(ahead), player->obstacleLayer, &player->gameObject());
    predictedPosition = ToVec3(wall ? wall.centre : Flat(basePosition) + ahead, basePosition.z);
    player->syncPosition = predictedPosition;
}

void RemoteController::ClientOperationOver(const UserInfo& who)
{
    if (player && player->userInfo && player->userInfo->UserID == who.UserID)
        isDashing = false;
}

void RemoteController::Actor_SyncPR(const MP2C_Actor_SyncPR_Ntt& message)
{
    StateAge::OnStatesReceived(message);
    if (!player || !player->userInfo)
        return;
    auto own = std::find_if(
        message.SyncGamerDatas.begin(), message.SyncGamerDatas.end(),
        [this](const SyncGamerData& one) { return one.IDInRoom == player->userInfo->RoomIndex; });
    if (own == message.SyncGamerDatas.end() || player->IsDashing())
        return;
    const GamerData& at = *own->GamerData;
    if (player->isSpawningIn && glm::distance(receivedPosition, {at.X, at.Y}) < longestSmoothed)
        return; // an old position: the message of the respawn has overtaken it
    const Vec2 way = Vec2(at.X, at.Y) - std::exchange(receivedPosition, {at.X, at.Y});
    const double now = GameClock().real;
    const float passed = std::max(float(now - std::exchange(receivedAt, now)), StateTicks::Interval);
    velocity = glm::length(way) < teleportDistance ? way / passed : Vec2(0.0f);
    const float distance = glm::distance(player->Position2D(), {at.X, at.Y});
    player->setPlayerPosition({at.X, at.Y, Actor::zPos});
    sinceReceived = 0.0f;
    if (distance > teleportDistance && player->isRemotePos)
        player->setForcePosition(player->syncPosition);
    player->setLastInputMove({at.RX, at.RY});
    playerInput->inputMove = {at.SX, at.SY};
    if (distance > longestSmoothed)
        player->gameObject().ForgetPastPoses();
    if (player->isRemotePos && player->IsAlive())
        PredictPosition(); // the copy moves before OnStep is called again
}

void RemoteController::Actor_LeaveGame(const MP2C_Actor_LeaveGame_Ntt& message)
{
    if (!player || !player->userInfo || player->userInfo->UserID != message.UserID)
        return;
    if (!ServerConfig::ins.mOpenBot) {
        player->gameObject().SetActive(false); // stays in the players list: others still refer to it
        return;
    }
    player->userInfo->isBot = true;
    player->userInfo->botDifficulty = int(BotDifficulty::easy);
    if (PlayerManager::Instance().checkPlayerIsMe(ServerConfig::ins.mHostUserId)) {
        LevelManager::Instance().LoadPathfindingGraph();
        SetIsHost(true);
    }
}

void RemoteController::SetIsHost(bool isHost)
{
    if (isHost != player->isRemote) // nothing changes
        return;
    SetEnabled(!isHost);
    ResetOperationQueue();
    player->isRemote = !isHost;
    player->setFocus();
    for (Disc* disc : GameManager::Instance().activeDiscs)
        if (disc && disc->serverOwner == player)
            disc->isRemote = !isHost;
    player->isRemotePos = false;
    player->hostUserId = isHost ? ServerConfig::ins.mHostUserId : -1;
    auto* bot = player->Get<PlayerAI>();
    if (!isHost) {
        if (bot)
            bot->HandOver();
        playerInput->ReleaseButtons(); // otherwise the copy would go on attacking on this client
        player->StopAiming();
        // Another client has taken over because this one didn't respond, for longer than it takes to respawn.
        if (player->respawnRoutine.IsRunning())
            GameManager::Instance().PutBackInPlay(*player, player->Position());
        return;
    }
    // The previous client may have stopped responding before it could report a deadly fall. If there is
    // still a pit below, the fighter falls again.
    if (player->actorState == Actor::ActorState::Falling)
        player->FallSaved(true);
    player->StopAiming();
    player->ReplaceLostDisc();
    if (player->Get<LocalController>()) // a second person on this device has taken the bot's place
        return;
    if (bot) {
        bot->SetEnabled(true);
    } else {
        bot = &player->gameObject().Add<PlayerAI>();
        bot->InitPathSettings();
    }
    bot->botDifficulty = BotDifficulty(std::clamp(player->userInfo->botDifficulty, 0, 3));
    bot->Init();
}
