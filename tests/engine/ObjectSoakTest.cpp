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

void ChangeSomething();
void MaybeChangeSomething()
{
    if (depth < 3 && dice.Range(0, 12) == 0) {
        ++depth;
        ChangeSomething();
        --depth;
    }
}

// Changes random objects in its hooks, and checks that these are called in a valid order.
class ChangesAtRandom : public Component {
public:
    static inline int alive = 0;
    ChangesAtRandom() { ++alive; }
    ~ChangesAtRandom() override
    {
        --alive;
        EXPECT_TRUE(life == New || life == Gone);
    }

    void OnCreated() override { Advance(New, Off); }
    void OnEnabled() override
    {
        Advance(Off, On);
        Start(OuterSequence());
    }
    void OnStart() override { Advance(On, On); }
    void OnStep() override { Advance(On, On); }
    void OnFrame() override { Advance(On, On); }
    void OnLateFrame() override { Advance(On, On); }
    void OnDisabled() override { Advance(On, Off); }
    void OnDestroyed() override { Advance(Off, Gone); }

    Sequence OuterSequence()
    {
        Finally cleanUp([] { MaybeChangeSomething(); });
        co_await InnerSequence();
        co_await Until([] {
            MaybeChangeSomething();
            return dice.Range(0, 3) == 0;
        });
        EXPECT_TRUE(life != Gone && gameObject().IsActive());
        SequenceHandle other = Start(InnerSequence());
        co_await other;
        EXPECT_TRUE(life != Gone && gameObject().IsActive());
        MaybeChangeSomething();
        co_await Wait(0.1f);
    }

    Sequence InnerSequence()
    {
        Finally cleanUp([] { MaybeChangeSomething(); });
        co_await Steps(1);
        MaybeChangeSomething();
        co_await EndOfFrame();
        MaybeChangeSomething();
    }

private:
    enum Life { New, Off, On, Gone };
    void Advance(Life expected, Life next)
    {
        EXPECT_EQ(life, expected) << gameObject().Name();
        life = next;
        MaybeChangeSomething();
    }
    Life life = New;
};
COMPONENT(ChangesAtRandom)

void ChangeSomething()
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
    ChangesAtRandom* component = object->Get<ChangesAtRandom>();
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
        return void(object->Add<ChangesAtRandom>());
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
        component->Start(component->OuterSequence());
    }
}

} // namespace

TEST(ObjectSoak, HooksRunInOrderAndNothingLeaksDespiteRandomChanges)
{
    Log::Capture log;
    Template::Add("soaked", *Value::FromJson(R"({"components":[{"type":"ChangesAtRandom"}]})"));
    Template::Add("soaked pair",
                  *Value::FromJson(R"({"components":[{"type":"ChangesAtRandom","enabled":false}],
        "children":[{"name":"arm","components":[{"type":"ChangesAtRandom"}]}]})"));
    for (int seed = 0; seed < 200 && !HasFailure(); ++seed) {
        dice.Seed(seed);
        {
            World world;
            world.SetActiveScene(world.CreateScene("level"));
            ObjectPool::CreatePool(Template::Find("soaked pair"), 3);
            for (int frame = 0; frame < 100; ++frame) {
                for (int i = dice.Range(0, 6); i > 0; --i)
                    ChangeSomething();
                world.Frame(1.0 / 60.0);
            }
        }
        ASSERT_EQ(ChangesAtRandom::alive, 0) << "seed " << seed;
    }
}
