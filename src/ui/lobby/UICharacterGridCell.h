// One character of the lobby's grid: its portrait, whether it is locked, and the bubbles of those who look at
// it. The team page shows players in the same cells.
#pragma once

#include "core/CharacterType.h"
#include "engine/object/Template.h"
#include "ui/widgets/UIPlayerIcon.h"

class Character;
class UILobbyPlayer;

enum class MoveDirection { Left, Up, Right, Down, None };

// What a cell needs to know of a character.
struct CharacterLook {
    CharacterLook() = default;
    explicit CharacterLook(const Character& figure);
    explicit CharacterLook(const Template* of);

    TemplateRef figure;
    CharacterType type = CharacterType::None; // None: nobody
    std::string lobbySpriteIdle, lobbySpriteHappy;
    Color color;
};

// The bubble of one who looks at a cell; six have room round it.
class UICharacterGridPlayerIcon : public UIPlayerIcon {
public:
    void SetPositionByIndex(int index);

    Vec2 cellSize{100.0f, 100.0f};

    FIELDS_AFTER(UIPlayerIcon, UICharacterGridPlayerIcon, cellSize)
};

class UICharacterGridCell : public Component {
public:
    enum class SelectionState { Hidden, Deselected, Selected, Ready };
    enum class LockState { Unlocked, Locked };

    // Once, with the template of the bubbles.
    void SetupCharacter(const Template* newCharacter, const Template* playerIcon);
    void CheckAltCharacter();
    void CheckLockedState();
    void UpdateColors();
    void RemoveLockUI() { ShowLock(false); }
    void ShowProgress(const std::string& won); // beside the padlock

    const CharacterLook& CurrentCharacter() const
    {
        return altCharacterSelected && altCharacter.type ? altCharacter : character;
    }

    // The slots tell where their cursors are.
    void OnSelect(UILobbyPlayer* lobbyPlayer);
    void OnDeselect(UILobbyPlayer* lobbyPlayer);
    void OnReady(UILobbyPlayer* lobbyPlayer);
    void OnSelectAltCharacter();
    void BootAllOtherPlayersExceptMe(UILobbyPlayer& lobbyPlayer);
    void UpdateAllPlayerIconPositions();
    void JiggleInDirection(MoveDirection direction); // no way further

    // A cell of the team page.
    void SetTeamCharacter(UILobbyPlayer* lobbyPlayer);
    void Fill(UILobbyPlayer* lobbyPlayer, bool tween);
    void Empty(bool tween);
    void HideCell();

    int index = 0; // in the roster
    CharacterLook character, altCharacter;
    bool altCharacterSelected = false;
    Color borderColor, backgroundColorCharacter;
    SelectionState selectionState = SelectionState::Deselected;
    LockState lockState = LockState::Unlocked;
    std::vector<Ref<UILobbyPlayer>> lobbyPlayersCurrentlySelecting; // as they came
    std::vector<Ref<UICharacterGridPlayerIcon>> playerIconPool;     // by player
    std::vector<Ref<UICharacterGridPlayerIcon>> activePlayerIcons;  // as they came

    TemplateRef altCharacterTemplate;
    Ref<GameObject> container; // what grows, shakes and holds the bubbles
    Ref<Image> background, outline, sprite;
    Ref<GameObject> padlock, freeTimeTxt;
    Ref<Text> progress;
    Ref<UIRect> altBackground;

    static constexpr Color backgroundColorNeutral{0.85f, 0.85f, 0.85f, 1.0f};
    static constexpr Color noBorder{0.9607f, 0.9411f, 0.9254f, 1.0f};
    static constexpr float altBackgroundOffset = 14.0f, Selected_Scale = 1.15f, Hidden_Scale = 0.5f,
                           Ready_Alpha = 0.75f;

    FIELDS(UICharacterGridCell, altCharacterTemplate, container, background, outline, sprite, padlock,
           freeTimeTxt, progress, altBackground)

private:
    void ShowLock(bool isLocked);
    UICharacterGridPlayerIcon* IconOf(const UILobbyPlayer& lobbyPlayer) const;
    void RememberPlayer(UILobbyPlayer& lobbyPlayer);
    Tween Grow(float scale, float seconds, Ease ease);
};
