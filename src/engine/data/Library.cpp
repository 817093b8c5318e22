#include "engine/data/Library.h"

#include <map>

namespace {

using Entries = std::map<std::string, Value, std::less<>>;

std::map<std::string, Entries, std::less<>>& Kinds()
{
    static std::map<std::string, Entries, std::less<>> kinds;
    return kinds;
}

uint32_t changes = 1;

} // namespace

const Value* Library::Find(std::string_view kind, std::string_view name)
{
    auto entries = Kinds().find(kind);
    if (entries == Kinds().end())
        return nullptr;
    auto found = entries->second.find(name);
    return found == entries->second.end() ? nullptr : &found->second;
}

void Library::Add(std::string_view kind, std::string_view name, Value entry)
{
    ++changes;
    Kinds()[std::string(kind)][std::string(name)] = std::move(entry);
}

void Library::Remove(std::string_view kind, std::string_view name)
{
    ++changes;
    Kinds()[std::string(kind)].erase(std::string(name));
}

std::vector<std::string> Library::Names(std::string_view kind)
{
    std::vector<std::string> names;
    if (auto entries = Kinds().find(kind); entries != Kinds().end())
        for (auto& [name, entry] : entries->second)
            names.push_back(name);
    return names;
}

uint32_t Library::Changes()
{
    return changes;
}
