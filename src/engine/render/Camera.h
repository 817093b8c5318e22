// Looks at the world from its object's position, along the object's forward axis (+z). The first active one
// with `drawsWorld` shows the match.
//
// There are three spaces: the world; the screen in pixels, from the lower left corner; the viewport, 0 to 1.
// In the last two, z is the distance in front of the camera.
#pragma once

#include "engine/object/World.h"

class Camera : public Component {
public:
    float fieldOfView = 16.0f; // vertical, in degrees
    float nearest = 5.0f, farthest = 600.0f;
    bool drawsWorld = true; // false: it only converts positions for menus
    Color background{0.55f, 0.78f, 0.86f};

    static Camera* Main(); // the one that draws the match, or null

    void LookAt(Vec3 point, Vec3 up = {0.0f, 1.0f, 0.0f});
    Vec3 Forward() const;

    float Aspect() const;
    Vec2 PixelSize() const; // of its picture
    Vec3 WorldToScreen(Vec3 world) const;
    Vec3 WorldToViewport(Vec3 world) const;
    // Returns the point under a pixel on the floor (z = 0), or on a plane at another depth.
    Vec3 ScreenToWorld(Vec2 pixel, float z = 0.0f) const;
    Mat4 Matrix() const; // from the world to clip space

    void OnEnabled() override;
    void OnDisabled() override;

    FIELDS(Camera, fieldOfView, nearest, farthest, drawsWorld, background)
};

// Returns the rotation that turns +z to `forward` and +y as near to `up` as possible.
Quat LookRotation(Vec3 forward, Vec3 up = {0.0f, 1.0f, 0.0f});
