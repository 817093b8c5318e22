#include "engine/physics/Colliders.h"

#include "engine/data/Log.h"

namespace {

// Fills places without a collider: too far away for any query.
const Placed noCollider{Outline::Circle(Vec2(1e15f), 0.0f)};

} // namespace

const GameObject& Colliders::BodyOf(const GameObject& object)
{
    for (const GameObject* at = &object; at; at = at->Parent())
        if (at->Get<Body>())
            return *at;
    return object;
}

void Colliders::JoinBody(size_t place, const GameObject& body)
{
    if (bodies[entries[place].body].body == &body)
        return;
    LeaveBody(place);
    auto find = [this](const GameObject* wanted) {
        return std::find_if(bodies.begin() + 1, bodies.end(),
                            [wanted](const BodyPlaces& one) { return one.body == wanted; });
    };
    auto joined = find(&body);
    if (joined == bodies.end())
        joined = find(nullptr); // a free entry
    if (joined == bodies.end())
        joined = bodies.emplace(bodies.end());
    joined->body = &body;
    joined->places.Put(place);
    entries[place].body = uint32_t(joined - bodies.begin());
}

void Colliders::LeaveBody(size_t place)
{
    BodyPlaces& left = bodies[std::exchange(entries[place].body, 0)];
    left.places.Take(place);
    if (left.places.IsEmpty())
        left.body = nullptr;
}

const ColliderSet& Colliders::PlacesOf(const GameObject& object) const
{
    if (object.colliderSlot >= 0 && entries[size_t(object.colliderSlot)].parentChanges == home.parentChanges)
        return bodies[entries[size_t(object.colliderSlot)].body].places;
    const GameObject& body = BodyOf(object);
    for (const BodyPlaces& one : bodies)
        if (one.body == &body)
            return one.places;
    return bodies[0].places;
}

int Colliders::TakePlace()
{
    for (size_t word = 0; word < ColliderSet::Most / 32; ++word) {
        const uint32_t bits = used.Block(word / 4)[word % 4];
        if (bits == ~0u)
            continue;
        if (word / 4 == blocks) {
            grid.SetBlocks(++blocks);
            entries.resize(blocks * 128 + 1);
            placed.resize(entries.size(), noCollider);
            colliders.resize(entries.size());
            pairs.resize(entries.size());
            crossings.resize(entries.size());
            used.ForEach(blocks,
                         [this](size_t place) { grid.Move(place, Grid::Nowhere, entries[place].area); });
        }
        const size_t place = word * 32 + size_t(std::countr_one(bits));
        used.Put(place);
        return int(place);
    }
    return -1;
}

void Colliders::Add(Collider& collider)
{
    const int slot = TakePlace();
    if (slot < 0) {
        Log::Error("A collider of {0} is ignored: there are {1} already", collider.gameObject().Name(),
                   ColliderSet::Most);
        return;
    }
    collider.slot = slot;
    GameObject& object = collider.gameObject();
    Entry& entry = entries[size_t(slot)] = {};
    colliders[size_t(slot)] = &collider;
    entry.enableNumber = ++enableCount;
    placed[size_t(slot)].tag = NextInOrder() | uint32_t(slot);
    entry.next = int16_t(std::exchange(object.colliderSlot, slot));
    entry.parentChanges = home.parentChanges - 1;
    for (auto& [a, b] : ignored)
        entry.hasIgnored |= a == &collider || b == &collider;
    entry.layer = object.GetLayer();
    byLayer[size_t(entry.layer.Index())].Put(size_t(slot));
    ++layerVersion;
    Read(size_t(slot));
    UpdateGrid();
}

// Returns the next number in the order of enabling, shifted to its place in a tag. When the numbers run out,
// the existing colliders are renumbered.
uint32_t Colliders::NextInOrder()
{
    constexpr uint32_t one = 2 * Placed::Trigger;
    if (order == std::numeric_limits<uint32_t>::max() / one) {
        std::vector<uint32_t*> tags;
        used.ForEach(blocks, [&](size_t place) { tags.push_back(&placed[place].tag); });
        std::sort(tags.begin(), tags.end(), [](uint32_t* a, uint32_t* b) { return *a < *b; });
        order = 0;
        isReordered = true;
        for (uint32_t* tag : tags)
            *tag = *tag % one + one * order++;
    }
    return one * ++order;
}

// Updates the collider's outline, and its layer, kind and body if they have changed.
void Colliders::Read(size_t place)
{
    const Collider& collider = *colliders[place];
    const GameObject& object = collider.gameObject();
    Entry& entry = entries[place];
    auto& [outline, tag] = placed[place];
    outline = Outline::Of(collider);
    const Pose& pose = object.WorldPose();
    entry.arm = Vec2(0.0f);
    if (collider.offset != Vec2(0.0f))
        entry.arm = Flat(pose.Direction(pose.scale * ToVec3(collider.offset)));
    const Vec2 reach = outline.Reach();
    entry.reach = Four{-reach.x, reach.x, -reach.y, reach.y};
    Shift(place, Flat(pose.position));
    if (object.GetLayer() != entry.layer) {
        byLayer[size_t(entry.layer.Index())].Take(place);
        entry.layer = object.GetLayer();
        byLayer[size_t(entry.layer.Index())].Put(place);
        ++layerVersion;
        isReordered = true;
    }
    if (collider.isTrigger != bool(tag & Placed::Trigger)) {
        tag ^= Placed::Trigger;
        if (collider.isTrigger)
            triggers.Put(place);
        else
            triggers.Take(place);
    }
    if (entry.parentChanges != home.parentChanges) {
        JoinBody(place, BodyOf(object));
        entry.parentChanges = home.parentChanges;
    }
}

void Colliders::Shift(size_t place, Vec2 origin)
{
    Entry& entry = entries[place];
    const Vec2 centre = origin + entry.arm;
    placed[place].outline.centre = centre;
    moved.Put(place);
    const Grid::Area to = Grid::Cover(Four{centre.x, centre.x, centre.y, centre.y} + entry.reach);
    crossings[crossingCount] = {entry.area, to, place};
    crossingCount += FilledWords(reinterpret_cast<Bits128>(entry.area ^ to)) != 0;
    entry.area = to;
}

void Colliders::UpdateGrid()
{
    for (size_t i = 0; i < crossingCount; ++i)
        grid.Move(crossings[i].place, crossings[i].from, crossings[i].to);
    crossingCount = 0;
}

void Colliders::Reread(Collider& collider)
{
    if (collider.slot < 0)
        return;
    Read(size_t(collider.slot));
    UpdateGrid();
}

void Colliders::Remove(Collider& collider)
{
    int slot = collider.slot;
    if (slot < 0)
        return;
    // All colliders that it overlapped get an exit in the next pass.
    const size_t place = size_t(slot);
    pairs[place].ForEach(blocks, [&](size_t other) { Part(place, other); });

    Entry& entry = entries[place];
    grid.Move(place, entry.area, Grid::Nowhere);
    byLayer[size_t(entry.layer.Index())].Take(place);
    ++layerVersion;
    triggers.Take(place);
    moved.Take(place);
    LeaveBody(place);
    int& first = collider.gameObject().colliderSlot;
    if (first == slot) {
        first = entry.next;
    } else {
        int before = first;
        while (entries[size_t(before)].next != slot)
            before = entries[size_t(before)].next;
        entries[size_t(before)].next = entry.next;
    }
    // The object may be destroyed before ReadMoved runs.
    if (first < 0 &&
        std::exchange(collider.gameObject().colliderChange, PoseChange::None) != PoseChange::None)
        std::erase(home.movedColliders, &collider.gameObject());
    entry = {};
    placed[place] = noCollider;
    colliders[place] = nullptr;
    used.Take(place);
    collider.slot = -1;
}

void Colliders::ReadMoved()
{
    auto& waiting = home.movedColliders;
    for (GameObject* object : waiting) {
        const bool isShifted = std::exchange(object->colliderChange, PoseChange::None) == PoseChange::Shift;
        const Vec2 origin = Flat(object->WorldPose().position);
        for (int slot = object->colliderSlot; slot >= 0; slot = entries[size_t(slot)].next) {
            if (isShifted && entries[size_t(slot)].parentChanges == home.parentChanges)
                Shift(size_t(slot), origin);
            else
                Read(size_t(slot));
        }
    }
    waiting.clear();
    UpdateGrid();
}

const Colliders::LayerColliders& Colliders::FindCollidersOf(LayerMask layers)
{
    LayerColliders& fresh = layerCache[(layers.bits * 0x9e3779b1u) >> 27];
    fresh.mask = layers.bits;
    fresh.version = layerVersion;
    fresh.blocks = 0;
    for (size_t i = 0; i < blocks; ++i) {
        Bits128 all{};
        for (uint32_t left = layers.bits; left; left &= left - 1)
            all |= byLayer[size_t(std::countr_zero(left))].Block(i);
        fresh.places.SetBlock(i, all);
        if (all[0] | all[1] | all[2] | all[3])
            fresh.blocks = i + 1;
    }
    return fresh;
}
