#include "input/LocalController.h"

#include "core/GameManager.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "input/PlayerOperation.h"
#include "online/LoginHelper.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

COMPONENT(LocalController)

void LocalController::OnCreated()
{
    player = Get<Player>();
    playerInput = Get<PlayerInput>();
    if (GameManager::IsInPlay())
        joinedAt = GameClock().real;
    World::Current().Get<Screen>().onBackground.Add(
        *this, [this](bool inBackground) { AppInBackground(inBackground); });
}

void LocalController::SetInputPlayerID(int id)
{
    inputID = id;
}
InputPlayer* LocalController::inputPlayer() const
{
    return World::Current().Get<InputMapping>().Find(inputID);
}

void LocalController::OnFrame()
{
    if (!player || !playerInput || player->isRemote) // another client has taken over this player
        return;
    GameState state = GameManager::Instance().gameState;
    stateTicks.OnFrame();
    InputPlayer* buttons = inputPlayer();
    SettingsManager& settings = SettingsManager::Instance();
    if (settings.localizationMode && buttons && buttons->GetButtonDown(SettingsManager::Action_ID_Back) &&
        buttons->GetButton(SettingsManager::Action_ID_Swipe))
        settings.matchScoreGoal = 1;

    if (state == GameState::Playing || state == GameState::TransitionIn)
        ReadIntents(buttons);
    bool isInPlay = GameManager::IsInPlay();
    if (buttons && isInPlay)
        OpenMenus(*buttons);
    // An online match goes on while a menu is open, and the buttons then belong to the menu.
    wasInPlay = isInPlay && !World::Current().Get<Selection>().HasMenu();
    isPressForMenus &= wasInPlay; // a menu has opened: the press belongs to it
    if (float length = glm::length(playerInput->inputMove); length > 1.0f)
        playerInput->inputMove /= length;
}

void LocalController::ReadIntents(const InputPlayer* buttons)
{
    using S = SettingsManager;
    PlayerInput& intents = *playerInput;
    bool wasHeld = intents.inputThrowHeld;
    static const InputPlayer idle;
    if (!buttons || World::Current().Get<Selection>().HasMenu())
        buttons = &idle; // the buttons belong to the menu
    if (inputID == 0) {
        intents.inputMove = {PlayerOperation::StickX(), PlayerOperation::StickY()};
        intents.inputDash = PlayerOperation::IsDashPressed();
        intents.inputAttack = PlayerOperation::IsAttackPressed();
        intents.inputThrow = PlayerOperation::IsThrowPressedUp();
        intents.inputThrowHeld = PlayerOperation::IsThrowPressed();
    } else { // the touch controls are the first player's, and others use a controller
        intents.inputMove = {buttons->GetAxis(S::Action_ID_MoveHorizontal),
                             buttons->GetAxis(S::Action_ID_MoveVertical)};
        intents.inputDash = buttons->GetButtonInPlay(S::Action_ID_Dash);
        intents.inputAttack = buttons->GetButtonInPlay(S::Action_ID_Swipe);
        intents.inputThrow = buttons->GetButtonUp(S::Action_ID_Throw);
        intents.inputThrowHeld = buttons->GetButtonInPlay(S::Action_ID_Throw);
    }
    intents.inputThrowHeld &= !intents.inputThrow; // pressed again in the same frame: that is the next throw
    intents.inputWave = buttons->GetButtonInPlay(S::Action_ID_Back);

    // Neither held nor released: the touch was cancelled, or it ended in a state in which buttons aren't
    // read.
    if (!intents.inputThrowHeld && !intents.inputThrow) {
        intents.inputThrowIsBlocked = false;
        if (wasHeld)
            player->StopAiming();
    }
}

void LocalController::OpenMenus(InputPlayer& buttons)
{
    using S = SettingsManager;
    // The press that joined the match or ended a pause must not open a menu when it is released, and neither
    // must a quick second one.
    if (buttons.GetButtonDown(S::Action_ID_Start) || buttons.GetButtonDown(S::Action_ID_UISelect))
        isPressForMenus = wasInPlay && Touches::HadTimeToSee(joinedAt) &&
                          !World::Current().Get<Touches>().HasScreenChanged();
    if (!isPressForMenus)
        return;
    GameManager& game = GameManager::Instance();
    if (buttons.GetShortPress(S::Action_ID_Start))
        game.events.pauseRequested.Raise(buttons);
    else if (buttons.GetShortPress(S::Action_ID_UISelect))
        Start(game.RaiseAndWait(game.events.instructionsNeeded));
}

void LocalController::OnStep()
{
    if (player && playerInput && stateTicks.TakeIfDue())
        player->SendPlayerStatus(playerInput->inputMove);
}

void LocalController::AppInBackground(bool inBackground)
{
    // Players who joined later with their own controller are reported like the bots, below.
    if (!ServerConfig::ins.mRemoteMode || !GameManager::IsPlaying() || !player || !player->isLocalHuman ||
        !player->userInfo)
        return;
    int isHere = inBackground ? 0 : 1;
    LoginHelper::SendSwitchFouces(player->userInfo->UserID, isHere);
    for (Player* other : GameManager::Instance().players)
        if (other->userInfo && other->userInfo->isBot && other->hostUserId == player->userInfo->UserID)
            LoginHelper::SendSwitchFouces(other->userInfo->UserID, isHere);
    if (inBackground)
        LoginHelper::ForceUpdate(); // sends the messages before the app is suspended
}

void LocalController::StartVibration(float intensity, float duration)
{
    if (!SettingsManager::Instance().GameOptions.vibrationEnabled)
        return;
    isRumbling = true;
    vibrationRoutine = Start(Rumble(intensity, duration));
}

Sequence LocalController::Rumble(float intensity, float duration)
{
    InputMapping& mapping = World::Current().Get<InputMapping>();
    std::vector<int> pads = inputPlayer() ? inputPlayer()->pads : std::vector<int>();
    for (int pad : pads) {
        Pad* known = mapping.FindPad(pad);
        if (!known || !known->canRumble)
            continue;
        mapping.Rumble(pad, intensity);
        if (duration > 0.0f) {
            co_await WaitReal(duration);
            mapping.Rumble(pad, 0.0f);
        } else {
            co_await EndOfFrame();
        }
    }
}

void LocalController::StopVibration()
{
    if (!isRumbling) // this function is called in every frame of a pause
        return;
    isRumbling = false;
    vibrationRoutine.Stop();
    if (InputPlayer* buttons = inputPlayer())
        for (int pad : buttons->pads)
            World::Current().Get<InputMapping>().Rumble(pad, 0.0f);
}

void LocalController::OnDestroyed()
{
    StopAllSequences();
    StopVibration();
}
