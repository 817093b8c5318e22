#include "engine/data/Library.h"

#include <map>

namespace {

struct Kind {
    std::map<std::string, Value, std::less<>> entries;
    uint32_t changes = 0;
};

std::map<std::string, Kind, std::less<>>& Kinds()
{
    static std::map<std::string, Kind, std::less<>> kinds;
    return kinds;
}

uint32_t changes = 1;

} // namespace

const Value* Library::Find(std::string_view kind, std::string_view name)
{
    auto ofKind = Kinds().find(kind);
    if (ofKind == Kinds().end())
        return nullptr;
    auto& entries = ofKind->second.entries;
    auto found = entries.find(name);
    return found == entries.end() ? nullptr : &found->second;
}

void Library::Add(std::string_view kind, std::string_view name, Value entry)
{
    ++changes;
    Kind& ofKind = Kinds()[std::string(kind)];
    ++ofKind.changes;
    ofKind.entries[std::string(name)] = std::move(entry);
}

void Library::Remove(std::string_view kind, std::string_view name)
{
    ++changes;
    Kind& ofKind = Kinds()[std::string(kind)];
    ++ofKind.changes;
    ofKind.entries.erase(std::string(name));
}

std::vector<std::string> Library::Names(std::string_view kind)
{
    std::vector<std::string> names;
    if (auto ofKind = Kinds().find(kind); ofKind != Kinds().end())
        for (auto& [name, entry] : ofKind->second.entries)
            names.push_back(name);
    return names;
}

uint32_t Library::Changes()
{
    return changes;
}

uint32_t Library::Changes(std::string_view kind)
{
    auto ofKind = Kinds().find(kind);
    return ofKind == Kinds().end() ? 0 : ofKind->second.changes;
}
