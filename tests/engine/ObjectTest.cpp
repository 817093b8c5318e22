#include "engine/data/Log.h"
#include "engine/object/Event.h"
#include "engine/object/ObjectPool.h"
#include "engine/object/World.h"

#include <gtest/gtest.h>

namespace {

std::vector<std::string> hooks;

class HookRecorder : public Component {
public:
    void OnCreated() override { Record("created"); }
    void OnEnabled() override { Record("enabled"); }
    void OnStart() override { Record("start"); }
    void OnStep() override { Record("step"); }
    void OnFrame() override { Record("frame"); }
    void OnLateFrame() override { Record("late"); }
    void OnDisabled() override { Record("disabled"); }
    void OnDestroyed() override { Record("destroyed"); }
    void Record(std::string what) { hooks.push_back(what); }
};

class Part : public Component {
public:
    Ref<Part> other; // set by the template
    Ref<Part> parent;
    float size = 1.0f;

    void OnCreated() override
    {
        parent = gameObject().Parent() ? gameObject().Parent()->Get<Part>() : nullptr;
    }

    FIELDS(Part, other, size)
};
COMPONENT(Part)

class Spawner : public Component {
public:
    void OnFrame() override
    {
        if (made++ < 3)
            GameObject::Create("made").Add<HookRecorder>();
        gameObject().Find("child")->DestroyNow();
        GameObject::Create("child", &gameObject()).Add<Spawner>().made = 99;
    }
    int made = 0;
};

// Calls functions of the test when it is disabled and when it is destroyed.
class CallbackComponent : public Component {
public:
    void OnEnabled() override { ++timesEnabled; }
    void OnDisabled() override
    {
        if (whenDisabled)
            whenDisabled();
    }
    void OnDestroyed() override
    {
        if (whenDestroyed)
            whenDestroyed();
    }
    std::function<void()> whenDisabled, whenDestroyed;
    int timesEnabled = 0;
};
COMPONENT(CallbackComponent)

struct Objects : testing::Test {
    Objects() { hooks.clear(); }
    World world;
};

TEST_F(Objects, HooksRunInOrderAndCreatedRunsOnlyOnce)
{
    GameObject& object = GameObject::Create("recorder");
    object.SetActive(false);
    object.Add<HookRecorder>();
    EXPECT_TRUE(hooks.empty());
    object.SetActive(true);
    world.Frame(1.0 / 60.0);
    object.SetActive(false);
    object.SetActive(true);
    object.Destroy();
    EXPECT_EQ(hooks, (std::vector<std::string>{"created", "enabled", "start", "step", "frame", "late",
                                               "disabled", "enabled"}));
    hooks.clear();
    world.Frame(0.0);
    EXPECT_EQ(hooks, (std::vector<std::string>{"frame", "late", "disabled", "destroyed"}));
}

TEST_F(Objects, CanBeCreatedAndDestroyedByFrameHooks)
{
    GameObject& object = GameObject::Create("spawner");
    GameObject::Create("child", &object);
    object.Add<Spawner>();
    for (int i = 0; i < 10; ++i)
        world.Frame(1.0 / 60.0);
    EXPECT_EQ(std::count(hooks.begin(), hooks.end(), "start"), 3);
    EXPECT_EQ(world.ObjectCount(), 5);
}

TEST_F(Objects, StayDestroyedWhateverTheirLastHooksDo)
{
    GameObject& living = GameObject::Create("living");
    GameObject& dying = GameObject::Create("dying");
    GameObject& part = GameObject::Create("part", &dying);
    auto& first = dying.Add<CallbackComponent>();
    auto& last = part.Add<CallbackComponent>();
    first.whenDisabled = [&] { dying.SetActive(true); };
    first.whenDestroyed = [&] {
        part.SetParent(&living);
        GameObject::Create("late child", &dying).Add<HookRecorder>();
    };
    last.whenDestroyed = [&] {
        GameObject::Create("late child", &dying);
        dying.Add<HookRecorder>();
        first.SetEnabled(true);
    };
    dying.DestroyNow();
    world.Frame(1.0 / 60.0);
    EXPECT_EQ(living.ChildCount(), 0);
    EXPECT_EQ(world.ObjectCount(), 1);
    EXPECT_TRUE(world.FindAll<Component>(true).empty());
    EXPECT_TRUE(hooks.empty());
}

TEST_F(Objects, KeepTheirWorldOrLocalPositionWhenReparented)
{
    GameObject& floor = GameObject::Create("floor");
    floor.SetPosition({10.0f, 0.0f, 0.0f});
    floor.SetAngle(90.0f);
    floor.SetLocalScale(Vec3(2.0f));
    GameObject& rider = GameObject::Create("rider");
    rider.SetPosition({10.0f, 4.0f, 0.0f});
    rider.SetParent(&floor);
    EXPECT_NEAR(rider.LocalPosition().x, 2.0f, 1e-5f);
    floor.SetAngle(180.0f);
    EXPECT_NEAR(rider.Position().x, 6.0f, 1e-5f);
    EXPECT_NEAR(rider.Angle(), 90.0f, 1e-3f);
    rider.SetParent(nullptr, Keep::Local);
    EXPECT_NEAR(rider.Position().x, 2.0f, 1e-5f);
}

TEST_F(Objects, AreUnloadedWithTheirSceneWhateverTheirParentIs)
{
    Scene& level = world.CreateScene("level");
    GameObject& fighter = GameObject::Create("fighter");
    world.SetActiveScene(level);
    GameObject& floor = GameObject::Create("floor");
    Ref<GameObject> kept = fighter, gone = floor, crate = GameObject::Create("crate", &fighter);
    fighter.SetParent(&floor);
    crate->MoveToScene(level);
    world.UnloadScene(level);
    EXPECT_TRUE(kept);
    EXPECT_FALSE(kept->Parent());
    EXPECT_FALSE(gone);
    EXPECT_FALSE(crate);
}

TEST_F(Objects, RecyclingACopyClearsOnlyReferencesFromOutsideIt)
{
    auto content =
        Value::FromJson(R"({"components": [{"type": "Part", "fields": {"other": "arm", "size": 2}}],
        "children": [{"name": "arm", "at": [1, 2], "components": [{"type": "Part", "fields": {"other": "/"}}]}]})");
    const Template& body = Template::Add("body", *content);
    ObjectPool::CreatePool(&body, 2);
    ObjectPool::CreatePool(&body, 9);
    EXPECT_EQ(ObjectPool::CountPooled(&body), 2);

    Part* part = ObjectPool::Spawn<Part>(body, Vec3(3.0f, 0.0f, 0.0f));
    EXPECT_EQ(part->size, 2.0f);
    EXPECT_EQ(part->other->Position(), Vec3(4.0f, 2.0f, 0.0f));
    EXPECT_EQ(part->other->other, part);
    Ref<Part> outside = part;
    part->size = 7.0f;
    ObjectPool::Recycle(part->gameObject());
    EXPECT_FALSE(outside);
    EXPECT_TRUE(part->other);
    EXPECT_EQ(part->other->parent, part);

    ObjectPool::Spawn(body, Vec3(0.0f));
    Part* again = ObjectPool::Spawn<Part>(body, Vec3(0.0f));
    EXPECT_EQ(again, part);
    EXPECT_EQ(again->size, 7.0f);
    EXPECT_FALSE(outside);
    again->gameObject().DestroyNow();
    EXPECT_EQ(ObjectPool::CountSpawned(&body), 1);
    EXPECT_EQ(ObjectPool::CountPooled(&body), 0);
}

TEST_F(Objects, ASceneCanListThePoolsItStartsWith)
{
    const Template& crumb = Template::Add("crumb", *Value::FromJson("{}"));
    Template::Add("pools", *Value::FromJson(R"({"components": [{"type": "ObjectPool", "fields":
        {"startupPools": [{"size": 3, "prefab": "crumb"}]}}]})"))
        .Make();
    EXPECT_EQ(ObjectPool::CountPooled(&crumb), 3);
    ObjectPool::CreateStartupPools();
    EXPECT_EQ(ObjectPool::CountPooled(&crumb), 3);
}

struct Pools : Objects {
    const Template& kind =
        Template::Add("kind", *Value::FromJson(R"({"components":[{"type":"CallbackComponent"}]})"));
    GameObject& floor = GameObject::Create("floor");
    Pools() { ObjectPool::CreatePool(&kind, 1); }
    CallbackComponent& Spawn() { return *ObjectPool::Spawn<CallbackComponent>(kind, &floor, Vec3(0.0f)); }
};

TEST_F(Pools, TakeBackInactiveObjectsWithoutEnablingThem)
{
    CallbackComponent& copy = Spawn();
    floor.SetActive(false);
    ObjectPool::Recycle(copy.gameObject());
    EXPECT_EQ(copy.timesEnabled, 1);

    floor.SetActive(true);
    EXPECT_EQ(&Spawn(), &copy);
    copy.whenDisabled = [&] { ObjectPool::Recycle(copy.gameObject()); };
    floor.SetActive(false);
    world.Frame(1.0 / 60.0);
    EXPECT_EQ(copy.timesEnabled, 2);
    EXPECT_EQ(ObjectPool::CountPooled(&kind), 1);
}

TEST_F(Pools, NeverSpawnACopyThatIsAboutToBeDestroyed)
{
    GameObject& twice = Spawn().gameObject();
    ObjectPool::Recycle(twice);
    ObjectPool::Recycle(twice);
    Ref<CallbackComponent> next = Spawn();
    world.Frame(1.0 / 60.0);
    EXPECT_TRUE(next);
    next->gameObject().Destroy();
    ObjectPool::Recycle(next->gameObject());
    next = Spawn();
    world.Frame(1.0 / 60.0);
    EXPECT_TRUE(next);
    EXPECT_EQ(ObjectPool::CountPooled(&kind), 0);
    EXPECT_EQ(ObjectPool::CountSpawned(&kind), 1);
}

TEST_F(Pools, KeepTheirCopiesWhenALevelOrAnArchiveIsUnloaded)
{
    Scene& level = world.CreateScene("level");
    floor.MoveToScene(level);
    Ref<CallbackComponent> old = Spawn(), made = Spawn();
    world.UnloadScene(level);
    ASSERT_TRUE(old && made);

    Template::Remove("kind");
    EXPECT_FALSE(Template::Find("kind"));
    ObjectPool::Recycle(old->gameObject());
    EXPECT_EQ(&Template::Add("kind", Value::Record()), &kind);
    EXPECT_EQ(ObjectPool::CountPooled(&kind), 1);

    // When the world is destroyed, the pool may be gone before an object that still recycles something.
    GameObject::Create("late").Add<CallbackComponent>().whenDestroyed = [=] {
        if (made)
            ObjectPool::Recycle(made->gameObject());
    };
}

TEST_F(Objects, ATemplateLogsErrorsInItsContent)
{
    Log::Capture log;
    auto content = Value::FromJson(
        R"({"components": [{"type": "Nothing"}, {"type": "Part", "fields": {"other": "nowhere"}}]})");
    GameObject& made = Template::Add("wrong", *content).Make();
    EXPECT_TRUE(made.Get<Part>());
    EXPECT_TRUE(log.Contains("wrong: there is no component Nothing"));
    EXPECT_TRUE(log.Contains("wrong has no part nowhere"));
}

TEST_F(Objects, ASceneIsCreatedInALaterFrameAndStartedWhenItsLoadEnds)
{
    Template::Add("Arena",
                  *Value::FromJson(R"({"children": [{"name": "a", "components": [{"type": "Part"}]}]})"));
    SceneLoad load = world.LoadScene("Arena");
    world.Frame(1.0 / 60.0);
    EXPECT_FALSE(world.FindFirst<Part>());
    world.Frame(1.0 / 60.0);
    EXPECT_TRUE(world.FindFirst<Part>());
    EXPECT_TRUE(load.IsRunning());
    world.Frame(1.0 / 60.0);
    EXPECT_FALSE(load.IsRunning());
    world.UnloadScene(*world.FindScene("Arena"));
    EXPECT_FALSE(world.FindFirst<Part>());
}

TEST(Euler, AnglesSurviveConversionToAQuaternion)
{
    for (Vec3 degrees : {Vec3(10.0f, 200.0f, 355.0f), Vec3(0.0f, 0.0f, 270.0f), Vec3(25.0f, 0.0f, 90.0f)}) {
        Vec3 back = ToEuler(FromEuler(degrees));
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(DeltaAngle(back[i], degrees[i]), 0.0f, 0.01f);
    }
}

} // namespace

TEST(EventTest, NewListenersAreCalledFromTheNextRaiseDestroyedOnesNever)
{
    struct Listener : RefTarget {};
    Event<int> event;
    Listener stays;
    auto leaves = std::make_unique<Listener>();
    std::vector<std::string> calls;
    event.Add(stays, [&](int number) {
        calls.push_back(fmt::format("first {}", number));
        for (int i = 0; number == 1 && i < 20; ++i) // enough to make the list of listeners reallocate
            event.Add(stays, [&, i](int later) {
                if (i == 19)
                    calls.push_back(fmt::format("added {}", later));
            });
        leaves.reset();
    });
    event.Add(*leaves, [&](int) { calls.push_back("gone"); });
    event.Raise(1);
    event.Raise(2);
    EXPECT_EQ(calls, (std::vector<std::string>{"first 1", "first 2", "added 2"}));
}
