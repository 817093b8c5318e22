// A piece of a cut body. It sits inactive in the body until it flies off, and comes back when the body is
// reset.
#pragma once

#include "arena/Debris3D.h"

class DeathSlice : public Debris3D {
public:
    void OnCreated() override;
    void OnFrame() override;
    using Debris3D::InitDebris;
    void InitDebris(Color colour); // of the splatter when it is crushed
    void Slice(Vec2 sliceDirection);
    void Reset() override;
    void OnBounce() override;
    void GetSquished() override;

    Ref<GameObject> parent; // the body's node that it belongs to
    Color sliceColor;
    bool isSticky = false;      // hardly slides on after a bounce
    bool orientUpwards = false; // takes only the body's yaw and roll along

    FIELDS_AFTER(Debris3D, DeathSlice, parent, isSticky, orientUpwards)
};
