// The menu stack and the overlays above it: which calls menus get, and what players see.
#include "engine/input/InputMapping.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/UIEventSystemPlayerSwapper.h"

namespace {

struct TestMenu : UIMenuBase {
    void Setup() override
    {
        UIMenuBase::Setup();
        Record("setup");
    }
    void Init() override { Record("init"); }
    void Suspend() override { Record("suspend"); }
    void Resume() override { Record("resume"); }
    void Cleanup() override { Record("cleanup"); }

    void Record(std::string_view call) { calls += fmt::format("{}.{} ", NameOf(MenuID).substr(0, 2), call); }
    // All calls so far, with the first two letters of the menu's name: "Fr.init Sh.setup "
    static inline std::string calls;
};
COMPONENT(TestMenu)

struct MenuManager : MatchTest {
    // Menus that a match doesn't open.
    static constexpr std::array types = {MenuType::Friend, MenuType::Shop, MenuType::RankList,
                                         MenuType::SpecialPackage};

    MenuManager()
    {
        for (MenuType type : types) {
            auto menu = Value::FromJson(fmt::format(
                R"({{"components": [{{"type": "UIRect"}}, {{"type": "TestMenu", "fields":
                {{"MenuID": "{}", "isPassive": {}, "startPosZ": {}}}}}]}})",
                NameOf(type), type == MenuType::SpecialPackage, type == MenuType::RankList ? -10 : 0));
            const std::string name = fmt::format("Menu{}", NameOf(type));
            if (const Template* own = Template::Find(name))
                before.emplace_back(name, own->Content());
            Template::Add(name, *menu);
        }
        ui.PopAllMenus();
        TestMenu::calls.clear();
    }
    ~MenuManager() override
    {
        for (MenuType type : types)
            Template::Remove(fmt::format("Menu{}", NameOf(type)));
        for (const auto& [name, content] : before)
            Template::Add(name, content);
    }
    std::string TakeCalls() { return std::exchange(TestMenu::calls, {}); }
    UIMenuBase& Menu(MenuType type) { return *ui.GetMenu(type); }

    UIManager& ui = UIManager::Instance();
    std::vector<std::pair<std::string, Value>> before; // the game's own templates, to restore them
};

TEST_F(MenuManager, SuspendsCoveredMenusAndStopsTheClock)
{
    ui.PushMenu(Menu(MenuType::Friend), true);
    EXPECT_EQ(world.clock.Scale(), 0.0f);
    ui.PushMenu(Menu(MenuType::Shop), true);
    EXPECT_EQ(TakeCalls(), "Fr.setup Fr.init Sh.setup Fr.suspend Sh.init ");
    EXPECT_FALSE(Menu(MenuType::Friend).gameObject().IsActive());
    EXPECT_TRUE(ui.IsCurrent(MenuType::Shop));

    ui.PopMenu(true);
    EXPECT_EQ(TakeCalls(), "Sh.cleanup Fr.resume ");
    EXPECT_TRUE(Menu(MenuType::Friend).gameObject().IsActive());
    EXPECT_FALSE(Menu(MenuType::Shop).gameObject().IsActive());
    ui.PopMenu(true);
    EXPECT_EQ(world.clock.Scale(), 1.0f);
    ui.PopMenu(true); // has no effect, as no menu is left
}

TEST_F(MenuManager, OverlaysBecomeTheCurrentMenuUnlessTheyArePassive)
{
    UIMenuBase &shop = Menu(MenuType::Shop), &offer = Menu(MenuType::SpecialPackage);
    ui.PushMenu(Menu(MenuType::Friend), true);
    TakeCalls();
    ui.AddOverlayMenu(&offer);
    ui.AddOverlayMenu(&offer);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Friend));
    ui.AddOverlayMenu(&shop);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Shop));
    EXPECT_EQ(TakeCalls(), "Sp.init Sp.suspend Sh.init ");

    shop.UIResponse_Close();
    EXPECT_EQ(TakeCalls(), "Sh.cleanup Fr.resume ");
    ui.RemoveAllOverlayMenu(false);
    EXPECT_EQ(TakeCalls(), "Sp.cleanup ");
    EXPECT_FALSE(offer.gameObject().IsActive());
}

TEST_F(MenuManager, WaitingForAMenuToCloseIgnoresMenusThatCoverIt)
{
    UIMenuBase &awaited = Menu(MenuType::Friend), &other = Menu(MenuType::Shop);
    const auto coverAndClose = [&] {
        SequenceHandle wait = ui.Start(awaited.Closed());
        ui.PushMenu(other, true);
        world.Run(0.1);
        ui.PopMenu(true);
        ui.AddOverlayMenu(&other);
        world.Run(0.1);
        ui.RemoveOverlayMenu(&other, true);
        world.Run(0.1);
        EXPECT_TRUE(wait.IsRunning());
        awaited.UIResponse_Close();
        world.Run(0.1);
        EXPECT_FALSE(wait.IsRunning());
    };
    ui.PushMenu(awaited, true);
    coverAndClose();
    ui.AddOverlayMenu(&awaited);
    coverAndClose();
}

TEST_F(MenuManager, EscapeClosesOneMenuAtATime)
{
    for (MenuType type : {MenuType::Friend, MenuType::Shop, MenuType::RankList})
        ui.PushMenu(Menu(type), true);
    for (int left : {2, 1}) {
        world.Get<InputMapping>().KeyChanged(Key::Escape, true);
        world.Frame(1.0 / 60.0);
        EXPECT_TRUE(ui.GetButtonDownFromEventSystem("UICancel"));
        EXPECT_FALSE(ui.GetButtonDownFromEventSystem("UISubmit"));
        world.Run(0.2);
        EXPECT_FALSE(ui.GetButtonDownFromEventSystem("UICancel"));
        EXPECT_EQ(ui.GetNumMenusInStack(), left);
        world.Get<InputMapping>().KeyChanged(Key::Escape, false);
        world.Run(0.1);
    }
}

TEST_F(MenuManager, DownMovesTheFocusFromPlayToOptionsThenQuit)
{
    ui.PushMenu(Menu(MenuType::Main), true);
    world.Run(1.5);
    Person keys(world, Person::By::Keys);
    for (const char* next : {"Play", "Options", "Quit"}) {
        keys.Push(Way::Down); // the first push shows the focus
        ASSERT_TRUE(world.Get<Selection>().Selected());
        EXPECT_EQ(world.Get<Selection>().Selected()->Name(), next);
    }
}

TEST_F(MenuManager, OnlyAllowedPlayersCanTakeControlOfTheMenus)
{
    InputMapping& input = world.Get<InputMapping>();
    UIEventSystemPlayerSwapper& swapper = *ui.eventSystemPlayerSwapper;
    ui.PushMenu(Menu(MenuType::Friend), true);
    ASSERT_GE(input.Players().size(), 2u);
    InputPlayer &first = input.Players()[0], &second = input.Players()[1];
    for (int pad : {7, 8})
        input.PadConnected(pad, "0300", "Pad", true);
    ui.RemoveAllOverlayMenu(false); // closes the banner about the pads
    const auto press = [&](const InputPlayer& player) {
        for (bool isDown : {false, true}) {
            input.PadButtonChanged(player.pads.front(), PadButton::North, isDown);
            world.Frame(1.0 / 60.0);
        }
    };
    press(second);
    swapper.SwapFirstPlayerPressingAnyButtonToEventSystem();
    EXPECT_TRUE(second.isPlaying);

    swapper.RemoveSpecificPlayerFromEventSystem(&second);
    swapper.SwapFirstPlayerToEventSystem();
    press(second);
    swapper.SwapFirstPlayerPressingAnyButtonToEventSystem();
    EXPECT_TRUE(first.isPlaying) << "a removed player must not control the menus";

    swapper.ClearAllPlayersFromEventSystem();
    EXPECT_FALSE(first.isPlaying || second.isPlaying);
    world.Run(1.0);
    EXPECT_TRUE(first.isPlaying) << "one player must control the menus";
}

TEST_F(MenuManager, AStickThatIsntMovedDoesntKeepControlOfTheMenus)
{
    InputMapping& input = world.Get<InputMapping>();
    ui.PushMenu(Menu(MenuType::Friend), true);
    for (int pad : {7, 8})
        input.PadConnected(pad, "0300", "Pad", true);
    ui.RemoveAllOverlayMenu(false);
    const auto controlsMenus = [&](size_t player) { return input.Players()[player].isPlaying; };
    for (float push : {0.2f, 1.0f}) { // a worn stick, or one that is held
        input.PadAxisChanged(8, PadAxis::LeftX, push);
        world.Run(1.0);
        EXPECT_EQ(controlsMenus(1), push == 1.0f);
        input.PadButtonChanged(7, PadButton::South, true);
        world.Run(0.1);
        EXPECT_TRUE(controlsMenus(0)) << push;
        input.PadButtonChanged(7, PadButton::South, false);
        world.Run(1.0);
        EXPECT_TRUE(controlsMenus(0)) << push;
    }
}

TEST_F(MenuManager, OverlaysAreSortedByDepthThenByOpeningOrder)
{
    auto place = [&](MenuType type) { return Menu(type).gameObject().SiblingIndex(); };
    UIMenuBase& nearer = Menu(MenuType::RankList);
    ui.AddOverlayMenu(&nearer);
    for (MenuType type : {MenuType::Shop, MenuType::Friend}) {
        ui.AddOverlayMenu(&Menu(type));
        EXPECT_LT(place(type), nearer.gameObject().SiblingIndex()); // although it was created later
        EXPECT_EQ(ui.GetCurrentMenu(), &nearer);
    }
    EXPECT_LT(place(MenuType::Shop), place(MenuType::Friend));
    // Other objects beside the menus, such as the loading circle, are sorted by depth, too.
    for (int i = 1; i < ui.shakeRoot->ChildCount(); ++i)
        EXPECT_GE(ui.shakeRoot->Child(i - 1).LocalPosition().z, ui.shakeRoot->Child(i).LocalPosition().z)
            << ui.shakeRoot->Child(i).Name();
}

TEST_F(MenuManager, AMissingMenuIsLoggedAndIgnored)
{
    Log::Capture log;
    Template::Remove("MenuShop");
    EXPECT_FALSE(ui.GetMenu(MenuType::Shop));
    EXPECT_TRUE(log.Contains("Menu Shop could not be found"));
    ui.AddOverlayMenu(ui.GetMenu(MenuType::Shop));
}

} // namespace
