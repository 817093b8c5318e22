// Small visual components for scenery and menus.
#pragma once

#include "engine/object/Operations.h"
#include "engine/object/World.h"

class Canvas;
class Graphic;
class Renderer;

// Turns its object towards the match camera.
class Billboard : public Component {
public:
    void OnLateFrame() override;
};

class BillboardUI : public Component {
public:
    void OnLateFrame() override;

    bool lookAtCamera = false; // false: parallel to the camera's picture

    FIELDS(BillboardUI, lookAtCamera)
};

// Keeps its object unrotated in the world, whatever the parent does.
class IgnoreParentRotation : public Component {
public:
    void OnEnabled() override { OnFrame(); }
    void OnFrame() override;
};

class ScrollingUV : public Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    Vec2 scrollSpeed{0.0f}; // texture widths per second
    Vec2 offset{0.0f};

    FIELDS(ScrollingUV, scrollSpeed)

private:
    Ref<Renderer> rend;
};

// Adapts the texture's tiling to the object's scale, so that the texture isn't stretched.
class TextureTiling : public Component {
public:
    void OnStart() override;
    void OnFrame() override;

    Vec2 textureSize{256.0f, 256.0f}; // pixels
    float textureToMeshZ = 2.0f;

    FIELDS(TextureTiling, textureSize, textureToMeshZ)

private:
    void UpdateTiling();
    Vec3 prevScale{1.0f};
    float prevTextureToMeshZ = -1.0f;
};

// Animates the shader value "_SetTimer" of a menu image: it grows from 0 to maxValue and starts again.
class ShaderAnimate : public Component {
public:
    void OnFrame() override;

    float speed = 0.06f;
    float maxValue = 0.172f;
    float timer = 0.0f;

    FIELDS(ShaderAnimate, speed, maxValue)
};

// Applies a shader to the match's picture, before the HUD and menus are drawn. Devices that are too slow for
// it show the picture unchanged.
class ShaderToyController : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    std::string shaderToy; // shader code for each pixel; see Shaders.h

    FIELDS(ShaderToyController, shaderToy)
};

// Returns the scale at which a label in the arena is readable at the camera's current zoom.
float ScaleForCameraZoom();

class ScaleTextWithCamera : public Component, public Operable {
public:
    void Scale(); // multiplies the current scale with each call

    OPERATIONS(ScaleTextWithCamera, Scale)
};

// Shows its frames one after the other in a loop, and shakes them.
class DustCanvas : public Component {
public:
    void OnStart() override;
    void OnFrame() override;

    static constexpr float timeBetweenFrames = 0.05f;
    Ref<GameObject> shakeRoot;
    std::vector<Ref<GameObject>> dustFrames;

    FIELDS(DustCanvas, shakeRoot, dustFrames)

private:
    int currentFrameIndex = 0;
    double lastFrameTimestamp = 0.0;
    Vec3 anchor{0.0f};
};
