// An object has a place in the tree, a tag, a layer, and components. It lives in the World.
//
// Objects and components may be made, moved, switched and destroyed in the middle of any loop or hook.
#pragma once

#include "engine/object/ComponentType.h"
#include "engine/object/KeptMemory.h"
#include "engine/object/Names.h"

class GameObject;
class Scene;
class Template;

// What a new parent leaves as it was: the place in the world, or the place under the parent.
enum class Keep { World, Local };

// What has become of a pose since somebody looked. Most moves only shift it, and cost little to follow.
enum class PoseChange : uint8_t { None, Shift, Any };

class GameObject final : public Living {
public:
    // A new active object, under the parent or at the top of the active scene.
    static GameObject& Create(std::string_view name, GameObject* parent = nullptr);

    // Gone at the end of the frame, or in this call. Children go too, but not those of another scene.
    void Destroy();
    void DestroyNow();

    const std::string& Name() const { return name; }
    void SetName(std::string_view newName) { name = newName; }
    void SetTag(Tag newTag) { tag = newTag; }
    bool Is(Tag wanted) const { return tag == wanted; }
    Layer GetLayer() const { return layer; }
    void SetLayer(Layer newLayer); // of this object alone

    // The object's own switch, and whether all above it are on as well. Switching off ends its sequences.
    bool IsSelfActive() const { return isSelfActive; }
    bool IsActive() const { return isActive; }
    void SetActive(bool active);

    // The tree.
    GameObject* Parent() const { return parent; }
    void SetParent(GameObject* newParent, Keep keep = Keep::World);
    GameObject& Root();
    int ChildCount() const { return int(children.size()); }
    GameObject& Child(int index) const { return *children[size_t(index)]; }
    GameObject* Find(std::string_view path) const;  // "Appearance/Shield"; also finds inactive ones
    bool IsUnder(const GameObject& ancestor) const; // or is it
    int SiblingIndex() const;
    void SetSiblingIndex(int index); // beyond the end: last

    // Components, in the order in which they were added.
    template <class T>
    T& Add();
    Component& Add(const ComponentType& type);
    template <class T>
    T* Get() const;
    template <class T>
    T* GetInParents() const; // this object first; also on inactive ones
    template <class T>
    T* GetInChildren(bool alsoInactive = false) const; // this object first, then in tree order
    template <class T>
    std::vector<T*> GetAllInChildren(bool alsoInactive = false) const;
    template <class T, class Action>
    void ForAllInChildren(bool alsoInactive, Action&& action) const; // the same, without a list of them
    const KeptVector<Component*>& Components() const { return components; } // may hold holes

    // Place under the parent.
    Vec3 LocalPosition() const { return local.position; }
    Quat LocalRotation() const { return local.rotation; }
    Vec3 LocalScale() const { return local.scale; }
    Vec3 LocalEuler() const { return ToEuler(local.rotation); }
    void SetLocalPosition(Vec3 position);
    void SetLocalRotation(Quat rotation);
    void SetLocalScale(Vec3 scale);
    void SetLocalEuler(Vec3 degrees) { SetLocalRotation(FromEuler(degrees)); }

    // Place in the world.
    const Pose& WorldPose() const
    {
        if (change != PoseChange::None)
            Settle();
        return world;
    }
    Vec3 Position() const { return WorldPose().position; }
    Vec2 Position2D() const { return Flat(WorldPose().position); }
    Quat Rotation() const { return WorldPose().rotation; }
    Vec3 Scale() const { return WorldPose().scale; }
    float Angle() const; // the turn about the view axis, 0 to 360
    Vec3 Up() const { return WorldPose().Direction({0.0f, 1.0f, 0.0f}); }
    Vec2 Up2D() const { return Flat(Up()); }
    void SetPosition(Vec3 position);
    void SetPosition2D(Vec2 position) { SetPosition({position.x, position.y, Position().z}); }
    void SetRotation(Quat rotation);
    void SetAngle(float degrees) { SetRotation(TurnZ(degrees)); }

    // The pose to draw lies between the last two physics steps, if motion is smoothed; play never asks it.
    Pose DrawnPose() const;
    void SmoothMotion(bool smooth);
    void ForgetPastPoses(); // after a jump

    // The scene it lives and dies with, whatever it rides.
    void MoveToScene(Scene& newScene); // with its children

    // The template it was made from; none for one made in code.
    const Template* MadeFrom() const { return madeFrom; }

    // Calls the visitor for this object and all below it, in tree order, until it answers true.
    template <class Visit>
    bool VisitTree(bool alsoInactive, Visit&& visit) const;

private:
    friend class Component;
    friend class Template;
    friend class World;
    friend class ObjectPool;
    friend class Colliders;

    explicit GameObject(std::string_view ownName) : name(ownName) {}

    void Settle() const;
    [[gnu::noinline]] void SettleAnew() const; // apart: most objects are only shifted
    void MarkMoved(PoseChange how);
    void TellColliders(PoseChange how);
    void Adopt(GameObject* newParent);
    void Leave();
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
    bool isBeingMade = false; // a template still fills it
    bool isDoomed = false, isGone = false;
    mutable PoseChange change = PoseChange::Any; // since the world pose was worked out
    PoseChange unread = PoseChange::None;        // since physics read the colliders
    int colliderSlot = -1; // the first of its colliders in physics, which wants to hear of every move
    Pose local;
    mutable Pose world;
    GameObject* parent = nullptr;
    KeptVector<GameObject*> children;
    KeptVector<Component*> components;
    KeptVector<Component*> hearers; // those of them that hear of trigger pairs
    Scene* scene = nullptr;
    const Template* madeFrom = nullptr;
    uint64_t bornBefore = 0; // the start round that it has yet to see
    int worldIndex = -1;
    int smoothIndex = -1;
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
