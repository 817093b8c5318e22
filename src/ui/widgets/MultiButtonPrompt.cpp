#include "ui/widgets/MultiButtonPrompt.h"

#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/animation/Tween.h"
#include "engine/input/InputMapping.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UICharacterGridCell.h"
#include "ui/lobby/UILobbyPlayer.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/widgets/ButtonPrompt.h"

COMPONENT(MultiButtonPrompt)
COMPONENT(MultiButtonPromptAltCharacter)

// Returns the players who can switch to the alternative version. Of players with the same model of pad it
// returns only one, because their prompts would be the same.
std::vector<InputPlayer*> MultiButtonPromptAltCharacter::FindEligiblePlayers(const UIMenuLobby& lobby) const
{
    std::vector<InputPlayer*> eligible;
    std::vector<std::string> kinds;
    for (const UILobbyPlayer* slot : lobby.uiPlayers) {
        if (eligible.size() == buttonPrompts.size())
            break;
        if (slot->readyState != UILobbyPlayer::ReadyState::Selecting || !slot->inputPlayer ||
            !slot->currentGridCell)
            continue;
        if (GameManager::Instance().DoesPlayerHaveValidJoystick(slot->inputPlayer)) {
            const Pad& pad = *World::Current().Get<InputMapping>().FindPad(slot->inputPlayer->pads.front());
            if (std::find(kinds.begin(), kinds.end(), pad.guid) != kinds.end())
                continue;
            kinds.push_back(pad.guid);
        }
        const CharacterLook& other = slot->currentGridCell->altCharacter;
        if (other.type && Roster::Instance().IsCharacterUnlocked(other.type))
            eligible.push_back(slot->inputPlayer);
    }
    return eligible;
}

void MultiButtonPromptAltCharacter::SetButtonPrompts(bool animate)
{
    const auto* lobby = As<UIMenuLobby>(UIManager::Instance().FindMenu(MenuType::Lobby));
    if (!lobby)
        return;
    const std::vector<InputPlayer*> eligible = FindEligiblePlayers(*lobby);
    const bool wasShown = gameObject().IsSelfActive();
    gameObject().SetActive(!eligible.empty());
    if (eligible.empty())
        return;
    if (!wasShown && animate) {
        Tween::CompleteAll(gameObject());
        Tween::Scale(gameObject(), Vec3(1.0f), 0.15f).From(Vec3(0.85f)).With(Ease::OutBack).InRealTime();
    }
    for (size_t i = 0; i < buttonPrompts.size(); ++i) {
        buttonPrompts[i]->gameObject().SetActive(i < eligible.size());
        if (i < eligible.size())
            buttonPrompts[i]->Init(eligible[i], "UIRestore");
    }
}
