// Measures the mixer in a crowded moment: 64 looping sounds all over the arena, with changing pitch, while
// the music is muffled.
#include "tools/bench/Bench.h"

#include "engine/audio/Sound.h"
#include "engine/data/Library.h"
#include "engine/object/World.h"

#include <ctime>

namespace {

void Voices(benchmark::State& state)
{
    Library::Add("sound", "event:/bench", *Value::FromJson(R"({"loop": true, "most": 64,
        "layer": [{"wave": "Sine", "pitch": 300, "seconds": 1, "fall": 0}],
        "parameter": [{"name": "speed", "pitchFrom": 0.8, "pitchTo": 1.3}]})"));
    Library::Add("snapshot", "snapshot:/Bench", *Value::FromJson(R"({"parameter":
        [{"name": "filter", "bus": "music", "lowpassTo": 0.1}]})"));
    World world;
    Sounds& sounds = world.Get<Sounds>();
    if (!sounds.OpenLoopback())
        return state.SkipWithError("can't open the mixer");
    SoundInstance filter = SoundInstance::Create("snapshot:/Bench");
    filter.SetParameter("filter", 1.0f);
    filter.Play();
    std::vector<SoundInstance> voices;
    for (int i = 0; i < 64; ++i) {
        voices.push_back(SoundInstance::Create("event:/bench"));
        voices.back().SetPosition({float(i % 8) * 6.0f - 21.0f, float(i / 8) * 3.0f - 10.0f, 0.0f});
        voices.back().Play();
    }
    std::clock_t before = std::clock();
    double heard = 0.0;
    for (auto _ : state) {
        for (SoundInstance& voice : voices)
            voice.SetParameter("speed", float(heard - std::floor(heard)));
        world.Frame(1.0 / 60.0);
        benchmark::DoNotOptimize(sounds.RenderLoopback(1.0f / 60.0f));
        heard += 1.0 / 60.0;
    }
    double busy = double(std::clock() - before) / CLOCKS_PER_SEC;
    state.counters["sounds"] = sounds.CountInstances() - 1;
    state.counters["% of a core (at most 5)"] = busy / heard * 100.0;
}
BENCHMARK(Voices)->Name("64 sounds at once")->Unit(benchmark::kMillisecond)->Iterations(1200);

} // namespace
