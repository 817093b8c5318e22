#include "online/ConfigDyncmicClient.h"

#include "engine/data/Log.h"
#include "engine/data/Options.h"

#include <cstdio>
#include <set>

ConfigDyncmicClient ConfigDyncmicClient::ins;

namespace {
using Warnings = std::set<std::string>; // what was logged about a document; equal warnings are logged once

// Logs the keys that a record of the document doesn't have, such as misspelt ones. Records with an unknown
// name are the sections for adverts and voice chat.
template <HasFields T>
void ReportUnknown(const Value& from, T& record, Warnings& logged)
{
    for (const auto& [key, value] : from.Members()) {
        bool isKnown = value.Is(Value::Kind::Record);
        T::VisitFields(record, [&, &key = key](std::string_view name, auto&) { isKnown |= name == key; });
        if (!isKnown && logged.insert(key + OptionNames(record)).second)
            Log::Warning("Clients don't know '{0}' in the client configuration, and ignore it. They know:{1}",
                         key, OptionNames(record));
    }
}

// A value is taken only if all of it is valid: half a rank table would rank players wrongly.
template <class T>
bool ReadComplete(const Value& from, T& into, Warnings&)
{
    return ReadValue(from, into);
}

template <HasFields T>
bool ReadComplete(const Value& from, T& into, Warnings& logged)
{
    bool isWhole = from.Is(Value::Kind::Record);
    ReportUnknown(from, into, logged);
    T::VisitFields(into, [&](std::string_view name, auto& field) {
        const Value& value = from[name];
        if (!value.IsNone() && !ReadComplete(value, field, logged))
            isWhole = false;
    });
    return isWhole;
}

template <class T>
bool ReadComplete(const Value& from, std::vector<T>& into, Warnings& logged)
{
    into.clear();
    for (const Value& item : from.Items())
        if (!ReadComplete(item, into.emplace_back(), logged))
            return false;
    return from.Is(Value::Kind::List);
}
} // namespace

std::optional<ConfigDyncmicClient> ConfigDyncmicClient::FromJson(std::string_view document,
                                                                 std::string& problem)
{
    problem = "it isn't a JSON object";
    const std::optional<Value> json = Value::FromJson(document, &problem);
    if (!json || !json->Is(Value::Kind::Record))
        return std::nullopt;

    ConfigDyncmicClient fresh;
    Warnings logged;
    ReportUnknown(*json, fresh, logged);
    VisitFields(fresh, [&](std::string_view key, auto& field) {
        const Value& value = (*json)[key];
        if (value.IsNone())
            return;
        auto taken = field;
        if (ReadComplete(value, taken, logged))
            field = std::move(taken);
        else
            Log::Warning(
                "{0} in the client configuration has a value of the wrong type, so its default is used", key);
    });
    return fresh;
}

bool ConfigDyncmicClient::Read(std::string_view document)
{
    std::string problem;
    std::optional<ConfigDyncmicClient> fresh = FromJson(document, problem);
    if (fresh)
        ins = std::move(*fresh);
    else
        Log::Warning("The client configuration can't be read: {0}", problem);
    return fresh.has_value();
}

bool ConfigDyncmicClient::IsTimeLimtGameOpen(int day, int hour) const
{
    if (!isOpenTimeLimtGame)
        return false;
    // "6|20|22#0|20|22" means Saturdays and Sundays from 20:00 to 21:59. Invalid entries are ignored.
    for (size_t start = 0; start < TimeLimtGame.size();) {
        const size_t end = std::min(TimeLimtGame.find('#', start), TimeLimtGame.size());
        const std::string entry = TimeLimtGame.substr(start, end - start);
        start = end + 1;

        int openDay = 0, from = 0, to = 0, read = 0;
        const bool isWhole = std::sscanf(entry.c_str(), "%3d|%3d|%3d%n", &openDay, &from, &to, &read) == 3 &&
                             size_t(read) == entry.size();
        if (isWhole && openDay == day && from <= hour && hour < to)
            return true;
    }
    return false;
}
