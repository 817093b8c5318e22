#include "engine/physics/Colliders.h"

#include "engine/data/Log.h"

namespace {

using Set = Colliders::Set;
bool Has(const Set& set, int slot)
{
    return set[size_t(slot) / 64] >> (slot % 64) & 1u;
}
void Put(Set& set, int slot)
{
    set[size_t(slot) / 64] |= uint64_t(1) << (slot % 64);
}
void Take(Set& set, int slot)
{
    set[size_t(slot) / 64] &= ~(uint64_t(1) << (slot % 64));
}

} // namespace

const GameObject* Colliders::BodyOf(const GameObject& object) const
{
    if (object.colliderSlot >= 0 && entries[size_t(object.colliderSlot)].parentings == home.parentings)
        return entries[size_t(object.colliderSlot)].body;
    for (const GameObject* at = &object; at; at = at->Parent())
        if (at->Get<Body>())
            return at;
    return &object;
}

// In a word with others of that layer, in an empty one, or wherever there is room.
int Colliders::TakeSlot(int layer)
{
    size_t own = MostWords, empty = MostWords, any = MostWords;
    for (size_t w = MostWords; w-- > 0;) {
        if (!used[w])
            empty = w;
        else if (~used[w])
            (layerOf[w] == layer ? own : any) = w;
    }
    size_t w = own < MostWords ? own : empty < MostWords ? empty : any;
    if (w == MostWords)
        return -1;
    if (!used[w])
        layerOf[w] = int8_t(layer);
    if (entries.size() < (w + 1) * 64) {
        entries.resize((w + 1) * 64);
        pairs.resize(entries.size());
        paired.resize(entries.size());
    }
    int slot = int(w * 64) + std::countr_one(used[w]);
    Put(used, slot);
    return slot;
}

void Colliders::Add(Collider& collider)
{
    int slot = TakeSlot(collider.gameObject().GetLayer().Index());
    if (slot < 0) {
        Log::Error("{0} is one collider too many: {1} fit", collider.gameObject().Name(), Most);
        return;
    }
    collider.slot = slot;
    GameObject& object = collider.gameObject();
    Entry& entry = entries[size_t(slot)] = {};
    entry.collider = &collider;
    entry.born = ++births;
    entry.next = int16_t(std::exchange(object.colliderSlot, slot));
    entry.parentings = home.parentings - 1;
    for (auto& [a, b] : ignored)
        entry.hasIgnored |= a == &collider || b == &collider;
    Place(slot, Outline::Of(collider));
    Read(slot);
}

void Colliders::Place(int slot, const Outline& outline)
{
    entries[size_t(slot)].outline = outline;
    Put(moved, slot);
    Move(slot, Cover(outline.Bounds()));
}

void Colliders::Move(int slot, Area to)
{
    Area& area = entries[size_t(slot)].area;
    if (area == to)
        return;
    Grid& grid = grids[size_t(slot) / 64];
    const uint64_t bit = uint64_t(1) << (slot % 64);
    grid.columns.Move(area.columns, to.columns, bit);
    grid.rows.Move(area.rows, to.rows, bit);
    area = to;
}

// What a move may have changed besides the place.
void Colliders::Read(int slot)
{
    Entry& entry = entries[size_t(slot)];
    const GameObject& object = entry.collider->gameObject();
    int8_t layer = int8_t(object.GetLayer().Index());
    if (layer != entry.layer) {
        if (entry.layer >= 0)
            Take(byLayer[size_t(entry.layer)], slot);
        Put(byLayer[size_t(layer)], slot);
        entry.layer = layer;
        ++layerVersion;
    }
    if (entry.isTrigger != entry.collider->isTrigger) {
        entry.isTrigger = entry.collider->isTrigger;
        if (entry.isTrigger)
            Put(triggers, slot);
        else
            Take(triggers, slot);
    }
    if (entry.parentings != home.parentings) {
        int first = std::exchange(const_cast<GameObject&>(object).colliderSlot, -1);
        entry.body = BodyOf(object);
        const_cast<GameObject&>(object).colliderSlot = first;
        entry.parentings = home.parentings;
    }
}

void Colliders::Reread(Collider& collider)
{
    if (collider.slot < 0)
        return;
    Place(collider.slot, Outline::Of(collider));
    Read(collider.slot);
}

void Colliders::Remove(Collider& collider)
{
    int slot = collider.slot;
    if (slot < 0)
        return;
    // Whoever it overlapped hears that it left, in the next pass.
    for (uint32_t words = paired[size_t(slot)]; words; words &= words - 1) {
        const size_t w = size_t(std::countr_zero(words));
        for (uint64_t left = pairs[size_t(slot)][w]; left; left &= left - 1)
            Part(slot, int(w * 64) + std::countr_zero(left));
    }

    Entry& entry = entries[size_t(slot)];
    Move(slot, {});
    Take(byLayer[size_t(entry.layer)], slot);
    ++layerVersion;
    Take(triggers, slot);
    Take(moved, slot);
    int& first = collider.gameObject().colliderSlot;
    if (first == slot) {
        first = entry.next;
    } else {
        int before = first;
        while (entries[size_t(before)].next != slot)
            before = entries[size_t(before)].next;
        entries[size_t(before)].next = entry.next;
    }
    if (first < 0) // it may be gone when its move would be read
        std::erase(home.movedColliders, &collider.gameObject());
    entry = {};
    Take(used, slot);
    collider.slot = -1;
}

void Colliders::Forget(Collider& collider)
{
    if (home.work[size_t(Stage::Steps)].empty())
        return; // the world ends, and those who would listen are only half there
    for (size_t i = 0; i < exits.size(); ++i) {
        Exit told = exits[i];
        if (told.about == &collider) {
            exits[i].to = nullptr;
            if (told.to)
                Tell(told);
        } else if (told.to == &collider) {
            exits[i].to = nullptr;
        }
    }
    std::erase_if(exits, [](const Exit& told) { return !told.to; });
}

void Colliders::Ignore(Collider& a, Collider& b, bool ignore)
{
    std::erase_if(ignored, [&](auto& pair) {
        return !pair.first || !pair.second || (pair.first == &a && pair.second == &b) ||
               (pair.first == &b && pair.second == &a);
    });
    if (!ignore)
        return;
    ignored.emplace_back(a, b);
    for (Collider* collider : {&a, &b})
        if (collider->slot >= 0)
            entries[size_t(collider->slot)].hasIgnored = true;
}

bool Colliders::IsIgnored(const Entry& a, const Entry& b) const
{
    return a.hasIgnored && b.hasIgnored && std::any_of(ignored.begin(), ignored.end(), [&](auto& pair) {
               return (pair.first == a.collider && pair.second == b.collider) ||
                      (pair.first == b.collider && pair.second == a.collider);
           });
}

void Colliders::ReadMoved()
{
    auto& waiting = home.movedColliders;
    for (size_t i = 0; i < waiting.size(); ++i) {
        for (int slot = waiting[i]->colliderSlot; slot >= 0; slot = entries[size_t(slot)].next) {
            Place(slot, Outline::Of(*entries[size_t(slot)].collider));
            Read(slot);
        }
    }
    waiting.clear();
}

const Colliders::Chosen& Colliders::ChooseAnew(LayerMask layers)
{
    Chosen& fresh = chosen[(layers.bits * 0x9e3779b1u) >> 27];
    fresh.mask = layers.bits;
    fresh.version = layerVersion;
    fresh.filled = 0;
    for (size_t w = 0; w * 64 < entries.size(); ++w) {
        uint64_t set = 0;
        for (uint32_t left = layers.bits; left; left &= left - 1)
            set |= byLayer[size_t(std::countr_zero(left))][w];
        fresh.set[w] = set;
        fresh.filled |= uint32_t(set != 0) << w;
    }
    return fresh;
}

// The two know of each other from now on, or no longer.
void Colliders::Join(int a, int b)
{
    Put(pairs[size_t(a)], b);
    Put(pairs[size_t(b)], a);
    paired[size_t(a)] |= 1u << (b / 64);
    paired[size_t(b)] |= 1u << (a / 64);
}

void Colliders::Part(int a, int b)
{
    Take(pairs[size_t(a)], b);
    Take(pairs[size_t(b)], a);
    Collider &first = *entries[size_t(a)].collider, &second = *entries[size_t(b)].collider;
    exits.push_back({&first, &second, first.lifeline->life});
    exits.push_back({&second, &first, second.lifeline->life});
}

// Compares what a collider that has moved overlaps now with what it is known to overlap.
void Colliders::FindPairs(int slot)
{
    const Entry& entry = entries[size_t(slot)];
    const Chosen& met = Choose(LayerMatrix::MetBy(Layer::At(entry.layer)));
    for (uint32_t words = met.filled | paired[size_t(slot)]; words; words &= words - 1) {
        const size_t w = size_t(std::countr_zero(words));
        // Those before it that have moved as well have looked at the pair already.
        const uint64_t before = w < size_t(slot) / 64   ? ~uint64_t(0)
                                : w > size_t(slot) / 64 ? 0
                                                        : (uint64_t(1) << (slot % 64)) - 1;
        const uint64_t open = ~(moved[w] & before);
        uint64_t changed = pairs[size_t(slot)][w] & open;
        for (uint64_t left = grids[w].Touching(entry.area) & met.set[w] & open &
                             (entry.isTrigger ? ~uint64_t(0) : triggers[w]);
             left; left &= left - 1) {
            const Entry& other = entries[w * 64 + size_t(std::countr_zero(left))];
            if (other.body != entry.body && Overlap(entry.outline, other.outline) && !IsIgnored(entry, other))
                changed ^= left & (~left + 1);
        }
        for (; changed; changed &= changed - 1) {
            const int other = int(w * 64) + std::countr_zero(changed);
            if (Has(pairs[size_t(slot)], other))
                Part(slot, other);
            else
                for (const Told& told : {Telling(slot, other), Telling(other, slot)})
                    enters.push_back(told);
        }
    }
}

void Colliders::FindStays()
{
    for (size_t slot = 0; slot < entries.size(); ++slot) {
        uint32_t filled = 0;
        for (uint32_t words = paired[slot]; words; words &= words - 1) {
            const size_t w = size_t(std::countr_zero(words));
            filled |= uint32_t(pairs[slot][w] != 0) << w;
            for (uint64_t left = pairs[slot][w]; left; left &= left - 1)
                if (const int other = int(w * 64) + std::countr_zero(left);
                    !IsToldByAnother(int(slot), other))
                    stays.push_back(Telling(int(slot), other));
        }
        paired[slot] = filled;
    }
}

// An object with two volumes in the same one hears of its stay once.
bool Colliders::IsToldByAnother(int slot, int about) const
{
    for (int other = entries[size_t(slot)].next; other >= 0; other = entries[size_t(other)].next)
        if (Has(pairs[size_t(other)], about))
            return true;
    return false;
}

Colliders::Told Colliders::Telling(int to, int about) const
{
    return {uint16_t(to), uint16_t(about), entries[size_t(to)].born, entries[size_t(about)].born};
}

// Whoever was switched off meanwhile neither hears nor is heard of.
bool Colliders::IsThere(const Told& told) const
{
    return entries[told.to].born == told.bornTo && entries[told.about].born == told.bornAbout;
}

template <auto Hook>
void Colliders::Tell(Collider& to, Collider& about)
{
    auto& components = to.gameObject().Components();
    for (size_t i = 0; i < components.size(); ++i) {
        Component* component = components[i];
        if (component && component->Type().hasTriggers && component->IsActiveAndEnabled())
            (component->*Hook)(about);
    }
}

void Colliders::Tell(const Exit& exit)
{
    if (exit.to->lifeline && exit.to->lifeline->life == exit.lifeOfTo)
        Tell<&Component::OnTriggerExit>(*exit.to, *exit.about);
}

void Colliders::TellTriggerPairs()
{
    Refresh();
    // All are found before the first is told: whoever hears may move, switch and destroy what it likes.
    enters.clear();
    stays.clear();
    for (size_t w = 0; w * 64 < entries.size(); ++w)
        for (uint64_t left = moved[w]; left; left &= left - 1)
            FindPairs(int(w * 64) + std::countr_zero(left));
    moved = {};
    FindStays();

    for (size_t i = 0; i < exits.size(); ++i)
        if (Exit exit = exits[i]; exit.to)
            Tell(exit);
    exits.clear();
    for (const Told& told : enters) {
        if (!IsThere(told))
            continue;
        Join(told.to, told.about);
        Tell<&Component::OnTriggerEnter>(*entries[told.to].collider, *entries[told.about].collider);
    }
    for (const Told& told : stays)
        if (IsThere(told))
            Tell<&Component::OnTriggerStay>(*entries[told.to].collider, *entries[told.about].collider);
}
