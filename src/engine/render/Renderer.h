// Base class of components that draw something at their object's position, with a shared material from
// content, whose values they can override.
#pragma once

#include "engine/object/World.h"

class Renderer : public Component {
public:
    EntryName<"material"> material; // by name in content; shared
    bool isVisible = true;          // false: isn't drawn, but the object stays active

    // These override values of the material, such as "_Color" or "_SnowThr", for this renderer only. Each
    // name is set separately, so several callers can change different values.
    void SetColor(std::string_view property, Color colour);
    void SetFloat(std::string_view property, float value);
    void SetVector(std::string_view property, Vec4 value);
    void ClearOverrides(std::string_view property);
    void ClearOverrides();
    Color GetColor(std::string_view property = "_Color") const; // its own, or else that of the material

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
    const Vec4* FindOverride(uint32_t property) const;
    PoolVector<std::pair<uint32_t, Vec4>> overrides;
    int drawIndex = -1;
    bool isOnCanvas = false;
    bool isTouched = true;               // its own values changed since it was last drawn
    std::unique_ptr<struct Drawn> drawn; // cached by the painter
};

// Triangles that are created at run time.
struct MeshData : PoolAllocated {
    PoolVector<Vec3> positions;
    PoolVector<Vec3> normals; // empty: facing the camera
    PoolVector<Vec2> uvs;
    PoolVector<uint32_t> colours; // rgba, red in the lowest byte; empty: white
    PoolVector<uint16_t> triangles;
};

// Draws a shape from content, or a mesh that is created at run time and can change each frame.
class MeshRenderer : public Renderer {
public:
    EntryName<"shape"> mesh;

    MeshData& Edit(); // this renderer's own mesh, drawn as it is at the end of the frame

    FIELDS_AFTER(Renderer, MeshRenderer, mesh)

private:
    friend class Painter;
    std::unique_ptr<MeshData> data;
};

// Draws a flat picture.
class SpriteRenderer : public Renderer {
public:
    EntryName<"sprite"> sprite; // by name in content
    Color colour;
    Vec2 size{0.0f}; // 0: the sprite's own size

    FIELDS_AFTER(Renderer, SpriteRenderer, sprite, colour, size)
};

// A ribbon through points, facing the camera.
class LineRenderer : public Renderer {
public:
    std::vector<Vec3> points; // in world coordinates, or in those of the object
    bool isInWorld = true;
    bool isClosed = false;
    float startWidth = 0.1f, endWidth = 0.1f;
    Color startColour, endColour;

    FIELDS_AFTER(Renderer, LineRenderer, points, isInWorld, isClosed, startWidth, endWidth, startColour,
                 endColour)
};
