// Components for menus. Except for PlayButtonSound, the game's own menus don't use them yet.
#include "arena/Camera3D.h"
#include "core/ColorManager.h"
#include "engine/audio/Sound.h"
#include "engine/data/ContentSources.h"
#include "engine/data/Localization.h"
#include "engine/device/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selection.h"
#include "tests/core/MatchFixture.h"
#include "ui/widgets/ButtonPrompt.h"
#include "ui/widgets/UISliderButton.h"

namespace {

struct MenuComponents : MatchTest {
    MenuComponents()
    {
        canvas.Add<Canvas>();
        canvas.Add<UIRect>();
    }

    // Shows a page made from a template. `content` is the template's text below its name.
    GameObject& MakePage(std::string_view content)
    {
        ContentSources sources;
        sources.ReadText("test", fmt::format("template Page\n{}", content));
        for (ContentSources::Entry& entry : sources.Resolve())
            UseContent("template", entry.name, std::move(entry.content));
        for (const SourceError& error : sources.errors)
            ADD_FAILURE() << error.ToText();
        GameObject& page = Template::Find("Page")->Make(&canvas);
        Run(0.1);
        return page;
    }
    void Run(double seconds) { world.Run(seconds); }
    static void Do(GameObject& object, std::string_view operation) { OperationName(operation).Do(object); }

    GameObject& canvas = GameObject::Create("Canvas");
    Selection& selection = world.Get<Selection>();
};

TEST_F(MenuComponents, TheLanguageSliderShowsAPreviewAndAsksToConfirm)
{
    GameObject& page = MakePage(R"(    - Line
        UIRect size=100,20
        UISliderButtonLanguage maxValue=2 allowOnSubmit=false rawStringMap=one,two,three text=Caption localizeTarget=../Sample
        UIHelperApplyChanges helperTarget=../Apply
        UIHelperIllustration helperTarget=../Picture
        - Caption
            UIRect
            Text
    - Sample
        UIRect
        Text
        LocalizedText term=ui_bot
    - Apply
        UIRect
    - Picture
        UIRect
        Image
)");
    auto& line = *page.Find("Line")->Get<UISliderButton>();
    const GameObject& apply = *page.Find("Apply");
    const Color& picture = page.Find("Picture")->Get<Image>()->color;
    EXPECT_EQ(picture, ColorManager::Instance().buttonNormalColor);
    selection.Select(&line.gameObject());
    EXPECT_EQ(picture, ColorManager::Instance().buttonNormalSelectedColor);
    EXPECT_FALSE(apply.IsActive());

    line.SetValue(2, true);
    EXPECT_EQ(page.Find("Line/Caption")->Get<Text>()->text, "three");
    EXPECT_EQ(page.Find("Sample")->Get<Text>()->text, Localization::TextIn("ChineseSimplified", "ui_bot"));
    EXPECT_TRUE(apply.IsActive());
    line.SetValue(0, true);
    EXPECT_FALSE(apply.IsActive());
    line.SetValue(1, true);
    line.OnSubmit(By::Keys);
    EXPECT_FALSE(apply.IsActive());
    line.SetValue(0, true);
    EXPECT_TRUE(apply.IsActive()) << "this value differs from the confirmed one";
}

TEST_F(MenuComponents, SliderHandlesMoveSmoothlyAndKeysFollowTheOrder)
{
    GameObject& page = MakePage(R"(    UINavigationRefresher
    - Volume at=0,40
        UIRect size=100,20
        UISliderButtonFader maxValue=10 stringMap=ui_bot handle=Handle minHandleXPos=-50 maxHandleXPos=50
        - Handle
            UIRect
    - Far at=300,-200
        UIRect size=100,20
        Button
        MenuButton textColorSelected=#ff0000 textColorDeselected=#0000ff
        - Text
            UIRect
            Text
    - Near at=0,10
        UIRect size=100,20
        Button
)");
    auto& volume = *page.Find("Volume")->Get<UISliderButton>();
    const UIRect& handle = *page.Find("Volume/Handle")->Get<UIRect>();
    EXPECT_FLOAT_EQ(handle.position.x, -50.0f);
    volume.SetValue(5, true);
    Run(0.05);
    EXPECT_GT(handle.position.x, -50.0f);
    EXPECT_LT(handle.position.x, 0.0f);
    Run(1.0);
    EXPECT_NEAR(handle.position.x, 0.0f, 0.1f);

    const Color& words = page.Find("Far/Text")->Get<Text>()->color;
    EXPECT_EQ(words, Color(0.0f, 0.0f, 1.0f));
    selection.Select(page.Find("Far"));
    EXPECT_EQ(words, Color(1.0f, 0.0f, 0.0f));
    const Control* next = volume.down;
    ASSERT_EQ(next, page.Find("Far")->Get<Control>())
        << "keys must follow the order in the template, not the distance";
    EXPECT_EQ(next->down, page.Find("Near")->Get<Control>());
}

TEST_F(MenuComponents, SlidersClampTheirValue)
{
    GameObject& page = MakePage(R"(    - Line
        UIRect size=100,20
        UISliderButtonNoLocalization maxValue=1 rawStringMap=one,two,three text=Caption
        - Caption
            UIRect
            Text
)");
    auto& line = *page.Find("Line")->Get<UISliderButton>();
    const std::string& word = page.Find("Line/Caption")->Get<Text>()->text;
    EXPECT_EQ(word, "one");
    line.SetValue(9, true);
    EXPECT_EQ(word, "two");
    line.SetMaxValue(2);
    line.SetValue(9, true);
    EXPECT_EQ(word, "three");
    line.SetMinValue(1);
    line.SetValue(0, true);
    EXPECT_EQ(word, "two");
}

TEST_F(MenuComponents, TitlesNameTheModeAndTextScalesWithTheCamera)
{
    GameObject& page = MakePage(R"(    - Title
        UIRect
        Text
        MenuTitleMatchSettings text=.
        ScaleTextWithCamera
)");
    GameObject& title = *page.Find("Title");
    struct Case {
        MatchType type;
        bool isTeams;
        const char* title;
    };
    for (const Case& c : {Case{MatchType::DeathMatch, false, "DEATH MATCH"},
                          {MatchType::DeathMatch, true, "TEAM MATCH"},
                          {MatchType::GoldenDisc, false, "GOLDEN SKIMMEREL"},
                          {MatchType::KingOfTheHill, true, "KING OF THE HILL"}}) {
        settings.matchType = c.type;
        settings.teamMatch = c.isTeams;
        Do(title, "UpdateTitle");
        EXPECT_EQ(title.Get<Text>()->text, c.title);
    }

    Camera3D& camera = Camera3D::Instance();
    camera.currentZoom = camera.maximumZoom;
    Do(title, "Scale");
    EXPECT_FLOAT_EQ(title.LocalScale().x, 1.91f);
}

TEST_F(MenuComponents, HoldPromptsFillUpAndButtonsPlayASound)
{
    GameObject& page = MakePage(R"(    - Ring
        UIRect
        Image
        ButtonPromptHold borderButton=dot borderKey=star colorKey=#ff0000
        - Fill
            UIRect
            Image
    - Shop
        UIRect size=100,20
        Button
        PlayButtonSound eventName="event:/ui/select"
        UIButtonStyleSteam logo=Logo
        - Words
            UIRect
            Text
        - Logo
            UIRect
            Image
)");
    auto& ring = *page.Find("Ring")->Get<ButtonPromptHold>();
    ring.Init(false);
    EXPECT_EQ(ring.Get<Image>()->sprite, "star");
    EXPECT_EQ(ring.Get<Image>()->color, Color(1.0f, 0.0f, 0.0f));
    const float& filled = page.Find("Ring/Fill")->Get<Image>()->fillAmount;
    ring.SetFill(0.0f);
    Run(1.0);
    EXPECT_NEAR(filled, 0.0f, 0.01f);
    ring.SetFill(1.0f);
    Run(0.05);
    EXPECT_GT(filled, 0.1f);
    EXPECT_LT(filled, 0.9f);
    Run(1.0);
    EXPECT_NEAR(filled, 1.0f, 0.01f);

    GameObject& shop = *page.Find("Shop");
    for (GameObject* selected : {&shop, page.Find("Ring")}) {
        selection.Select(selected);
        EXPECT_EQ(shop.Find("Logo")->Get<Image>()->color, shop.Find("Words")->Get<Text>()->color);
    }
    const int quiet = world.Get<Sounds>().CountInstances();
    shop.Get<Button>()->Click();
    EXPECT_EQ(world.Get<Sounds>().CountInstances(), quiet + 1);
}

TEST_F(MenuComponents, AnimationsRunAndImagesFollowTheLanguage)
{
    GameObject& page = MakePage(R"(    SubmenuFX
    - First
        UIRect
        Text text="你好吗"
        SpellerText letterTime=0.3
    - Second
        UIRect
        Text text=ab
        SpellerText
    - Fading
        UIRect
        CanvasGroup
        UIFadeInOnEnable fadeInDuration=0.4
    - Swing
        UIRect
        UIRotateSeeSaw duration=1 angleArc=40 curve=(0,0),(1,1)
    - Flag
        UIRect
        Image sprite=dot
        UIImageLocalization
            spriteOverrides language=ChineseSimplified sprite=star
    - Quit
        UIRect
        QuitButton
)");
    const float& alpha = page.Find("Fading")->Get<CanvasGroup>()->alpha;
    EXPECT_GT(alpha, 0.0f);
    EXPECT_LT(alpha, 1.0f);
    Do(page, "StartFX");
    const std::string& first = page.Find("First")->Get<Text>()->text;
    EXPECT_EQ(first, "你");
    Run(0.15);
    EXPECT_EQ(first, "你好");
    Run(0.4);
    EXPECT_EQ(first, "你好吗");
    EXPECT_EQ(page.Find("Second")->Get<Text>()->text, "ab");
    EXPECT_EQ(alpha, 1.0f);

    float least = 0.0f, most = 0.0f;
    for (int i = 0; i < 150; ++i) {
        Run(1.0 / 60.0);
        const float turned = std::remainder(ToEuler(page.Find("Swing")->Rotation()).z, 360.0f);
        least = std::min(least, turned);
        most = std::max(most, turned);
    }
    EXPECT_NEAR(least, -20.0f, 1.0f);
    EXPECT_NEAR(most, 20.0f, 1.0f);

    GameObject& flag = *page.Find("Flag");
    EXPECT_EQ(flag.Get<Image>()->sprite, "dot");
    Localization::SetLanguage("ChineseSimplified");
    flag.SetActive(false);
    flag.SetActive(true);
    EXPECT_EQ(flag.Get<Image>()->sprite, "star");

    Do(*page.Find("Quit"), "QuitProgram");
    EXPECT_TRUE(world.Get<Screen>().wantsToQuit);
}

} // namespace
