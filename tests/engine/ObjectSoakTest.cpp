// A stress test: component hooks, sequences and their clean-ups change the object tree, the pools and the
// scenes at random, thousands of times. Run it with sanitizers after each change to src/engine/object.
#include "engine/data/Log.h"
#include "engine/data/Random.h"
#include "engine/object/ObjectPool.h"
#include "engine/object/World.h"

#include <gtest/gtest.h>

namespace {

Random dice;
std::array<Ref<GameObject>, 15> known;
int depth = 0;

void Meddle();
void PerhapsMeddle()
{
    if (depth < 3 && dice.Range(0, 12) == 0) {
        ++depth;
        Meddle();
        --depth;
    }
}

// Checks that its hooks are called in a valid order.
class Meddling : public Component {
public:
    static inline int alive = 0;
    Meddling() { ++alive; }
    ~Meddling() override
    {
        --alive;
        EXPECT_TRUE(life == New || life == Gone);
    }

    void OnCreated() override { Live(New, Off); }
    void OnEnabled() override
    {
        Live(Off, On);
        Start(WaitForThis());
    }
    void OnStart() override { Live(On, On); }
    void OnStep() override { Live(On, On); }
    void OnFrame() override { Live(On, On); }
    void OnLateFrame() override { Live(On, On); }
    void OnDisabled() override { Live(On, Off); }
    void OnDestroyed() override { Live(Off, Gone); }

    Sequence WaitForThis()
    {
        Finally cleanUp([] { PerhapsMeddle(); });
        co_await WaitForThat();
        co_await Until([] {
            PerhapsMeddle();
            return dice.Range(0, 3) == 0;
        });
        EXPECT_TRUE(life != Gone && gameObject().IsActive());
        SequenceHandle other = Start(WaitForThat());
        co_await other;
        EXPECT_TRUE(life != Gone && gameObject().IsActive());
        PerhapsMeddle();
        co_await Wait(0.1f);
    }

    Sequence WaitForThat()
    {
        Finally cleanUp([] { PerhapsMeddle(); });
        co_await Steps(1);
        PerhapsMeddle();
        co_await EndOfFrame();
        PerhapsMeddle();
    }

private:
    enum Life { New, Off, On, Gone };
    void Live(Life expected, Life next)
    {
        EXPECT_EQ(life, expected) << gameObject().Name();
        life = next;
        PerhapsMeddle();
    }
    Life life = New;
};
COMPONENT(Meddling)

void Meddle()
{
    World& world = World::Current();
    Ref<GameObject>& place = known[size_t(dice.Range(0, int(known.size())))];
    GameObject* other = known[size_t(dice.Range(0, int(known.size())))];
    const Template& kind = *Template::Find(dice.Range(0, 2) ? "soaked" : "soaked pair");
    GameObject* object = place;
    if (!object) {
        place = dice.Range(0, 2) ? ObjectPool::Spawn(kind, other, Vec3(0.0f)) : kind.Make(other);
        return;
    }
    Meddling* component = object->Get<Meddling>();
    switch (dice.Range(0, component ? 13 : 7)) {
    case 0:
        return object->SetActive(!object->IsSelfActive());
    case 1:
        return object->DestroyNow();
    case 2:
        return object->Destroy();
    case 3:
        return ObjectPool::Recycle(*object);
    case 4:
        return object->SetParent(other && other->IsUnder(*object) ? nullptr : other);
    case 5:
        return void(object->Add<Meddling>());
    case 6:
        if (dice.Range(0, 8) == 0) {
            world.UnloadScene(world.ActiveScene());
            world.SetActiveScene(world.CreateScene("level"));
        }
        return;
    case 7:
        return component->SetEnabled(!component->IsEnabled());
    case 8:
        return component->DestroyNow();
    case 9:
        return component->Destroy();
    case 10:
        return component->StopAllSequences();
    default:
        component->Start(component->WaitForThis());
    }
}

} // namespace

TEST(ObjectSoak, WhateverHooksDoEachLifeRunsInItsOrderAndNothingIsLeft)
{
    Log::Capture log;
    Template::Add("soaked", *Value::FromJson(R"({"components":[{"type":"Meddling"}]})"));
    Template::Add("soaked pair", *Value::FromJson(R"({"components":[{"type":"Meddling","enabled":false}],
        "children":[{"name":"arm","components":[{"type":"Meddling"}]}]})"));
    for (int seed = 0; seed < 200 && !HasFailure(); ++seed) {
        dice.Seed(seed);
        {
            World world;
            world.SetActiveScene(world.CreateScene("level"));
            ObjectPool::CreatePool(Template::Find("soaked pair"), 3);
            for (int frame = 0; frame < 100; ++frame) {
                for (int i = dice.Range(0, 6); i > 0; --i)
                    Meddle();
                world.Frame(1.0 / 60.0);
            }
        }
        ASSERT_EQ(Meddling::alive, 0) << "seed " << seed;
    }
}
