// A flat mark on the floor. It grows, stays for a while and shrinks away.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/render/Renderer.h"

class Decal : public Component {
public:
    enum class SplatState { Stopped, TransitionIn, Playing, TransitionOut };

    void OnEnabled() override;
    void OnFrame() override;

    void SetScaleInDuration(float duration);
    void Init(); // shows it at full size at once
    void SetLocalScale(Vec3 size) { originalScale = size; }
    void SetRotation(Quat rotation); // plus a random angle, so that decals look different

    Ref<GameObject> decal; // the visible part
    Vec3 originalScale{1.0f};
    float minSize = 1.0f, maxSize = 1.0f;
    Curve scaleInCurve; // size over time; linear if it has no points
    Curve scaleOutCurve{{{0.0f, 1.0f}, {1.0f, 0.0f}}};
    float scaleInDuration = 1.0f;
    float lifetime = 20.0f; // seconds; 0: until the end of the round
    bool isLasting = false; // stays until the end of the round, whatever its lifetime
    float scaleOutDuration = 0.5f;
    float timeElapsed = 0.0f;
    float transitionDuration = 0.0f;
    SplatState splatState = SplatState::Stopped;

    FIELDS(Decal, decal, minSize, maxSize, scaleInCurve, scaleOutCurve, scaleInDuration, lifetime,
           scaleOutDuration)

private:
    void ShowSize(float share);
};

// A splash of colour. It is attached to the object that it lands on, and moves along with it.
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
