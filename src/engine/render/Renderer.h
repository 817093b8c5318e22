// What an object looks like. A renderer draws something where its object is, with a shared material from
// content and, on top of it, values of its own.
#pragma once

#include "engine/object/World.h"

class Renderer : public Component {
public:
    EntryName<"material"> material; // by name in content; shared
    bool isVisible = true;          // hides the picture alone

    // Values for this renderer only, "_Color" or "_SnowThr"; they are merged by name, so that two owners of
    // different values never wipe each other's.
    void SetColor(std::string_view property, Color colour);
    void SetFloat(std::string_view property, float value);
    void SetVector(std::string_view property, Vec4 value);
    void ClearOwn(std::string_view property);
    void ClearOwn();
    Color GetColor(std::string_view property = "_Color") const; // own, else the material's

    bool castsShadow = true;
    int order = 0; // among sprites and other flat things at the same depth: higher is in front

    FIELDS(Renderer, material, isVisible, castsShadow, order)

    void OnEnabled() override;
    void OnDisabled() override;

    Renderer();
    ~Renderer() override;

private:
    friend class RenderWorld;
    friend class Painter;
    const Vec4* FindOwn(uint32_t property) const;
    KeptVector<std::pair<uint32_t, Vec4>> own;
    int drawIndex = -1;
    bool isOnCanvas = false;
    bool isTouched = true;               // its own values changed since it was last drawn
    std::unique_ptr<struct Drawn> drawn; // what the painter remembers of it
};

// Triangles made while the game runs.
struct MeshData : Kept {
    KeptVector<Vec3> positions;
    KeptVector<Vec3> normals; // empty: facing the camera
    KeptVector<Vec2> uvs;
    KeptVector<uint32_t> colours; // rgba, red in the lowest byte; empty: white
    KeptVector<uint16_t> triangles;
};

// A shape: named in content, or made here and rewritten as often as each frame.
class MeshRenderer : public Renderer {
public:
    EntryName<"shape"> mesh;

    MeshData& Edit(); // this renderer's own mesh; drawn as it stands at the end of the frame

    FIELDS_AFTER(Renderer, MeshRenderer, mesh)

private:
    friend class Painter;
    std::unique_ptr<MeshData> data;
};

// A flat picture.
class SpriteRenderer : public Renderer {
public:
    EntryName<"sprite"> sprite; // by name in content
    Color colour;
    Vec2 size{0.0f}; // 0: as large as the picture says

    FIELDS_AFTER(Renderer, SpriteRenderer, sprite, colour, size)
};

// A ribbon through points, facing the camera.
class LineRenderer : public Renderer {
public:
    std::vector<Vec3> points; // in the world, or in the object's frame
    bool isInWorld = true;
    bool isClosed = false;
    float startWidth = 0.1f, endWidth = 0.1f;
    Color startColour, endColour;

    FIELDS_AFTER(Renderer, LineRenderer, points, isInWorld, isClosed, startWidth, endWidth, startColour,
                 endColour)
};
