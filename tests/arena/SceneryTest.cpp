// Pieces that scenery may carry, though our levels have no place for them yet.
#include "arena/Camera3D.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Graphic.h"
#include "tests/arena/ArenaFixture.h"
#include "throwables/SmallEffects.h"

namespace {

using Scenery = ArenaTest;

TEST_F(Scenery, MovesItsLookByItself)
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
- Spark
    Particles recipe=Sparkles playsOnEnable=false
    RecycleParticle)");
    const GameObject& level = levels.level->gameObject();
    auto part = [&](const char* name) -> GameObject& { return *level.Find(name); };
    Player& fighter = AddFighter({0.0f, 0.0f});
    Run(2.0);
    auto rim = [&] { return part("Rim").Get<Renderer>()->GetColor("_Color").a; };
    EXPECT_NEAR(rim(), 0.2f, 0.01f);
    fighter.SetPosition(Deep({17.0f, 0.0f}));
    Run(2.0);
    EXPECT_NEAR(rim(), 0.6f, 0.01f) << "somebody is near it";

    const Camera& eye = *Camera3D::Instance().gameCamera;
    const Vec3 ahead{0.0f, 0.0f, 1.0f};
    EXPECT_GT(
        glm::dot(part("Sign").Rotation() * ahead, glm::normalize(eye.Position() - part("Sign").Position())),
        0.999f);
    EXPECT_GT(glm::dot(part("Label").Rotation() * ahead, eye.Forward()), 0.999f);
    EXPECT_EQ(part("Floor").Get<Renderer>()->GetColor("_MainTex_ST"), Color(5.0f, 5.0f, 0.0f, 0.0f));
    EXPECT_TRUE(part("Clock").Get<Image>()->FindOwn("_SetTimer"));
    EXPECT_FALSE(level.Find("Spark")) << "it has played";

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
}

TEST_F(Scenery, ABeamThinsOutAndGoesAndADiscRollsWithItsHand)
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

} // namespace
