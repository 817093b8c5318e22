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

void Colliders::Add(Collider& collider)
{
    if (free.empty()) {
        if (entries.size() == Most) {
            Log::Error("{0} is one collider too many: {1} fit", collider.gameObject().Name(), Most);
            return;
        }
        free.push_back(int(entries.size()));
        entries.emplace_back();
        pairs.emplace_back();
        words = (entries.size() + 63) / 64;
    }
    int slot = free.back();
    free.pop_back();
    collider.slot = slot;
    GameObject& object = collider.gameObject();
    Entry& entry = entries[size_t(slot)] = {};
    entry.collider = &collider;
    entry.born = ++births;
    entry.next = std::exchange(object.colliderSlot, slot);
    entry.layer = -1;
    entry.parentings = home.parentings - 1;
    for (auto& [a, b] : ignored)
        entry.hasIgnored |= a == &collider || b == &collider;
    Place(slot, Shape::Of(collider));
    Read(slot);
}

void Colliders::ClearLines(int slot)
{
    const Entry& entry = entries[size_t(slot)];
    for (size_t x = entry.lowX; x <= entry.highX; ++x)
        Take(columns[x], slot);
    for (size_t y = entry.lowY; y <= entry.highY; ++y)
        Take(rows[y], slot);
}

void Colliders::Place(int slot, const Shape& shape)
{
    Entry& entry = entries[size_t(slot)];
    entry.shape = shape;
    uint8_t lowX = Line(shape.bounds.low.x), highX = Line(shape.bounds.high.x);
    uint8_t lowY = Line(shape.bounds.low.y), highY = Line(shape.bounds.high.y);
    Put(moved, slot);
    bool isPlaced = Has(columns[entry.lowX], slot);
    if (isPlaced && lowX == entry.lowX && highX == entry.highX && lowY == entry.lowY && highY == entry.highY)
        return;
    if (isPlaced)
        ClearLines(slot);
    entry.lowX = lowX;
    entry.highX = highX;
    entry.lowY = lowY;
    entry.highY = highY;
    for (size_t x = lowX; x <= highX; ++x)
        Put(columns[x], slot);
    for (size_t y = lowY; y <= highY; ++y)
        Put(rows[y], slot);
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
    Place(collider.slot, Shape::Of(collider));
    Read(collider.slot);
}

void Colliders::Remove(Collider& collider)
{
    int slot = collider.slot;
    if (slot < 0)
        return;
    // Whoever it overlapped hears that it left, in the next pass.
    for (size_t other = 0; other < entries.size(); ++other) {
        Entry& partner = entries[other];
        bool wasPair = (partner.isTrigger && Has(pairs[other], slot)) ||
                       (entries[size_t(slot)].isTrigger && Has(pairs[size_t(slot)], int(other)));
        if (!wasPair || !partner.collider)
            continue;
        Take(pairs[other], slot);
        exits.push_back({partner.collider, &collider, partner.collider->lifeline->life});
        exits.push_back({&collider, partner.collider, collider.lifeline->life});
    }
    pairs[size_t(slot)] = {};

    Entry& entry = entries[size_t(slot)];
    ClearLines(slot);
    Take(byLayer[size_t(entry.layer)], slot);
    ++layerVersion;
    Take(triggers, slot);
    Take(moved, slot);
    int* link = &collider.gameObject().colliderSlot;
    while (*link != slot)
        link = &entries[size_t(*link)].next;
    *link = entry.next;
    entry = {};
    free.push_back(std::exchange(collider.slot, -1));
}

void Colliders::Forget(Collider& collider)
{
    for (size_t i = 0; i < exits.size(); ++i) {
        Told told = exits[i];
        if (told.about == &collider) {
            exits[i].to = nullptr;
            if (told.to)
                Tell(told, &Component::OnTriggerExit);
        } else if (told.to == &collider) {
            exits[i].to = nullptr;
        }
    }
    std::erase_if(exits, [](const Told& told) { return !told.to; });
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

void Colliders::Refresh()
{
    auto& waiting = home.movedColliders;
    if (waiting.empty())
        return;
    for (size_t i = 0; i < waiting.size(); ++i) {
        for (int slot = waiting[i]->colliderSlot; slot >= 0; slot = entries[size_t(slot)].next) {
            Place(slot, Shape::Of(*entries[size_t(slot)].collider));
            Read(slot);
        }
    }
    waiting.clear();
}

const Colliders::Set& Colliders::Layered(LayerMask layers)
{
    if (std::has_single_bit(layers.bits))
        return byLayer[size_t(std::countr_zero(layers.bits))];
    for (Mixed& known : mixed)
        if (known.mask == layers.bits && known.version == layerVersion)
            return known.set;
    Mixed& fresh = mixed[nextMixed++ % mixed.size()];
    fresh.mask = layers.bits;
    fresh.version = layerVersion;
    fresh.set = {};
    for (uint32_t left = layers.bits; left; left &= left - 1)
        for (size_t w = 0; w < words; ++w)
            fresh.set[w] |= byLayer[size_t(std::countr_zero(left))][w];
    return fresh.set;
}

// What the trigger overlaps now. Pairs of which neither side has moved are as they were.
void Colliders::FindPartners(int slot, Set& partners)
{
    const Entry& entry = entries[size_t(slot)];
    const Set& met = Layered(LayerMatrix::MetBy(Layer::At(entry.layer)));
    bool hasMoved = Has(moved, slot);
    for (size_t w = 0; w < words; ++w) {
        uint64_t fresh = hasMoved ? ~uint64_t(0) : moved[w];
        uint64_t kept = pairs[size_t(slot)][w] & ~fresh;
        fresh &= met[w];
        if (fresh) {
            uint64_t across = 0, up = 0;
            for (size_t x = entry.lowX; x <= entry.highX; ++x)
                across |= columns[x][w];
            for (size_t y = entry.lowY; y <= entry.highY; ++y)
                up |= rows[y][w];
            // Of two triggers the earlier slot keeps the pair.
            uint64_t later = w * 64 > size_t(slot)    ? ~uint64_t(0)
                             : w == size_t(slot) / 64 ? ~uint64_t(1) << (slot % 64)
                                                      : 0;
            for (uint64_t left = fresh & across & up & (~triggers[w] | later); left; left &= left - 1) {
                size_t other = w * 64 + size_t(std::countr_zero(left));
                const Entry& partner = entries[other];
                if (partner.body != entry.body && Overlap(entry.shape, partner.shape) &&
                    !IsIgnored(entry, partner))
                    kept |= left & (~left + 1);
            }
        }
        partners[w] = kept;
    }
}

void Colliders::Tell(const Told& told, void (Component::*hook)(Collider&))
{
    if (told.to->lifeline == nullptr || told.to->lifeline->life != told.lifeOfTo)
        return;
    auto& components = told.to->gameObject().Components();
    for (size_t i = 0; i < components.size(); ++i) {
        Component* component = components[i];
        if (component && component->Type().hasTriggers && component->IsActiveAndEnabled())
            (component->*hook)(*told.about);
    }
}

void Colliders::TellTriggerPairs()
{
    Refresh();
    // All are found before the first is told: whoever hears may move, switch and destroy what it likes.
    enters.clear();
    stays.clear();
    auto note = [this](std::vector<Told>& list, int slot, size_t w, uint64_t which) {
        Collider* trigger = entries[size_t(slot)].collider;
        for (; which; which &= which - 1) {
            Collider* other = entries[w * 64 + size_t(std::countr_zero(which))].collider;
            list.push_back({trigger, other, trigger->lifeline->life});
            list.push_back({other, trigger, other->lifeline->life});
        }
    };
    for (size_t t = 0; t < words; ++t) {
        for (uint64_t left = triggers[t]; left; left &= left - 1) {
            int slot = int(t * 64) + std::countr_zero(left);
            Set now;
            FindPartners(slot, now);
            Set& before = pairs[size_t(slot)];
            for (size_t w = 0; w < words; ++w) {
                if (!(now[w] | before[w]))
                    continue;
                note(exits, slot, w, before[w] & ~now[w]);
                note(enters, slot, w, now[w] & ~before[w]);
                note(stays, slot, w, now[w] & before[w]);
                before[w] = now[w];
            }
        }
    }
    for (size_t w = 0; w < words; ++w)
        moved[w] = 0;

    auto isThere = [](const Told& told) {
        return told.to->IsActiveAndEnabled() && told.about->IsActiveAndEnabled();
    };
    for (size_t i = 0; i < exits.size(); ++i)
        if (Told told = exits[i]; told.to)
            Tell(told, &Component::OnTriggerExit);
    exits.clear();
    for (size_t i = 0; i < enters.size(); ++i)
        if (isThere(enters[i]))
            Tell(enters[i], &Component::OnTriggerEnter);
    for (size_t i = 0; i < stays.size(); ++i) {
        // An object with two volumes in the same one hears of it once.
        bool isTold = false;
        if (entries[size_t(std::max(stays[i].to->slot, 0))].next >= 0 ||
            stays[i].to->gameObject().colliderSlot != stays[i].to->slot)
            for (size_t j = 0; j < i && !isTold; ++j)
                isTold = stays[j].about == stays[i].about &&
                         &stays[j].to->gameObject() == &stays[i].to->gameObject();
        if (!isTold && isThere(stays[i]))
            Tell(stays[i], &Component::OnTriggerStay);
    }
}
