// The trigger pass: finds out which colliders overlap, and calls the trigger hooks.
#include "engine/physics/Colliders.h"

// Join records that two colliders overlap. Part records that they no longer do, and queues the exits.
void Colliders::Join(size_t a, size_t b)
{
    pairs[a].Put(b);
    pairs[b].Put(a);
}

void Colliders::Part(size_t a, size_t b)
{
    pairs[a].Take(b);
    pairs[b].Take(a);
    parted.Put(a);
    parted.Put(b);
    hasParted = true;
    for (auto [to, about] : {std::pair(a, b), std::pair(b, a)})
        if (to != unreported.to || about != unreported.about)
            exits.push_back({colliders[to], colliders[about], colliders[to]->refCounters->releases});
}

// Finds the colliders that may overlap one that has moved, and ends its pairs with those that can't any more.
void Colliders::FindNear(PairSearch& search)
{
    const size_t place = search.place;
    const Entry& entry = entries[place];
    const ColliderSet &known = pairs[place], &own = bodies[entry.body].places,
                      &met = CollidersOf(LayerMatrix::MetBy(entry.layer)).places;
    const Grid::Query touching = grid.At(entry.area);
    auto near = [&](size_t i) { return touching[i] & met.Block(i) & unseen.Block(i) & ~own.Block(i); };
    search.near.Begin(blocks);
    uint64_t filled = search.near.end;
    Bits128 gone{};
    for (size_t i = 0; i < blocks; ++i) {
        const Bits128 now = near(i);
        search.near.Add(i, now, filled);
        gone |= known.Block(i) & unseen.Block(i) & ~now;
    }
    search.filled = filled;
    if (FilledWords(gone)) {
        ColliderSet now;
        for (size_t i = 0; i < blocks; ++i)
            now.SetBlock(i, near(i));
        known.ForEach(blocks, [&](size_t other) {
            if (unseen.Has(other) && !now.Has(other))
                Part(place, other);
        });
    }
}

// Tests whether the moved collider overlaps those that FindNear has found, and begins or ends the pairs that
// have changed.
void Colliders::ComparePairs(PairSearch& search)
{
    const size_t place = search.place;
    const ColliderSet& known = pairs[place];
    const Outline& outline = placed[place].outline;
    for (uint64_t filled = search.filled; filled != search.near.end;) {
        const size_t a = search.near.Take(filled), b = search.near.Take(filled);
        const FourInts overlaps = TwoOutlines(placed[a], placed[b]).Overlaps(outline);
        if (known.Has(a) != bool(overlaps[0] & 1)) [[unlikely]]
            ChangePair(place, a, overlaps[0]);
        if (known.Has(b) != bool(overlaps[2] & 1)) [[unlikely]]
            ChangePair(place, b, overlaps[2]);
    }
}

void Colliders::ChangePair(size_t a, size_t b, bool overlap)
{
    if (!overlap)
        Part(a, b);
    else if (!IsIgnored(a, b))
        enters.push_back(OrderOf(a) < OrderOf(b) ? MakeEnter(a, b) : MakeEnter(b, a));
}

// Whether another collider of the same object reports this stay. An object gets only one call for each
// collider that it overlaps.
bool Colliders::IsReportedByAnother(const Stay& stay) const
{
    for (int other = entries[stay.place].next; other >= 0; other = entries[size_t(other)].next)
        if (pairs[size_t(other)].Has(stay.placeAbout))
            return true;
    return false;
}

// Sort keys: by layer, then by the order in which the colliders were enabled.
uint32_t Colliders::OrderOf(size_t place) const
{
    return uint32_t(entries[place].layer.Index()) << 20 | placed[place].tag >> 12;
}
uint64_t Colliders::OrderOf(size_t first, size_t second) const
{
    return uint64_t(OrderOf(first)) << 32 | OrderOf(second);
}

Colliders::Enter Colliders::MakeEnter(size_t first, size_t second) const
{
    return {uint16_t(first), uint16_t(second), entries[first].enableNumber, entries[second].enableNumber};
}

Component* Colliders::OnlyListener(size_t place) const
{
    const auto& triggerListeners = colliders[place]->gameObject().triggerListeners;
    return entries[place].next < 0 && triggerListeners.size() == 1 ? triggerListeners[0] : nullptr;
}

template <auto Hook>
void Colliders::CallHooks(GameObject& to, Collider& about)
{
    auto& triggerListeners = to.triggerListeners;
    for (size_t i = 0; i < triggerListeners.size(); ++i)
        if (Component* listener = triggerListeners[i]; listener && listener->isRunning)
            (listener->*Hook)(about);
}

void Colliders::CallHooks(const Exit& exit)
{
    if (exit.to->refCounters && exit.to->refCounters->releases == exit.releasesOfTo)
        CallHooks<&Component::OnTriggerExit>(exit.to->gameObject(), *exit.about);
}

void Colliders::ReportEnter(size_t to, size_t about)
{
    Join(to, about);
    entered.push_back({uint16_t(to), uint16_t(about), OnlyListener(to)});
    CallHooks<&Component::OnTriggerEnter>(colliders[to]->gameObject(), *colliders[about]);
}

// Updates `stays`: adds the pairs that began in the last pass, and removes those that have ended.
void Colliders::FindStays()
{
    if (!hasParted && !isReordered && entered.empty())
        return;
    std::erase_if(entered, [this](const Stay& stay) { return IsOver(stay); });
    auto isBefore = [](const Stay& a, const Stay& b) { return a.order < b.order; };
    if (std::exchange(isReordered, false)) {
        for (Stay& stay : stays)
            stay.order = OrderOf(stay.place, stay.placeAbout);
        std::sort(stays.begin(), stays.end(), isBefore);
    }
    for (Stay& stay : entered)
        stay.order = OrderOf(stay.place, stay.placeAbout);
    std::sort(entered.begin(), entered.end(), isBefore);
    merged.resize(stays.size() + entered.size());
    Stay* end = merged.data();
    auto next = entered.begin();
    for (const Stay& stay : stays) {
        for (; next != entered.end() && next->order < stay.order; ++next)
            *end++ = *next;
        *end = stay;
        end += !IsOver(stay);
    }
    end = std::copy(next, entered.end(), end);
    merged.resize(size_t(end - merged.data()));
    stays.swap(merged);
    entered.clear();
    parted = {};
    hasParted = false;
}

void Colliders::FindPairs(const ColliderSet& movers)
{
    // Looks up many colliders before testing the first, so that the processor needn't wait for
    // each one's memory.
    std::array<PairSearch, 32> searches;
    size_t count = 0;
    auto compare = [&] {
        for (size_t i = 0; i < count; ++i)
            ComparePairs(searches[i]);
        count = 0;
    };
    movers.ForEach(blocks, [&](size_t place) {
        searches[count].place = place;
        FindNear(searches[count]);
        unseen.Take(place);
        if (++count == searches.size())
            compare();
    });
    compare();
}

// Solids only form pairs with triggers. Triggers that have moved have found theirs already, so few solids
// need a search of their own.
void Colliders::FindPairsOfSolids(const ColliderSet& movers)
{
    for (size_t i = 0; i < blocks; ++i)
        unseen.SetBlock(i, unseen.Block(i) & triggers.Block(i));
    ColliderSet left{};
    int layer = -1;
    bool meetsUnseen = false;
    movers.ForEach(blocks, [&](size_t place) {
        if (const Layer own = entries[place].layer; own.Index() != layer) {
            layer = own.Index();
            const ColliderSet& met = CollidersOf(LayerMatrix::MetBy(own)).places;
            Bits128 both{};
            for (size_t i = 0; i < blocks; ++i)
                both |= met.Block(i) & unseen.Block(i);
            meetsUnseen = FilledWords(both);
        }
        const ColliderSet& known = pairs[place];
        Bits128 others{};
        for (size_t i = 0; i < blocks; ++i)
            others |= known.Block(i) & ~moved.Block(i);
        if (!meetsUnseen && !FilledWords(others))
            return;
        left.Put(place);
        known.ForEach(blocks, [&](size_t other) {
            if (!triggers.Has(other)) // neither is a trigger any more
                Part(place, other);
        });
    });
    FindPairs(left);
}

// Finds all pairs before the first hook is called, since hooks may move, disable and destroy anything.
void Colliders::FindAllPairs()
{
    enters.clear();
    unseen = used;
    ColliderSet solids;
    for (size_t i = 0; i < blocks; ++i) {
        solids.SetBlock(i, moved.Block(i) & ~triggers.Block(i));
        moved.SetBlock(i, moved.Block(i) & triggers.Block(i));
    }
    FindPairs(moved);
    FindPairsOfSolids(solids);
    moved = {};
    std::sort(enters.begin(), enters.end(), [this](const Enter& a, const Enter& b) {
        return OrderOf(a.first, a.second) < OrderOf(b.first, b.second);
    });
    FindStays();
}

void Colliders::ReportAllPairs()
{
    for (size_t i = 0; i < exits.size(); ++i)
        if (Exit exit = exits[i]; exit.to)
            CallHooks(exit);
    exits.clear();
    for (const Enter& pair : enters) {
        // Skips colliders that an earlier hook has disabled.
        auto areThere = [&] {
            return entries[pair.first].enableNumber == pair.numberOfFirst &&
                   entries[pair.second].enableNumber == pair.numberOfSecond;
        };
        if (!areThere())
            continue;
        unreported = {pair.second, pair.first};
        ReportEnter(pair.first, pair.second);
        unreported = {};
        if (areThere() && pairs[pair.first].Has(pair.second))
            ReportEnter(pair.second, pair.first);
    }
    if (std::exchange(listenersReadAt, home.triggerListenerChanges) != home.triggerListenerChanges)
        for (Stay& stay : stays)
            stay.listener = IsOver(stay) ? nullptr : OnlyListener(stay.place);
    for (const Stay& stay : stays) {
        if (hasParted && IsOver(stay))
            continue;
        if (stay.listener && listenersReadAt == home.triggerListenerChanges) {
            if (stay.listener->isRunning)
                stay.listener->OnTriggerStay(*colliders[stay.placeAbout]);
        } else if (!IsReportedByAnother(stay)) {
            CallHooks<&Component::OnTriggerStay>(colliders[stay.place]->gameObject(),
                                                 *colliders[stay.placeAbout]);
        }
    }
}

void Colliders::Forget(Collider& collider)
{
    if (home.work[size_t(Stage::Steps)].empty())
        return; // the world ends, and other objects are already partly destroyed
    for (size_t i = 0; i < exits.size(); ++i) {
        Exit exit = exits[i];
        if (exit.about == &collider) {
            exits[i].to = nullptr;
            if (exit.to)
                CallHooks(exit);
        } else if (exit.to == &collider) {
            exits[i].to = nullptr;
        }
    }
}

void Colliders::Ignore(Collider& a, Collider& b)
{
    std::erase_if(ignored, [&](auto& pair) {
        return !pair.first || !pair.second || (pair.first == &a && pair.second == &b) ||
               (pair.first == &b && pair.second == &a);
    });
    ignored.emplace_back(a, b);
    for (Collider* collider : {&a, &b})
        if (collider->slot >= 0)
            entries[size_t(collider->slot)].hasIgnored = true;
    if (a.slot >= 0 && b.slot >= 0 && pairs[size_t(a.slot)].Has(size_t(b.slot)))
        Part(size_t(a.slot), size_t(b.slot));
}

bool Colliders::IsIgnored(size_t a, size_t b) const
{
    return entries[a].hasIgnored && entries[b].hasIgnored &&
           std::any_of(ignored.begin(), ignored.end(), [&](auto& pair) {
               return (pair.first == colliders[a] && pair.second == colliders[b]) ||
                      (pair.first == colliders[b] && pair.second == colliders[a]);
           });
}
