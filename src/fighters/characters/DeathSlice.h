// A piece that flies off when a body is cut. Before that, and after the body is reset, it is an inactive
// child of the body.
#pragma once

#include "arena/Debris3D.h"

class DeathSlice : public Debris3D {
public:
    void OnCreated() override;
    void OnFrame() override;
    using Debris3D::InitDebris;
    void InitDebris(Color colour); // colour of the splatter when it is crushed
    void Slice(Vec2 sliceDirection);
    void Reset() override;
    void OnBounce() override;
    void GetSquished() override;

    Ref<GameObject> parent; // part of the body to which it returns
    Color sliceColor;
    bool isSticky = false;      // hardly slides on after a bounce
    bool orientUpwards = false; // starts without the body's rotation about the x axis

    FIELDS_AFTER(Debris3D, DeathSlice, parent, isSticky, orientUpwards)
};
