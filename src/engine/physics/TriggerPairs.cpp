// The trigger pass: finds out which colliders overlap, and calls the trigger hooks.
#include "engine/physics/Colliders.h"

// The order in which enters and stays are reported: by layer, then by the order of enabling.
bool Colliders::IsBefore(const Contact& a, const Contact& b)
{
    auto order = [](const Contact& contact) {
        return std::tuple(contact.to->layer.Index(), contact.to->number, contact.about->layer.Index(),
                          contact.about->number);
    };
    return order(a) < order(b);
}

bool Colliders::IsIgnored(const Collider& a, const Collider& b) const
{
    return std::any_of(ignored.begin(), ignored.end(), [&](auto& pair) {
        return (pair.first == &a && pair.second == &b) || (pair.first == &b && pair.second == &a);
    });
}

bool Colliders::AreInContact(const Collider& a, const Collider& b)
{
    return a.bounds.Touches(b.bounds) && (a.isTrigger || b.isTrigger) && a.body != b.body &&
           LayerMatrix::MetBy(a.layer).Has(b.layer) && a.outline.Overlaps(b.outline);
}

// Finds all changes before the first hook is called, since hooks may move, disable and destroy anything.
void Colliders::FindChanges()
{
    for (Contact& contact : contacts)
        if (contact.to && !AreInContact(*contact.to, *contact.about))
            End(contact);
    std::erase(contacts, Contact{});
    std::sort(contacts.begin(), contacts.end(), IsBefore);

    enters.clear();
    for (size_t i = 0; i < enabled.size(); ++i) {
        // Tests the layers first: that is fast, and rules out most pairs.
        const LayerMask met = LayerMatrix::MetBy(enabled[i]->layer);
        for (size_t j = 0; j < i && met; ++j) {
            if (!met.Has(enabled[j]->layer) || !AreInContact(*enabled[i], *enabled[j]))
                continue;
            const Contact contact{enabled[i], enabled[j]}, reverse{enabled[j], enabled[i]};
            if (!std::binary_search(contacts.begin(), contacts.end(), contact, IsBefore) &&
                !IsIgnored(*contact.to, *contact.about))
                enters.push_back(IsBefore(contact, reverse) ? contact : reverse);
        }
    }
    std::sort(enters.begin(), enters.end(), IsBefore);
}

// Ends the contacts of a collider, with all others or only with one. Exits are reported in the next pass, but
// only to colliders that were notified of the enter.
void Colliders::EndContacts(const Collider& collider, const Collider* other)
{
    auto isEnding = [&](const Contact& contact) {
        return (contact.to == &collider && (!other || contact.about == other)) ||
               (contact.about == &collider && (!other || contact.to == other));
    };
    std::replace_if(enters.begin(), enters.end(), isEnding, Contact{});
    for (Contact& contact : contacts)
        if (isEnding(contact))
            End(contact);
}

void Colliders::End(Contact& contact)
{
    exits.push_back({*contact.to, contact.about});
    contact = {};
}

template <auto Hook>
void Colliders::CallHooks(Collider& to, Collider& about)
{
    auto& components = to.gameObject().Components();
    for (size_t i = 0; i < components.size(); ++i) // hooks may add and remove some
        if (Component* component = components[i]; component && component->isRunning)
            (component->*Hook)(about);
}

void Colliders::ReportEnter(Contact contact)
{
    if (!contact.to)
        return;
    contacts.push_back(contact);
    CallHooks<&Component::OnTriggerEnter>(*contact.to, *contact.about);
}

// If several colliders of an object overlap the same collider, the object gets only one call about it, for
// the oldest of them.
void Colliders::ReportStay(Contact contact)
{
    if (!contact.to)
        return;
    for (Collider* older : contact.to->gameObject().colliders) {
        if (older == contact.to)
            return CallHooks<&Component::OnTriggerStay>(*contact.to, *contact.about);
        if (std::find(contacts.begin(), contacts.end(), Contact{older, contact.about}) != contacts.end())
            return;
    }
}

void Colliders::ReportExit(size_t index)
{
    const Exit exit = std::exchange(exits[index], {});
    if (exit.to)
        CallHooks<&Component::OnTriggerExit>(*exit.to, *exit.about);
}

void Colliders::ReportTriggerPairs()
{
    UpdateMoved();
    FindChanges();
    const size_t known = contacts.size();
    for (size_t i = 0; i < exits.size(); ++i)
        ReportExit(i);
    exits.clear();
    for (Contact& contact : enters) {
        ReportEnter(contact);
        // The hook may have ended the contact. Then both are null, and the other collider isn't notified.
        std::swap(contact.to, contact.about);
        ReportEnter(contact);
    }
    for (size_t i = 0; i < known; ++i)
        ReportStay(contacts[i]);
}

void Colliders::Forget(const Collider& collider)
{
    if (home.work[size_t(Stage::Steps)].empty())
        return; // the world ends, and other objects are already partly destroyed
    for (size_t i = 0; i < exits.size(); ++i)
        if (exits[i].about == &collider)
            ReportExit(i);
}

void Colliders::Ignore(Collider& a, Collider& b)
{
    std::erase_if(ignored, [](auto& pair) { return !pair.first || !pair.second; });
    if (!IsIgnored(a, b))
        ignored.emplace_back(a, b);
    EndContacts(a, &b);
}
