#include "engine/data/StoredSettings.h"

#include "engine/data/StoredFiles.h"
#include "engine/data/Value.h"

namespace {

struct Store {
    std::filesystem::path file; // from which `values` was read
    Value values = Value::Record();
};

Store& Current()
{
    static Store store;
    std::filesystem::path file = StoredFiles::Folder() / "settings.json";
    if (store.file != file) {
        store.file = file;
        store.values = Value::Record();
        if (std::error_code ignored; !std::filesystem::exists(file, ignored))
            return store;
        std::optional<std::string> text = StoredFiles::Read(file);
        std::optional<Value> read = text ? Value::FromJson(*text) : std::nullopt;
        if (read && read->Is(Value::Kind::Record))
            store.values = std::move(*read);
        else
            StoredFiles::RenameDamaged(file);
    }
    return store;
}

void Save(const Store& store)
{
    StoredFiles::WriteSoon(store.file, store.values.ToJson());
}

void Set(std::string_view key, Value value)
{
    Store& store = Current();
    if (store.values[key].ToJson() == value.ToJson())
        return;
    store.values.Set(key, std::move(value));
    Save(store);
}

} // namespace

bool StoredSettings::Has(std::string_view key)
{
    return Current().values.Has(key);
}

int StoredSettings::GetInt(std::string_view key, int otherwise)
{
    return Current().values[key].AsInt(otherwise);
}

std::string StoredSettings::GetText(std::string_view key)
{
    return Current().values[key].AsText();
}

void StoredSettings::SetInt(std::string_view key, int value)
{
    Set(key, Value(value));
}

void StoredSettings::SetInts(const std::vector<std::pair<std::string, int>>& values)
{
    Store& store = Current();
    for (auto& [key, value] : values)
        store.values.Set(key, Value(value));
    Save(store);
}

void StoredSettings::SetText(std::string_view key, std::string_view value)
{
    Set(key, Value(value));
}

void StoredSettings::Remove(std::string_view key)
{
    Store& store = Current();
    if (std::erase_if(store.values.Members(), [&](auto& member) { return member.first == key; }) > 0)
        Save(store);
}

void StoredSettings::Finish()
{
    const Store& store = Current();
    if (StoredFiles::Read(store.file).value_or("{}") != store.values.ToJson())
        Save(store);
    StoredFiles::Finish();
}
