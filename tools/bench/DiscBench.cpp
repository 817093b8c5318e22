// Measures a physics step with forty discs, and the worst frame that can occur in a match.
#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "engine/object/ObjectPool.h"
#include "fighters/Player.h"
#include "tests/Content.h"
#include "throwables/Disc.h"
#include "tools/bench/Bench.h"

namespace {

constexpr const char* busiestLevel = "Tea_Garden";

// Starts a match with six fighters, and returns when the first round begins.
std::unique_ptr<MatchRunner> StartRound(const char* level)
{
    UseGameContent();
    auto runner = std::make_unique<MatchRunner>();
    MatchPlan plan;
    plan.fighters = 6;
    plan.level = level;
    plan.includeTutorial = false;
    runner->Begin(plan);
    while (runner->Game().gameState != GameState::Playing)
        runner->Frame();
    return runner;
}

Disc& Launch(GameManager& game, Player& owner, Vec2 way)
{
    Disc& disc = *ObjectPool::Spawn<Disc>(*game.discTemplate, owner.Position());
    disc.owner = disc.serverOwner = owner;
    disc.throwDirection = way;
    disc.aimPower = 1.0f;
    disc.spinAngle = 45.0f;
    disc.timeScaler = 1.0f;
    disc.isRemote = false;
    disc.setDiscId();
    disc.Init(Disc::Launch());
    game.activeDiscs.emplace_back(disc);
    return disc;
}

} // namespace

static void FortyDiscsStep(benchmark::State& state)
{
    auto runner = StartRound(busiestLevel);
    GameManager& game = runner->Game();
    std::vector<Disc*> discs;
    for (int i = 0; i < 40; ++i)
        discs.push_back(&Launch(game, *game.players[size_t(i % 6)], Random::Effects().OnCircle()));
    uint64_t before = CountAllocations();
    for (auto _ : state) {
        for (Disc* disc : discs) {
            if (disc->movement == Projectile::Movement::Dropped || !disc->gameObject().IsActive()) {
                state.PauseTiming();
                disc->gameObject().SetActive(true);
                disc->throwDirection = Random::Effects().OnCircle();
                disc->StartThrow(true, false);
                state.ResumeTiming();
            }
            disc->OnStep();
        }
    }
    state.counters["allocations"] = double(CountAllocations() - before) / double(state.iterations());
    state.counters["limit_us"] = 80;
    runner->Leave();
}
BENCHMARK(FortyDiscsStep)->Unit(benchmark::kMicrosecond);

// All fighters throw both their discs at once, and each disc splits into four that explode.
static void EverythingExplodes(benchmark::State& state)
{
    auto runner = StartRound(busiestLevel);
    GameManager& game = runner->Game();
    double worst = 0.0;
    int frame = 0, blasts = 0;
    for (auto _ : state) {
        if (frame++ % 240 == 0) {
            state.PauseTiming();
            for (Player* player : game.players) {
                player->SetIsInvulnerable(true);
                for (int i = 0; i < 2; ++i)
                    Launch(game, *player, Random::Effects().OnCircle()).discPowerup =
                        Powerups::ExplosiveDisc | Powerups::MultiDisc;
            }
            state.ResumeTiming();
        }
        auto start = std::chrono::steady_clock::now();
        runner->Frame();
        worst = std::max(
            worst,
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        blasts = std::max(blasts, int(game.activeExplosives.size()));
    }
    state.counters["worst_ms"] = worst;
    state.counters["limit_ms"] = 4;
    state.counters["explosions"] = blasts;
    runner->Leave();
}
BENCHMARK(EverythingExplodes)->Unit(benchmark::kMicrosecond)->Iterations(720);
