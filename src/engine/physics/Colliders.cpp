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
    const uint64_t bit = uint64_t(1) << (slot % 64);
    lines[size_t(slot) / 64].columns.Take(entry.lowX, entry.highX, bit);
    lines[size_t(slot) / 64].rows.Take(entry.lowY, entry.highY, bit);
}

void Colliders::Place(int slot, const Shape& shape)
{
    Entry& entry = entries[size_t(slot)];
    entry.shape = shape;
    const uint8_t lowX = Line(shape.bounds.low.x), highX = Line(shape.bounds.high.x);
    const uint8_t lowY = Line(shape.bounds.low.y), highY = Line(shape.bounds.high.y);
    Put(moved, slot);
    if (entry.isPlaced && lowX == entry.lowX && highX == entry.highX && lowY == entry.lowY &&
        highY == entry.highY)
        return;
    if (entry.isPlaced)
        ClearLines(slot);
    entry.isPlaced = true;
    entry.lowX = lowX;
    entry.highX = highX;
    entry.lowY = lowY;
    entry.highY = highY;
    const uint64_t bit = uint64_t(1) << (slot % 64);
    lines[size_t(slot) / 64].columns.Put(lowX, highX, bit);
    lines[size_t(slot) / 64].rows.Put(lowY, highY, bit);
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
    auto part = [&](size_t other) {
        Collider* partner = entries[other].collider;
        exits.push_back({partner, &collider, partner->lifeline->life});
        exits.push_back({&collider, partner, collider.lifeline->life});
    };
    for (size_t w = 0; w * 64 < entries.size(); ++w) {
        for (uint64_t left = triggers[w]; left; left &= left - 1) {
            size_t other = w * 64 + size_t(std::countr_zero(left));
            if (paired[other] >> (slot / 64) & 1u && Has(pairs[other], slot)) {
                Take(pairs[other], slot);
                part(other);
            }
        }
        for (uint64_t left = pairs[size_t(slot)][w]; left; left &= left - 1)
            part(w * 64 + size_t(std::countr_zero(left)));
    }
    pairs[size_t(slot)] = {};
    paired[size_t(slot)] = 0;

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
    if (collider.gameObject().colliderSlot < 0) // it may be gone when its move would be read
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

// What the trigger overlaps now, in one word. Pairs of which neither side has moved are as they were.
uint64_t Colliders::FindPartners(int slot, size_t w, uint64_t met) const
{
    const Entry& entry = entries[size_t(slot)];
    uint64_t fresh = Has(moved, slot) ? ~uint64_t(0) : moved[w];
    uint64_t kept = pairs[size_t(slot)][w] & ~fresh;
    fresh &= met;
    if (!fresh)
        return kept;
    const uint64_t near =
        lines[w].columns.Any(entry.lowX, entry.highX) & lines[w].rows.Any(entry.lowY, entry.highY);
    // Of two triggers the earlier slot keeps the pair.
    uint64_t later = w * 64 > size_t(slot)    ? ~uint64_t(0)
                     : w == size_t(slot) / 64 ? ~uint64_t(1) << (slot % 64)
                                              : 0;
    for (uint64_t left = fresh & near & (~triggers[w] | later); left; left &= left - 1) {
        const Entry& partner = entries[w * 64 + size_t(std::countr_zero(left))];
        if (partner.body != entry.body && Overlap(entry.shape, partner.shape) && !IsIgnored(entry, partner))
            kept |= left & (~left + 1);
    }
    return kept;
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
    for (size_t t = 0; t * 64 < entries.size(); ++t) {
        for (uint64_t left = triggers[t]; left; left &= left - 1) {
            int slot = int(t * 64) + std::countr_zero(left);
            const Chosen& met = Choose(LayerMatrix::MetBy(Layer::At(entries[size_t(slot)].layer)));
            uint32_t filled = 0;
            for (uint32_t words = met.filled | paired[size_t(slot)]; words; words &= words - 1) {
                size_t w = size_t(std::countr_zero(words));
                uint64_t before = pairs[size_t(slot)][w], now = FindPartners(slot, w, met.set[w]);
                if (!(now | before))
                    continue;
                note(exits, slot, w, before & ~now);
                note(enters, slot, w, now & ~before);
                note(stays, slot, w, now & before);
                pairs[size_t(slot)][w] = now;
                filled |= uint32_t(now != 0) << w;
            }
            paired[size_t(slot)] = filled;
        }
    }
    moved = {};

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
