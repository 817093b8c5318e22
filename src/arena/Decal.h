// A flat mark on the floor: it grows, stays a while and shrinks away.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/render/Renderer.h"

class Decal : public Component {
public:
    enum class SplatState { Stopped, TransitionIn, Playing, TransitionOut };

    void OnEnabled() override;
    void OnFrame() override;

    void SetScaleInDuration(float duration);
    void Init(); // to full size at once
    void SetLocalScale(Vec3 size) { originalScale = size; }
    void SetRotation(Quat rotation); // or nearly so: no two look alike

    Ref<GameObject> decal; // the visible part
    Vec3 originalScale{1.0f};
    float minSize = 1.0f, maxSize = 1.0f;
    Curve scaleInCurve; // of the size; a straight line unless drawn
    Curve scaleOutCurve{{{0.0f, 1.0f}, {1.0f, 0.0f}}};
    float scaleInDuration = 1.0f;
    float lifetime = 20.0f; // 0: until the round's end
    bool isLasting = false; // so is this one, whatever its lifetime
    float scaleOutDuration = 0.5f;
    float timeElapsed = 0.0f;
    float transitionDuration = 0.0f;
    SplatState splatState = SplatState::Stopped;

    FIELDS(Decal, decal, minSize, maxSize, scaleInCurve, scaleOutCurve, scaleInDuration, lifetime,
           scaleOutDuration)

private:
    void ShowSize(float share);
};

// A splash of colour that sticks to what it falls on.
class SplatDecal : public Decal {
public:
    void OnEnabled() override;
    void OnFrame() override;
    void SetColor(Color targetColor);

    Ref<Renderer> rend;
    LayerMask reparentLayers;
    Color color;
    float age = 0.0f;

    FIELDS_AFTER(Decal, SplatDecal, rend, reparentLayers)
};

// Frost under an ice cell.
class IceDecal : public Decal {
public:
    void OnEnabled() override;

    Ref<Renderer> rend;

    FIELDS_AFTER(Decal, IceDecal, rend)
};
