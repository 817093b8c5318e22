// Three quality levels. The first start chooses one by the device's memory, and the user can change it.
// Effects, fighters and the camera adapt to it.
#pragma once

#include "engine/object/Template.h"

class QualityLevelSettings {
public:
    enum class Level { Low, Normal, Ultimate };
    static constexpr int LevelLowInt = 0, LevelNormalInt = 1, LevelUltimateInt = 2;

    static void CheckAutoQualitySettings(); // call it at start
    static void ApplyQualitySettings(Level level);

    static bool IsLowLevel() { return levelInt == LevelLowInt; }
    static bool IsNotLowLevel() { return levelInt != LevelLowInt; }
    static bool IsUltimateLevel() { return levelInt == LevelUltimateInt; }

    // Both return the level that is stored in the settings.
    static int GetQualitySettingNum();
    static Level GetQualitySettingLevel();

    // Changes the resolution to this share of the original one.
    static void SetScreenQuality(float ratio);

    // Calls `handler` each time a level has been applied, for as long as the subscriber exists.
    static void OnQualitySettingsChange(Component& subscriber, std::function<void()> handler);

    static inline Level level = Level::Low;
    static inline int levelInt = LevelLowInt;
    static inline float ScreenWidth = 0.0f, ScreenHeight = 0.0f;
    static inline float curScreenQualityRatio = 1.0f;

private:
    static void Init();
    static inline bool hasInit = false;
};

// Hides objects at the lowest quality level.
class QualityManager : public Component {
public:
    std::vector<Ref<GameObject>> hideGameobjects;

    void OnStart() override;

    FIELDS(QualityManager, hideGameobjects)

private:
    void Apply();
};
