// Loads and saves the user's options, the match rules and the unlocked items. A callback is called exactly
// once, before the function returns. A record that is saved without a callback is written on another thread.
#pragma once

#include "engine/data/WholeRecord.h"
#include "engine/object/Singleton.h"

#include <filesystem>

struct GameOptions;
struct MatchSettings;
struct UnlockedItems;

// The storage: one JSON file for each record.
class PlatformData {
public:
    virtual ~PlatformData() = default;

    virtual std::filesystem::path GetPath(std::string_view filename) const;
    virtual bool FileExists(std::string_view filename) const;
    void DeleteFile(std::string_view filename);

    // Calls back with the record, or with null if the file is missing, empty or damaged. A damaged file is
    // renamed and kept.
    template <class T>
    void LoadJSON(std::string_view filename, const std::function<void(const T*)>& callback);

    template <class T>
    void SaveJSON(std::string_view filename, const T* record, const std::function<void(bool)>& callback);

protected:
    virtual std::optional<Value> LoadValue(std::string_view filename);
    virtual bool SaveValue(std::string_view filename, const Value& record);
    virtual void SaveValueSoon(std::string_view filename, const Value& record);
};

class DataManager : public Singleton<DataManager> {
public:
    static constexpr std::string_view optionsFilename = "options.json";
    static constexpr std::string_view modifiersFilename = "modifiers.json";
    static constexpr std::string_view unlockedItemsFilename = "save.data";

    std::unique_ptr<PlatformData> platformData;

    void LoadPlatformData(); // creates a new PlatformData; without this call, the first use does

    void LoadOptionsFromDisk(const std::function<void(const GameOptions*)>& callback);
    void LoadMatchSettingsFromDisk(const std::function<void(const MatchSettings*)>& callback);
    void LoadUnlockedItemsFromDisk(const std::function<void(const UnlockedItems*)>& callback);

    // If the record is null, a new one with default values is saved.
    void SaveOptionsToDisk(const GameOptions* options, const std::function<void(bool)>& callback = {});
    void SaveMatchSettingsToDisk(const MatchSettings* settings,
                                 const std::function<void(bool)>& callback = {});
    void SaveUnlockedItemsToDisk(const UnlockedItems* items, const std::function<void(bool)>& callback = {});

    GameOptions RestoreDefaultOptions();

    void DeleteOptionsFromDisk();
    void DeleteMatchSettingsFromDisk();
    void DeleteUnlockedItemsFromDisk();

    void OnCreated() override; // keeps the object alive when scenes change

private:
    PlatformData& Storage();
    template <class T>
    void Load(std::string_view filename, std::string_view missingMessage,
              const std::function<void(const T*)>& callback);
    template <class T>
    void Save(std::string_view filename, const T* record, std::string_view emptyMessage,
              const std::function<void(bool)>& callback);
};

template <class T>
void PlatformData::LoadJSON(std::string_view filename, const std::function<void(const T*)>& callback)
{
    std::optional<Value> text = LoadValue(filename);
    if (!text)
        return callback(nullptr);
    T record;
    ReadFields(*text, record);
    callback(&record);
}

template <class T>
void PlatformData::SaveJSON(std::string_view filename, const T* record,
                            const std::function<void(bool)>& callback)
{
    static_assert(NamesAllMembers<T>(), "what FIELDS leaves out would never be stored");
    if (!record)
        Log::Info("Save failed, data is missing");
    if (callback)
        callback(record && SaveValue(filename, WriteFields(*record)));
    else if (record)
        SaveValueSoon(filename, WriteFields(*record));
}
