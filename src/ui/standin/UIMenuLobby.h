// Stands in for the lobby: whoever sets up a match fills its slots.
#pragma once

#include "core/CharacterType.h"
#include "core/HatType.h"
#include "fighters/PlayerType.h"
#include "ui/framework/UIMenuBase.h"

class Character;
class InputPlayer;
struct UserInfo;

// One slot. A ready one becomes a player of the match.
struct UILobbyPlayer {
    enum class ReadyState { Disabled, Available, Selecting, Ready };

    ReadyState readyState = ReadyState::Available;
    int playerID = 0;
    int team = 0; // 1 or 2 in a team match
    PlayerType playerType = PlayerType::Human;
    InputPlayer* inputPlayer = nullptr; // who steers it; none: this device's touch controls
    Ref<Character> character;           // the chosen figure, with its hat
    std::shared_ptr<UserInfo> userInfo; // online only
};

class UIMenuLobby : public UIMenuBase {
public:
    UIMenuLobby() { MenuID = MenuType::Lobby; }

    // Takes the next free slot; none when the character can't be played or all are taken.
    UILobbyPlayer* AddPlayer(PlayerType type, CharacterType character, int team = 0,
                             HatType hat = HatType::None);
    bool AddBot(GameObject* button); // with any character; none: nobody pressed
    void ResetAllPlayers();
    void Clear() {}

    std::array<UILobbyPlayer, 6> uiPlayers;
};
