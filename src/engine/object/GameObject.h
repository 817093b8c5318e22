// A node in the world's tree of objects. It has a pose, a tag, a layer and components.
//
// Objects and components can safely be created, moved, (de)activated and destroyed in any hook or loop.
#pragma once

#include "engine/object/ComponentType.h"
#include "engine/object/MemoryPool.h"
#include "engine/object/Names.h"

class GameObject;
class Scene;
class Template;

// What SetParent preserves: the pose in the world, or the pose relative to the parent.
enum class Keep { World, Local };

class GameObject final : public RefTarget {
public:
    // Creates an active object under the parent or, without one, at the top of the active scene.
    static GameObject& Create(std::string_view name, GameObject* parent = nullptr);

    // Destroy takes effect at the end of the frame, DestroyNow at once. Children are destroyed too, unless
    // they belong to another scene.
    void Destroy();
    void DestroyNow();

    const std::string& Name() const { return name; }
    void SetName(std::string_view newName) { name = newName; }
    void SetTag(Tag newTag) { tag = newTag; }
    bool Is(Tag wanted) const { return tag == wanted; }
    Layer GetLayer() const { return layer; }
    void SetLayer(Layer newLayer); // doesn't affect the children

    // IsSelfActive is the object's own switch. IsActive also requires that all its parents are active.
    // Deactivating an object stops its sequences.
    bool IsSelfActive() const { return isSelfActive; }
    bool IsActive() const { return isActive; }
    void SetActive(bool active);

    // Parent and children.
    GameObject* Parent() const { return parent; }
    void SetParent(GameObject* newParent, Keep keep = Keep::World);
    GameObject& Root();
    int ChildCount() const { return int(children.size()); }
    GameObject& Child(int index) const { return *children[size_t(index)]; }
    // Returns the object at a path below this one, such as "Appearance/Shield", active or not; or null.
    GameObject* Find(std::string_view path) const;
    bool IsUnder(const GameObject& ancestor) const; // also true for itself
    int SiblingIndex() const;
    void SetSiblingIndex(int index); // an index beyond the end means last

    // Components, in the order in which they were added.
    template <class T>
    T& Add();
    Component& Add(const ComponentType& type);
    template <class T>
    T* Get() const;
    template <class T>
    T* GetInParents() const; // this object first; also inactive ones
    template <class T>
    T* GetInChildren(bool alsoInactive = false) const; // this object first, then in tree order
    template <class T>
    std::vector<T*> GetAllInChildren(bool alsoInactive = false) const;
    template <class T, class Action>
    void ForAllInChildren(bool alsoInactive, Action&& action) const; // the same, without building a list
    const PoolVector<Component*>& Components() const { return components; } // may contain null

    // Pose relative to the parent.
    Vec3 LocalPosition() const { return local.position; }
    Quat LocalRotation() const { return local.rotation; }
    Vec3 LocalScale() const { return local.scale; }
    Vec3 LocalEuler() const { return ToEuler(local.rotation); }
    void SetLocalPosition(Vec3 position);
    void SetLocalRotation(Quat rotation);
    void SetLocalScale(Vec3 scale);
    void SetLocalEuler(Vec3 degrees) { SetLocalRotation(FromEuler(degrees)); }

    // Pose in the world.
    const Pose& WorldPose() const
    {
        if (hasMoved)
            UpdateWorldPose();
        return world;
    }
    Vec3 Position() const { return WorldPose().position; }
    Vec2 Position2D() const { return Flat(WorldPose().position); }
    Quat Rotation() const { return WorldPose().rotation; }
    Vec3 Scale() const { return WorldPose().scale; }
    float Angle() const; // rotation about the view axis, 0 to 360 degrees
    Vec3 Up() const { return WorldPose().Direction({0.0f, 1.0f, 0.0f}); }
    Vec2 Up2D() const { return Flat(Up()); }
    void SetPosition(Vec3 position);
    void SetPosition2D(Vec2 position) { SetPosition({position.x, position.y, Position().z}); }
    void SetRotation(Quat rotation);
    void SetAngle(float degrees) { SetRotation(TurnZ(degrees)); }

    // Returns the pose for drawing. With smoothed motion it is interpolated between the last two physics
    // steps, so game rules must not read it.
    Pose DrawnPose() const;
    void SmoothMotion(bool smooth);
    void ForgetPastPoses(); // after a teleport: don't interpolate from the old pose

    // An object is destroyed when its scene is unloaded, even if its parent belongs to another scene.
    void MoveToScene(Scene& newScene); // with its children of the same scene

    // Returns the template that the object was created from. Null for its child objects, and if made in code.
    const Template* MadeFrom() const { return madeFrom; }

    // Calls the visitor for this object and its descendants, in tree order, until it returns true.
    template <class Visit>
    bool VisitTree(bool alsoInactive, Visit&& visit) const;

private:
    friend class Component;
    friend class Template;
    friend class World;
    friend class ObjectPool;
    friend class Colliders;

    explicit GameObject(std::string_view ownName) : name(ownName) {}

    void UpdateWorldPose() const;
    void MarkMoved();
    void MarkCollidersMoved();
    void AttachTo(GameObject* newParent);
    void DetachFromParent();
    void RefreshActive();
    void Activate();
    void Deactivate();
    void RunCreated(Component& component);
    void RunEnabled(Component& component);
    void RunDisabled(Component& component);
    void Remove(Component& component);

    std::string name;
    Tag tag;
    Layer layer;
    bool isSelfActive = true;
    bool isActive = false;
    bool isBeingMade = false; // a template is still setting its fields
    bool isDestroyPending = false, isDestroyed = false;
    mutable bool hasMoved = true;    // since `world` was computed
    bool haveCollidersMoved = false; // since physics last read them
    Pose local;
    mutable Pose world;
    GameObject* parent = nullptr;
    PoolVector<GameObject*> children;
    PoolVector<Component*> components;
    PoolVector<Collider*> colliders; // those that are enabled, the oldest first
    Scene* scene = nullptr;
    const Template* madeFrom = nullptr;
    bool isSmoothed = false; // SmoothMotion is on
    Vec3 pastPosition{0.0f}; // relative to the parent, before the last physics step
    Quat pastRotation{1.0f, 0.0f, 0.0f, 0.0f};
};

template <class T>
T& GameObject::Add()
{
    return static_cast<T&>(Add(MakeableTypeOf<T>()));
}

template <class T>
T* GameObject::Get() const
{
    for (Component* component : components)
        if (T* found = As<T>(component))
            return found;
    return nullptr;
}

template <class T>
T* GameObject::GetInParents() const
{
    for (const GameObject* at = this; at; at = at->parent)
        if (T* found = at->Get<T>())
            return found;
    return nullptr;
}

template <class Visit>
bool GameObject::VisitTree(bool alsoInactive, Visit&& visit) const
{
    if (!isActive && !alsoInactive)
        return false;
    if (visit(*this))
        return true;
    for (size_t i = 0; i < children.size(); ++i)
        if (children[i]->VisitTree(alsoInactive, visit))
            return true;
    return false;
}

template <class T>
T* GameObject::GetInChildren(bool alsoInactive) const
{
    T* found = nullptr;
    VisitTree(alsoInactive, [&](const GameObject& at) { return (found = at.Get<T>()) != nullptr; });
    return found;
}

template <class T>
std::vector<T*> GameObject::GetAllInChildren(bool alsoInactive) const
{
    std::vector<T*> found;
    ForAllInChildren<T>(alsoInactive, [&](T& match) { found.push_back(&match); });
    return found;
}

template <class T, class Action>
void GameObject::ForAllInChildren(bool alsoInactive, Action&& action) const
{
    VisitTree(alsoInactive, [&](const GameObject& at) {
        for (Component* component : at.components)
            if (T* match = As<T>(component))
                action(*match);
        return false;
    });
}

template <class T>
T* Component::Get() const
{
    return object->Get<T>();
}

template <class T>
T* Component::GetInParents() const
{
    return object->GetInParents<T>();
}

template <class T>
T* Component::GetInChildren(bool alsoInactive) const
{
    return object->GetInChildren<T>(alsoInactive);
}
