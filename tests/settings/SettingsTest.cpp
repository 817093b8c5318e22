#include "engine/data/Library.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "online/ServerConfig.h"
#include "settings/DataManager.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/QualityManager.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "tests/Content.h"
#include "ui/widgets/ObjectLocalization.h"

#include <gtest/gtest.h>

namespace {

struct Settings : testing::Test {
    Settings()
    {
        std::filesystem::remove_all(StoredFiles::Folder());
        UseGameContent();
        Localization::SetDeviceLanguage("English");
        Restart();
    }

    // Simulates a restart of the app: only what is stored on the disk remains.
    void Restart()
    {
        world.reset();
        world = std::make_unique<World>();
        GameObject& holder = GameObject::Create("settings");
        data = &holder.Add<DataManager>();
        settings = &holder.Add<SettingsManager>();
    }

    std::string Stored(std::string_view name)
    {
        return StoredFiles::Read(StoredFiles::Folder() / name).value_or("");
    }

    std::unique_ptr<World> world;
    DataManager* data = nullptr;
    SettingsManager* settings = nullptr;
    Log::Capture log;
};

TEST_F(Settings, ThreeFilesAreReadBackAsWritten)
{
    settings->LoadOptions();
    settings->LoadModifiedMatchSettings();
    settings->GameOptions.sfxVolume = 3;
    settings->GameOptions.keyboardOneBindings.Dash = Key(999); // not a valid key, but kept
    settings->MatchSettings.matchLength = MatchLength::Long;
    settings->UnlockedItems.unlockedCharacterHats[2].unlockedHats = {0, 7};
    int answers = 0;
    auto saved = [&](bool isSaved) { answers += isSaved; };
    settings->SaveOptions(saved);
    settings->SaveModifiedMatchSettings(saved);
    settings->SaveUnlockedItems(saved);
    EXPECT_EQ(answers, 3);
    EXPECT_EQ(
        Stored("modifiers.json"),
        R"({"matchLength":2,"victoryConditionDeathMatch":0,"victoryConditionTeamUp":1,)"
        R"("victoryConditionGoldenSkimmerel":1,"availablePowerups":28670,"powerupSpawnFrequency":1,)"
        R"("includeTutorial":true,"canStealOpponentDiscs":false,"canCatchTeammatesDiscs":false,)"
        R"("canSwapDiscs":true,"teamRevives":true,"deadDiscsArePublic":true,"dashDisarmsOpponents":false,)"
        R"("discsHaveKnockback":true,"friendlyFire":false,"homingEnabled":true,"autoBalance":true,)"
        R"("canRetrieveDiscs":true,"canThrowDiscs":true,"suddenDeathTime":180})");

    std::string before = Stored("options.json") + Stored("save.data");
    Restart();
    settings->LoadOptions();
    settings->LoadModifiedMatchSettings();
    settings->LoadUnlockedItems();
    EXPECT_EQ(settings->GameOptions.sfxVolume, 3);
    EXPECT_EQ(settings->GameOptions.keyboardOneBindings.Dash, Key(999));
    EXPECT_EQ(settings->MatchSettings.matchLength, MatchLength::Long);
    EXPECT_EQ(settings->UnlockedItems.unlockedCharacterHats[2].unlockedHats, (std::vector{0, 7}));
    settings->SaveOptions();
    settings->SaveUnlockedItems();
    EXPECT_EQ(Stored("options.json") + Stored("save.data"), before);

    for (auto [forget, file] : {std::pair{&DataManager::DeleteOptionsFromDisk, "options.json"},
                                {&DataManager::DeleteMatchSettingsFromDisk, "modifiers.json"},
                                {&DataManager::DeleteUnlockedItemsFromDisk, "save.data"}}) {
        EXPECT_NE(Stored(file), "");
        std::invoke(forget, *data);
        EXPECT_EQ(Stored(file), "");
    }
}

TEST_F(Settings, QuickChangesAreSavedOnceAfterTheLastOne)
{
    for (int volume = 0; volume < 10; ++volume) {
        settings->ChangeOptions().musicVolume = volume;
        world->Run(0.1);
        EXPECT_EQ(Stored("options.json"), "") << volume;
    }
    settings->ChangeRules().matchLength = MatchLength::Long;
    world->Run(0.3);
    EXPECT_NE(Stored("options.json").find("\"musicVolume\":9"), std::string::npos);
    EXPECT_NE(Stored("modifiers.json").find("\"matchLength\":"), std::string::npos);
}

TEST_F(Settings, FailedSavesAreRetriedWhenTheAppGoesToTheBackground)
{
    settings->LoadModifiedMatchSettings();
    settings->ChangeOptions().musicVolume = 3;
    settings->ChangeRules().matchLength = MatchLength::Long;
    settings->UnlockedItems.totalProgress = 77;
    const std::string files[] = {"options.json", "modifiers.json", "save.data", "settings.json"};
    for (const std::string& file : files) // blocks the names of the new files
        std::filesystem::create_directories(StoredFiles::Folder() / (file + ".new"));
    settings->SaveUnlockedItems();
    StoredSettings::SetInt("Donut", 1);
    world->Run(0.3);
    for (const std::string& file : files) {
        EXPECT_EQ(Stored(file), "");
        std::filesystem::remove(StoredFiles::Folder() / (file + ".new"));
    }
    world->Get<Screen>().TellBackground(true);
    EXPECT_NE(Stored("options.json").find("\"musicVolume\":3"), std::string::npos);
    EXPECT_NE(Stored("modifiers.json").find("\"matchLength\":2"), std::string::npos);
    EXPECT_NE(Stored("save.data").find("\"totalProgress\":77"), std::string::npos);
    EXPECT_NE(Stored("settings.json").find("\"Donut\":1"), std::string::npos);

    data->DeleteOptionsFromDisk();
    world->Get<Screen>().TellBackground(false);
    EXPECT_EQ(Stored("options.json"), ""); // another save would delay the first frame
}

TEST_F(Settings, InvalidFilesAndValuesAreNotUsed)
{
    StoredFiles::Write(StoredFiles::Folder() / "modifiers.json", R"({"matchLength":2,"later":[1]})");
    settings->LoadModifiedMatchSettings();
    EXPECT_EQ(settings->MatchSettings.matchLength, MatchLength::Long);
    EXPECT_EQ(settings->MatchSettings.suddenDeathTime, 180.0f);
    StoredFiles::Write(StoredFiles::Folder() / "modifiers.json",
                       R"({"victoryConditionDeathMatch":7,"matchLength":-9})");
    settings->LoadModifiedMatchSettings();
    EXPECT_EQ(settings->MatchSettings.matchLength, MatchLength::Short)
        << "a negative length would reduce the progress after a match";
    EXPECT_EQ(settings->GetVictoryCondition(), VictoryCondition::Survival)
        << "with an unknown condition, nobody could win";

    for (std::string_view text : {"", "{", "[]", "{\"totalProgress\":5", "\xff\xfe{}"}) {
        StoredFiles::Write(StoredFiles::Folder() / "save.data", text);
        int answers = 0;
        settings->UnlockedItems.totalProgress = 77;
        settings->LoadUnlockedItems([&](const UnlockedItems* record) {
            EXPECT_EQ(record, nullptr);
            ++answers;
        });
        EXPECT_EQ(answers, 1) << text;
        EXPECT_EQ(settings->UnlockedItems.totalProgress, 77); // the values in memory stay
        settings->SaveUnlockedItems();
    }
    EXPECT_EQ(Stored("save.data.damaged"), "{");
    EXPECT_EQ(Stored("save.data.damaged4"), "\xff\xfe{}");
}

TEST_F(Settings, ScoreGoalsFollowTheRules)
{
    using Match = MatchType;
    struct Case {
        MatchLength length;
        Match type;
        bool team, convention;
        VictoryCondition condition;
        int fighters, goal;
    };
    using enum MatchLength;
    using enum VictoryCondition;
    for (Case c : {Case{Medium, Match::DeathMatch, true, false, Kills, 2, 12},
                   Case{Medium, Match::GoldenDisc, false, false, Kills, 2, 7},
                   Case{Long, Match::DeathMatch, false, true, Kills, 6, 15},
                   Case{Long, Match::DeathMatch, false, false, Survival, 6, 16},
                   Case{Short, Match::DeathMatch, true, false, Kills, 4, 12},
                   Case{MatchLength(9), Match::DeathMatch, false, false, Kills, 4, -1}}) {
        settings->MatchSettings = {};
        settings->MatchSettings.matchLength = c.length;
        settings->MatchSettings.victoryConditionDeathMatch = c.condition;
        settings->matchType = c.type;
        settings->teamMatch = c.team;
        settings->GameOptions.conventionMode = c.convention;
        settings->numPlayers = 1;
        settings->numBots = c.fighters - 1;
        settings->matchScoreGoal = -1;
        ServerConfig::ins.mRemoteMode = false;
        settings->PrepareMatchLength();
        EXPECT_EQ(settings->matchScoreGoal, c.goal);
    }
    ServerConfig::ins.mRemoteMode = true;
    ServerConfig::ins.mMatchScoreGoal = 77;
    settings->PrepareMatchLength();
    EXPECT_EQ(settings->matchScoreGoal, 77);
    ServerConfig::ins = {};
}

TEST_F(Settings, ChoicesOfAModeChangeOnlyThatMode)
{
    settings->SelectMatchType(GameMode::team);
    settings->SelectVictoryCondition(0);
    EXPECT_EQ(settings->MatchSettings.victoryConditionTeamUp, VictoryCondition::Kills);
    EXPECT_EQ(settings->MatchSettings.victoryConditionGoldenSkimmerel, VictoryCondition::Survival);
    settings->SelectMatchType(GameMode(3));
    EXPECT_TRUE(settings->teamMatch);
    settings->SelectBotDifficulty(4);
    EXPECT_EQ(settings->botDifficulty, BotDifficulty::medium);
    settings->SelectNumberOfBots(2);
    EXPECT_EQ(settings->numBots, 2);

    const MatchSettings& rules = settings->MatchSettings;
    for (bool isOn : {true, false}) {
        settings->ToggleStealOpponentDiscs(isOn);
        EXPECT_EQ(rules.canStealOpponentDiscs, isOn);
        EXPECT_EQ(rules.dashDisarmsOpponents, isOn);
        settings->ToggleFriendlyFire(isOn);
        EXPECT_EQ(rules.friendlyFire, isOn);
    }
}

TEST_F(Settings, TheChosenLanguageHoldsAfterARestart)
{
    GameObject& sign = GameObject::Create("sign");
    ObjectLocalization& localized = sign.Add<ObjectLocalization>();
    GameObject& chinese = GameObject::Create("chinese", &sign);
    localized.overrides = {{"ChineseSimplified", &chinese}};

    settings->LoadOptions();
    EXPECT_EQ(Localization::CurrentCode(), "en");
    EXPECT_FALSE(chinese.IsActive());
    settings->ChangeLanguage("Klingon");
    EXPECT_EQ(settings->GameOptions.language, "English");

    settings->GameOptions.currLanguage = "zh-CN"; // as the options menu does
    Localization::SetLanguageCode("zh-CN");
    settings->SaveOptions();
    Restart();
    Localization::SetLanguage("English");
    settings->LoadOptions();
    EXPECT_EQ(Localization::CurrentLanguage(), "ChineseSimplified");
    EXPECT_EQ(settings->GetCurrentLanguageIndex(), 2);
    Localization::SetLanguage("English");
}

TEST_F(Settings, ResolutionsThatDifferOnlyInTheirRefreshRateAreListedOnce)
{
    world->Get<Display>().resolutions = {{800, 600, 60}, {800, 600, 30}, {640, 480, 60}, {800, 600, 60}};
    EXPECT_EQ(settings->GetAvailableResolutions().size(), 3u);
}

TEST_F(Settings, OnlyAChosenModeChangesTheWindowAtTheStart)
{
    const std::tuple<std::string, int, FullScreenMode> files[] = {
        {"{}", 0, FullScreenMode::Windowed},
        {R"({"graphicsFullscreen":1})", 0, FullScreenMode::Windowed}, // after the defaults were restored
        {R"({"graphicsResolutionWidth":900,"graphicsResolutionHeight":600,"graphicsFullscreen":3})", 900,
         FullScreenMode::Windowed},
        {R"({"graphicsResolutionWidth":900,"graphicsResolutionHeight":600,"graphicsFullscreen":1})", 900,
         FullScreenMode::FullScreenWindow}};
    for (const auto& [file, width, mode] : files) {
        ASSERT_TRUE(StoredFiles::Write(StoredFiles::Folder() / "options.json", file));
        Restart();
        std::pair<int, FullScreenMode> asked;
        world->Get<Display>().onSet = [&](Resolution size, FullScreenMode wanted) {
            asked = {size.width, wanted};
        };
        settings->LoadOptions();
        EXPECT_EQ(asked, std::pair(width, mode)) << file;
    }
}

TEST_F(Settings, TheWindowIsKeptAsThePlayerOrTheDesktopLeftIt)
{
    settings->LoadOptions();
    Display& display = world->Get<Display>();
    const auto show = [&](Resolution size, FullScreenMode mode) {
        display.current = size;
        display.mode = mode;
        display.onWindowChanged.Raise();
    };
    show({1000, 600}, FullScreenMode::Windowed);
    world->Run(0.5);
    show({998, 598}, FullScreenMode::Windowed); // after a start, less the border that the desktop adds
    world->Run(0.5);
    show({1920, 1040}, FullScreenMode::Windowed); // for a moment, on the way to full screen
    show({1920, 1080}, FullScreenMode::FullScreenWindow);
    settings->GameOptions.graphicsVsync = 1;
    world->Run(0.5);
    Restart();
    Resolution size;
    FullScreenMode mode{};
    world->Get<Display>().onSet = [&](Resolution newSize, FullScreenMode wanted) {
        size = newSize;
        mode = wanted;
    };
    settings->LoadOptions();
    EXPECT_EQ(mode, FullScreenMode::FullScreenWindow);
    EXPECT_TRUE(size.HasSizeOf({1000, 600})) << "the window must have its size again after full screen";
    EXPECT_EQ(world->Get<Display>().verticalSync, 1);
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Ultimate);
    EXPECT_EQ(world->Get<Display>().verticalSync, 1);
}

TEST_F(Settings, FullScreenCanBeChosenIfTheDesktopHasMaximisedTheNewWindow)
{
    settings->LoadOptions();
    Display& display = world->Get<Display>();
    display.current = {1560, 860};
    display.mode = FullScreenMode::MaximizedWindow;
    display.onWindowChanged.Raise();
    world->Run(0.5);
    display.onSet = [&](Resolution, FullScreenMode wanted) { display.mode = wanted; };
    settings->GameOptions.graphicsFullscreen = FullScreenMode::FullScreenWindow;
    settings->ApplyGraphicsOptions();
    EXPECT_EQ(display.mode, FullScreenMode::FullScreenWindow);
}

TEST_F(Settings, CustomKeysApplyToEveryPlayerAndMissingOnesAreFilled)
{
    KeyBindings& keys = settings->GameOptions.keyboardOneBindings;
    settings->ApplyKeyBindings();
    EXPECT_TRUE(keys.useCustomBindings);
    EXPECT_NE(keys.Dash, Key::None);

    Key oldSwipe = keys.Swipe;
    keys.Throw = Key::T;
    keys.UIRestore = Key::None;
    keys.UITabRight = Key::None;
    settings->ApplyKeyBindings();
    EXPECT_EQ(keys.Throw, Key::T);
    EXPECT_EQ(keys.UIRestore, Key::T);
    EXPECT_EQ(keys.UITabRight, oldSwipe);
    EXPECT_EQ(settings->GetDefaultKeyBindingForAction(2, SettingsManager::Action_ID_Throw), Key::T);

    settings->LoadDefaultKeyBindings();
    EXPECT_NE(keys.Throw, Key::T);
    EXPECT_EQ(settings->GetDefaultKeyBindingForAction(99, 0), Key::None);
}

TEST_F(Settings, DefaultKeysAreInTheSamePlacesOnEachKeyboard)
{
    InputMapping& input = world->Get<InputMapping>();
    const auto isLeft = [&](Key key) {
        settings->ApplyKeyBindings();
        input.KeyChanged(key, true);
        world->Frame(1.0 / 60.0);
        input.KeyChanged(key, false);
        return input.Find(0)->GetAxis("MoveHorizontal") < 0.0f;
    };
    EXPECT_TRUE(isLeft(Key::A)); // stores the keys
    const auto french = [](Key usual) { return usual == Key::A ? Key::Q : usual == Key::Q ? Key::A : usual; };
    input.keyInPlaceOf = french;
    EXPECT_TRUE(isLeft(Key::Q));
    settings->LoadDefaultKeyBindings(); // as when the options show them
    EXPECT_TRUE(isLeft(Key::Q));
    input.keyInPlaceOf = nullptr;
    EXPECT_TRUE(isLeft(Key::A));

    settings->GameOptions.keyboardOneBindings.MoveLeft = Key::Z; // chosen by the player
    EXPECT_TRUE(isLeft(Key::Z));
    input.keyInPlaceOf = french;
    EXPECT_TRUE(isLeft(Key::Z));
}

TEST_F(Settings, CustomMovementKeysMoveInTheirDirection)
{
    KeyBindings& keys = settings->GameOptions.keyboardOneBindings;
    settings->ApplyKeyBindings();
    keys.MoveUp = Key::I;
    keys.MoveDown = Key::K;
    keys.MoveLeft = Key::J;
    keys.MoveRight = Key::L;
    settings->ApplyKeyBindings();
    InputMapping& input = world->Get<InputMapping>();
    for (auto [key, axis, direction] : {std::tuple{Key::I, "UIVertical", 1.0f},
                                        {Key::K, "UIVertical", -1.0f},
                                        {Key::J, "UIHorizontal", -1.0f},
                                        {Key::L, "UIHorizontal", 1.0f}}) {
        input.KeyChanged(key, true);
        world->Frame(1.0 / 60.0);
        EXPECT_EQ(input.Find(0)->GetAxis(axis), direction);
        input.KeyChanged(key, false);
        world->Frame(1.0 / 60.0);
    }
}

TEST_F(Settings, ACustomKeyLosesItsDefaultActions)
{
    InputMapping& input = world->Get<InputMapping>();
    const auto does = [&](Key key, std::string_view action) {
        input.KeyChanged(key, true);
        world->Frame(1.0 / 60.0);
        const float push = input.Find(0)->GetAxis(action);
        EXPECT_EQ(input.SystemPlayer().GetAxis(action), push)
            << "the system player receives the input of all players";
        input.KeyChanged(key, false);
        world->Frame(1.0 / 60.0);
        return push != 0.0f;
    };
    settings->ApplyKeyBindings();
    EXPECT_TRUE(does(Key::P, "Start"));
    EXPECT_TRUE(does(Key::A, "UIHorizontal"));
    KeyBindings& keys = settings->GameOptions.keyboardOneBindings;
    keys.Throw = keys.UIRestore = Key::P;
    keys.Dash = keys.UISubmit = Key::A;
    keys.MoveLeft = Key::Z;
    settings->ApplyKeyBindings();
    EXPECT_TRUE(does(Key::P, "Throw"));
    EXPECT_FALSE(does(Key::P, "Start"));
    EXPECT_TRUE(does(Key::A, "UISubmit"));
    EXPECT_FALSE(does(Key::A, "UIHorizontal"));
    EXPECT_TRUE(does(Key::Z, "UIHorizontal")) << "the movement keys also navigate menus";
}

TEST_F(Settings, LowQualityHidesOptionalObjects)
{
    GameObject& fog = GameObject::Create("fog");
    EXPECT_EQ(QualityLevelSettings::GetQualitySettingLevel(), QualityLevelSettings::Level::Low);
    StoredSettings::SetInt("QualityLevel", 7);
    EXPECT_EQ(QualityLevelSettings::GetQualitySettingLevel(), QualityLevelSettings::Level::Normal);
    QualityLevelSettings::CheckAutoQualitySettings();
    EXPECT_TRUE(QualityLevelSettings::IsLowLevel());
    GameObject::Create("manager").Add<QualityManager>().hideGameobjects = {&fog};
    world->Frame(0.01);
    EXPECT_FALSE(fog.IsActive());
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Ultimate);
    EXPECT_TRUE(fog.IsActive());
    EXPECT_TRUE(QualityLevelSettings::IsUltimateLevel());
    EXPECT_EQ(world->Get<Display>().quality, 3);
    EXPECT_EQ(QualityLevelSettings::GetQualitySettingNum(), 2);
    EXPECT_EQ(QualityLevelSettings::GetQualitySettingLevel(), QualityLevelSettings::Level::Ultimate);
}

} // namespace
