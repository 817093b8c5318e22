// Markers that show who is who, and where: arrows, names, team badges and clocks.
#pragma once

#include "engine/object/World.h"

class Animator;
class Graphic;
class Image;
class Player;
class Renderer;
class SpriteRenderer;
class Text;
class UIRect;

// Places a marker's graphic on the canvas, `height` above the fighter that the marker belongs to.
void PlaceOverFighter(const Component& marker, Graphic& shown, float height);

// The arrow over this device's player.
class PlayerMe : public Component {
public:
    void OnStart() override;
    void OnLateFrame() override;

    Ref<Player> player;
    Ref<Image> image, inside;
    Ref<UIRect> parentRect;

    FIELDS(PlayerMe, player, image, inside)
};

// The name over a fighter. Only shown online.
class PlayerName : public Component {
public:
    void OnEnabled() override;

    Ref<Player> player;
    Ref<Text> nameText;
    Ref<UIRect> parentRect;
    float width = 0.0f; // canvas units
    float lift = 0.0f;  // how far it is moved up to avoid other names and icons

    FIELDS(PlayerName, player, nameText)
};

// Places all names in each frame. Names that would overlap are stacked in the order of their fighters.
class PlayerNames : public Component {
public:
    void OnLateFrame() override;

    FIELDS(PlayerNames)

private:
    std::vector<PlayerName*> shown; // names visible in this frame, lowest first
};

// The team badge on the floor below a fighter.
class PlayerTeam : public Component {
public:
    void setTeam(int teamId);
    void OnLateFrame() override;

    Ref<SpriteRenderer> sprite, inside;
    std::vector<EntryName<"sprite">> team; // sprites: [0] for no team and team 2, [1] for team 1

    FIELDS(PlayerTeam, sprite, inside, team)
};

// A clock over a fighter that shows how much of something has passed or is left.
class FighterClock : public Component {
public:
    void Show(bool value);
    void SetShare(float share, float pace = 1.0f); // moves the clock by the fraction `pace` towards `share`

    bool isShown = false;
    Ref<Animator> anim;
    Ref<Image> time;

    FIELDS(FighterClock, anim, time)
};

// An arrow at the edge of the screen that points to a fighter outside of it.
class OffscreenPointer : public Component {
public:
    void AssignTarget(Player& target);
    void OnLateFrame() override;

    Ref<Player> pointerTarget;
    Vec3 targetZOffset{0.0f, 0.0f, -1.0f};
    Vec2 targetViewportPos{0.0f};
    Vec2 targetScreenPos{0.0f};
    Vec2 pointerCanvasPos{0.0f};
    Vec2 pointerScreenPos{0.0f};
    Vec2 directionToTarget{0.0f};
    Ref<Image> pointerImage;
    Ref<UIRect> canvasRect, rt;
};

// An arrow that points back into the arena while its player is outside.
class OutOfBoundsArrow : public Component {
public:
    void OnStart() override;
    void OnLateFrame() override;
    void Enable();
    void Disable();

    bool isEnabled = false;
    float alpha = 0.0f; // set by BoundsAlarm
    Quat lastRotation{1.0f, 0.0f, 0.0f, 0.0f};
    Ref<SpriteRenderer> sprite;

    FIELDS(OutOfBoundsArrow, sprite)

private:
    Sequence SwitchOffLater();
    void PointIntoArena();
};

class Blink : public Component {
public:
    void OnFrame() override;
    void SetScale(int complete, int total);
    void ResetScale();

    bool blinkOn = false;
    float blinkTimer = 0.0f;
    float blinkRate = 0.075f;
    Ref<Renderer> blinkRenderer;
    bool isBlinking = false;

    FIELDS(Blink, blinkRate, blinkRenderer, isBlinking)
};
