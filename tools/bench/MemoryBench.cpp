// Measures the game's memory in the lobby, in a match, and after several matches, adverts and both languages.
// The total includes pages of program files and libraries, 64 MB of them the graphics driver's; "MB without
// program files" doesn't.
#include "tools/bench/Bench.h"

#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "engine/object/Template.h"
#include "engine/render/Painter.h"

namespace {

struct Session {
    explicit Session(benchmark::State& forState) : state(forState) {}

    benchmark::State& state;
    StoredFiles::TemporaryStorage stored;
    MatchRunner game{{.screen = DeviceOptions{.hasWindow = false}, .hasSound = true}};

    void Note(const std::string& when)
    {
        const std::string pages = StoredFiles::Read("/proc/self/smaps_rollup").value_or("");
        for (const auto& [row, kind] : {std::pair("Rss:", "MB"), {"Anonymous:", "MB without program files"}})
            if (const size_t at = pages.find(row); at != pages.npos)
                state.counters[fmt::format("{}, {}", when, kind)] =
                    std::atof(&pages[at + std::string_view(row).size()]) / 1024.0;
    }
    void Run(double seconds)
    {
        for (const double end = game.world.clock.real + seconds; game.world.clock.real < end;) {
            game.Frame(0.1);
            game.device->Present();
        }
    }
    void Fight(int seed)
    {
        MatchPlan plan;
        plan.seed = seed;
        plan.fighters = 6;
        plan.menus = MatchPlan::Menus::shown;
        plan.includeTutorial = false;
        game.Begin(plan);
        for (bool isNoted = seed > 1; !game.IsOver(); Run(5.0))
            if (!isNoted && game.Game().gameState == GameState::Playing) {
                Run(5.0);
                Note("match");
                isNoted = true;
            }
        game.Leave();
    }
    void WatchAdvert()
    {
        World front;
        front.Get<Screen>().Resize(game.world.Get<Screen>().Size());
        Template::Find("AdvertOfGlue")->Make();
        Painter painter(front, *game.painter);
        for (int i = 0; i < 100; ++i) {
            front.Frame(0.1);
            painter.Draw();
            game.device->Present();
        }
    }
};

void Memory(benchmark::State& state)
{
    setenv("ALSOFT_DRIVERS", "null", 0); // load sounds even without a sound device
    for (auto _ : state) {
        Session session(state);
        if (!session.game.painter)
            return state.SkipWithError("can't open a graphics device");
        session.Run(20.0);
        session.Note("lobby");
        for (int match = 1; match <= 3; ++match) {
            Localization::SetLanguageCode(match % 2 ? "en" : "zh");
            session.Fight(match);
            session.WatchAdvert();
            session.game.Frame(10.0); // a long frame, as after a pause in the background
        }
        session.Run(20.0);
        session.Note("after three matches");
    }
}
BENCHMARK(Memory)->Name("memory, at most 200 MB")->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
