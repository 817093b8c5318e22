// Purely visual effects. They must not change the match, and all of them must be visible.
#include "app/MatchRunner.h"
#include "arena/Debris3D.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "engine/object/Template.h"
#include "engine/render/Particles.h"
#include "engine/render/RenderWorld.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "settings/QualityManager.h"
#include "tests/Content.h"
#include "tests/play/Tries.h"

#include <gtest/gtest.h>
#include <map>

namespace {

// A match between six bots, who get all powerups except for ShrinkingBounds in turn. It is stopped after 8000
// frames (133 seconds).
class PowerfulMatch : public MatchRunner {
public:
    explicit PowerfulMatch(int seed)
    {
        MatchPlan plan;
        plan.seed = seed;
        plan.mode = GameMode(seed % 3);
        plan.fighters = 6;
        Begin(plan);
    }

    bool Advance()
    {
        Frame();
        ++frame;
        if (GameManager::IsPlaying() && frame % 90 == 0)
            PlayerInTurn().StartPowerup(PowerupType(1 << (frame / 90 % 13 + 1)));
        return frame < 8000 && !IsOver();
    }
    Player& PlayerInTurn() { return *Game().players[size_t(frame / 90) % 6]; }

    int frame = 0;
};

// Plays a PowerfulMatch, and returns the next random numbers of the streams that affect it. They differ if
// the match does. `hasOtherEffects` gives the effects another seed, and lets hats fly around all the time.
std::pair<uint32_t, uint32_t> Play(int seed, bool hasOtherEffects)
{
    PowerfulMatch match(seed);
    Random::Effects().Seed(hasOtherEffects);
    while (match.Advance())
        if (hasOtherEffects && GameManager::IsPlaying() && match.frame % 6 == 0) {
            GameObject& hat = Template::Find("HatDebris")->Make();
            hat.SetPosition(match.PlayerInTurn().Position());
            hat.Get<Debris3D>()->ApplyForce({1.0f, 0.0f, 0.0f});
        }
    return {Random::Synced().Next(), Random::Local().Next()};
}

} // namespace

TEST(VisualEffects, DoNotChangeTheMatch)
{
    UseGameContent();
    PlayTries(3, [](int seed) -> std::string {
        return Play(seed, false) == Play(seed, true) ? "" : "the effects have changed the match";
    });
}

// Finds particle systems that are removed without ever having emitted a particle: a mistake in their recipe.
// Those that fighters carry all the time aren't checked, as what triggers them may never happen.
TEST(VisualEffects, EmitParticlesBeforeTheyAreRemoved)
{
    UseGameContent();
    struct Life {
        std::string recipe;
        bool isSeen = false;
    };
    struct Lives {
        int all = 0, seen = 0;
    };
    std::map<std::string, Lives> effects; // by recipe
    for (int seed = 1; seed <= 3; ++seed) {
        PowerfulMatch match(seed);
        QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Normal);
        RenderWorld& screen = match.world.Get<RenderWorld>();
        screen.hasPainter = true;
        std::map<const Particles*, Life> here;
        while (match.Advance()) {
            screen.captureRequests.clear();
            auto before = std::exchange(here, {});
            for (const Particles* system : match.world.FindAll<Particles>())
                if (!system->GetInParents<Player>() && !system->GetInParents<Character>())
                    here[system] = {system->recipe, before[system].isSeen || system->Count() > 0};
            for (auto& [system, life] : before)
                if (!life.recipe.empty() && !here.contains(system)) {
                    ++effects[life.recipe].all;
                    effects[life.recipe].seen += life.isSeen;
                }
        }
    }
    EXPECT_GT(effects.size(), 20u);
    for (auto& [recipe, lives] : effects)
        EXPECT_TRUE(lives.seen > 0 || lives.all < 5)
            << recipe << " was removed " << lives.all << " times without a particle";
}
