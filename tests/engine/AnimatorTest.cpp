#include "engine/animation/Animator.h"
#include "engine/data/Library.h"
#include "engine/object/ObjectPool.h"
#include "engine/ui/UIRect.h"

#include <gtest/gtest.h>

namespace {

void AddEntry(std::string_view kind, std::string_view name, std::string_view json)
{
    Library::Add(kind, name, *Value::FromJson(json));
}

struct Animators : testing::Test {
    Animators()
    {
        AddEntry(
            "clip", "Nod",
            R"({"seconds": 0.5, "part": [{"name": "Head", "turn": [30, 0, 0], "keys": [0, 0, 0.5, 1, 1, 0]}],
                                    "event": [{"name": "Footstep", "at": 0.5}]})");
        AddEntry("clip", "Sway",
                 R"({"seconds": 1, "loop": true, "part": [{"name": "Head", "move": [1, 0, 0]}]})");
        AddEntry("controller", "Doll", R"({"play": [{"name": "Nod", "on": "Nod", "mutes": ["Sway"]},
                                           {"name": "Sway", "while": ["IsSwaying"], "unless": ["IsFrozen"]},
                                           {"name": "Sway", "on": "Lean", "until": "Straighten"}]})");
        animator.SetController("Doll");
        animator.Listen(animator,
                        [this](std::string_view event, std::string_view) { events.emplace_back(event); });
    }

    World world;
    GameObject& doll = GameObject::Create("doll");
    GameObject& neck = GameObject::Create("Neck", &doll);
    GameObject& head = GameObject::Create("Head", &neck);
    Animator& animator = doll.Add<Animator>();
    std::vector<std::string> events;
};

TEST_F(Animators, PlayAClipOnceWhenTriggeredAndReturnToTheStartPose)
{
    animator.SetTrigger("Nod");
    animator.SetTrigger("Unheard of");
    world.Run(0.25);
    EXPECT_NEAR(head.LocalEuler().x, 30.0f, 1.5f);
    world.Run(1.0);
    EXPECT_NEAR(DeltaAngle(0.0f, head.LocalEuler().x), 0.0f, 1e-3f);
    EXPECT_EQ(events, (std::vector<std::string>{"Footstep"}));
}

TEST_F(Animators, LoopAClipWhileTheirParametersAllowIt)
{
    animator.SetBool("IsSwaying", true);
    world.Run(0.3);
    EXPECT_FLOAT_EQ(head.LocalPosition().x, 1.0f);
    animator.SetTrigger("Nod");
    world.Run(0.2);
    EXPECT_NEAR(head.LocalPosition().x, 0.0f, 1e-3f);
    world.Run(0.7);
    animator.SetBool("IsFrozen", true);
    world.Run(0.3);
    EXPECT_FLOAT_EQ(head.LocalPosition().x, 0.0f);
}

TEST_F(Animators, EndClipsButKeepTriggersWhileInactive)
{
    auto deactivateAndActivate = [&] {
        doll.SetActive(false);
        doll.SetActive(true);
        world.Frame(1.0 / 60.0);
    };
    animator.SetTrigger("Nod");
    world.Run(0.2);
    deactivateAndActivate();
    EXPECT_NEAR(DeltaAngle(0.0f, head.LocalEuler().x), 0.0f, 1e-3f);

    animator.SetTrigger("Lean");
    deactivateAndActivate();
    EXPECT_FLOAT_EQ(head.LocalPosition().x, 1.0f);
    animator.SetTrigger("Straighten");
    deactivateAndActivate();
    EXPECT_FLOAT_EQ(head.LocalPosition().x, 0.0f);

    // The transition is skipped while the figure is inactive: it comes back in its new state.
    animator.SetBool("IsSwaying", true);
    deactivateAndActivate();
    EXPECT_FLOAT_EQ(head.LocalPosition().x, 1.0f);
}

TEST_F(Animators, MoveACopyFromAPoolEachTimeItIsUsed)
{
    const Template& kind = Template::Add("pooled doll", *Value::FromJson(R"({"children": [{"name": "Head"}],
        "components": [{"type": "Animator", "fields": {"controller": "Doll"}}]})"));
    ObjectPool::CreatePool(&kind, 1);
    for (int use = 0; use < 2; ++use) {
        Animator& copy = *ObjectPool::Spawn<Animator>(kind, Vec3(0.0f));
        copy.SetBool("IsSwaying", true);
        world.Run(0.3);
        EXPECT_FLOAT_EQ(copy.gameObject().Find("Head")->LocalPosition().x, 1.0f);
        copy.SetBool("IsSwaying", false);
        world.Run(0.3);
        EXPECT_FLOAT_EQ(copy.gameObject().Find("Head")->LocalPosition().x, 0.0f);
        ObjectPool::Recycle(copy.gameObject());
    }
}

TEST_F(Animators, CanRunOnRealTimeWhileTheGameIsPaused)
{
    animator.isOnRealTime = true;
    world.clock.SetScale(0.0f);
    animator.SetBool("IsSwaying", true);
    world.Run(0.3);
    EXPECT_FLOAT_EQ(head.LocalPosition().x, 1.0f);
}

TEST_F(Animators, KeepUIRectsAtTheirLayoutPosition)
{
    neck.Add<UIRect>();
    UIRect& face = head.Add<UIRect>();
    face.position = {0.0f, 100.0f};
    animator.SetTrigger("Nod");
    world.Run(0.25);
    face.UpdatePosition();
    EXPECT_EQ(face.position, Vec2(0.0f, 100.0f));
    EXPECT_EQ(head.LocalPosition().y, 100.0f);
}

} // namespace
