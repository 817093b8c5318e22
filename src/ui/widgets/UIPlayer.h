// Shows a player as a small figure of their character in a circle. Base class for the players in the lobby,
// on the team page, at the end of a match, and for unlocked characters. The figure comes from the object pool
// of its character, and returns there.
//
// Needs a child "Circle" that has a child "CharacterOffset", which will hold the figure.
#pragma once

#include "core/CharacterType.h"
#include "engine/object/Template.h"
#include "engine/ui/Graphic.h"
#include "fighters/PlayerType.h"
#include "protocol/Teams.h"

class CharacterPlayer;
class InputPlayer;

class UIPlayer : public Component {
public:
    virtual void SetupUIPlayer(int id); // finds the parts; call it before other functions
    virtual void Reset();
    virtual void Disable();
    virtual void SetTeam(int newTeam);
    // Null removes the figure. `headID` is the hat, but only for other players online: slot 0 wears the hat
    // that this device's player has chosen, and offline all others wear random hats.
    virtual void SetCharacterModel(const Template* newCharacter, int headID);

    void ScheduleLayoutUpdate() { layoutUpdateScheduled = true; } // UpdateLayout runs late in this frame
    virtual void ScheduleLayoutUpdateForAllPlayers() {}
    virtual void UpdateLayout(); // fits the figure to the circle

    // A light tone of the figure's colour in its team. For circles in menus that show teams or awards.
    Color LightColor() const;

    // Key of the stored setting for the hat that this device's player has chosen for a character.
    static std::string EquippedHatKey(CharacterType type);

    void OnEnabled() override { ScheduleLayoutUpdateForAllPlayers(); }
    void OnDisabled() override { ScheduleLayoutUpdateForAllPlayers(); }
    void OnLateFrame() override;

    int playerID = 0;                   // 0 to 5; 0 is this device's own player
    InputPlayer* inputPlayer = nullptr; // in the lobby: who controls this slot; may be null
    int team = Teams::None;
    PlayerType playerType = PlayerType::Human;
    Ref<Image> circle;
    Ref<GameObject> characterOffset;
    Vec3 figurePlace{0.0f}; // the figure's position in the circle
    bool layoutUpdateScheduled = false;
    Ref<CharacterPlayer> character;

    static constexpr Vec3 modelEulerAngles{80.0f, 0.0f, 90.0f};
    static constexpr float figureScale = 0.25f; // relative to the circle's width
};
