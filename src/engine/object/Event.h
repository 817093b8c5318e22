// Something that its owner tells whoever wants to hear of it. Handlers are called in the order in which they
// were added, as long as theirs lives.
//
//     Event<std::string> onSpeaking;                           // the owner: onSpeaking.Raise("Ann");
//     sdk.onSpeaking.Add(*this, [this](auto& name) { ... });   // whoever listens
#pragma once

#include "engine/object/Ref.h"

#include <list>

template <class... Told>
class Event {
public:
    using Handler = std::function<void(const Told&...)>;

    void Add(Living& owner, Handler handler)
    {
        if (raising == 0)
            std::erase_if(handlers, [](const Entry& entry) { return !entry.owner; });
        handlers.push_back({&owner, std::move(handler)});
    }
    void Raise(const Told&... told) const
    {
        // A handler may add others, who hear of the next one.
        ++raising;
        size_t left = handlers.size();
        for (auto entry = handlers.begin(); left > 0; ++entry, --left)
            if (entry->owner)
                entry->handler(told...);
        --raising;
    }

private:
    struct Entry {
        Ref<Living> owner;
        Handler handler;
    };
    std::list<Entry> handlers; // each stays where it is
    mutable int raising = 0;
};
