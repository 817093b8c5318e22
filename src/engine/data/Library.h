// All content entries except templates, by kind and name: materials, shapes, effects, sounds, clips, texts.
// Archives add their entries here when they are opened. Code that needs an entry reads it and caches what it
// has made of it.
#pragma once

#include "engine/data/Value.h"

namespace Library {

// Returns the entry, or null if there is none. The pointer stays valid until the entry is removed,
// also if it is replaced.
const Value* Find(std::string_view kind, std::string_view name);

void Add(std::string_view kind, std::string_view name, Value entry);
void Remove(std::string_view kind, std::string_view name);
std::vector<std::string> Names(std::string_view kind);

// Incremented with each change, so that callers know when to update what they have cached.
uint32_t Changes();
uint32_t Changes(std::string_view kind); // changes of one kind

} // namespace Library
