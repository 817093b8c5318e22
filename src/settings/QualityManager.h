// Three quality levels. The device's memory chooses one until the user does; effects, fighters and the camera
// ask here how much they may spend.
#pragma once

#include "engine/object/Template.h"

class QualityLevelSettings {
public:
    enum class Level { Low, Normal, Ultimate };
    static constexpr int LevelLowInt = 0, LevelNormalInt = 1, LevelUltimateInt = 2;

    static void CheckAutoQualitySettings(); // at start
    static void ApplyQualitySettings(Level level);

    static bool IsLowLevel() { return levelInt == LevelLowInt; }
    static bool IsNotLowLevel() { return levelInt != LevelLowInt; }
    static bool IsUltimateLevel() { return levelInt == LevelUltimateInt; }

    // The user's stored choice.
    static int GetQualitySettingNum();
    static Level GetQualitySettingLevel();

    // Sets the screen to this share of the size that it had at first.
    static void SetScreenQuality(float ratio);

    // Told after each application. A subscription ends with its component.
    static void OnQualitySettingsChange(Component& subscriber, std::function<void()> handler);

    static inline Level level = Level::Low;
    static inline int levelInt = LevelLowInt;
    static inline float ScreenWidth = 0.0f, ScreenHeight = 0.0f;
    static inline float curScreenQualityRatio = 1.0f;

private:
    static void Init();
    static inline bool hasInit = false;
};

// Hides what weak devices should not draw.
class QualityManager : public Component {
public:
    std::vector<Ref<GameObject>> hideGameobjects;

    void OnStart() override;

    FIELDS(QualityManager, hideGameobjects)

private:
    void Apply();
};
