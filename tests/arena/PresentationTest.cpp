#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/CameraFX.h"
#include "arena/DecalManager.h"
#include "arena/FoliagePatch.h"
#include "arena/ParticleManager.h"
#include "arena/SmallVisuals.h"
#include "arena/UICircleWipe.h"
#include "engine/device/Screen.h"
#include "engine/object/ObjectPool.h"
#include "engine/render/Particles.h"
#include "engine/render/RenderWorld.h"
#include "settings/GameOptions.h"
#include "settings/QualityManager.h"
#include "tests/arena/ArenaFixture.h"

#include <set>

namespace {

struct MatchCamera : ArenaTest {
    Camera3D& camera = Camera3D::Instance();
    GameObject& AddObject(Vec2 at)
    {
        GameObject& object = GameObject::Create("Thing");
        object.SetPosition(ToVec3(at));
        return object;
    }
};

TEST_F(MatchCamera, FitsAllTargetsAndStaysWithinTheLevel)
{
    Begin("+ Ground size=60,40", "Arena size=60,40");
    camera.Reset();
    EXPECT_EQ(camera.currentZoom, camera.maximumZoom);
    camera.AddCameraTarget(AddObject({-20.0f, 0.0f}), 1.0f, 0.0f);
    camera.AddCameraTarget(AddObject({20.0f, 0.0f}), 1.0f, 0.0f);
    Run(6.0);
    float aspect = camera.gameCamera->Aspect();
    EXPECT_NEAR(camera.targetZoom, (55.0f + aspect * 8.0f) / aspect * 0.5f / 0.14054084f, 1.0f);
    EXPECT_NEAR(camera.focusPoint.x, 0.0f, 0.1f);

    camera.cameraTargets.clear();
    camera.AddCameraTarget(AddObject({200.0f, 0.0f}), 1.0f, 0.0f);
    Run(5.0);
    EXPECT_NEAR(camera.focusPoint.x, 30.0f, 0.5f);
}

TEST_F(MatchCamera, UsesPostProcessingAtTheBestQualityOnly)
{
    using Quality = QualityLevelSettings::Level;
    for (Quality quality : {Quality::Ultimate, Quality::Low, Quality::Normal}) {
        QualityLevelSettings::ApplyQualitySettings(quality);
        EXPECT_EQ(camera.postProcessing->IsSelfActive(), quality == Quality::Ultimate);
    }
}

TEST_F(MatchCamera, KeepsFightersInViewDespiteADistantDisc)
{
    Begin("+ Ground size=40,24");
    Player& fighter = AddFighter({0.0f, 10.0f});
    camera.Reset();
    camera.AddCameraTarget(AddObject({0.0f, -90.0f}), 0.66f, 0.0f);
    Run(4.0);
    float height = camera.gameCamera->PixelSize().y;
    EXPECT_LT(camera.gameCamera->WorldToScreen(fighter.Position()).y, 0.9f * height);
}

TEST_F(MatchCamera, KeepsFightersInViewWhenTheScreenRotates)
{
    Begin("+ Ground size=40,24");
    const Player& fighter = AddFighter({-18.0f, 0.0f});
    AddFighter({18.0f, 0.0f});
    camera.Reset();
    world.Get<Screen>().Resize({720.0f, 1280.0f});
    Run(2.0);
    EXPECT_GT(camera.gameCamera->WorldToScreen(fighter.Position()).x, 0.0f);
}

TEST_F(MatchCamera, ZoomsInOnTheLastKill)
{
    Begin("+ Ground size=40,24");
    Player& victim = AddFighter({-10.0f, 0.0f});
    AddFighter({10.0f, 0.0f});
    camera.Reset();
    GameObject& crate = AddObject({15.0f, 0.0f});
    GameObject& gone = AddObject({18.0f, 8.0f});
    camera.AddCameraTarget(crate, 1.0f, 0.0f);
    camera.AddCameraTarget(gone, 1.0f, 0.0f);
    Run(1.5);
    gone.DestroyNow();
    camera.ZoomInOnKill(victim.gameObject());
    EXPECT_EQ(camera.AddCameraTarget(AddObject({0.0f, 0.0f}), 0.5f, 0.0f), nullptr);
    Run(1.0);
    // Only the two fighters are left: neither the crate nor the destroyed object.
    EXPECT_EQ(camera.cameraTargets.size(), 2u);
    camera.RemoveCameraTarget(crate, 0.0f);
    camera.Reset();
    EXPECT_FALSE(camera.zoomingInOnKill);

    // A round can end before the zoom has begun. The next round is then framed as usual.
    Run(1.5);
    camera.ZoomInOnKill(victim.gameObject());
    Run(0.1);
    camera.Reset();
    Run(1.0);
    EXPECT_FALSE(camera.zoomingInOnKill);
}

TEST_F(MatchCamera, ZoomsInOnTheFirstPlayerAndResetsItsFieldOfView)
{
    Begin("+ Ground size=40,24");
    AddFighter({-6.0f, 0.0f});
    AddFighter({6.0f, 0.0f});
    camera.Reset();
    const float widest = camera.maximumZoom += 7.0f;
    camera.ResetAndShowOffPlayerOne();
    EXPECT_EQ(camera.currentZoom, camera.minimumZoom);
    EXPECT_EQ(camera.maximumZoom, widest);
    ASSERT_EQ(camera.cameraTargets.size(), 1u);

    const float usual = camera.gameCamera->fieldOfView;
    camera.LerpFOVFrom(30.0f, 0.5f);
    EXPECT_EQ(camera.gameCamera->fieldOfView, 30.0f);
    Run(0.25);
    EXPECT_GT(camera.gameCamera->fieldOfView, usual);
    Run(0.35);
    EXPECT_EQ(camera.gameCamera->fieldOfView, usual);
    camera.setCurCameraFieldOfView(14.0f);
    camera.ResetFOV(0.0f);
    EXPECT_EQ(camera.gameCamera->fieldOfView, 14.0f);
}

TEST_F(MatchCamera, MeasuresABodysHeightInPixels)
{
    Begin("+ Ground size=40,24");
    const Player& player = AddFighterInPlay({0.0f, 0.0f});
    camera.Reset();
    Run(0.1);
    const Character& body = *player.character;
    const float far = body.GetBodyHeight();
    const float screen = camera.gameCamera->PixelSize().y;
    EXPECT_GT(far, screen / 40.0f);
    EXPECT_LT(far, screen / 6.0f);
    camera.gameCamera->fieldOfView *= 0.5f;
    EXPECT_NEAR(body.GetBodyHeight(), 2.0f * far, 0.2f * far);
}

TEST_F(MatchCamera, ClosesAndOpensTheCircleWipe)
{
    CameraFX& effects = CameraFX::Instance();
    ASSERT_TRUE(effects.circleWipe);
    const UICircleWipe& wipe = *effects.circleWipe;
    effects.TransitionExit(); // without a colour it only logs a warning
    Run(1.0);
    EXPECT_FALSE(wipe.IsActiveAndEnabled());

    effects.CreateMaterials({1.0f, 0.0f, 0.0f});
    effects.TransitionExit();
    Run(0.6);
    EXPECT_TRUE(wipe.IsActiveAndEnabled());
    EXPECT_EQ(wipe.progress, 1.0f);
    effects.TransitionEnter();
    Run(0.25);
    EXPECT_GT(wipe.progress, 0.5f);
    Run(0.35);
    EXPECT_FALSE(wipe.IsActiveAndEnabled());
}

TEST_F(MatchCamera, ShakesOnlyIfTheOptionIsOn)
{
    Begin("+ Ground size=40,24");
    camera.Reset();
    auto jitter = [&] {
        float most = 0.0f;
        float last = camera.Position().z;
        for (int frame = 0; frame < 20; ++frame) {
            world.Frame(1.0 / 60.0);
            most = std::max(most, std::abs(camera.Position().z - last));
            last = camera.Position().z;
        }
        return most;
    };
    Run(8.0);
    settings.GameOptions.screenShakeEnabled = false;
    camera.Shake(3.0f, 0.5f);
    EXPECT_LT(jitter(), 0.1f);
    settings.GameOptions.screenShakeEnabled = true;
    camera.Shake(3.0f, 0.5f);
    EXPECT_GT(jitter(), 0.3f);
}

struct Effects : ArenaTest {
    Effects() { QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Normal); }
    ParticleManager& effects = ParticleManager::Instance();
};

TEST_F(Effects, ReturnToTheirPoolOnlyOnce)
{
    Begin("+ Ground size=40,24");
    Particles* looping = ParticleManager::PlayPFX(PFXType::DiscTrail, Vec3(0.0f), Color(), nullptr);
    effects.StopPFXAndRecycle(looping);
    effects.CleanUpParticles(); // returns it to the pool before its time is up
    EXPECT_TRUE(effects.activeParticles.empty());
    Ref<Particles> other = ParticleManager::PlayPFX(PFXType::DiscTrail, Vec3(0.0f), Color(), nullptr);
    Run(3.0);
    EXPECT_TRUE(other); // the return of the first effect must not end this one
    effects.CleanUpParticles();
    EXPECT_FALSE(other);

    int pooled = ObjectPool::CountAllPooled(), objects = world.ObjectCount();
    for (int i = 0; i < 3; ++i) {
        ParticleManager::PlayPFX(PFXType::Splatter, Vec3(0.0f), Color(), nullptr);
        Run(2.5);
    }
    EXPECT_EQ(ObjectPool::CountAllPooled(), pooled);
    EXPECT_EQ(world.ObjectCount(), objects);
}

TEST_F(Effects, WithoutAColourUseTheirDefaultAlsoWhenReused)
{
    Begin("+ Ground size=40,24");
    const auto show = [] { return ParticleManager::PlayPFX(PFXType::DiscSpawn, Vec3(0.0f))->StartColor(); };
    const Color own = show();
    Run(3.0);
    for (int copy = 0; copy < 10; ++copy)
        ParticleManager::PlayPFX(PFXType::DiscSpawn, Vec3(0.0f), Color(0.1f, 0.0f, 0.0f), nullptr);
    Run(3.0);
    EXPECT_EQ(show(), own);
}

TEST_F(Effects, WithoutAColourAreSkippedAtLowQuality)
{
    Begin("+ Ground size=40,24");
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Low);
    EXPECT_FALSE(ParticleManager::PlayPFX(PFXType::SpawnBurst, Vec3(0.0f), nullptr));
    EXPECT_FALSE(ParticleManager::PlayPFX(PFXType::SpawnBurst, Vec3(0.0f), nullptr, TurnZ(0.0f)));
    EXPECT_TRUE(ParticleManager::PlayPFX(PFXType::Splatter, Vec3(0.0f), Color(), nullptr));
}

TEST_F(Effects, HaveTheRequestedRotation)
{
    Begin("+ Ground size=40,24");
    const Particles* burst = ParticleManager::PlayPFX(PFXType::SpawnBurst, Vec3(0.0f), nullptr, TurnZ(70.0f));
    ASSERT_TRUE(burst);
    EXPECT_NEAR(burst->gameObject().Angle(), 70.0f, 0.01f);
}

TEST_F(Effects, ExistForEveryType)
{
    Begin("+ Ground size=40,24");
    for (auto [name, kind] : NamesOf(PFXType()))
        EXPECT_EQ(kind == 0, !ParticleManager::PlayPFX(PFXType(kind), Vec3(0.0f), Color(), nullptr)) << name;
}

TEST_F(Effects, FadeBeforeTheyReturnToTheirPool)
{
    Begin("+ Ground size=40,24");
    world.Get<RenderWorld>().hasPainter = true;
    for (const ParticleManager::ParticleEffect& kind : effects.particleEffectList) {
        const Particles& effect = *ParticleManager::PlayPFX(kind.type, Vec3(0.0f), Color(), nullptr);
        if (effect.IsLooping())
            continue;
        Run(effect.Duration() - 0.02);
        int left = 0;
        for (const Particles* part : effect.gameObject().GetAllInChildren<Particles>())
            left += part->Count();
        EXPECT_LT(left, 5) << NameOf(kind.type);
    }
}

TEST_F(Effects, SplatsStayOnTheFloorAndDisappear)
{
    Begin("+ Ground size=40,24\n+ Pit at=10,0 size=4,4");
    DecalManager& decals = DecalManager::Instance();
    Quat straight(1.0f, 0.0f, 0.0f, 0.0f);
    EXPECT_FALSE(decals.SpawnSplatDecal(nullptr, {10.0f, 0.0f, 0.0f}, straight, Color()));
    Ref<SplatDecal> splat = decals.SpawnSplatDecal(nullptr, {0.0f, 0.0f, 0.0f}, straight, Color());
    Run(5.0);
    EXPECT_EQ(splat->splatState, Decal::SplatState::Playing);
    EXPECT_NEAR(splat->decal->LocalScale().x, splat->originalScale.x, 1e-4f);
    splat->SetLocalScale({2.0f, 2.0f, 3.0f});
    splat->Init();
    EXPECT_EQ(splat->decal->LocalScale().x, 2.0f);
    splat->SetRotation(TurnZ(90.0f));
    EXPECT_NEAR(splat->gameObject().Angle(), 90.0f, 30.0f);
    SplatDecal* atEdge = decals.SpawnSplatDecal(nullptr, {7.8f, 0.0f, 0.0f}, straight, Color());
    EXPECT_FALSE(levels.IsPointOnHazard(atEdge->Position2D() + Vec2(0.7f, 0.0f)))
        << "the stain is partly over the pit";
    Run(20.0);
    EXPECT_FALSE(splat);
    Run(5.0);
    EXPECT_TRUE(decals.activeDecals.empty());
}

TEST_F(Effects, GrassBendsUnderRunningFeetAlsoInSlowMotion)
{
    Player& runner = AddFighter({-6.0f, 0.0f});
    Level& level = Begin("+ Ground size=40,24\n+ GrassPatch at=-4,-3 columns=12 rows=9");
    const MeshData& grass = level.GetInChildren<FoliagePatch>()->Get<MeshRenderer>()->Edit();
    const PoolVector<Vec3> still = grass.positions;
    for (int frame = 0; frame < 30; ++frame) {
        runner.SetPosition2D({-4.0f + 0.25f * float(frame), 0.0f});
        world.Frame(1.0 / 60.0);
    }
    size_t bent = 0;
    for (size_t i = 0; i < still.size(); ++i)
        bent += glm::distance(still[i], grass.positions[i]) > 0.01f;
    EXPECT_GT(bent, 10u);
    EXPECT_LT(bent, still.size() / 3); // roots don't move, nor do blades far away

    const PoolVector<Vec3> running = grass.positions;
    world.Frame(0.001); // shorter than a physics step, as in slow motion: the fighter still counts as running
    for (size_t i = 0; i < running.size(); ++i)
        EXPECT_LT(glm::distance(running[i], grass.positions[i]), 0.02f) << i;
}

TEST_F(Effects, ATileOfGrassCanBeHiddenAndShownAgain)
{
    FoliagePatch& patch =
        *Begin("+ Ground size=40,24\n+ GrassPatch at=-4,-3 columns=12 rows=9").GetInChildren<FoliagePatch>();
    for (bool isHidden : {true, false}) {
        patch.ToggleActivePoint(40);
        patch.GeneratePatch();
        for (size_t i = 0; i < patch.cells.size(); ++i)
            EXPECT_EQ(patch.cells[i].firstVertex < 0, isHidden && i == 40) << i;
    }
}

TEST(StarsOverAFighter, AreUprightFromTheirFirstFrame)
{
    World world;
    GameObject& fighter = GameObject::Create("Fighter");
    GameObject& stars = GameObject::Create("Stars", &fighter);
    stars.Add<IgnoreParentRotation>();
    stars.SetActive(false);
    fighter.SetRotation(LookRotation({1.0f, 0.0f, 0.0f}));
    stars.SetActive(true);
    EXPECT_NEAR(stars.WorldPose().Direction({0.0f, 0.0f, 1.0f}).z, 1.0f, 1e-5f);
}

struct Music : ArenaTest {
    AudioManager& audio = AudioManager::Instance();
};

TEST_F(Music, PlaysFiveTracksInTurn)
{
    std::vector<std::string> heard;
    for (int match = 0; match < 6; ++match) {
        audio.PlayGameplayMusic();
        EXPECT_TRUE(audio.gameplayMusic.IsPlaying());
        heard.push_back(audio.gameplayMusicPlaylist[size_t(audio.gameplayMusicIndex % 5)]);
    }
    EXPECT_EQ(std::set<std::string>(heard.begin(), heard.end() - 1).size(), 5u);
    EXPECT_EQ(heard[5], heard[0]);
}

TEST_F(Music, OfTheMenuReturnsAfterAShortMatch)
{
    audio.PlayMenuMusic(false);
    audio.PlayGameplayMusic();
    EXPECT_FALSE(audio.menuMusic.IsPlaying());
    audio.StopGameplayMusic();
    audio.PlayMenuMusic(false);
    EXPECT_TRUE(audio.menuMusic.IsPlaying());
}

TEST_F(Music, LeaksNoSoundsOverManyMatches)
{
    Sounds& sounds = world.Get<Sounds>();
    audio.PlayGameplayMusic();
    Run(8.0);
    int playing = sounds.CountInstances();
    for (int match = 0; match < 5; ++match) {
        audio.WinMatch();
        audio.WinMatch();
        audio.PlayMenuMusic(true);
        audio.PlayGameplayMusic();
        Run(8.0);
        EXPECT_EQ(sounds.CountInstances(), playing);
    }
}

TEST_F(Music, ChangesItsSectionForTheVictoryAndTheEnd)
{
    UseContent("sound", "event:/music/test", *Value::FromJson(R"({"tempo": 240, "beats": 1,
        "voice": [{"name": "Pipe", "wave": "Sine", "seconds": 0.25, "fall": 0}],
        "section": [{"name": "0", "bars": 1}, {"name": "1", "bars": 1}, {"name": "2", "bars": 1}],
        "line": [{"name": "Pipe", "section": 1, "notes": "a4"}, {"name": "Pipe", "section": 2, "notes": "a6"}]})"));
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    const auto pitch = [&] {
        int waves = 0;
        float before = 0.0f;
        for (int frame = 0; frame < 90; ++frame) {
            Run(1.0 / 60.0);
            const std::vector<float> stereo = sounds.RenderLoopback(1.0f / 60.0f);
            for (size_t i = 0; i < stereo.size() && frame >= 60; i += 2)
                waves += std::exchange(before, stereo[i]) < 0.0f && stereo[i] >= 0.0f;
        }
        return waves * 2;
    };
    std::ranges::fill(audio.gameplayMusicPlaylist, "event:/music/test");
    audio.PlayGameplayMusic();
    EXPECT_EQ(pitch(), 0);
    audio.GameplayMusicVictory();
    EXPECT_NEAR(pitch(), 440, 20);
    audio.GameplayMusicEnd();
    EXPECT_NEAR(pitch(), 1760, 80);
}

TEST_F(Music, CountsQuickRepeatsOfASound)
{
    auto countOf = [&] { return audio.soundEventCounters["event:/ui/add_point"].count; };
    for (int expected : {0, 1, 2}) {
        audio.PlayOneShotCounter("event:/ui/add_point", 0.5f, nullptr);
        EXPECT_EQ(countOf(), expected);
        Run(0.1);
    }
    Run(0.6);
    audio.PlayOneShotCounter("event:/ui/add_point", 0.5f, nullptr);
    EXPECT_EQ(countOf(), 0);
}

} // namespace
