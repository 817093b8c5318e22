// An event that others can subscribe to. Handlers are called in the order in which they were added, as long
// as a Ref to the owner that they were added with is valid.
//
//     Event<std::string> onSpeaking;                           // in the sender: onSpeaking.Raise("Ann");
//     sdk.onSpeaking.Add(*this, [this](auto& name) { ... });   // in a subscriber
#pragma once

#include "engine/object/Ref.h"

#include <list>

template <class... Arguments>
class Event {
public:
    using Handler = std::function<void(const Arguments&...)>;

    void Add(RefTarget& owner, Handler handler)
    {
        if (raising == 0)
            std::erase_if(handlers, [](const Entry& entry) { return !entry.owner; });
        handlers.push_back({&owner, std::move(handler)});
    }
    void Raise(const Arguments&... arguments) const
    {
        // Handlers that are added during this call are first called by the next one.
        ++raising;
        size_t left = handlers.size();
        for (auto entry = handlers.begin(); left > 0; ++entry, --left)
            if (entry->owner)
                entry->handler(arguments...);
        --raising;
    }

private:
    struct Entry {
        Ref<RefTarget> owner;
        Handler handler;
    };
    std::list<Entry> handlers; // a list, so that entries don't move when a handler adds another
    mutable int raising = 0;
};
