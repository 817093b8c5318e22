#include "tests/Content.h"
#include "tests/ui/MenuFaults.h"
#include "tests/ui/MenuStage.h"
#include "tests/ui/RankStage.h"
#include "tools/art/SvgDrawer.h"

#include <gtest/gtest.h>

// Every menu in content, in each language, on each shape of screen, with a notch.
TEST(MenuLooks, NothingIsCutOffCoveredOrTooSmall)
{
    UseGameContent();
    DrawSpritesFrom(FindContentFolder());
    MatchRunner runner;
    std::string language = Localization::CurrentLanguage();
    for (const MenuStage::Shape& shape : MenuStage::shapes) {
        MenuStage stage(shape);
        for (const std::string& menu : AllMenus()) {
            for (const std::string& spoken : Localization::Languages()) {
                Localization::SetLanguage(spoken);
                GameObject& shown = stage.Show(menu);
                for (auto find : {MenuFaults, HiddenFaults})
                    for (const std::string& fault : find(shown))
                        ADD_FAILURE() << menu << ", " << shape.name << ", " << spoken << ": " << fault;
            }
        }
    }
    Localization::SetLanguage(language);
}

// What the template can't show: the rank panel as it is told.
TEST(MenuLooks, TheRanksOfAMatchCanBeRead)
{
    UseGameContent();
    DrawSpritesFrom(FindContentFolder());
    MatchRunner runner;
    const std::string language = Localization::CurrentLanguage();
    const RankStage ranks;
    for (const MenuStage::Shape& shape : MenuStage::shapes) {
        MenuStage stage(shape);
        for (const std::string& spoken : Localization::Languages()) {
            Localization::SetLanguage(spoken);
            for (const RankStage::Scene& scene : RankStage::Scenes())
                for (const std::string& fault : MenuFaults(ranks.Show(stage, scene)))
                    ADD_FAILURE() << scene.name << ", " << shape.name << ", " << spoken << ": " << fault;
        }
    }
    Localization::SetLanguage(language);
}
