// Measures the game's own time for menus: a frame with every kind of widget, opening a menu, and scrolling
// through a list of a thousand rows. The drawing calls do nothing, so that the driver's time doesn't count.
#include "tools/bench/Bench.h"

#include "engine/data/ContentSources.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Device.h"
#include "engine/render/Painter.h"
#include "online/ConfigDyncmicClient.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/RandomNames.h"
#include "tests/ui/MenuStage.h"
#include "tools/art/SvgDrawer.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuChat.h"
#include "ui/people/UIMenuFriend.h"

namespace {

void IgnoreDrawElements(GLenum, GLsizei, GLenum, const void*) {}
void IgnoreDrawArrays(GLenum, GLint, GLsizei) {}
void IgnoreClear(GLbitfield) {}

struct NoDriver {
    decltype(epoxy_glDrawElements) draw = std::exchange(epoxy_glDrawElements, IgnoreDrawElements);
    decltype(epoxy_glDrawArrays) fill = std::exchange(epoxy_glDrawArrays, IgnoreDrawArrays);
    decltype(epoxy_glClear) clear = std::exchange(epoxy_glClear, IgnoreClear);
    ~NoDriver()
    {
        epoxy_glDrawElements = draw;
        epoxy_glDrawArrays = fill;
        epoxy_glClear = clear;
    }
};

struct OpenStage {
    StoredFiles::TemporaryStorage stored;
    std::unique_ptr<MatchRunner> runner;
    std::unique_ptr<MenuStage> stage;

    OpenStage()
    {
        static const bool isLoaded = [] {
            DrawSpritesFrom(FindContentFolder());
            return LoadContentSources();
        }();
        (void)isLoaded;
        runner = std::make_unique<MatchRunner>(GameSetup{.screen = DeviceOptions{.hasWindow = false}});
        if (runner->device)
            stage = std::make_unique<MenuStage>(MenuStage::shapes[1]);
    }
    ~OpenStage() { stage.reset(); }

    void Frame() { runner->world.Frame(1.0 / 60.0); }
    // Shows the game's menus with their manager, instead of single menus on the stage.
    void ShowGame()
    {
        stage.reset();
        for (Canvas* canvas : runner->world.FindAll<Canvas>(true))
            canvas->SetEnabled(true);
        UIManager::Instance().PopAllMenus();
    }
    // Measures frames once the menu's animations are over.
    template <class Work>
    void Measure(benchmark::State& state, Work frame)
    {
        for (int i = 0; i < 60; ++i)
            frame();
        NoDriver none;
        for (auto _ : state)
            frame();
        state.counters["triangles"] = runner->painter->LastFrame().triangles;
    }
};

void MenuFrame(benchmark::State& state)
{
    OpenStage open;
    if (!open.stage)
        return state.SkipWithError("can't open a graphics device");
    GameObject& menu = open.stage->Show("MenuSampler");
    RowList* list = menu.GetInChildren<RowList>();
    list->Show(1000, [](GameObject&, int) {});
    ScrollView* view = list->GetInParents<ScrollView>();
    int frame = 0;
    open.Measure(state, [&] {
        if (state.range(0))
            view->SetPosition(float(++frame % 500) / 500.0f);
        open.Frame();
    });
}
BENCHMARK(MenuFrame)
    ->Name("a menu's frame, at most 1 ms; 1: while scrolling")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);

// The lobby with six live fighters in its slots.
void LobbyFrame(benchmark::State& state)
{
    OpenStage open;
    if (!open.stage)
        return state.SkipWithError("can't open a graphics device");
    open.ShowGame();
    UIManager& ui = UIManager::Instance();
    auto& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    ConfigDyncmicClient::ins.AdConfig.resize(20); // all characters are free
    ui.PushMenu(lobby, true);
    open.Frame();
    open.Frame();
    lobby.OnClickToOpenSingleMode();
    lobby.onClickNextStep();
    for (int i = 0; i < 5; ++i)
        lobby.OnClickAdd();
    open.Measure(state, [&] { open.Frame(); });
}
BENCHMARK(LobbyFrame)
    ->Name("the lobby's frame with six fighters, at most 1 ms")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);

// Scrolls through a thousand friends, each with a different name.
void FriendsFrame(benchmark::State& state)
{
    OpenStage open;
    if (!open.stage)
        return state.SkipWithError("can't open a graphics device");
    open.ShowGame();
    std::vector<C_FriendData>& friends = PlayerManager::Instance().friendIdolsData;
    for (int i = 0; i < 1000; ++i)
        friends.push_back({i, RandomNames::GetRandomName(i), i % 3 * 50 - 1, i % 21, 1, 2, i, i, i, i});
    UIMenuFriend::Open(UIMenuFriend::Mode::Friends);
    ScrollView* list = UIManager::Instance().GetCurrentMenu()->gameObject().GetInChildren<ScrollView>();
    int frame = 0;
    const auto scroll = [&] {
        list->SetPosition(1.0f - float(++frame % 600) / 600.0f);
        open.Frame();
    };
    open.Measure(state, scroll);
    friends.clear();
}
BENCHMARK(FriendsFrame)
    ->Name("a frame while scrolling through 1,000 friends, at most 1 ms")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);

// Receives a new chat line in every frame, with the chat folded (0) or open (1).
void ChatFrame(benchmark::State& state)
{
    OpenStage open;
    if (!open.stage)
        return state.SkipWithError("can't open a graphics device");
    open.ShowGame();
    PlayerManager& people = PlayerManager::Instance();
    people.Listen();
    UIMenuChat::ShowAt(250.0f, UIMenuChat::Lobby);
    if (state.range(0))
        UIManager::Instance().GetMenu<UIMenuChat>(MenuType::Chat)->OnClickChat();
    int said = 0;
    const auto hear = [&] {
        const C_FriendData speaker{said % 40 + 1, RandomNames::GetRandomName(said), 100, said % 21};
        const D2C_TalkGet line{{}, UIMenuChat::World, fmt::format("Who is in? [{}]", said % 20), speaker};
        MsgListener::SendMessage(ListenerType::D2C_TalkGet, line);
        ++said;
        open.Frame();
    };
    open.Measure(state, hear);
    people.unInit();
}
BENCHMARK(ChatFrame)
    ->Name("a frame with a new chat line, at most 1 ms; 1: chat open")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);

void MenuOpening(benchmark::State& state)
{
    OpenStage open;
    if (!open.stage)
        return state.SkipWithError("can't open a graphics device");
    open.stage->Show("MenuSampler");
    open.Frame();
    NoDriver none;
    for (auto _ : state) {
        open.stage->Show("MenuSampler", 0.0);
        open.Frame();
    }
}
BENCHMARK(MenuOpening)->Name("opening a menu, at most 8 ms")->Unit(benchmark::kMillisecond)->Iterations(60);

} // namespace
