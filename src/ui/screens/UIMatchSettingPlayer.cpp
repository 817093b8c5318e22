#include "ui/screens/UIMatchSettingPlayer.h"

#include "fighters/characters/CharacterPlayer.h"
#include "online/PlayerManager.h"
#include "ui/widgets/PlayerLooks.h"

COMPONENT(UIMatchSettingPlayer)

void UIMatchSettingPlayer::SetupUIPlayer(int id, const Template* setCharacter, int ofTeam)
{
    const auto& room = PlayerManager::Instance().players;
    UIPlayer::SetupUIPlayer(id);
    const UserInfo* user = size_t(id) < room.size() ? room[size_t(id)].get() : nullptr;
    PlayerLooks::ShowName(playerNameTxt, user ? user->UserName : "");
    SetCharacterModel(setCharacter, 0);
    SetTeam(ofTeam);
    if (character && user) {
        character->RemoveCurrentHat();
        character->Wear(HatType(user->HeadId));
    }
    circle->color = LightColor().WithAlpha(0.5f);
}
