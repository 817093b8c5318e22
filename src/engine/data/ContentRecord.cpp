#include "engine/data/ContentRecord.h"

#include <map>

namespace {

std::map<std::string, ContentRecord, std::less<>>& Kinds()
{
    static std::map<std::string, ContentRecord, std::less<>> kinds;
    return kinds;
}

} // namespace

const ContentRecord& ContentRecord::OfTexts()
{
    static const ContentRecord record = [] {
        ContentRecord texts;
        texts.others = Field{"", &Takes<std::string>, "", nullptr, nullptr};
        return texts;
    }();
    return record;
}

const ContentRecord* ContentRecord::ForKind(std::string_view kind)
{
    auto found = Kinds().find(kind);
    return found == Kinds().end() ? nullptr : &found->second;
}

void ContentRecord::Register(std::string_view kind, const ContentRecord& record)
{
    auto [known, isFirst] = Kinds().try_emplace(std::string(kind), record);
    if (!isFirst)
        known->second.fields.insert(known->second.fields.end(), record.fields.begin(), record.fields.end());
}

const ContentRecord::Field* ContentRecord::Find(std::string_view name) const
{
    auto found =
        std::find_if(fields.begin(), fields.end(), [&](const Field& field) { return field.name == name; });
    if (found != fields.end())
        return &*found;
    return others ? &*others : nullptr;
}
