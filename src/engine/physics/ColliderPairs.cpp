// The trigger pass: which colliders overlap, and who is told of it.
#include "engine/physics/Colliders.h"

// The two know of each other from now on, or no longer.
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
    Collider &first = *colliders[a], &second = *colliders[b];
    exits.push_back({&first, &second, first.lifeline->life});
    exits.push_back({&second, &first, second.lifeline->life});
}

// Finds who overlaps a collider that has moved, and compares that with what it is known to overlap.
void Colliders::FindPairs(size_t place)
{
    const Entry& entry = entries[place];
    const Places &known = pairs[place], &own = bodies[entry.body].places,
                 &met = Choose(LayerMatrix::MetBy(entry.layer)).places,
                 &partners = placed[place].tag & Placed::Trigger ? used : triggers;
    const Grid::Looks looks = grid.At(entry.area);
    // `unseen` are those that haven't looked at the pair already.
    auto near = [&](size_t i) {
        return looks[i] & met.Block(i) & partners.Block(i) & unseen.Block(i) & ~own.Block(i);
    };
    Finding left(blocks);
    uint64_t filled = left.end;
    Bits128 gone{}; // known ones that aren't even near
    for (size_t i = 0; i < blocks; ++i) {
        const Bits128 now = near(i);
        left.Add(i, now, filled);
        gone |= known.Block(i) & unseen.Block(i) & ~now;
    }
    uint32_t changes = uint32_t(FilledWords(gone));
    const Outline& outline = placed[place].outline;
    while (filled != left.end) {
        const size_t a = left.Take(filled), b = left.Take(filled);
        const FourInts overlaps = TwoOutlines(placed[a], placed[b]).Overlaps(outline);
        changes |= uint32_t(known.Has(a)) ^ uint32_t(overlaps[0] & 1);
        changes |= uint32_t(known.Has(b)) ^ uint32_t(overlaps[2] & 1);
    }
    if (changes) {
        Places now;
        for (size_t i = 0; i < blocks; ++i)
            now.SetBlock(i, near(i));
        ChangePairs(place, now);
    }
    unseen.Take(place);
}

void Colliders::ChangePairs(size_t place, const Places& near)
{
    near.ForEach(blocks, [&](size_t other) {
        const bool overlaps =
            TwoOutlines(placed[other], placed[other]).Overlaps(placed[place].outline)[0] != 0;
        if (overlaps == pairs[place].Has(other))
            return;
        if (!overlaps)
            Part(place, other);
        else if (!IsIgnored(place, other))
            enters.push_back(OrderOf(place) < OrderOf(other) ? Telling(place, other) : Telling(other, place));
    });
    pairs[place].ForEach(blocks, [&](size_t other) {
        if (unseen.Has(other) && !near.Has(other))
            Part(place, other);
    });
}

// An object with two volumes in the same one hears of its stay once.
bool Colliders::IsToldByAnother(const Stay& stay) const
{
    for (int other = entries[stay.place].next; other >= 0; other = entries[size_t(other)].next)
        if (pairs[size_t(other)].Has(stay.placeAbout))
            return true;
    return false;
}

// Layer by layer, and within one in the order in which they were made.
uint32_t Colliders::OrderOf(size_t place) const
{
    return uint32_t(entries[place].layer.Index()) << 20 | placed[place].tag >> 12;
}

Colliders::Enter Colliders::Telling(size_t first, size_t second) const
{
    return {uint16_t(first), uint16_t(second), entries[first].born, entries[second].born};
}

template <auto Hook>
void Colliders::Tell(GameObject& to, Collider& about)
{
    auto& hearers = to.hearers;
    for (size_t i = 0; i < hearers.size(); ++i)
        if (Component* hearer = hearers[i]; hearer && hearer->isRunning)
            (hearer->*Hook)(about);
}

void Colliders::Tell(const Exit& exit)
{
    if (exit.to->lifeline && exit.to->lifeline->life == exit.lifeOfTo)
        Tell<&Component::OnTriggerExit>(exit.to->gameObject(), *exit.about);
}

void Colliders::TellEnter(size_t to, size_t about)
{
    Join(to, about);
    const Stay stay{&colliders[to]->gameObject(), colliders[about], uint16_t(to), uint16_t(about)};
    entered.push_back(stay);
    Tell<&Component::OnTriggerEnter>(*stay.to, *stay.about);
}

// Those that entered in the last pass stay from now on; others have left since.
void Colliders::FindStays()
{
    auto isOver = [this](const Stay& stay) { return IsOver(stay); };
    std::erase_if(stays, isOver);
    std::erase_if(entered, isOver);
    parted = {};
    hasParted = false;
    auto isBefore = [this](const Stay& a, const Stay& b) {
        return a.place != b.place ? OrderOf(a.place) < OrderOf(b.place)
                                  : OrderOf(a.placeAbout) < OrderOf(b.placeAbout);
    };
    for (const Stay& stay : entered)
        stays.insert(std::upper_bound(stays.begin(), stays.end(), stay, isBefore), stay);
    entered.clear();
}

void Colliders::TellTriggerPairs()
{
    Refresh();
    // All are found before the first is told: whoever hears may move, switch and destroy what it likes.
    enters.clear();
    unseen = used;
    moved.ForEach(blocks, [this](size_t place) { FindPairs(place); });
    moved = {};
    std::sort(enters.begin(), enters.end(), [this](const Enter& a, const Enter& b) {
        return a.first != b.first ? OrderOf(a.first) < OrderOf(b.first)
                                  : OrderOf(a.second) < OrderOf(b.second);
    });
    FindStays();

    for (size_t i = 0; i < exits.size(); ++i)
        if (Exit exit = exits[i]; exit.to)
            Tell(exit);
    exits.clear();
    for (const Enter& pair : enters) {
        // Whoever was switched off meanwhile neither hears nor is heard of.
        auto areThere = [&] {
            return entries[pair.first].born == pair.bornFirst && entries[pair.second].born == pair.bornSecond;
        };
        if (areThere())
            TellEnter(pair.first, pair.second);
        if (areThere())
            TellEnter(pair.second, pair.first);
    }
    for (const Stay& stay : stays)
        if (!(hasParted && IsOver(stay)) && (entries[stay.place].next < 0 || !IsToldByAnother(stay)))
            Tell<&Component::OnTriggerStay>(*stay.to, *stay.about);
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
