// A player as a small fighter in a circle. The lobby's slots, the team page's and the match end's panels
// derive from it. The figure comes from its character's pool and goes back there.
//
// Its parts: "Circle", and in that "CharacterOffset", which holds the figure.
#pragma once

#include "core/CharacterType.h"
#include "engine/object/Template.h"
#include "engine/ui/Graphic.h"
#include "fighters/PlayerType.h"

class CharacterPlayer;
class InputPlayer;

class UIPlayer : public Component {
public:
    virtual void SetupUIPlayer(int id); // once, by the menu that owns it
    virtual void Reset();
    virtual void Disable();
    virtual void SetTeam(int newTeam);
    // No character clears it. `headID` is the hat of a room's player. Slot 0 wears what its user chose;
    // offline the others wear any.
    virtual void SetCharacterModel(const Template* newCharacter, int headID);

    void ScheduleLayoutUpdate() { layoutUpdateScheduled = true; } // late in this frame, once
    virtual void ScheduleLayoutUpdateForAllPlayers() {}
    virtual void UpdateLayout(); // fits the figure to the circle

    // What its circle wears where teams or awards are shown: the figure's colour in this team, made light.
    Color LightColor() const;

    // The stored setting with the hat that the user gave to a character.
    static std::string EquippedHatKey(CharacterType type);

    void OnEnabled() override { ScheduleLayoutUpdateForAllPlayers(); }
    void OnDisabled() override { ScheduleLayoutUpdateForAllPlayers(); }
    void OnLateFrame() override;

    int playerID = 0;                   // 0 to 5; 0 is this device's own player
    InputPlayer* inputPlayer = nullptr; // who steers it, in the lobby
    int team = 0;                       // 0 none, 1, 2
    PlayerType playerType = PlayerType::Human;
    Ref<Image> circle;
    Ref<GameObject> characterOffset;
    Vec3 figurePlace{0.0f}; // of it, in its circle
    bool layoutUpdateScheduled = false;
    Ref<CharacterPlayer> character;

    static constexpr Vec3 modelEulerAngles{80.0f, 0.0f, 90.0f};
    static constexpr float figureScale = 0.25f; // of the circle's width
};
