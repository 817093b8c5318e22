// All settings: the user's options, the rules of the match, the choices for the next match, unlocked items,
// and the language. Exists as long as the game runs. Fields are read directly; to read a record, include its
// header.
#pragma once

#include "engine/object/Singleton.h"
#include "protocol/BotDifficulty.h"
#include "protocol/GameMode.h"
#include "protocol/MatchType.h"

class InputPlayer;
enum class Key : int;
enum class VictoryCondition;
struct GameOptions;
struct KeyBindings;
struct KeyboardMap;
struct MatchSettings;
struct Resolution;
struct UnlockedItems;

class SettingsManager : public Singleton<SettingsManager> {
    struct Records; // holds the three records below, so that this header needn't include them
    std::unique_ptr<Records> records;

public:
    enum class Platform { PC, Switch, Xbox };

    ::GameOptions& GameOptions;
    Platform currentPlatform = Platform::PC;
    ::MatchSettings& MatchSettings; // the rules of the current match
    ::UnlockedItems& UnlockedItems;

    // Choices for the next match, or for the current one.
    MatchType matchType = MatchType::DeathMatch;
    bool teamMatch = false; // only together with MatchType::DeathMatch
    int matchScoreGoal = 10;
    int numBots = 0;
    int numPlayers = 0; // number of humans
    bool tieBreaker = false;
    bool showcaseMode = false;
    // Initial goal of a golden-disc or king-of-the-hill round, in seconds. If a golden-disc match counts
    // kills, it is a number of kills.
    float goalTimeStart = 0.0f;
    static inline float goalTimeMin = 1.0f;
    float roundDuration = 0.0f; // of a king-of-the-hill round, in seconds
    BotDifficulty botDifficulty = BotDifficulty::medium;

    // For developers, set on the scene object.
    bool trailerMode = false;
    bool localizationMode = false;
    bool debugMode = false;

    // Return a record for changes that must last. It is saved a moment after the last change, but not during
    // a round; and at once when the app goes into the background.
    ::GameOptions& ChangeOptions();
    ::MatchSettings& ChangeRules();
    ::UnlockedItems& ChangeUnlocked();
    void StoreChanges(); // saves all changes at once

    // Options. Callbacks are called before the function returns; a load passes null if there is no valid
    // file.
    void LoadOptions(const std::function<void(const ::GameOptions*)>& callback = {});
    void OnOptionsLoaded(const ::GameOptions* record);
    void SaveOptions(const std::function<void(bool)>& callback = {});
    void RestoreDefaultOptions();
    void ApplyLocalizationOption();
    void ApplyGraphicsOptions();
    void KeepWindowSize(); // puts it into the options
    void ApplySoundOptions();
    const std::vector<Resolution>& GetAvailableResolutions();

    // The rules.
    void LoadModifiedMatchSettings(const std::function<void(const ::MatchSettings*)>& callback = {});
    void OnMatchSettingsLoaded(const ::MatchSettings* record);
    void SaveModifiedMatchSettings(const std::function<void(bool)>& callback = {});
    void RestoreDefaultMatchSettings(const std::function<void(bool)>& callback = {});
    // Keep the player's own rules while a match uses others, and restore them afterwards.
    // Only the own rules are saved.
    void SetOwnRulesAside();
    void RestoreOwnRules();
    void ToggleStealOpponentDiscs(bool toggle);
    void ToggleFriendlyFire(bool toggle);
    VictoryCondition GetVictoryCondition() const;
    void SelectMatchType(GameMode mode); // king of the hill isn't offered
    void SelectVictoryCondition(int index);
    void SelectBotDifficulty(int index);
    void SelectNumberOfBots(int count);
    void PrepareMatchLength(); // sets the score goal
    bool IsTeaching() const;   // whether this is the tutorial match, with lessons still to come
    void SetupGoldenDisc();
    void SetupKingOfTheHill();

    // The language.
    void InitLanguage();
    void ChangeLanguage(std::string_view name);
    void LoadSystemLanguage();
    static std::string GetLanguageString(int index);
    int GetCurrentLanguageIndex() const;

    // What is unlocked.
    void LoadUnlockedItems(const std::function<void(const ::UnlockedItems*)>& callback = {});
    void OnUnlockedItemsLoaded(const ::UnlockedItems* record);
    void SaveUnlockedItems(const std::function<void(bool)>& callback = {});
    void ResetUnLockedCharactersTime();

    // Keys and controllers (SettingsManagerKeys.cpp). Categories of keyboard maps:
    static constexpr int Input_MapID_Keyboard_One = 2;
    static constexpr int Input_MapID_Keyboard_Two = 4;
    static constexpr int Input_MapID_Keyboard_UI = 7;
    // Actions of the input layer:
    static constexpr int Action_ID_MoveHorizontal = 0;
    static constexpr int Action_ID_MoveVertical = 1;
    static constexpr int Action_ID_Dash = 2;
    static constexpr int Action_ID_Swipe = 3;
    static constexpr int Action_ID_Throw = 4;
    static constexpr int Action_ID_Back = 5;
    static constexpr int Action_ID_Start = 6;
    static constexpr int Action_ID_UIHorizontal = 16;
    static constexpr int Action_ID_UIVertical = 17;
    static constexpr int Action_ID_UISubmit = 18;
    static constexpr int Action_ID_UICancel = 19;
    static constexpr int Action_ID_UISelect = 22;
    static constexpr int Action_ID_UIRestore = 23;
    static constexpr int Action_ID_UITabLeft = 24;
    static constexpr int Action_ID_UITabRight = 25;

    void ApplyKeyBindings();
    KeyBindings GetKeyBindings(int mapID); // by their names on the player's own keyboard
    void SaveInputKeyBindingsToSettingsManager(int mapID, KeyBindings& keyBindings);
    void ReplaceKeyboardMapWithCustomBindings(InputPlayer& inputPlayer, int mapID, KeyBindings& keyBindings);
    void LoadDefaultKeyBindings();
    void RestoreDefaultKeyboardMaps(InputPlayer& inputPlayer);
    InputPlayer* GetFirstPlayerWithKeyboardMap(int mapID);
    KeyboardMap* GetKeyboardMap(InputPlayer& inputPlayer, int mapID);
    Key GetDefaultKeyBindingForAction(int mapID, int actionID);
    void ApplyControllerOptions();

    SettingsManager();
    ~SettingsManager() override;
    void OnCreated() override;

    FIELDS(SettingsManager, matchType, teamMatch, matchScoreGoal, numBots, numPlayers, botDifficulty,
           trailerMode, localizationMode, debugMode)

private:
    void StoreSoon(bool& isUnsaved);
    Sequence StoreOutsideRound();
    static std::function<void(bool)> AfterSaving(bool& isUnsaved, const std::function<void(bool)>& callback);

    SequenceHandle storing;
    bool areOptionsUnsaved = false, areRulesUnsaved = false,
         areUnlocksUnsaved = false; // changed, and may not be on the disk yet
    std::vector<Resolution> availableResolutions;
    // Whether rules were loaded or restored. Until then, default rules are saved instead of the current ones.
    bool hasCustomMatchSettings = false;
    std::unique_ptr<const ::MatchSettings> ownRules; // set aside by SetOwnRulesAside; otherwise null
};
