#include "core/MatchAward.h"
#include "engine/object/World.h"
#include "services/AchievementManager.h"
#include "services/PlatformObjectHider.h"

#include <gtest/gtest.h>

TEST(Platform, ObjectsAreShownOnlyOnTheirPlatforms)
{
    World world;
    constexpr auto phone = Platform::Android, computer = Platform::Desktop;
    struct Case {
        bool showOnly;
        std::vector<Platform> platforms;
        bool isOnPhone, isOnComputer; // whether it is shown there
    };
    for (const Case& test : {Case{true, {phone}, true, false}, Case{false, {phone}, false, true},
                             Case{true, {computer, phone}, true, true}, Case{true, {}, false, false},
                             Case{false, {}, true, true}})
        for (auto [platform, isShown] :
             {std::pair(phone, test.isOnPhone), std::pair(computer, test.isOnComputer)}) {
            PlatformObjectHider::current = platform;
            GameObject& object = GameObject::Create("Banner");
            object.SetActive(false);
            auto& hider = object.Add<PlatformObjectHider>();
            hider.showOnlyOnPlatforms = test.showOnly;
            hider.platforms = test.platforms;
            object.SetActive(true);
            EXPECT_EQ(object.IsActive(), isShown);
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
