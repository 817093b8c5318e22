// The one settings hub: the user's options, the rules of the match, the choices for the next match, what is
// unlocked, and the language. Lives from the first scene to the end; everybody reads its fields directly, and
// includes the header of the record that he reads.
#pragma once

#include "engine/object/Singleton.h"
#include "protocol/BotDifficulty.h"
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
    struct Records; // the three below, so that a changed one rebuilds only who reads it
    std::unique_ptr<Records> records;

public:
    enum class Platform { PC, Switch, Xbox };

    ::GameOptions& GameOptions;
    Platform currentPlatform = Platform::PC;
    ::MatchSettings& MatchSettings; // in force
    ::UnlockedItems& UnlockedItems;

    // The next match, or the one that is played.
    MatchType matchType = MatchType::DeathMatch;
    bool teamMatch = false; // always a death match
    int matchScoreGoal = 10;
    int numBots = 0;
    int numPlayers = 0; // humans
    bool tieBreaker = false;
    bool showcaseMode = false;
    float goalTimeStart = 0.0f; // goal of a golden-disc or hill round at its start
    static inline float goalTimeMin = 1.0f;
    float roundDuration = 0.0f; // of a hill round
    BotDifficulty botDifficulty = BotDifficulty::medium;

    // Developers' switches, set on the scene object.
    bool trailerMode = false;
    bool localizationMode = false;
    bool debugMode = false;

    // For changes that last. They are stored once nothing moves any more, a moment later, or before the app
    // may end.
    ::GameOptions& ChangeOptions();
    ::MatchSettings& ChangeRules();
    ::UnlockedItems& ChangeUnlocked();
    void StoreChanges(); // now

    // Options. Callbacks run within the call; a load answers with none when there is no sound file.
    void LoadOptions(const std::function<void(const ::GameOptions*)>& callback = {});
    void OnOptionsLoaded(const ::GameOptions* record);
    void SaveOptions(const std::function<void(bool)>& callback = {});
    void RestoreDefaultOptions();
    void ApplyLocalizationOption();
    void ApplyGraphicsOptions();
    void ApplySoundOptions();
    const std::vector<Resolution>& GetAvailableResolutions();

    // The rules.
    void LoadModifiedMatchSettings(const std::function<void(const ::MatchSettings*)>& callback = {});
    void OnMatchSettingsLoaded(const ::MatchSettings* record);
    void SaveModifiedMatchSettings(const std::function<void(bool)>& callback = {});
    void RestoreDefaultMatchSettings(const std::function<void(bool)>& callback = {});
    void LendRules(); // others may be in force now: what is stored stays the player's own
    void TakeRulesBack();
    void ToggleStealOpponentDiscs(bool toggle);
    void ToggleFriendlyFire(bool toggle);
    VictoryCondition GetVictoryCondition() const;
    void SelectMatchType(int index);
    void SelectVictoryCondition(int index);
    void SelectBotDifficulty(int index);
    void SelectNumberOfBots(int count);
    void PrepareMatchLength(); // the score goal
    bool IsTeaching() const;   // the match is the first lesson, and it isn't over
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

    // Keys and pads (SettingsManagerKeys.cpp). Categories of keyboard maps:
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
    void StoreSoon(bool& isNew);
    Sequence StoreAtRest();
    static std::function<void(bool)> AfterSaving(bool& isNew, const std::function<void(bool)>& callback);

    SequenceHandle storing;
    bool areOptionsNew = false, areRulesNew = false, areUnlockedNew = false; // and not stored yet
    std::vector<Resolution> availableResolutions;
    // Until settings were loaded or restored, what is saved is a record of its own that nobody changes.
    bool hasCustomMatchSettings = false;
    std::unique_ptr<const ::MatchSettings> ownRules; // while they are lent
};
