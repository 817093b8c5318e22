#include "settings/DataManager.h"

#include "engine/data/StoredFiles.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/UnlockedItems.h"

COMPONENT(DataManager)

std::filesystem::path PlatformData::GetPath(std::string_view filename) const
{
    return StoredFiles::Folder() / filename;
}

bool PlatformData::FileExists(std::string_view filename) const
{
    StoredFiles::Finish();
    std::error_code problem;
    return std::filesystem::exists(GetPath(filename), problem);
}

void PlatformData::DeleteFile(std::string_view filename)
{
    StoredFiles::Finish();
    std::error_code problem;
    std::filesystem::remove(GetPath(filename), problem);
    if (problem)
        Log::Error("{0} can't be deleted: {1}", filename, problem.message());
}

std::optional<Value> PlatformData::LoadValue(std::string_view filename)
{
    std::filesystem::path path = GetPath(filename);
    if (!FileExists(filename)) {
        Log::Info("Load failed: {0} not found", path.string());
        return std::nullopt;
    }
    std::string problem;
    std::optional<std::string> text = StoredFiles::Read(path, &problem);
    if (!text) {
        Log::Error("Load failed: {0}", problem);
        StoredFiles::RenameDamaged(path);
        return std::nullopt;
    }
    if (text->empty()) {
        Log::Error("Load failed: bytes could not be read from disk");
        return std::nullopt;
    }
    std::optional<Value> record = Value::FromJson(*text);
    if (!record || !record->Is(Value::Kind::Record)) {
        Log::Error("{0} JSON was invalid! Loading default data instead", filename);
        StoredFiles::RenameDamaged(path);
        return std::nullopt;
    }
    Log::Info("Loaded json file from: {0}", path.string());
    return record;
}

bool PlatformData::SaveValue(std::string_view filename, const Value& record)
{
    std::string problem;
    if (!StoredFiles::Write(GetPath(filename), record.ToJson(), &problem)) {
        Log::Error("Save failed: {0}", problem);
        return false;
    }
    Log::Info("Saved JSON to: {0}", GetPath(filename).string());
    return true;
}

void PlatformData::SaveValueSoon(std::string_view filename, const Value& record)
{
    StoredFiles::WriteSoon(GetPath(filename), record.ToJson());
}

void DataManager::OnCreated()
{
    gameObject().MoveToScene(World::Current().LastingScene());
}

void DataManager::LoadPlatformData()
{
    platformData = std::make_unique<PlatformData>();
}

PlatformData& DataManager::Storage()
{
    if (!platformData)
        LoadPlatformData();
    return *platformData;
}

template <class T>
void DataManager::Load(std::string_view filename, std::string_view missingMessage,
                       const std::function<void(const T*)>& callback)
{
    if (Storage().FileExists(filename))
        return Storage().LoadJSON<T>(filename, callback);
    Log::Info("{0}", missingMessage);
    callback(nullptr);
}

template <class T>
void DataManager::Save(std::string_view filename, const T* record, std::string_view emptyMessage,
                       const std::function<void(bool)>& callback)
{
    T fresh;
    if (!record)
        Log::Info("{0}", emptyMessage);
    Storage().SaveJSON(filename, record ? record : &fresh, callback);
}

void DataManager::LoadOptionsFromDisk(const std::function<void(const GameOptions*)>& callback)
{
    Load(optionsFilename, "Options file not found", callback);
}

void DataManager::LoadMatchSettingsFromDisk(const std::function<void(const MatchSettings*)>& callback)
{
    Load(modifiersFilename, "Custom match settings file not found", callback);
}

void DataManager::LoadUnlockedItemsFromDisk(const std::function<void(const UnlockedItems*)>& callback)
{
    Load(unlockedItemsFilename, "WARNING - unlocked items file has NOT been found", callback);
}

void DataManager::SaveOptionsToDisk(const GameOptions* options, const std::function<void(bool)>& callback)
{
    Save(optionsFilename, options, "GameOptions is empty, creating new instance", callback);
}

void DataManager::SaveMatchSettingsToDisk(const MatchSettings* settings,
                                          const std::function<void(bool)>& callback)
{
    Save(modifiersFilename, settings, "MatchSettings is empty, creating new instance", callback);
}

void DataManager::SaveUnlockedItemsToDisk(const UnlockedItems* items,
                                          const std::function<void(bool)>& callback)
{
    Save(unlockedItemsFilename, items, "CRITICAL ERROR - Unlocked items data is empty, creating new instance",
         callback);
}

GameOptions DataManager::RestoreDefaultOptions()
{
    return {};
}

void DataManager::DeleteOptionsFromDisk()
{
    Storage().DeleteFile(optionsFilename);
}
void DataManager::DeleteMatchSettingsFromDisk()
{
    Storage().DeleteFile(modifiersFilename);
}
void DataManager::DeleteUnlockedItemsFromDisk()
{
    Storage().DeleteFile(unlockedItemsFilename);
}
