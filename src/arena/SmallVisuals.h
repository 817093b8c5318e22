// Small things that scenery and menus carry to move their look.
#pragma once

#include "engine/object/Operations.h"
#include "engine/object/World.h"

class Canvas;
class Graphic;
class Renderer;

// Faces the match camera.
class Billboard : public Component {
public:
    void OnLateFrame() override;
};

class BillboardUI : public Component {
public:
    void OnLateFrame() override;

    bool lookAtCamera = false; // or just lie parallel to its picture

    FIELDS(BillboardUI, lookAtCamera)
};

// Stays upright whatever its parent does.
class IgnoreParentRotation : public Component {
public:
    void OnFrame() override;
};

class ScrollingUV : public Component {
public:
    void OnCreated() override;
    void OnFrame() override;

    Vec2 scrollSpeed{0.0f}; // texture widths a second
    Vec2 offset{0.0f};

    FIELDS(ScrollingUV, scrollSpeed)

private:
    Ref<Renderer> rend;
};

// Keeps a picture's proportions whatever the object's size.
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

// Runs the value "_SetTimer" of a menu picture in a saw-tooth.
class ShaderAnimate : public Component {
public:
    void OnFrame() override;

    float speed = 0.06f;
    float maxValue = 0.172f;
    float timer = 0.0f;

    FIELDS(ShaderAnimate, speed, maxValue)
};

// Has the match's picture pass through a shader before anything lies over it. Weak devices show it as it is.
class ShaderToyController : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    std::string shaderToy; // what it does with each point; see Shaders.h

    FIELDS(ShaderToyController, shaderToy)
};

// How much larger a label in the arena must be to be read from where the camera is.
float ScaleForCameraZoom();

class ScaleTextWithCamera : public Component, public Operable {
public:
    void Scale(); // once more with each call

    OPERATIONS(ScaleTextWithCamera, Scale)
};

// A flip-book of canvases.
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
