#include "engine/object/GameObject.h"

#include "engine/data/Log.h"
#include "engine/object/World.h"

namespace {

// While it exists, references between parts of the same template copy are lasting: they survive recycling.
class BindingParts {
public:
    explicit BindingParts(const RefTarget& part)
        : outer(std::exchange(RefCounters::binding, part.refCounters->copy))
    {}
    ~BindingParts() { RefCounters::binding = outer; }

private:
    uint32_t outer;
};

} // namespace

GameObject& GameObject::Create(std::string_view name, GameObject* parent)
{
    World& world = World::Current();
    auto* object = new GameObject(name);
    object->scene = parent ? parent->scene : &world.ActiveScene();
    world.objects.push_back(object);
    object->AttachTo(parent);
    object->isActive = !parent || parent->isActive;
    return *object;
}

void GameObject::Destroy()
{
    if (!isDestroyPending && !isDestroyed)
        World::Current().objectsToDestroy.push_back(this);
    isDestroyPending = true;
}

void GameObject::DestroyNow()
{
    if (isDestroyed)
        return;
    World& world = World::Current();

    // Children that belong to another scene aren't destroyed.
    std::vector<GameObject*> foreignChildren;
    VisitTree(true, [&](const GameObject& at) {
        for (GameObject* child : at.children)
            if (child->scene != scene && at.scene == scene)
                foreignChildren.push_back(child);
        return false;
    });
    for (GameObject* child : foreignChildren)
        child->SetParent(nullptr);

    if (isActive)
        Deactivate();
    if (isDestroyed)
        return; // a hook has already destroyed it
    PoolVector<GameObject*> tree;
    VisitTree(true, [&](const GameObject& at) {
        tree.push_back(const_cast<GameObject*>(&at));
        tree.back()->isDestroyed = true;
        return false;
    });
    DetachFromParent();
    for (GameObject* object : tree) {
        for (size_t i = 0; i < object->components.size(); ++i)
            if (Component* component = object->components[i])
                object->Remove(*component);
        object->isActive = false;
        object->SmoothMotion(false);
        object->EndReferences();
        world.destroyedObjects.emplace_back(object);
    }
}

void GameObject::SetLayer(Layer newLayer)
{
    if (layer == newLayer)
        return;
    layer = newLayer;
    MarkCollidersMoved();
}

void GameObject::SetActive(bool active)
{
    isSelfActive = active;
    RefreshActive();
}

void GameObject::RefreshActive()
{
    bool wanted = isSelfActive && !isBeingMade && !isDestroyed && (!parent || parent->isActive);
    if (wanted && !isActive)
        Activate();
    else if (!wanted && isActive)
        Deactivate();
}

// Hooks may change the tree while Activate, Deactivate and DestroyNow call them. So these first list all
// objects of their tree. The memory of destroyed ones stays valid until the end of the frame.
void GameObject::Activate()
{
    PoolVector<GameObject*> tree;
    auto collect = [&tree](auto& self, GameObject& at) -> void {
        at.isActive = true;
        tree.push_back(&at);
        for (GameObject* child : at.children)
            if (child->isSelfActive && !child->isBeingMade)
                self(self, *child);
    };
    collect(collect, *this);
    for (void (GameObject::*run)(Component&) : {&GameObject::RunCreated, &GameObject::RunEnabled})
        for (GameObject* object : tree)
            for (size_t i = 0; i < object->components.size(); ++i)
                if (Component* component = object->components[i])
                    (object->*run)(*component);
}

void GameObject::Deactivate()
{
    PoolVector<GameObject*> tree;
    VisitTree(false, [&tree](const GameObject& at) {
        tree.push_back(const_cast<GameObject*>(&at));
        return false;
    });
    for (GameObject* object : tree)
        object->isActive = false;
    for (GameObject* object : tree) {
        for (size_t i = 0; i < object->components.size(); ++i) {
            Component* component = object->components[i];
            if (!component || object->isActive)
                continue;
            object->RunDisabled(*component);
            component->StopAllSequences();
        }
    }
}

void GameObject::RunCreated(Component& component)
{
    if (component.isCreated || component.isDestroyed || !isActive)
        return;
    component.isCreated = true;
    BindingParts binding(component);
    component.OnCreated();
}

void GameObject::RunEnabled(Component& component)
{
    if (component.isRunning || component.isDestroyed || !component.isEnabled || !isActive ||
        !component.isCreated)
        return;
    component.isRunning = true;
    World& world = World::Current();
    const ComponentType& type = *component.type;
    if (type.hasStep)
        world.steps.Add(component);
    if (type.hasFrame)
        world.frames[size_t(type.group)].Add(component);
    if (type.hasLate)
        world.lates.Add(component);
    if (!component.isStarted)
        world.starts.Add(component);
    component.OnEnabled();
}

void GameObject::RunDisabled(Component& component)
{
    if (!component.isRunning)
        return;
    component.isRunning = false;
    World& world = World::Current();
    world.steps.Remove(component);
    world.frames[size_t(component.type->group)].Remove(component);
    world.lates.Remove(component);
    world.starts.Remove(component);
    component.OnDisabled();
}

Component& GameObject::Add(const ComponentType& type)
{
    std::unique_ptr<Component> made = type.make();
    Component& component = *made.release();
    component.object = this;
    component.type = &type;
    component.refCounters->copy = refCounters ? refCounters->copy : 0;
    components.push_back(&component);
    World::Current().components.push_back(&component);
    if (isActive) {
        RunCreated(component);
        RunEnabled(component);
    }
    if (isDestroyed)
        Remove(component);
    return component;
}

void GameObject::Remove(Component& component)
{
    if (component.isDestroyed)
        return;
    component.isDestroyed = true; // from here on, hooks can't enable it or start a sequence on it
    RunDisabled(component);
    component.StopAllSequences();
    if (component.isCreated)
        component.OnDestroyed();
    component.EndReferences();
    std::ranges::replace(components, &component, nullptr);
    World::Current().destroyedComponents.emplace_back(&component);
}

void GameObject::AttachTo(GameObject* newParent)
{
    parent = newParent;
    if (!parent)
        return;
    parent->children.push_back(this);
    if (parent->isDestroyed)
        Destroy(); // children of a destroyed object are destroyed in the same frame
}

void GameObject::DetachFromParent()
{
    if (parent)
        std::erase(parent->children, this);
    parent = nullptr;
}

void GameObject::SetParent(GameObject* newParent, Keep keep)
{
    if (newParent == parent || isDestroyed)
        return;
    if (newParent && newParent->IsUnder(*this)) {
        Log::Error("{0} can't become a child of {1}, which is one of its own descendants", name,
                   newParent->name);
        return;
    }
    Pose was = WorldPose();
    auto below = [newParent](const Pose& pose) {
        if (!newParent)
            return pose;
        const Pose& above = newParent->WorldPose();
        Vec3 ratio(above.scale.x != 0.0f ? pose.scale.x / above.scale.x : 1.0f,
                   above.scale.y != 0.0f ? pose.scale.y / above.scale.y : 1.0f,
                   above.scale.z != 0.0f ? pose.scale.z / above.scale.z : 1.0f);
        return Pose{above.ToLocal(pose.position), glm::conjugate(above.rotation) * pose.rotation, ratio};
    };
    if (keep == Keep::World) {
        if (isSmoothed) {
            // Converts the previous pose too, so that interpolation doesn't jump.
            Pose past{pastPosition, pastRotation, Vec3(1.0f)};
            past = below(parent ? parent->WorldPose() * past : past);
            pastPosition = past.position;
            pastRotation = past.rotation;
        }
        local = below(was);
    }
    DetachFromParent();
    AttachTo(newParent);
    MarkMoved();
    if (keep == Keep::Local)
        ForgetPastPoses();
    RefreshActive();
}

GameObject& GameObject::Root()
{
    GameObject* at = this;
    while (at->parent)
        at = at->parent;
    return *at;
}

GameObject* GameObject::Find(std::string_view path) const
{
    const GameObject* at = this;
    while (at && !path.empty()) {
        size_t end = path.find('/');
        std::string_view step = path.substr(0, end);
        path = end == std::string_view::npos ? std::string_view() : path.substr(end + 1);
        if (step == "..") {
            at = at->parent;
        } else if (step != "." && !step.empty()) {
            auto& siblings = at->children;
            auto found =
                std::find_if(siblings.begin(), siblings.end(), [&](auto* c) { return c->name == step; });
            at = found == siblings.end() ? nullptr : *found;
        }
    }
    return const_cast<GameObject*>(at);
}

bool GameObject::IsUnder(const GameObject& ancestor) const
{
    for (const GameObject* at = this; at; at = at->parent)
        if (at == &ancestor)
            return true;
    return false;
}

int GameObject::SiblingIndex() const
{
    if (!parent)
        return 0;
    auto& siblings = parent->children;
    return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void GameObject::SetSiblingIndex(int index)
{
    if (!parent)
        return;
    auto& siblings = parent->children;
    std::erase(siblings, this);
    index = std::clamp(index, 0, int(siblings.size()));
    siblings.insert(siblings.begin() + index, this);
}

void GameObject::SetLocalPosition(Vec3 position)
{
    local.position = position;
    MarkMoved();
}

void GameObject::SetLocalRotation(Quat rotation)
{
    local.rotation = glm::normalize(rotation);
    MarkMoved();
}

void GameObject::SetLocalScale(Vec3 scale)
{
    local.scale = scale;
    MarkMoved();
}

void GameObject::SetPosition(Vec3 position)
{
    SetLocalPosition(parent ? parent->WorldPose().ToLocal(position) : position);
}

void GameObject::SetRotation(Quat rotation)
{
    SetLocalRotation(parent ? glm::conjugate(parent->WorldPose().rotation) * rotation : rotation);
}

float GameObject::Angle() const
{
    const Quat& turn = WorldPose().rotation;
    if (turn.x == 0.0f && turn.y == 0.0f)
        return Wrap360(2.0f * std::atan2(turn.z, turn.w) * RadiansToDegrees);
    return ToEuler(turn).z;
}

void GameObject::UpdateWorldPose() const
{
    world = parent ? parent->WorldPose() * local : local;
    hasMoved = false;
}

void GameObject::MarkMoved()
{
    // If this object is marked, its descendants are too: updating one of them would have updated this object.
    if (hasMoved)
        return;
    hasMoved = true;
    MarkCollidersMoved();
    for (GameObject* child : children)
        child->MarkMoved();
}

void GameObject::MarkCollidersMoved()
{
    if (!colliders.empty() && !std::exchange(haveCollidersMoved, true))
        World::Current().movedColliders.push_back(this);
}

Pose GameObject::DrawnPose() const
{
    const GameObject* at = this;
    while (at && !at->isSmoothed)
        at = at->parent;
    if (!at)
        return WorldPose();
    Pose drawn = local;
    if (isSmoothed) {
        float share = World::Current().clock.BetweenSteps();
        drawn.position = pastPosition + (local.position - pastPosition) * share;
        drawn.rotation = glm::slerp(pastRotation, local.rotation, share);
    }
    return parent ? parent->DrawnPose() * drawn : drawn;
}

void GameObject::SmoothMotion(bool smooth)
{
    if (smooth == isSmoothed)
        return;
    isSmoothed = smooth;
    ForgetPastPoses();
    auto& smoothed = World::Current().smoothed;
    if (smooth)
        smoothed.push_back(this);
    else
        std::erase(smoothed, this);
}

void GameObject::ForgetPastPoses()
{
    pastPosition = local.position;
    pastRotation = local.rotation;
}

void GameObject::MoveToScene(Scene& newScene)
{
    const Scene* from = scene;
    VisitTree(true, [&](const GameObject& at) {
        if (at.scene == from)
            const_cast<GameObject&>(at).scene = &newScene;
        return false;
    });
}
