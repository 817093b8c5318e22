#include "engine/object/GameObject.h"

#include "engine/data/Log.h"
#include "engine/object/World.h"

namespace {

// Objects that are being activated, deactivated or destroyed, and whose hooks are being called. Calls can be
// nested, and each has its own range of this list. Hooks may change the tree meanwhile. The memory of
// destroyed objects stays valid until the end of the frame.
std::vector<GameObject*> affected;

class AffectedRange {
public:
    AffectedRange() : first(affected.size()) {}
    ~AffectedRange() { affected.resize(first); }
    void Close() { last = affected.size(); }
    size_t first, last = 0;
};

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
    object->worldIndex = int(world.objects.size());
    object->scene = parent ? parent->scene : &world.ActiveScene();
    world.objects.push_back(object);
    ++world.objectCount;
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
    AffectedRange range;
    VisitTree(true, [](const GameObject& at) {
        auto& object = const_cast<GameObject&>(at);
        object.isDestroyed = true;
        affected.push_back(&object);
        return false;
    });
    range.Close();
    DetachFromParent();
    for (size_t i = range.first; i < range.last; ++i) {
        GameObject& object = *affected[i];
        for (size_t c = 0; c < object.components.size(); ++c)
            if (Component* component = object.components[c])
                object.Remove(*component);
        object.isActive = false;
        object.SmoothMotion(false);
        world.objects[size_t(object.worldIndex)] = nullptr;
        --world.objectCount;
        object.EndReferences();
        world.destroyedObjects.emplace_back(&object);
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

void GameObject::Activate()
{
    AffectedRange range;
    auto collect = [](auto& self, GameObject& at) -> void {
        at.isActive = true;
        affected.push_back(&at);
        for (GameObject* child : at.children)
            if (child->isSelfActive && !child->isBeingMade)
                self(self, *child);
    };
    collect(collect, *this);
    range.Close();
    for (size_t i = range.first; i < range.last; ++i)
        for (size_t c = 0; c < affected[i]->components.size(); ++c)
            if (Component* component = affected[i]->components[c])
                affected[i]->RunCreated(*component);
    for (size_t i = range.first; i < range.last; ++i)
        for (size_t c = 0; c < affected[i]->components.size(); ++c)
            if (Component* component = affected[i]->components[c])
                affected[i]->RunEnabled(*component);
}

void GameObject::Deactivate()
{
    AffectedRange range;
    auto collect = [](auto& self, GameObject& at) -> void {
        at.isActive = false;
        affected.push_back(&at);
        for (GameObject* child : at.children)
            if (child->isActive)
                self(self, *child);
    };
    collect(collect, *this);
    range.Close();
    for (size_t i = range.first; i < range.last; ++i) {
        for (size_t c = 0; c < affected[i]->components.size(); ++c) {
            Component* component = affected[i]->components[c];
            if (!component || affected[i]->isActive)
                continue;
            affected[i]->RunDisabled(*component);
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
    if (type.hasTriggers)
        triggerListeners.push_back(&component);
    World::Current().Track(component);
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
    World& world = World::Current();
    world.Untrack(component);
    component.EndReferences();
    for (auto* list : {&components, &triggerListeners})
        std::replace(list->begin(), list->end(), &component, static_cast<Component*>(nullptr));
    world.destroyedComponents.emplace_back(&component);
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
        if (smoothIndex >= 0) {
            // Converts the previous pose too, so that interpolation doesn't jump.
            auto& past = World::Current().smoothed[size_t(smoothIndex)];
            Pose before{past.position, past.rotation, Vec3(1.0f)};
            before = below(parent ? parent->WorldPose() * before : before);
            past.position = before.position;
            past.rotation = before.rotation;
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
    while (at && at->smoothIndex < 0)
        at = at->parent;
    if (!at)
        return WorldPose();
    Pose drawn = local;
    const World& home = World::Current();
    if (smoothIndex >= 0) {
        auto& past = home.smoothed[size_t(smoothIndex)];
        float share = home.clock.BetweenSteps();
        drawn.position = past.position + (local.position - past.position) * share;
        drawn.rotation = glm::slerp(past.rotation, local.rotation, share);
    }
    return parent ? parent->DrawnPose() * drawn : drawn;
}

void GameObject::SmoothMotion(bool smooth)
{
    auto& smoothed = World::Current().smoothed;
    if (smooth == (smoothIndex >= 0))
        return;
    if (smooth) {
        smoothIndex = int(smoothed.size());
        smoothed.push_back({this, local.position, local.rotation});
    } else {
        smoothed[size_t(smoothIndex)] = smoothed.back();
        smoothed[size_t(smoothIndex)].object->smoothIndex = smoothIndex;
        smoothed.pop_back();
        smoothIndex = -1;
    }
}

void GameObject::ForgetPastPoses()
{
    if (smoothIndex < 0)
        return;
    auto& past = World::Current().smoothed[size_t(smoothIndex)];
    past.position = local.position;
    past.rotation = local.rotation;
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
