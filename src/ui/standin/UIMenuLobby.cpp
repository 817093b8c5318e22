#include "ui/standin/UIMenuLobby.h"

#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/data/Random.h"
#include "fighters/characters/Character.h"
#include "fighters/Hat.h"

COMPONENT(UIMenuLobby)

UILobbyPlayer* UIMenuLobby::AddPlayer(PlayerType type, CharacterType character, int team, HatType hat)
{
    const Template* figure = Roster::Instance().GetCharacterTemplate(character);
    for (size_t i = 0; figure && i < uiPlayers.size(); ++i) {
        UILobbyPlayer& slot = uiPlayers[i];
        if (slot.readyState == UILobbyPlayer::ReadyState::Ready)
            continue;
        slot.playerID = int(i);
        slot.playerType = type;
        slot.team = team;
        slot.character = figure->MakeInactive(&gameObject()).Get<Character>();
        slot.character->equippedHat = hat;
        slot.readyState = UILobbyPlayer::ReadyState::Ready;
        return &slot;
    }
    return nullptr;
}

bool UIMenuLobby::AddBot(GameObject*)
{
    auto roster = Roster::characterLoadTypes();
    return AddPlayer(PlayerType::Bot, roster[size_t(Random::Show().Range(0, int(roster.size())))]);
}

void UIMenuLobby::ResetAllPlayers()
{
    for (UILobbyPlayer& slot : uiPlayers) {
        if (slot.character)
            slot.character->gameObject().Destroy();
        slot = {};
    }
}
