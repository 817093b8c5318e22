#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TextLayout.h"
#include "services/PlatformObjectHider.h"
#include "tests/Content.h"
#include "tests/play/Person.h"
#include "tests/ui/MenuFaults.h"
#include "tests/ui/MenuStage.h"
#include "tests/ui/RankStage.h"
#include "tools/art/SvgDrawer.h"
#include "ui/framework/MenuType.h"

#include <gtest/gtest.h>
#include <sstream>

TEST(MenuLooks, EachMenuHasItsTemplate)
{
    UseGameContent();
    for (const auto& [name, number] : NamesOf(MenuType::None)) {
        const bool needsNoTemplate = MenuType(number) == MenuType::Game || MenuType(number) == MenuType::None;
        EXPECT_TRUE(needsNoTemplate || Template::Find(fmt::format("Menu{}", name)))
            << "content lacks: template Menu" << name;
    }
}

// Checks every menu in each language and on each shape of screen.
TEST(MenuLooks, NothingIsCutOffCoveredOrTooSmall)
{
    UseGameContent();
    DrawSpritesFrom(FindContentFolder());
    MatchRunner runner;
    std::string language = Localization::CurrentLanguage();
    for (const MenuStage::Shape& shape : MenuStage::shapes) {
        MenuStage stage(shape);
        const auto check = [&](const std::string& menu) {
            for (const std::string& spoken : Localization::Languages()) {
                Localization::SetLanguage(spoken);
                GameObject& shown = stage.Show(menu);
                for (auto find : {MenuFaults, HiddenFaults})
                    for (const std::string& fault : find(shown))
                        ADD_FAILURE() << menu << ", " << shape.name << ", " << spoken << ": " << fault;
            }
        };
        for (const std::string& menu : AllMenus())
            check(menu);
        PlatformObjectHider::current = Platform::Android;
        check("MenuOptions"); // has other options there
        PlatformObjectHider::current = Platform::Desktop;
    }
    Localization::SetLanguage(language);
}

// Checks the rank panel with results, which its template alone doesn't show.
TEST(MenuLooks, TheRankPanelHasNoFaults)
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

// Awards are created by a match, so the check of the templates doesn't include them.
TEST(MenuLooks, AwardsBreakLinesOnlyBetweenWords)
{
    UseGameContent();
    MatchRunner runner;
    runner.world.Get<Screen>().Resize({1920.0f, 1080.0f});
    GameObject& canvas = GameObject::Create("Canvas");
    canvas.Add<Canvas>();
    canvas.Add<UIRect>();
    Text& award = *Template::Find("AwardTile")->Make(&canvas).Find("Words")->Get<Text>();
    std::istringstream texts(StoredFiles::Read(FindContentFolder() / "texts/english.txt").value());
    int count = 0;
    for (std::string line; std::getline(texts, line);) {
        if (line.find("matchaward_") == std::string::npos)
            continue;
        ++count;
        award.text = line.substr(line.find('"') + 1, line.rfind('"') - line.find('"') - 1);
        const auto& letters = award.GetLayout().letters;
        for (size_t i = 1; i < letters.size(); ++i)
            EXPECT_TRUE(letters[i].line == letters[i - 1].line || letters[i - 1].code == ' ' ||
                        letters[i - 1].code == '-')
                << award.text;
    }
    EXPECT_GT(count, 60);
}

TEST(MenuLooks, LongNoticesFromOperatorsCanBeReadByScrolling)
{
    UseGameContent();
    DrawSpritesFrom(FindContentFolder());
    MatchRunner runner;
    World& world = runner.world;
    world.Get<Screen>().Resize({1280.0f, 720.0f});
    GameObject& notice = *Template::Find("Online")->MakeInactive(nullptr).Find("VersionBlocker/Notice");
    notice.SetParent(nullptr);
    notice.SetActive(true);
    ScrollView& window = *notice.Find("Card/Message")->Get<ScrollView>();
    Text& message = *notice.Find("Card/Message/Words")->Get<Text>();
    for (int sentence = 0; sentence < 7; ++sentence) {
        message.text += "There is a new version. Please update the game to play with others. ";
        world.Run(0.5);
        EXPECT_EQ(MenuFaults(notice), std::vector<std::string>());
        EXPECT_EQ(window.ScrollRange() > 0.0f, sentence > 1) << sentence;
    }

    const Vec2 middle = MiddleOf(window.gameObject());
    const std::pair<const char*, std::function<void()>> ways[]{
        {"wheel", [&] { world.Get<Touches>().Wheel(middle, -10.0f); }},
        {"keys",
         [&] {
             world.Get<InputMapping>().KeyChanged(Key::Down, true);
             world.Run(1.0);
             world.Get<InputMapping>().KeyChanged(Key::Down, false);
         }},
    };
    const auto reopen = [&] {
        notice.SetActive(false);
        notice.SetActive(true);
        world.Run(1.0);
        EXPECT_EQ(window.Position(), 1.0f);
    };
    for (const auto& [name, scroll] : ways) {
        reopen();
        scroll();
        world.Run(1.0);
        EXPECT_LT(window.Position(), 0.02f) << name;
    }

    message.text = "One\nTwo\nThree\nFour\nFive\nSix"; // a single line doesn't fit
    reopen();
    const CanvasGroup& edge = *notice.Find("Card/Message/Edge")->Get<CanvasGroup>();
    EXPECT_EQ(edge.alpha, 1.0f);
    world.Get<Touches>().Wheel(middle, -10.0f);
    for (int frame = 0; frame < 40; ++frame)
        world.Frame(1.0 / 20.0);
    EXPECT_EQ(edge.alpha, 0.0f) << "the last line must not stay dimmed";
}

TEST(AdvertLooks, AdvertsCanBeReadAndClosed)
{
    UseGameContent();
    DrawSpritesFrom(FindContentFolder());
    const std::string language = Localization::CurrentLanguage();
    const auto check = [](const std::string& name, const MenuStage::Shape& shape, double at) {
        World world;
        world.Get<Screen>().Resize(shape.size);
        world.Get<Screen>().SetInsets({shape.notch, 0.0f, shape.notch, 0.0f});
        GameObject& advert = Template::Find(name)->Make();
        world.Run(at);
        GameObject* glass = advert.Find("Glass");
        for (Text* line : advert.GetAllInChildren<Text>())
            if (line->gameObject().Scale().x < 0.01f)
                line->gameObject().SetActive(false); // not shown at this moment
        for (const std::string& fault : MenuFaults(glass ? *glass : advert))
            ADD_FAILURE() << name << ", " << shape.name << ", " << Localization::CurrentCode() << ": "
                          << fault;
    };
    for (const std::string& name : Template::AllNames())
        for (const MenuStage::Shape& shape : MenuStage::shapes)
            for (const std::string& spoken : Localization::Languages())
                for (const double at : {2.0, 5.5, 10.5})
                    if (name.starts_with("AdvertOf") || name == "AdvertBanner") {
                        Localization::SetLanguage(spoken);
                        check(name, shape, at);
                    }
    Localization::SetLanguage(language);
}
