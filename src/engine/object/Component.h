// Base class of everything that can be added to a GameObject. A component overrides the hooks that it needs.
// They must be public: the world calls only those that a class overrides, which is found out at compile time.
// COMPONENT(Type) in its .cpp makes the class available to content.
//
// Hooks run in this order: created (once, when the object is first active), enabled, start (before the first
// step or frame), step, frame, late, disabled, destroyed. On a pooled object none of them runs before its
// first spawn. Its fields keep their values when it is reused.
#pragma once

#include "engine/object/Pose.h"
#include "engine/object/Ref.h"
#include "engine/time/Sequence.h"

class Collider;
class GameObject;
struct ComponentType;

// Frame hooks run in the order of these groups, so that input set for a single frame is acted on exactly
// once.
enum class FrameGroup : uint8_t { Clocks, Managers, Menus, Controllers, PlayerInput, Bots, Others, Count };

class Component : public RefTarget {
public:
    // A class redeclares this constant to run in another group.
    static constexpr FrameGroup frameGroup = FrameGroup::Others;

    virtual ~Component() = default;

    virtual void OnCreated() {}
    virtual void OnEnabled() {}
    virtual void OnStart() {}
    virtual void OnStep() {}  // each 1/60 s of game time
    virtual void OnFrame() {} // each frame, even while game time is paused
    virtual void OnLateFrame() {}
    virtual void OnDisabled() {}
    virtual void OnDestroyed() {}

    // Called after the step hooks for overlaps of this object's own colliders, not for those of its children.
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}

    GameObject& gameObject() const { return *object; }

    // IsEnabled is the component's own switch. IsActiveAndEnabled also requires an active object.
    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;

    // Destroy removes this component at the end of the frame, DestroyNow at once.
    void Destroy();
    void DestroyNow();

    // Starts a sequence, which runs to its first wait before this returns. It is stopped when the component
    // is destroyed or its object is deactivated. On an inactive object it isn't started.
    SequenceHandle Start(Sequence sequence);
    void StopAllSequences();

    // Shortcuts to the functions of the object.
    Vec3 Position() const;
    Vec2 Position2D() const;
    void SetPosition(Vec3 world);
    void SetPosition2D(Vec2 world); // keeps z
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
    friend class Sequences;
    friend class World;

    GameObject* object = nullptr;
    const ComponentType* type = nullptr;
    Routine* routines = nullptr;
    bool isEnabled = true;
    bool isCreated = false, isRunning = false, isStarted = false, isDestroyPending = false,
         isDestroyed = false;
};
