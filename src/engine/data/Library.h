// What content describes, by kind and name: materials, shapes, effects, sounds, clips, texts. Archives put
// their entries here when they are loaded; whoever needs one reads it and remembers what it made of it.
#pragma once

#include "engine/data/Value.h"

namespace Library {

// The entry; none when no archive in use has it. Stays where it is while it exists, also when replaced.
const Value* Find(std::string_view kind, std::string_view name);

void Add(std::string_view kind, std::string_view name, Value entry);
void Remove(std::string_view kind, std::string_view name);
std::vector<std::string> Names(std::string_view kind);

// Grows with each change, for those who keep what they made of an entry.
uint32_t Changes();
uint32_t Changes(std::string_view kind); // ... of a kind

} // namespace Library
