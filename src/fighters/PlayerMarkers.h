// Small markers that tell the players who is who, and where.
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

// Puts a marker's picture where the fighter that the marker hangs on shows, so high above it.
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

// The name over a fighter; online only.
class PlayerName : public Component {
public:
    void OnEnabled() override;

    Ref<Player> player;
    Ref<Text> nameText;
    Ref<UIRect> parentRect;
    float width = 0.0f; // canvas units
    float lift = 0.0f;  // above its place

    FIELDS(PlayerName, player, nameText)
};

// Places all names each frame. In a crowd they stand one above the other, as their fighters do.
class PlayerNames : public Component {
public:
    void OnLateFrame() override;

    FIELDS(PlayerNames)

private:
    std::vector<PlayerName*> shown; // in this frame, the lowest first
};

// The team's badge.
class PlayerTeam : public Component {
public:
    void setTeam(int teamId);
    void OnLateFrame() override;

    Ref<SpriteRenderer> sprite, inside;
    std::vector<EntryName<"sprite">> team; // pictures: no team and team 2, team 1

    FIELDS(PlayerTeam, sprite, inside, team)
};

// The clock over a fighter that counts something down.
class FighterClock : public Component {
public:
    void Show(bool value);
    void SetShare(float share, float pace = 1.0f); // at pace 1 at once

    bool isShown = false;
    Ref<Animator> anim;
    Ref<Image> time;

    FIELDS(FighterClock, anim, time)
};

// Points from the edge of the screen to a fighter beyond it.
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

// Points back into the arena while its player stands outside.
class OutOfBoundsArrow : public Component {
public:
    void OnStart() override;
    void OnLateFrame() override;
    void Enable();
    void Disable();

    bool isEnabled = false;
    float alpha = 0.0f; // the player's alarm drives it
    Quat lastRotation{1.0f, 0.0f, 0.0f, 0.0f};
    Ref<SpriteRenderer> sprite;

    FIELDS(OutOfBoundsArrow, sprite)

private:
    Sequence SwitchOffLater();
    void Point();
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
