// Measures drawing a busy moment of a match at 1280x720: six fighters with a dozen moving parts each, 40
// flying discs, 150 burning cells, 200 pieces of scenery, and texts.
//
// OwnTime measures the game's own time: the drawing calls are made, but do nothing. Pictures measures the
// frame rate on a machine without a graphics card.
#include "tools/bench/Bench.h"

#include "engine/data/ContentSources.h"
#include "engine/data/Library.h"
#include "engine/data/Random.h"
#include "engine/device/Device.h"
#include "engine/render/Camera.h"
#include "engine/render/Effect.h"
#include "engine/render/Painter.h"
#include "engine/render/ReplayRecorder.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "tools/art/SvgDrawer.h"

#include <ctime>

namespace {

struct BusyMatch {
    World world;
    std::unique_ptr<Device> device;
    std::unique_ptr<Painter> painter;
    std::vector<GameObject*> limbs, discs;
    Particles* fire = nullptr;
    Random random{7};
    float owed = 0.0f;

    BusyMatch()
    {
        static const bool isLoaded = [] {
            LoadContentSources();
            DrawSpritesFrom(FindContentFolder());
            Library::Add("effect", "BenchFire",
                         *Value::FromJson(R"({"sprite":"flame","lifetime":[0.6,1.1],"speed":[1,2],
                "size":[0.7,1.1],"gravity":[0,0,-3],"glow":0.6,"most":5000,"shape":"Circle","over":[{"at":0,"colour":"#ffd060","size":0.5},
                {"at":1,"colour":"#ff502000","size":1.2}]})"));
            return true;
        }();
        (void)isLoaded;
        DeviceOptions options;
        options.hasWindow = false;
        device = Device::Open(world, options);
        if (!device)
            return;
        painter = std::make_unique<Painter>(world);
        Camera& camera = GameObject::Create("Camera").Add<Camera>();
        camera.gameObject().SetPosition(Vec3(0.0f, -0.4f, -0.7f) * 140.0f);
        camera.LookAt(Vec3(0.0f));

        Body("Floor", "Cube", "Floor", {0.0f, 0.0f, 1.0f}).SetLocalScale({70.0f, 44.0f, 1.0f});
        constexpr const char* Scenery[] = {"Crate", "Rock", "Tree", "Cube"};
        for (int i = 0; i < 200; ++i)
            Body("Scenery", Scenery[i % 4], "Wood",
                 {random.Range(-30.0f, 30.0f), random.Range(-18.0f, 18.0f), 0.0f});
        for (int i = 0; i < 6; ++i) {
            GameObject& fighter =
                Body("Fighter", "Dumpling", "Fighter", {float(i) * 5.0f - 12.5f, 0.0f, -0.25f});
            fighter.SmoothMotion(true);
            for (int k = 0; k < 12; ++k) {
                GameObject& limb = Body("Limb", "Ball", "Fighter", Vec3(0.0f));
                limb.SetParent(&fighter, Keep::Local);
                limb.SetLocalScale(Vec3(0.3f));
                limbs.push_back(&limb);
            }
        }
        for (int i = 0; i < 40; ++i) {
            discs.push_back(&Body("Disc", "Disc", "Disc", {0.0f, 0.0f, -0.75f}));
            discs.back()->SmoothMotion(true);
        }
        fire = &GameObject::Create("Fire").Add<Particles>();
        fire->recipe = "BenchFire";
        fire->playsOnEnable = false;

        GameObject& canvas = GameObject::Create("Canvas");
        canvas.Add<Canvas>();
        canvas.Add<UIRect>();
        for (int i = 0; i < 20; ++i) {
            GameObject& object = GameObject::Create("Name", &canvas);
            object.Add<UIRect>().position = {float(i % 5) * 300.0f - 600.0f, float(i / 5) * 200.0f - 300.0f};
            object.Add<Image>().sprite = "panel";
            Text& text = object.Add<Text>();
            text.text = "小笼包 Dumpling";
            text.outline = 3.0f;
        }
    }

    GameObject& Body(std::string_view name, std::string_view mesh, std::string_view material, Vec3 at)
    {
        GameObject& object = GameObject::Create(name);
        object.SetPosition(at);
        MeshRenderer& renderer = object.Add<MeshRenderer>();
        renderer.mesh = mesh;
        renderer.material = material;
        return object;
    }

    // Moves everything as a match would. This isn't measured.
    void Move()
    {
        float t = float(world.clock.game);
        for (size_t i = 0; i < limbs.size(); ++i) {
            float angle = t * 5.0f + float(i);
            limbs[i]->SetLocalPosition(
                {std::cos(angle), std::sin(angle), -0.6f - 0.3f * std::sin(angle * 2.0f)});
        }
        for (size_t i = 0; i < discs.size(); ++i) {
            float angle = t * 0.8f + float(i) * 0.157f;
            discs[i]->SetPosition({std::cos(angle) * 25.0f, std::sin(angle * 1.7f) * 14.0f, -0.75f});
            discs[i]->SetAngle(t * 700.0f);
        }
        for (owed += 55.0f; owed >= 1.0f; owed -= 1.0f) {
            int cell = random.Range(0, 150);
            fire->EmitAt({float(cell % 15) * 2.0f - 15.0f, float(cell / 15) * 1.8f - 8.0f, -0.1f});
        }
    }
};

void IgnoreDrawElements(GLenum, GLsizei, GLenum, const void*) {}
void IgnoreDrawArrays(GLenum, GLint, GLsizei) {}
void IgnoreClear(GLbitfield) {}

void OwnTime(benchmark::State& state, bool isRecording)
{
    BusyMatch match;
    if (!match.painter)
        return state.SkipWithError("can't open a graphics device");
    if (isRecording)
        GameObject::Create("Recorder").Add<ReplayRecorder>().Record();
    auto settle = [&] {
        match.world.Frame(1.0 / 60.0);
        match.Move();
        match.painter->Draw();
    };
    for (int i = 0; i < 150; ++i)
        settle();
    auto draw = std::exchange(epoxy_glDrawElements, IgnoreDrawElements);
    auto fill = std::exchange(epoxy_glDrawArrays, IgnoreDrawArrays);
    auto clear = std::exchange(epoxy_glClear, IgnoreClear);
    uint64_t before = 0, asked = 0;
    for (auto _ : state) {
        state.PauseTiming();
        match.Move();
        state.ResumeTiming();
        before = CountAllocations();
        match.world.Frame(1.0 / 60.0);
        match.painter->Draw();
        asked += CountAllocations() - before;
    }
    epoxy_glDrawElements = draw;
    epoxy_glDrawArrays = fill;
    epoxy_glClear = clear;
    state.counters["draw calls (at most 250)"] = match.painter->LastFrame().calls;
    state.counters["triangles"] = match.painter->LastFrame().triangles;
    state.counters["moving vertices"] = match.painter->LastFrame().moving;
    state.counters["particles"] = match.fire->Count();
    state.counters["allocations (at most 0)"] = double(asked) / double(state.iterations());
}
BENCHMARK_CAPTURE(OwnTime, , false)
    ->Name("the game's own time for a frame, at most 1.5 ms")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);
BENCHMARK_CAPTURE(OwnTime, recorded, true)
    ->Name("the game's own time while recording a replay, at most 0.7 ms more")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(600);

void Pictures(benchmark::State& state)
{
    BusyMatch match;
    if (!match.painter)
        return state.SkipWithError("can't open a graphics device");
    std::clock_t before = std::clock();
    for (auto _ : state) {
        match.Move();
        match.world.Frame(1.0 / 60.0);
        match.painter->Draw();
        match.device->Present();
    }
    // CPU time of all cores together. On a busy machine it is more reliable than the frame rate.
    state.counters["CPU ms"] =
        double(std::clock() - before) * 1000.0 / CLOCKS_PER_SEC / double(state.iterations());
    state.counters["frames per second (at least 45)"] =
        benchmark::Counter(double(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(Pictures)
    ->Name("frames without a graphics card")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(300)
    ->UseRealTime();

} // namespace
