#include "core/MatchAward.h"
#include "engine/object/World.h"
#include "services/AchievementManager.h"
#include "services/PlatformObjectHider.h"

#include <gtest/gtest.h>

TEST(Platform, ObjectsAreShownOnlyOnTheirPlatforms)
{
    World world;
    constexpr int windows = 2, phone = PlatformObjectHider::android;
    struct Case {
        bool showOnly;
        std::vector<int> platforms;
        bool isShown;
    };
    for (const Case& test : {Case{true, {windows, phone}, true}, Case{false, {windows, phone}, false},
                             Case{true, {windows}, false}, Case{true, {}, false}, Case{false, {}, true}}) {
        GameObject& object = GameObject::Create("Banner");
        object.SetActive(false);
        auto& hider = object.Add<PlatformObjectHider>();
        hider.showOnlyOnPlatforms = test.showOnly;
        hider.platforms = test.platforms;
        object.SetActive(true);
        EXPECT_EQ(object.IsActive(), test.isShown);
    }
}

TEST(Platform, AwardsUnlockAchievementsOnce)
{
    AchievementManager manager;
    AchievementManager::Achievement* earned = manager.UnlockAchievementFromMatchAward(MatchAward::NoAward);
    ASSERT_TRUE(earned);
    EXPECT_EQ(earned->apiName, "Punctuality");
    earned->achieved = true;
    EXPECT_FALSE(manager.UnlockAchievementFromMatchAward(MatchAward::NoAward));
    EXPECT_FALSE(manager.UnlockAchievementFromMatchAward(MatchAward::Pacifist));
}
