// Components for scenery, most of which our levels don't use yet.
#include "arena/Camera3D.h"
#include "arena/GoldenTotem.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Graphic.h"
#include "fighters/PlayerMarkers.h"
#include "tests/arena/ArenaFixture.h"
#include "throwables/PowerupBar.h"
#include "throwables/SmallEffects.h"

namespace {

using Scenery = ArenaTest;

TEST_F(Scenery, ComponentsAnimateTheirAppearance)
{
    Begin(R"(+ Ground size=40,24
- Rim
    MeshRenderer mesh=Totem material=Scenery
    Border
- Sign at=5,3,-2
    Billboard
- Label at=5,3,-2
    BillboardUI
- Floor scale=2,1,1
    MeshRenderer mesh=Totem material=Scenery
    TextureTiling textureSize=256,128
- Light
    MeshRenderer mesh=Totem material=Scenery
    Blink blinkRenderer=. isBlinking=true blinkRate=0.1
- Dust
    DustCanvas dustFrames=One,Two
    - One
    - Two
- Clock
    UIRect
    Image
    ShaderAnimate
- Box
    PowerupBoxOpen
- Spark
    Particles recipe=Sparkles playsOnEnable=false
    RecycleParticle)");
    const GameObject& level = levels.level->gameObject();
    auto part = [&](const char* name) -> GameObject& { return *level.Find(name); };
    Player& fighter = AddFighter({0.0f, 0.0f});
    Run(2.0);
    auto rim = [&] { return part("Rim").Get<Renderer>()->GetColor("_Color").a; };
    EXPECT_NEAR(rim(), 0.2f, 0.01f);
    fighter.SetPosition(ToVec3({17.0f, 0.0f}));
    Run(2.0);
    EXPECT_NEAR(rim(), 0.6f, 0.01f) << "the rim must be less transparent while a fighter is near it";

    const Camera& gameCamera = *Camera3D::Instance().gameCamera;
    const Vec3 ahead{0.0f, 0.0f, 1.0f};
    EXPECT_GT(glm::dot(part("Sign").Rotation() * ahead,
                       glm::normalize(gameCamera.Position() - part("Sign").Position())),
              0.999f);
    EXPECT_GT(glm::dot(part("Label").Rotation() * ahead, gameCamera.Forward()), 0.999f);
    EXPECT_EQ(part("Floor").Get<Renderer>()->GetColor("_MainTex_ST"), Color(5.0f, 5.0f, 0.0f, 0.0f));
    EXPECT_TRUE(part("Clock").Get<Image>()->FindOverride("_SetTimer"));
    EXPECT_FALSE(level.Find("Spark")) << "an effect that has ended must be removed";
    EXPECT_FALSE(level.Find("Box")) << "an opened box must be removed";

    std::set<float> lights;
    std::set<bool> frames;
    for (int i = 0; i < 60; ++i) {
        Run(1.0 / 60.0);
        lights.insert(part("Light").Get<Renderer>()->GetColor("_Color").a);
        frames.insert(part("Dust/One").IsActive());
        EXPECT_NE(part("Dust/One").IsActive(), part("Dust/Two").IsActive());
    }
    EXPECT_EQ(lights, (std::set{0.0f, 0.5f}));
    EXPECT_EQ(frames.size(), 2u);

    Blink& light = *part("Light").Get<Blink>();
    light.SetScale(1, 3);
    EXPECT_FLOAT_EQ(light.gameObject().LocalScale().x, 0.22f);
    EXPECT_FLOAT_EQ(light.gameObject().LocalScale().y, 0.66f);
    light.ResetScale();
    EXPECT_FLOAT_EQ(light.gameObject().LocalScale().x, 0.66f);
}

TEST_F(Scenery, ABeamDisappearsAndADiscFollowsItsHand)
{
    Begin(R"(+ Ground size=40,24
- Hand at=3,4,0
- Disc
    AnimMeleeDisc parentHand=../Hand)");
    GameObject& hand = *Part<AnimMeleeDisc>("Disc").parentHand;
    hand.SetRotation(TurnZ(70.0f));
    GameObject& shot = GameObject::Create("Beam");
    auto& line = shot.Add<LineRenderer>();
    auto& beam = shot.Add<VFXBeam>();
    const Ref<GameObject> isThere = shot;
    beam.Start(beam.ShootBeam({0.0f, 0.0f, 0.0f}, {5.0f, 0.0f, 0.0f}, {1.0f, 0.0f, 0.0f}));
    Run(0.05);
    EXPECT_LT(line.startWidth, 2.0f);
    EXPECT_EQ(line.points.size(), 2u);
    Run(0.3);
    EXPECT_FALSE(isThere);
    EXPECT_EQ(Part<AnimMeleeDisc>("Disc").Position(), hand.Position());
    EXPECT_NEAR(ToEuler(Part<AnimMeleeDisc>("Disc").gameObject().Rotation()).z, 70.0f, 0.01f);
}

TEST_F(Scenery, APushwavePushesFightersAndDisappears)
{
    Begin(R"(+ Ground size=40,24
- Wave
    CircleCollider radius=6 isTrigger=true
    Pushwave
    - Appearance
        MeshRenderer mesh=Totem material=Scenery)");
    Player& fighter = AddFighterInPlay({2.0f, 0.0f});
    Pushwave& wave = Part<Pushwave>("Wave");
    const Ref<GameObject> isThere = wave.gameObject();
    EXPECT_FALSE(game.AreDangersPresentForPlayer(fighter));
    wave.OnTriggerEnter(*fighter.Get<Collider>());
    Run(0.5);
    EXPECT_GT(fighter.Position().x, 4.0f);
    EXPECT_GT(wave.appearance->LocalScale().x, 11.0f);
    Run(0.7);
    EXPECT_FALSE(isThere);
    fighter.SetPosition(ToVec3({60.0f, 0.0f}, Actor::zPos));
    EXPECT_TRUE(game.AreDangersPresentForPlayer(fighter));
}

TEST_F(Scenery, APowerupLabelShowsItsNameAndDriftsAway)
{
    Begin(R"(+ Ground size=40,24
- Label at=2,0,-2
    UIRect
    CanvasGroup
    PowerupText
    - BG
        UIRect
        - Text
            UIRect
            Text
    - Icon
        UIRect)");
    PowerupText& label = Part<PowerupText>("Label");
    const Ref<GameObject> isThere = label.gameObject();
    label.powerupType = Powerups::ExtraDisc;
    label.Init();
    EXPECT_EQ(label.content, "EXTRA SKIMMEREL");
    const CanvasGroup& group = *label.Get<CanvasGroup>();
    EXPECT_EQ(group.alpha, 0.0f);
    label.Show();
    Run(0.6);
    EXPECT_EQ(group.alpha, 1.0f);
    label.SetAlpha(0.5f);
    EXPECT_EQ(group.alpha, 0.0625f);
    const float height = label.Position().y;
    label.Hide();
    Run(0.6);
    EXPECT_EQ(group.alpha, 0.0f);
    EXPECT_NEAR(label.Position().y, height - 0.5f, 0.01f);
    label.Show();
    Run(0.6);

    Camera3D& camera = Camera3D::Instance();
    camera.currentZoom = camera.maximumZoom * 0.4f;
    const float size = label.gameObject().LocalScale().x;
    label.ScaleToCameraZoom();
    EXPECT_FLOAT_EQ(label.gameObject().LocalScale().x, size * 1.16f);
    label.Release({1.0f, 0.0f, 0.0f});
    Run(1.0);
    EXPECT_GT(label.Position().y, height + 1.0f);
    Run(1.2);
    EXPECT_FALSE(isThere);
}

TEST_F(Scenery, TheTotemShowsTheHoldersProgressAndVictory)
{
    settings.matchType = MatchType::GoldenDisc;
    Begin("+ Ground size=40,24\n+ Totem name=Totem at=0,0");
    GoldenTotem& totem = Part<GoldenTotem>("Totem");
    Player& holder = AddFighter({5.0f, 0.0f});
    for (int frame = 0; frame < 120; ++frame) {
        totem.SetPlayerTime(holder, 5.0f, 10.0f);
        Run(1.0 / 60.0);
    }
    EXPECT_NEAR(totem.totemFill.fillAmount, 0.5f, 0.01f);
    EXPECT_TRUE(totem.fillTransform->IsActive());
    totem.SetPlayerTime(holder, 0.0f, 10.0f);
    EXPECT_FALSE(totem.fillTransform->IsActive());
    for (int rate : {30, 60, 360}) {
        totem.WinRound(holder);
        EXPECT_TRUE(totem.fillTransform->IsActive() && totem.winPFX->IsActive());
        for (int frame = 0; frame < rate / 10; ++frame)
            world.Frame(1.0 / rate);
        EXPECT_NEAR(totem.totemFill.renderer->GetColor("_EmissionColor").r, 0.75f, 0.1f)
            << "the flash must last equally long at " << rate << " frames per second";
    }
}

} // namespace
