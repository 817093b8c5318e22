#include "engine/object/Component.h"

#include "engine/object/World.h"

void Component::SetEnabled(bool enabled)
{
    if (isEnabled == enabled || isDestroyed)
        return;
    isEnabled = enabled;
    if (enabled)
        object->RunEnabled(*this);
    else
        object->RunDisabled(*this);
}

bool Component::IsActiveAndEnabled() const
{
    return isEnabled && object->IsActive() && !isDestroyed;
}

void Component::Destroy()
{
    if (!isDestroyPending && !isDestroyed)
        World::Current().componentsToDestroy.push_back(this);
    isDestroyPending = true;
}

void Component::DestroyNow()
{
    object->Remove(*this);
}

SequenceHandle Component::Start(Sequence sequence)
{
    if (isDestroyed || !object->IsActive())
        return {};
    return World::Current().sequences.Start(this, std::move(sequence));
}

void Component::StopAllSequences()
{
    if (routines)
        World::Current().sequences.StopAllOf(*this);
}

Vec3 Component::Position() const
{
    return object->Position();
}
Vec2 Component::Position2D() const
{
    return object->Position2D();
}
void Component::SetPosition(Vec3 world)
{
    object->SetPosition(world);
}
void Component::SetPosition2D(Vec2 world)
{
    object->SetPosition2D(world);
}

static std::vector<ComponentType*>& AllTypes()
{
    static std::vector<ComponentType*> types;
    return types;
}

int ComponentType::Add(ComponentType& type)
{
    AllTypes().push_back(&type);
    return int(AllTypes().size()) - 1;
}

int ComponentType::Count()
{
    return int(AllTypes().size());
}

const ComponentType* ComponentType::Find(std::string_view name)
{
    for (const ComponentType* type : AllTypes())
        if (type->name == name && !name.empty())
            return type;
    return nullptr;
}

std::vector<const ComponentType*> ComponentType::AllNamed()
{
    std::vector<const ComponentType*> named;
    for (const ComponentType* type : AllTypes())
        if (!type->name.empty())
            named.push_back(type);
    return named;
}

bool IsKind(const Component& component, int wanted, bool (*test)(const Component&))
{
    PoolVector<int8_t>& kinds = component.Type().kinds;
    if (size_t(wanted) >= kinds.size())
        kinds.resize(size_t(ComponentType::Count()));
    int8_t& known = kinds[size_t(wanted)];
    if (known == 0)
        known = test(component) ? 1 : -1;
    return known > 0;
}
