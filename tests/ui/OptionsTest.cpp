// Changes in the options take effect and are kept after a restart.
#include "engine/data/Localization.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "services/PlatformObjectHider.h"
#include "settings/GameOptions.h"
#include "settings/QualityManager.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "tests/ui/MenuFaults.h"
#include "tools/art/SvgDrawer.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIMenuOptions.h"
#include "ui/widgets/ButtonPrompt.h"
#include "ui/widgets/UIButtonBinding.h"

namespace {

struct Options : MatchTest {
    UIManager& ui = UIManager::Instance();
    UIMenuOptions& menu = *ui.GetMenu<UIMenuOptions>(MenuType::Options);
    InputMapping& input = world.Get<InputMapping>();

    void SetUp() override
    {
        ui.PushMenu(menu, true);
        world.Run(0.5);
    }
    void StartAgain()
    {
        world.Run(0.3);
        settings.GameOptions = {};
        Localization::SetLanguage("English");
        settings.LoadOptions();
    }
    void Press(Key key)
    {
        input.KeyChanged(key, true);
        world.Run(0.05);
        input.KeyChanged(key, false);
        world.Run(0.4);
    }
    UIButtonBinding& KeyFor(std::string_view path)
    {
        return *menu.gameObject().Find(path)->Get<UIButtonBinding>();
    }
};

} // namespace

TEST_F(Options, AreKeptAfterARestart)
{
    menu.musicSlider->Set(3.0f);
    menu.volumeSlider->Set(7.0f);
    menu.shakeToggle->Set(false);
    menu.slowToggle->Set(true);
    menu.syncToggle->Set(true);
    menu.vibrationToggle->Set(false);
    menu.exhibitionToggle->Set(true);
    menu.qualityToggles->Choose(0);
    menu.dropDown->Choose(0);
    EXPECT_EQ(Localization::CurrentCode(), "zh-CN");
    EXPECT_TRUE(QualityLevelSettings::IsLowLevel());
    menu.UIResponse_Back();
    menu.UIResponse_Back(); // while it closes, a second call has no effect
    world.Run(0.5);
    EXPECT_FALSE(ui.IsMenu(&menu));

    StartAgain();
    EXPECT_EQ(settings.GameOptions.musicVolume, 3);
    EXPECT_EQ(settings.GameOptions.sfxVolume, 7);
    EXPECT_FALSE(settings.GameOptions.screenShakeEnabled);
    EXPECT_TRUE(settings.GameOptions.enableSlowMo);
    EXPECT_EQ(settings.GameOptions.graphicsVsync, 1);
    EXPECT_FALSE(settings.GameOptions.vibrationEnabled);
    EXPECT_TRUE(settings.GameOptions.conventionMode);
    EXPECT_EQ(Localization::CurrentCode(), "zh-CN");
    EXPECT_EQ(QualityLevelSettings::GetQualitySettingNum(), 0);

    ui.PushMenu(menu, true);
    world.Run(0.5);
    EXPECT_EQ(menu.musicSlider->value, 3.0f);
    EXPECT_EQ(menu.dropDown->chosen, 0);
    EXPECT_EQ(menu.qualityToggles->chosen, 0);

    ui.PopMenu();
    ui.AddOverlayMenu(&menu);
    menu.OnNewChangeSFXVolume(6.0f);
    ui.CloseOverlays(); // as when a match has been found
    StartAgain();
    EXPECT_EQ(settings.GameOptions.sfxVolume, 6);
}

TEST_F(Options, RestoringDefaultsKeepsKeysLanguageAndTutorialState)
{
    menu.musicSlider->Set(0.0f);
    menu.syncToggle->Set(true);
    menu.exhibitionToggle->Set(true);
    menu.dropDown->Choose(0);
    settings.GameOptions.teachMode = false;
    settings.GameOptions.keyboardOneBindings.Dash = Key::Q;
    menu.UIResponse_RestoreDefault();
    EXPECT_EQ(menu.musicSlider->value, 10.0f);
    EXPECT_FALSE(menu.exhibitionToggle->isOn);
    EXPECT_EQ(world.Get<Display>().verticalSync, 0);
    StartAgain();
    EXPECT_EQ(settings.GameOptions.musicVolume, 10);
    EXPECT_FALSE(settings.GameOptions.teachMode);
    EXPECT_EQ(settings.GameOptions.keyboardOneBindings.Dash, Key::Q);
    EXPECT_EQ(Localization::CurrentCode(), "zh-CN");
}

TEST_F(Options, CanAllBeChangedByOperationsOfTheMenu)
{
    Display& display = world.Get<Display>();
    display.resolutions = {{1280, 720}, {1600, 900}};
    display.onSet = [&](Resolution size, FullScreenMode wanted) {
        display.current = size;
        display.mode = wanted;
    };
    const std::tuple<std::string_view, int, std::string_view> changes[] = {
        {"OnChangeMusicVolume", 3, "musicVolume"},
        {"OnChangeSFXVolume", 3, "sfxVolume"},
        {"OnChangeShowHints", 0, "showButtonHints"},
        {"OnChangeSlowMo", 1, "enableSlowMo"},
        {"OnChangeFreezeFrames", 1, "freezeFramesEnabled"},
        {"OnChangeScreenShake", 0, "screenShakeEnabled"},
        {"OnChangeVibration", 0, "vibrationEnabled"},
        {"OnChangeXinput", 0, "xinput"},
        {"OnChangeConventionMode", 1, "conventionMode"},
        {"OnChangeVsync", 1, "graphicsVsync"},
        {"OnSubmitQuality", 2, "graphicsQuality"},
        {"OnSubmitResolution", 1, "graphicsResolutionWidth"},
        {"OnSubmitFullscreen", 1, "graphicsFullscreen"},
        {"OnSubmitLanguage", 2, "language"}};
    for (auto& [operation, value, option] : changes) {
        const Value was = WriteFields(settings.GameOptions)[option];
        ASSERT_TRUE(menu.FindOperation(operation)) << operation;
        EXPECT_TRUE(menu.FindOperation(operation)->call(menu, Value(value)));
        EXPECT_NE(WriteFields(settings.GameOptions)[option].ToJson(), was.ToJson()) << operation;
    }
    EXPECT_EQ(menu.GetCurrentFullscreenValue(), 1);
    EXPECT_EQ(menu.GetCurrentResolutionIndex(), 1);
    menu.OnSubmitFullscreen(2);
    EXPECT_EQ(menu.GetCurrentFullscreenValue(), 2);
    StartAgain();
    EXPECT_EQ(Localization::CurrentLanguage(), "ChineseSimplified");
}

TEST_F(Options, FollowTheWindowWhateverChangesIt)
{
    Display& display = world.Get<Display>();
    display.resolutions.clear();
    for (int i = 1; i <= 20; ++i)
        display.resolutions.push_back({160 * i, 90 * i, 60});
    display.current = display.resolutions[17];
    display.mode = settings.GameOptions.graphicsFullscreen = FullScreenMode::Windowed;
    display.onSet = [&](Resolution size, FullScreenMode) { display.current = size; };
    display.onWindowChanged.Raise(); // as when the player has dragged the window's corner
    EXPECT_FALSE(menu.fullScreenToggle->isOn);
    EXPECT_EQ(menu.resolutions->caption->text, "2880 × 1620");

    menu.resolutions->OnSubmit(By::Touch);
    world.Run(0.5);
    const GameObject& listed = menu.resolutions->holder->Child(17);
    EXPECT_EQ(world.Get<Touches>().FindAt(MiddleOf(listed)), listed.Get<Touchable>())
        << "the list must show the current size";
    EXPECT_EQ(world.Get<Touches>().FindAt(MiddleOf(menu.resolutions->gameObject())),
              menu.resolutions->list->Get<Touchable>())
        << "a second press on the control must close the list, not choose another size";
    menu.resolutions->holder->Child(16).Get<Control>()->OnSubmit(By::Code);
    world.Run(0.5);
    EXPECT_EQ(settings.GameOptions.graphicsResolutionWidth, 2720);
    EXPECT_FALSE(menu.resolutions->IsOpen());

    menu.fullScreenToggle->Set(true);
    EXPECT_EQ(settings.GameOptions.graphicsFullscreen, FullScreenMode::FullScreenWindow);
    menu.fullScreenToggle->Set(false);
    EXPECT_EQ(settings.GameOptions.graphicsFullscreen, FullScreenMode::Windowed);
}

TEST_F(Options, FullScreenCanBeChosenInAnOnlineRoundAfterTheDefaults)
{
    world.Get<Display>().current = {1280, 720};
    game.gameState = GameState::Playing; // online, the menu doesn't pause the round
    for (double pause : {0.5, 0.0}) {
        menu.UIResponse_RestoreDefault();
        world.Run(pause);
        menu.fullScreenToggle->Set(true);
        EXPECT_EQ(settings.GameOptions.graphicsFullscreen, FullScreenMode::FullScreenWindow) << pause;
        menu.fullScreenToggle->Set(false);
    }
}

TEST_F(Options, KeysMoveFromLineToLine)
{
    std::vector<const GameObject*> lines; // from left to right, in two columns
    for (int i = 0; i < menu.lines->ChildCount(); ++i)
        if (menu.lines->Child(i).IsActive())
            lines.push_back(&menu.lines->Child(i));
    const auto focus = [this] { return world.Get<Selection>().Selected(); };
    const auto expectFocusIn = [&](size_t line) {
        EXPECT_TRUE(focus()->IsUnder(*lines[line])) << lines[line]->Name();
    };
    Press(Key::Down); // shows the focus
    size_t at = 0;
    for (; at + 3 < lines.size(); at += 2, Press(Key::Down))
        expectFocusIn(at);
    Press(Key::Left); // there is nothing further left in this line
    expectFocusIn(at);
    for (Press(Key::Right), ++at; at > 1; at -= 2, Press(Key::Up))
        expectFocusIn(at);
    expectFocusIn(1);
    Press(Key::Up);
    EXPECT_EQ(focus()->Name(), "Restore");
    Press(Key::Left);
    EXPECT_EQ(focus()->Name(), "BTN_BACK");
    Press(Key::Right);
    EXPECT_EQ(focus()->Name(), "Restore");
    Press(Key::Down);
    expectFocusIn(1);
}

TEST_F(Options, KeysMoveBetweenTheColumnsAfterAListWasOpen)
{
    menu.dropDown->OnSubmit(By::Code);
    menu.dropDown->Close();
    menu.UIResponse_GoToOptionsModuleControls();
    ui.PopMenu(); // as when a match has been found
    ui.PushMenu(menu, true);
    world.Run(0.5);
    Selection& selection = world.Get<Selection>();
    selection.Select(&menu.dropDown->gameObject(), By::Keys);
    Press(Key::Down); // shows the focus
    Press(Key::Right);
    EXPECT_EQ(selection.Selected()->Name(), "Keys");
    Press(Key::Left);
    EXPECT_EQ(selection.Selected(), &menu.dropDown->gameObject());
}

TEST_F(Options, TheListOnlyFadesIfALineIsHidden)
{
    const ScrollView& view = *menu.lines->GetInParents<ScrollView>();
    const auto bottomOf = [](const GameObject& part) {
        const UIRect& rect = *part.Get<UIRect>();
        return rect.LocalToScreen(rect.LocalArea().low).y;
    };
    for (Vec2 size : {Vec2(960.0f, 720.0f), Vec2(1280.0f, 720.0f)}) {
        world.Get<Screen>().Resize(size);
        world.Run(1.0);
        const GameObject& last = *menu.exhibitionToggle->gameObject().Find("Off");
        const bool isHidden = bottomOf(last) < bottomOf(view.gameObject());
        EXPECT_EQ(view.gameObject().Find("Edge")->Get<CanvasGroup>()->alpha, isHidden ? 1.0f : 0.0f)
            << size.x;
    }
}

TEST_F(Options, AGamepadShowsWhatItsVibrationIsLike)
{
    input.PadConnected(1, "pad", "A pad", true);
    input.PadButtonChanged(1, PadButton::Down, true);
    world.Run(0.3);
    float strongest = 0.0f;
    input.onRumble = [&strongest](int, float strength) { strongest = std::max(strongest, strength); };
    const Finally restore([this] { input.onRumble = nullptr; });
    menu.vibrationToggle->Set(false);
    world.Run(0.2);
    EXPECT_EQ(strongest, 0.0f);
    menu.vibrationToggle->Set(true);
    world.Run(0.2);
    EXPECT_GT(strongest, 0.0f);
}

TEST_F(Options, ForWindowsAreHiddenOnPhones)
{
    for (Platform platform : {Platform::Desktop, Platform::Android}) {
        PlatformObjectHider::current = platform;
        const GameObject& lines =
            *Template::Find("MenuOptions")->Make().Find("Wrapper/Panel/Home/List/Content");
        for (const char* line : {"FullScreen", "ResolutionLine", "Sync"})
            EXPECT_EQ(lines.Find(line)->IsSelfActive(), platform == Platform::Desktop) << line;
    }
}

TEST_F(Options, TheHelpLineExplainsTheFocusedOption)
{
    Selection& selection = world.Get<Selection>();
    const auto shown = [this] {
        std::string names;
        const GameObject& lines = *menu.currentOptionsModule->gameObject().Find("Help");
        for (int i = 0; i < lines.ChildCount(); ++i)
            if (lines.Child(i).IsActive())
                names += lines.Child(i).Name();
        return names;
    };
    for (auto [option, help] : {std::pair("Exhibition/Switch", "Exhibition"),
                                {"QualityLine/Quality/Low", "Quality"},
                                {"QualityLine/Quality/High", "Quality"},
                                {"MusicLine/Music", "Music"}}) {
        selection.Select(
            menu.currentOptionsModule->gameObject().Find(fmt::format("List/Content/{}", option)));
        EXPECT_EQ(shown(), help) << option;
    }
    ui.PopMenu();
    selection.Select(nullptr, By::Touch);
    ui.PushMenu(menu, true);
    world.Run(0.5);
    EXPECT_EQ(shown(), "") << "the option that had the focus last time isn't explained";
}

TEST_F(Options, TheFirstKeyInAListOpenedByTouchSelectsTheCurrentLanguage)
{
    menu.dropDown->Choose(1);
    menu.dropDown->OnTouchDown({});
    menu.dropDown->OnTouchUp({});
    menu.dropDown->OnTouchClick({});
    world.Run(0.5);
    Press(Key::Down);
    EXPECT_EQ(world.Get<Selection>().Selected(), &menu.dropDown->holder->Child(1));
}

TEST_F(Options, ANewerMenuCoversAnOpenList)
{
    Selection& selection = world.Get<Selection>();
    for (By by : {By::Touch, By::Keys}) {
        Press(Key::Down); // shows the focus
        selection.Select(&menu.dropDown->gameObject(), by);
        world.Run(0.1);
        menu.dropDown->OnSubmit(by);
        world.Run(0.5);
        const GameObject* option = selection.SelectedOrNext();
        ui.ShowTips("The connection was lost");
        world.Run(1.0);
        UIMenuBase& notice = *ui.GetCurrentMenu();
        const GameObject& ok = *notice.initialSelection;
        EXPECT_EQ(world.Get<Touches>().FindAt(MiddleOf(ok)), ok.Get<Touchable>());
        EXPECT_EQ(selection.Selected(), by == By::Keys ? &ok : nullptr);
        notice.UIResponse_Close();
        EXPECT_TRUE(menu.dropDown->IsOpen());
        EXPECT_EQ(selection.SelectedOrNext(), option);
        menu.dropDown->Close();
    }
}

TEST_F(Options, BindingAKeyRemovesItFromItsPreviousAction)
{
    menu.UIResponse_GoToOptionsModuleControls();
    world.Run(0.5);
    DrawSpritesFrom(FindContentFolder());
    const auto expectReadable = [this] {
        for (const std::string& fault : MenuFaults(menu.gameObject()))
            ADD_FAILURE() << fault;
    };
    expectReadable();

    const KeyBindings& keys = settings.GameOptions.keyboardOneBindings;
    const Key taken = keys.Throw;
    UIButtonBinding& dash = KeyFor("Wrapper/Panel/Keys/One/Dash/Key");
    world.Get<Selection>().Select(&dash.gameObject());
    dash.OnSubmit(By::Code);
    world.Run(0.3);
    expectReadable(); // the button says "Press a key" now
    Press(taken);
    EXPECT_EQ(keys.Dash, taken);
    EXPECT_EQ(keys.Throw, Key::None);
    UIButtonBinding& unbound = KeyFor("Wrapper/Panel/Keys/One/Throw/Key");
    EXPECT_EQ(unbound.bindingState, UIButtonBinding::BindingState::Missing);
    expectReadable();

    const Color warning = unbound.text->color;
    world.Get<Selection>().Select(&unbound.gameObject(), By::Touch);
    unbound.OnSubmit(By::Touch);
    world.Run(0.3);
    Press(Key::Escape);
    EXPECT_EQ(unbound.text->color, warning) << "the warning must stay, as no key was chosen";

    dash.OnSubmit(By::Code);
    world.Run(0.3);
    // By touch, another binding can be chosen while the first one still waits for its key.
    KeyFor("Wrapper/Panel/Keys/One/Swing/Key").OnSubmit(By::Touch);
    world.Run(0.3);
    const KeyBindings& otherHalf = settings.GameOptions.keyboardTwoBindings;
    const Key ofOtherHalf = otherHalf.Swipe;
    Press(ofOtherHalf);
    EXPECT_EQ(keys.Swipe, ofOtherHalf);
    EXPECT_EQ(otherHalf.Swipe, Key::None) << "one key must not control both players at a keyboard";
    EXPECT_EQ(keys.Dash, taken);

    dash.OnSubmit(By::Code);
    world.Run(0.3);
    Press(Key::Escape); // cancels the choice of a key, but doesn't leave the page
    EXPECT_EQ(keys.Dash, taken);
    EXPECT_EQ(menu.currentOptionsModule->optionsModule, UIOptionsModule::OptionsModule::Controls);
    Press(Key::Escape);
    EXPECT_EQ(menu.currentOptionsModule->optionsModule, UIOptionsModule::OptionsModule::Home);
    Press(Key::Escape);
    EXPECT_FALSE(ui.IsMenu(&menu));

    StartAgain();
    settings.ApplyKeyBindings();
    EXPECT_EQ(settings.GameOptions.keyboardOneBindings.Dash, taken);
    EXPECT_EQ(settings.GameOptions.keyboardOneBindings.Throw, Key::None);
    ui.PushMenu(menu, true);
    menu.UIResponse_GoToOptionsModuleControls();
    dash.OnSubmit(By::Touch);
    world.Run(0.3);
    menu.UIResponse_RestoreDefault();
    Press(Key::L); // no button waits for a key any more
    EXPECT_NE(keys.Dash, Key::L);
    EXPECT_EQ(keys.Throw, taken);
}

TEST_F(Options, PressingAKeyToBindItDoesntAcceptAnInvitation)
{
    int answers = 0;
    const auto invite = [&] {
        ui.ShowToast(ToastType::InviteGame, "Join us?", 60.0f, [&answers] { ++answers; });
    };
    invite();
    Press(Key::Down); // moves the focus to the toast's button
    Press(Key::Return);
    world.Run(0.5);
    EXPECT_EQ(answers, 1);
    menu.UIResponse_GoToOptionsModuleControls();
    KeyFor("Wrapper/Panel/Keys/One/Dash/Key").OnSubmit(By::Keys);
    invite();
    world.Run(1.0);
    Press(Key::RightShift);
    EXPECT_EQ(settings.GameOptions.keyboardOneBindings.Dash, Key::RightShift);
    EXPECT_EQ(answers, 1);
}

TEST_F(Options, BindingsShowTheNamesOfSpecialKeys)
{
    menu.UIResponse_GoToOptionsModuleControls();
    UIButtonBinding& dash = KeyFor("Wrapper/Panel/Keys/One/Dash/Key");
    for (const auto& [key, name] : {std::pair{Key::LeftBracket, "["},
                                    {Key('\''), "'"},
                                    {Key::Slash, "/"},
                                    {Key::KeypadPlus, "Num +"},
                                    {Key(0xf6), "Ö"},
                                    {Key(-100000000), ""}, // from a damaged file
                                    {Key::F5, "F5"}}) {
        dash.BindNewKey(key);
        dash.SetTextToCurrentBinding();
        EXPECT_EQ(dash.text->text, name);
    }
}

TEST_F(Options, DefaultKeysAreShownAsOnThePlayersKeyboard)
{
    const auto change = [&](std::function<Key(Key)> layout) {
        input.keyInPlaceOf = std::move(layout);
        input.LayoutChanged({});
    };
    const auto french = [](Key usual) { return usual == Key::A ? Key::Q : usual; };
    change(french);
    const KeyBindings& keys = settings.GameOptions.keyboardOneBindings;
    menu.UIResponse_GoToOptionsModuleControls();
    const std::string& left = KeyFor("Wrapper/Panel/Keys/One/Left/Key").text->text;
    EXPECT_EQ(left, "Q");
    menu.UIResponse_RestoreDefault();
    EXPECT_EQ(left, "Q");
    EXPECT_EQ(keys.MoveLeft, Key::A) << "unchanged keys must fit any other layout, too";
    change(nullptr);
    EXPECT_EQ(left, "A");
    change(french);

    UIButtonBinding& dash = KeyFor("Wrapper/Panel/Keys/One/Dash/Key");
    dash.BindNewKey(Key::X);
    menu.UIResponse_Back();
    EXPECT_EQ(keys.MoveLeft, Key::Q) << "a player who has chosen a key must keep all that the page showed";
    change(nullptr);
    EXPECT_EQ(keys.MoveLeft, Key::Q);
}

TEST_F(Options, ANewBindingTakesEffectHoweverThePageIsLeft)
{
    menu.UIResponse_GoToOptionsModuleControls();
    Press(Key::Right); // the keyboard was used last, so prompts show keys
    KeyFor("Wrapper/Panel/Keys/One/Wave/Key").BindNewKey(Key::X);
    menu.UIResponse_GoToOptionsModuleControls();
    menu.UIResponse_Back();
    const std::string& hint = menu.gameObject().Find("Wrapper/BTN_BACK/Prompt/Key/Name")->Get<Text>()->text;
    EXPECT_EQ(hint, "X");
    menu.UIResponse_GoToOptionsModuleControls();
    KeyFor("Wrapper/Panel/Keys/One/Dash/Key").BindNewKey(Key::X);
    menu.UIResponse_Back();
    EXPECT_EQ(hint, "NUM 0")
        << "the first player's keys have none for this action now, so the second player's key is shown";
    menu.UIResponse_GoToOptionsModuleControls();
    KeyFor("Wrapper/Panel/Keys/One/Dash/Key").BindNewKey(Key::M);
    ui.PopAllMenus(); // as when an online round ends
    EXPECT_EQ(settings.GetDefaultKeyBindingForAction(SettingsManager::Input_MapID_Keyboard_One,
                                                     SettingsManager::Action_ID_Dash),
              Key::M);
}

TEST_F(Options, PromptsDontShowAKeyThatWasBoundToAnotherAction)
{
    Press(Key::Right); // the keyboard was used last, so prompts show keys
    InputPlayer& player = *input.Find(0);
    player.EnableKeyboardMaps(SettingsManager::Input_MapID_Keyboard_Two, false);
    const GameObject& instructions = ui.GetMenu(MenuType::Instructions)->gameObject();
    auto& hint = *instructions.Find("Wrapper/Throw/Prompt")->Get<ButtonPrompt>();
    for (std::string_view key : {"K", "NONE"}) {
        hint.Init(&player);
        EXPECT_EQ(hint.keyText->text, key);
        KeyFor("Wrapper/Panel/Keys/One/Dash/Key").BindNewKey(Key::K);
        settings.ApplyKeyBindings();
    }
}
