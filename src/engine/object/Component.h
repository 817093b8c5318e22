// A component gives an object one ability. Derive from it, override the hooks you need (publicly: the world
// calls only those that a class has), and name it with COMPONENT(Type) in its .cpp so that content can use
// it.
//
// Order of the hooks: created (once, when first active), enabled, start (before the first step or frame),
// step, frame, late, disabled, destroyed. A pooled object has run none of them before its first spawn, and
// every field keeps its last value across reuse.
#pragma once

#include "engine/object/Pose.h"
#include "engine/object/Ref.h"
#include "engine/time/Sequence.h"

class Collider;
class GameObject;
struct ComponentType;

// Frame hooks run group by group, so that an intent set for one frame is acted on exactly once.
enum class FrameGroup : uint8_t { Clocks, Managers, Menus, Controllers, Intents, Brains, Rest, Count };

class Component : public Living {
public:
    // A class of another group says so with a constant of its own.
    static constexpr FrameGroup frameGroup = FrameGroup::Rest;

    virtual ~Component() = default;

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStart() {}
    virtual void OnStep() {}  // each 1/60 s of game time
    virtual void OnFrame() {} // each frame, also while game time stands still
    virtual void OnLateFrame() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

    // Overlaps of the colliders on this very object, told after the step hooks.
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}

    GameObject& gameObject() const { return *object; }

    // The component's own switch, and whether it works now: switched on, on an active object.
    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;

    // Removes this component at the end of the frame, or in this call.
    void Destroy();
    void DestroyNow();

    // Runs the sequence to its first wait; it belongs to this component. On an inactive object it does not
    // run.
    SequenceHandle Start(Sequence sequence);
    void StopAllSequences();

    // Short ways to what the object knows.
    Vec3 Position() const;
    Vec2 Position2D() const;
    void SetPosition(Vec3 world);
    void SetPosition2D(Vec2 world); // keeps the depth
    template <class T>
    T* Get() const;
    template <class T>
    T* GetInParents() const;
    template <class T>
    T* GetInChildren(bool alsoInactive = false) const;

    const ComponentType& Type() const { return *type; }

private:
    friend class Colliders;
    friend class GameObject;
    friend class HookList;
    friend class Sequences;
    friend class World;

    GameObject* object = nullptr;
    const ComponentType* type = nullptr;
    Routine* routines = nullptr;
    uint64_t born = 0;
    int stepIndex = -1, frameIndex = -1, lateIndex = -1, startIndex = -1, typeIndex = -1;
    bool isEnabled = true;
    bool isCreated = false, isRunning = false, isStarted = false, isDoomed = false, isGone = false;
};
