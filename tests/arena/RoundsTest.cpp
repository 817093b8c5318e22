// Bots play three rounds on every level. The numbers of objects, sounds and pooled copies must not grow.
#include "arena/DecalManager.h"
#include "arena/ParticleManager.h"
#include "engine/audio/Sound.h"
#include "engine/object/ObjectPool.h"
#include "tests/arena/ArenaFixture.h"

namespace {

TEST_F(MatchTest, RoundsOnAllLevelsLeaveNothingBehind)
{
    MatchPlan plan;
    plan.fighters = 6;
    plan.seed = 5;
    plan.includeTutorial = false;
    runner->Begin(plan);
    settings.matchScoreGoal = 100000;

    LevelManager& levels = LevelManager::Instance();
    const size_t lap = levels.matchPlaylist.size();
    struct Most {
        int objects = 0, copies = 0;
        // The fewest at any change of level, as an explosion may still be heard.
        int sounds = std::numeric_limits<int>::max();
    } firstLap, lastLap;
    size_t rounds = 0;
    bool wasLoaded = true;
    for (int frame = 0; frame < 200000 && rounds < 3 * lap; ++frame) {
        runner->Frame();
        if (std::exchange(wasLoaded, levels.nextLevelLoaded) && !levels.nextLevelLoaded) {
            Most& most = rounds < lap ? firstLap : lastLap;
            most.objects = std::max(most.objects, world.ObjectCount());
            most.sounds = std::min(most.sounds, world.Get<Sounds>().CountInstances());
            most.copies = std::max(most.copies, ObjectPool::CountAllPooled() + ObjectPool::CountAllSpawned());
            EXPECT_TRUE(DecalManager::Instance().activeDecals.empty());
            // A few effects may still end during the transition.
            EXPECT_LE(ParticleManager::Instance().activeParticles.size(), 2u);
            EXPECT_EQ(CellManager::Instance().numFireCells + CellManager::Instance().numIceCells, 0);
            ++rounds;
        }
    }
    EXPECT_EQ(rounds, 3 * lap);
    EXPECT_LE(lastLap.objects, firstLap.objects + 10);
    EXPECT_LE(lastLap.sounds, firstLap.sounds + 2);
    EXPECT_LE(lastLap.copies, firstLap.copies + 5);
}

} // namespace
