// Something that its owner tells whoever wants to hear of it. Handlers are called in the order in which they
// were added, as long as theirs lives.
//
//     Event<std::string> onSpeaking;                           // the owner: onSpeaking.Raise("Ann");
//     sdk.onSpeaking.Add(*this, [this](auto& name) { ... });   // whoever listens
#pragma once

#include "engine/object/Ref.h"

template <class... Told>
class Event {
public:
    using Handler = std::function<void(const Told&...)>;

    void Add(Living& owner, Handler handler)
    {
        std::erase_if(handlers, [](const Entry& entry) { return !entry.owner; });
        handlers.push_back({&owner, std::move(handler)});
    }
    void Raise(const Told&... told) const
    {
        const std::vector<Entry> heard = handlers; // a handler may add others
        for (const Entry& entry : heard)
            if (entry.owner)
                entry.handler(told...);
    }

private:
    struct Entry {
        Ref<Living> owner;
        Handler handler;
    };
    std::vector<Entry> handlers;
};
