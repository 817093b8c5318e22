// One cell of the lobby's character grid: the character's portrait, a padlock while it is locked, and the
// icons of the players whose cursor is on it. The team page uses the same cells to show players.
#pragma once

#include "core/CharacterType.h"
#include "engine/object/Template.h"
#include "ui/widgets/UIPlayerIcon.h"

class Character;
class UILobbyPlayer;

enum class MoveDirection { Left, Up, Right, Down, None };

// The data of a character that a cell needs.
struct CharacterLook {
    CharacterLook() = default;
    explicit CharacterLook(const Character& figure);
    explicit CharacterLook(const Template* of);

    TemplateRef figure;
    CharacterType type = CharacterType::None; // None: no character
    std::string lobbySpriteIdle, lobbySpriteHappy;
    Color color;
};

// The icon of a player whose cursor is on a cell. There is room for six around it.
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

    // Called once. `playerIcon` is the template for the icons of the players.
    void SetupCharacter(const Template* newCharacter, const Template* playerIcon);
    void CheckAltCharacter();
    void CheckLockedState();
    void UpdateColors();
    void RemoveLockUI() { ShowLock(false); }
    void ShowProgress(const std::string& won); // a text beside the padlock

    const CharacterLook& CurrentCharacter() const
    {
        return altCharacterSelected && altCharacter.type ? altCharacter : character;
    }

    // Called by the slots when their cursor or their state changes.
    void OnSelect(UILobbyPlayer* lobbyPlayer);
    void OnDeselect(UILobbyPlayer* lobbyPlayer);
    void OnReady(UILobbyPlayer* lobbyPlayer);
    void OnSelectAltCharacter();
    void BootAllOtherPlayersExceptMe(UILobbyPlayer& lobbyPlayer);
    void UpdateAllPlayerIconPositions();
    void JiggleInDirection(MoveDirection direction); // shows that the cursor can't go that way

    // For cells of the team page.
    void SetTeamCharacter(UILobbyPlayer* lobbyPlayer);
    void Fill(UILobbyPlayer* lobbyPlayer, bool tween);
    void Empty(bool tween);
    void HideCell();

    int index = 0; // index of the character in the roster
    CharacterLook character, altCharacter;
    bool altCharacterSelected = false;
    Color borderColor, backgroundColorCharacter;
    SelectionState selectionState = SelectionState::Deselected;
    LockState lockState = LockState::Unlocked;
    std::vector<Ref<UILobbyPlayer>> lobbyPlayersCurrentlySelecting; // in order of arrival
    std::vector<Ref<UICharacterGridPlayerIcon>> playerIconPool;     // indexed by player id
    std::vector<Ref<UICharacterGridPlayerIcon>> activePlayerIcons;  // in order of arrival

    TemplateRef altCharacterTemplate;
    Ref<GameObject> container; // the part that is animated; also contains the players' icons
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
