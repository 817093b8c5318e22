#include "engine/object/Component.h"

#include "engine/object/World.h"

#include <deque>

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

namespace {

struct Types {
    std::vector<ComponentType*> all;
    std::vector<PoolVector<int8_t>> kinds; // [class][wanted class]: 0 not tested yet, 1 yes, -1 no
};

Types& AllTypes()
{
    static Types types;
    return types;
}

} // namespace

int ComponentType::Add(ComponentType& type)
{
    AllTypes().all.push_back(&type);
    return int(AllTypes().all.size()) - 1;
}

int ComponentType::Count()
{
    return int(AllTypes().all.size());
}

const ComponentType* ComponentType::Find(std::string_view name)
{
    for (const ComponentType* type : AllTypes().all)
        if (type->name == name && !name.empty())
            return type;
    return nullptr;
}

std::vector<const ComponentType*> ComponentType::AllNamed()
{
    std::vector<const ComponentType*> named;
    for (const ComponentType* type : AllTypes().all)
        if (!type->name.empty())
            named.push_back(type);
    return named;
}

bool IsKind(const Component& component, int wanted, bool (*test)(const Component&))
{
    auto& kinds = AllTypes().kinds;
    size_t row = size_t(component.Type().index), column = size_t(wanted);
    if (row >= kinds.size())
        kinds.resize(row + 1);
    if (column >= kinds[row].size())
        kinds[row].resize(std::max(column + 1, size_t(ComponentType::Count())));
    int8_t& known = kinds[row][column];
    if (known == 0)
        known = test(component) ? 1 : -1;
    return known > 0;
}
