#include "online/ConfigDyncmicClient.h"

#include "engine/data/Log.h"

ConfigDyncmicClient ConfigDyncmicClient::ins;

namespace {
// Half a rank table would rank players wrongly, so a list is taken whole or not at all.
template <class T>
bool TakeWhole(const Value& from, T& into)
{
    return ReadValue(from, into);
}

template <HasFields T>
bool TakeWhole(const Value& from, T& into)
{
    bool isWhole = from.Is(Value::Kind::Record);
    T::VisitFields(into, [&](std::string_view name, auto& field) {
        const Value& value = from[name];
        if (!value.IsNone() && !TakeWhole(value, field))
            isWhole = false;
    });
    return isWhole;
}

template <class T>
bool TakeWhole(const Value& from, std::vector<T>& into)
{
    into.clear();
    for (const Value& item : from.items)
        if (!TakeWhole(item, into.emplace_back()))
            return false;
    return from.Is(Value::Kind::List);
}
} // namespace

bool ConfigDyncmicClient::Read(std::string_view document)
{
    std::string problem = "it is no JSON object";
    std::optional<Value> json = Value::FromJson(document, &problem);
    if (!json || !json->Is(Value::Kind::Record)) {
        Log::Error("The client configuration can't be read: {0}", problem);
        return false;
    }

    ConfigDyncmicClient fresh;
    VisitFields(fresh, [&](std::string_view key, auto& field) {
        const Value& value = (*json)[key];
        if (value.IsNone())
            return;
        auto taken = field;
        if (TakeWhole(value, taken))
            field = std::move(taken);
        else
            Log::Warning("The client configuration's {0} is not what it should be and keeps its default",
                         key);
    });
    ins = std::move(fresh);
    return true;
}
