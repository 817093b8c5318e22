#include "engine/physics/Physics.h"

#include "engine/data/Random.h"
#include "engine/Maths.h"
#include "engine/object/ObjectPool.h"

#include <gtest/gtest.h>
#include <set>

namespace {

const Layer Solid("TestSolid"), Other("TestOther");

class TriggerLog : public Component {
public:
    std::string log;
    std::function<void(Collider&)> onEnter;
    void OnTriggerEnter(Collider& other) override
    {
        log += "enter ";
        if (onEnter)
            onEnter(other);
    }
    void OnTriggerStay(Collider&) override { log += "stay "; }
    void OnTriggerExit(Collider&) override { log += "exit "; }
};

struct PhysicsTest : testing::Test {
    PhysicsTest()
    {
        LayerMatrix::Clear();
        LayerMatrix::Meet(Solid, Solid);
    }
    GameObject& Place(Vec2 at, float angle = 0.0f, GameObject* parent = nullptr)
    {
        GameObject& object = GameObject::Create("body", parent);
        object.SetLayer(Solid);
        object.SetPosition(ToVec3(at));
        object.SetAngle(angle);
        return object;
    }
    CircleCollider& Ball(Vec2 at, float radius, bool trigger = false)
    {
        CircleCollider& ball = Place(at).Add<CircleCollider>();
        ball.radius = radius;
        ball.isTrigger = trigger;
        ball.Reshape();
        return ball;
    }
    BoxCollider& Box(Vec2 at, Vec2 size, float angle = 0.0f, bool trigger = false)
    {
        BoxCollider& box = Place(at, angle).Add<BoxCollider>();
        box.size = size;
        box.isTrigger = trigger;
        box.Reshape();
        return box;
    }
    void Step() { world.Frame(1.0 / 60.0); }

    World world;
};

TEST_F(PhysicsTest, ACircleCastReturnsTheFirstContact)
{
    BoxCollider& wall = Box({5.0f, 0.0f}, {4.0f, 2.0f}, 90.0f);
    Ball({9.0f, 0.0f}, 1.0f);
    Hit hit = Physics::CastCircle({0.0f, 0.0f}, 0.5f, {2.0f, 0.0f}, 10.0f, Solid);
    EXPECT_EQ(hit.collider, &wall);
    EXPECT_NEAR(hit.distance, 3.5f, 1e-4f);
    EXPECT_NEAR(hit.Normal().x, -1.0f, 1e-4f);
    EXPECT_NEAR(hit.Point().x, 4.0f, 1e-4f);
    EXPECT_NEAR(hit.centre.x, 3.5f, 1e-4f);
    // The first circle passes the corner, the second one just touches it.
    EXPECT_FALSE(Physics::CastCircle({0.0f, 2.6f}, 0.5f, {1.0f, 0.0f}, 6.0f, Solid));
    hit = Physics::CastCircle({0.0f, 2.4f}, 0.5f, {1.0f, 0.0f}, 6.0f, Solid);
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit.distance, 3.7f, 1e-3f);
    EXPECT_GT(hit.Normal().y, 0.7f);

    std::array<Hit, 4> all;
    EXPECT_EQ(Physics::CastCircle({0.0f, 0.0f}, 0.0f, {1.0f, 0.0f}, 20.0f, Solid, all).size(), 2u);
    EXPECT_NEAR(all[1].distance, 8.0f, 1e-4f);
    EXPECT_FALSE(Physics::Ray({0.0f, 0.0f}, {1.0f, 0.0f}, 3.9f, Solid));
    EXPECT_FALSE(Physics::Ray({0.0f, 0.0f}, {0.0f, 0.0f}, 9.0f, Solid));
}

TEST_F(PhysicsTest, ACastThatStartsInASolidHitsItOnlyWhenMovingDeeper)
{
    Box({0.0f, 0.0f}, {2.0f, 2.0f});
    Box({0.0f, 0.0f}, {2.0f, 2.0f}, 0.0f, true);
    Hit deeper = Physics::CastCircle({1.3f, 0.0f}, 0.5f, {-1.0f, 0.0f}, 1.0f, Solid);
    ASSERT_TRUE(deeper);
    EXPECT_EQ(deeper.distance, 0.0f);
    EXPECT_FALSE(deeper.collider->isTrigger);
    EXPECT_FALSE(Physics::CastCircle({1.3f, 0.0f}, 0.5f, {1.0f, 0.0f}, 1.0f, Solid));
    EXPECT_FALSE(Physics::Ray({0.5f, 0.0f}, {1.0f, 0.0f}, 5.0f, Solid));
}

TEST_F(PhysicsTest, QueriesWorkInAnEmptyWorld)
{
    std::array<Collider*, 4> found;
    EXPECT_FALSE(Physics::CastCircle({0.0f, 0.0f}, 0.5f, {1.0f, 0.0f}, 9.0f, Solid));
    EXPECT_FALSE(Physics::AtPoint({0.0f, 0.0f}, Solid));
    EXPECT_EQ(Physics::InCircle({0.0f, 0.0f}, 1.0f, Solid, found).size(), 0u);
}

TEST_F(PhysicsTest, QueriesSeeCollidersInTheirCurrentState)
{
    CircleCollider& ball = Ball({0.0f, 0.0f}, 1.0f, true);
    GameObject& object = ball.gameObject();
    EXPECT_EQ(Physics::AtPoint({0.9f, 0.0f}, Solid), &ball);
    EXPECT_FALSE(Physics::AtPoint({0.9f, 0.0f}, Solid, &object));
    object.SetPosition({20.0f, 3.0f, 0.0f});
    EXPECT_FALSE(Physics::AtPoint({0.9f, 0.0f}, Solid));
    EXPECT_TRUE(Physics::AtPoint({20.9f, 3.0f}, Solid));
    object.SetLayer(Other);
    EXPECT_FALSE(Physics::AtPoint({20.0f, 3.0f}, Solid));
    EXPECT_TRUE(Physics::AtPoint({20.0f, 3.0f}, Solid | Other));
    ball.SetEnabled(false);
    EXPECT_FALSE(Physics::AtPoint({20.0f, 3.0f}, Other));
    ball.SetEnabled(true);
    object.SetPosition({1000.0f, -1000.0f, 0.0f});
    EXPECT_TRUE(Physics::AtPoint({1000.0f, -1000.0f}, Other));
    object.SetActive(false);
    EXPECT_FALSE(Physics::AtPoint({1000.0f, -1000.0f}, Other));
}

TEST_F(PhysicsTest, QueriesReturnTheNearestCollidersFirst)
{
    CircleCollider& far = Ball({3.0f, 0.0f}, 0.5f);
    CircleCollider& first = Ball({1.0f, 0.0f}, 0.5f);
    CircleCollider& twin = Ball({1.0f, 0.0f}, 0.5f);
    std::array<Collider*, 2> found{};
    EXPECT_EQ(Physics::InCircle({0.0f, 0.0f}, 5.0f, Solid, found).size(), 2u);
    EXPECT_EQ(found, (std::array<Collider*, 2>{&first, &twin}));
    EXPECT_EQ(Physics::InCircle({2.9f, 0.0f}, 5.0f, Solid), &far);
    EXPECT_EQ(Physics::InBox({2.0f, 0.0f}, {1.5f, 0.1f}, 45.0f, Solid, found).size(), 0u);
    EXPECT_EQ(Physics::InBox({2.0f, 0.0f}, {1.5f, 0.1f}, 0.0f, Solid, found).size(), 2u);
}

TEST_F(PhysicsTest, AColliderThatIsEnabledAgainComesLastAmongEquallyNearOnes)
{
    CircleCollider& first = Ball({1.0f, 0.0f}, 0.5f);
    CircleCollider& switched = Ball({1.0f, 0.0f}, 0.5f);
    CircleCollider& second = Ball({1.0f, 0.0f}, 0.5f);
    switched.SetEnabled(false);
    switched.SetEnabled(true);
    CircleCollider& last = Ball({1.0f, 0.0f}, 0.5f);
    std::array<Collider*, 4> found{};
    EXPECT_EQ(Physics::InCircle({0.0f, 0.0f}, 5.0f, Solid, found).size(), 4u);
    EXPECT_EQ(found, (std::array<Collider*, 4>{&first, &second, &switched, &last}));
}

TEST_F(PhysicsTest, SeparationPointsFromFirstToSecondAlsoInAnOverlap)
{
    BoxCollider& box = Box({0.0f, 0.0f}, {4.0f, 2.0f});
    CircleCollider& ball = Ball({2.3f, 0.0f}, 0.5f);
    Separation apart = Physics::Between(box, ball);
    EXPECT_NEAR(apart.distance, -0.2f, 1e-4f);
    EXPECT_NEAR(apart.normal.x, 1.0f, 1e-4f);
    EXPECT_NEAR(apart.pointOnFirst.x, 2.0f, 1e-4f);
    EXPECT_NEAR(Physics::Between(ball, box).normal.x, -1.0f, 1e-4f);
    ball.SetPosition({5.0f, 0.0f, 0.0f});
    EXPECT_NEAR(Physics::Between(ball, box).distance, 2.5f, 1e-4f);
    BoxCollider& turned = Box({0.0f, 3.0f}, {2.0f, 2.0f}, 45.0f);
    apart = Physics::Between(box, turned);
    EXPECT_NEAR(apart.distance, 3.0f - std::sqrt(2.0f) - 1.0f, 1e-3f);
    EXPECT_NEAR(apart.normal.y, 1.0f, 1e-3f);
}

TEST_F(PhysicsTest, OverlapsAreReportedToBothSidesAsEnterStayAndExit)
{
    TriggerLog& still = Ball({0.0f, 0.0f}, 1.0f).gameObject().Add<TriggerLog>();
    CircleCollider& volume = Ball({5.0f, 0.0f}, 1.0f, true);
    TriggerLog& moving = volume.gameObject().Add<TriggerLog>();
    Step();
    volume.SetPosition({1.0f, 0.0f, 0.0f});
    Step();
    Step();
    Step();
    volume.SetPosition({5.0f, 0.0f, 0.0f});
    Step();
    EXPECT_EQ(moving.log, "enter stay stay exit ");
    EXPECT_EQ(still.log, moving.log);
}

TEST_F(PhysicsTest, EntersAndStaysAreReportedByLayerAndOrderOfCreation)
{
    LayerMatrix::Meet(Solid, Other);
    struct Named : Component {
        std::string* log = nullptr;
        char name = 0;
        void OnTriggerEnter(Collider&) override { *log += name; }
        void OnTriggerStay(Collider&) override { *log += name; }
    };
    std::string log;
    std::vector<GameObject*> objects;
    for (char name : {'c', 'a', 'b'}) {
        GameObject& object = Ball({5.0f * float(name - 'a'), 0.0f}, 1.0f, true).gameObject();
        object.SetLayer(name == 'c' ? Other : Solid);
        Named& named = object.Add<Named>();
        named.log = &log;
        named.name = name;
        objects.push_back(&object);
    }
    Step();
    for (GameObject* object : objects)
        object->SetPosition({0.0f, 0.0f, 0.0f});
    Step();
    EXPECT_EQ(log, "abacbc"); // both colliders of a pair, then the next pair
    log.clear();
    Step();
    EXPECT_EQ(log, "aabbcc");
}

TEST_F(PhysicsTest, EnablingAndDisablingATriggerReportsEnterAndExit)
{
    TriggerLog& still = Ball({0.0f, 0.0f}, 1.0f).gameObject().Add<TriggerLog>();
    CircleCollider& volume = Ball({1.0f, 0.0f}, 1.0f, true);
    volume.SetEnabled(false);
    Step();
    EXPECT_EQ(still.log, "");
    volume.SetEnabled(true);
    Step();
    volume.SetEnabled(false);
    volume.SetEnabled(true);
    Step();
    volume.SetEnabled(false);
    Step();
    EXPECT_EQ(still.log, "enter exit enter exit ");
    volume.SetEnabled(true);
    Step();
    volume.gameObject().DestroyNow();
    EXPECT_EQ(still.log, "enter exit enter exit enter exit ");
}

TEST_F(PhysicsTest, CollidersOfOneBodyNeverPairButThoseOfParentAndChildDo)
{
    GameObject& fighter = Place({0.0f, 0.0f});
    fighter.Add<Body>();
    fighter.Add<CircleCollider>();
    GameObject& hand = Place({0.0f, 0.0f}, 0.0f, &fighter);
    CircleCollider& swing = hand.Add<CircleCollider>();
    swing.isTrigger = true;
    swing.Reshape();
    TriggerLog& triggers = hand.Add<TriggerLog>();
    Step();
    Step();
    EXPECT_EQ(triggers.log, "");

    BoxCollider& floor = Box({0.0f, 0.0f}, {10.0f, 10.0f}, 0.0f, true);
    floor.gameObject().Add<Body>();
    fighter.SetParent(&floor.gameObject());
    Step();
    EXPECT_EQ(triggers.log, "enter ");
    Physics::IgnorePair(floor, swing);
    swing.SetEnabled(false);
    swing.SetEnabled(true);
    Step();
    EXPECT_EQ(triggers.log, "enter exit ");
}

TEST_F(PhysicsTest, APairThatATriggerHandlerIgnoresIsNotReportedAnyMore)
{
    CircleCollider &first = Ball({0.0f, 0.0f}, 1.0f, true), &second = Ball({0.0f, 0.0f}, 1.0f, true),
                   &third = Ball({0.0f, 0.0f}, 1.0f, true);
    first.gameObject().Add<TriggerLog>().onEnter = [&](Collider&) { Physics::IgnorePair(third, second); };
    TriggerLog& log = third.gameObject().Add<TriggerLog>();
    Step();
    EXPECT_EQ(log.log, "enter "); // about the first one
}

TEST_F(PhysicsTest, AnObjectIsNotifiedOnceWhileSeveralOfItsCollidersOverlapTheSameOne)
{
    GameObject& object = Ball({0.0f, 0.0f}, 1.0f, true).gameObject();
    CircleCollider& larger = object.Add<CircleCollider>();
    larger.radius = 2.0f;
    larger.Reshape();
    TriggerLog& log = object.Add<TriggerLog>();
    Ball({0.0f, 0.0f}, 1.0f, true);
    Step();
    Step();
    EXPECT_EQ(log.log, "enter enter stay ");
}

TEST_F(PhysicsTest, TriggerHandlersMayDestroyAndDeactivateObjects)
{
    for (int i = 0; i < 6; ++i)
        Ball({0.1f * float(i), 0.0f}, 1.0f).gameObject().Add<TriggerLog>().onEnter = [](Collider& other) {
            other.gameObject().DestroyNow();
        };
    CircleCollider& volume = Ball({0.0f, 0.0f}, 1.0f, true);
    volume.gameObject().Add<TriggerLog>().onEnter = [&](Collider& other) {
        other.gameObject().SetActive(false);
    };
    Step();
    Step();
}

TEST_F(PhysicsTest, EveryReportedEnterIsFollowedByOneExit)
{
    // The first collider to be notified disables itself, so that the other one must not be notified at all.
    CircleCollider& first = Ball({0.0f, 0.0f}, 1.0f, true);
    first.gameObject().Add<TriggerLog>().onEnter = [&](Collider&) { first.SetEnabled(false); };
    TriggerLog& left = Ball({0.0f, 0.0f}, 1.0f, true).gameObject().Add<TriggerLog>();
    Step();
    Step();
    EXPECT_EQ(left.log, "");

    // An object is destroyed while exits are being reported.
    struct Destroyer : Component {
        Ref<GameObject> target;
        void OnTriggerExit(Collider&) override
        {
            if (target)
                target->DestroyNow();
        }
    };
    std::array<TriggerLog*, 5> others;
    for (TriggerLog*& other : others)
        other = &Ball({9.0f, 0.0f}, 1.0f, true).gameObject().Add<TriggerLog>();
    CircleCollider &leaving = Ball({9.0f, 0.0f}, 1.0f, true), &victim = Ball({9.0f, 0.0f}, 1.0f, true);
    others[0]->gameObject().Add<Destroyer>().target = victim.gameObject();
    Step();
    leaving.SetPosition({50.0f, 0.0f, 0.0f});
    victim.SetPosition({90.0f, 0.0f, 0.0f});
    for (TriggerLog* other : others)
        other->log.clear();
    Step();
    for (TriggerLog* other : others)
        EXPECT_TRUE(other->log.starts_with("exit exit stay ")) << other->log;
}

TEST_F(PhysicsTest, DebrisSlowsDownAndBouncesOffSolidsOnly)
{
    Box({3.0f, 0.0f}, {1.0f, 4.0f});
    Box({1.0f, 0.0f}, {0.5f, 4.0f}, 0.0f, true).gameObject().SetLayer(Other);
    LightBody& splinter = Place({0.0f, 0.0f}).Add<LightBody>();
    splinter.velocity = {6.0f, 0.0f};
    splinter.drag = 0.5f;
    splinter.solids = Solid;
    int contacts = 0;
    splinter.onContact = [&](const Hit& hit) {
        ++contacts;
        EXPECT_NEAR(hit.Normal().x, -1.0f, 1e-3f);
    };
    world.Run(1.0);
    EXPECT_EQ(contacts, 1);
    EXPECT_LT(splinter.velocity.x, 0.0f);
    EXPECT_GT(splinter.velocity.x, -6.0f * splinter.bounce);
    splinter.isSimulated = false;
    const Vec2 at = splinter.Position2D();
    world.Run(0.5);
    EXPECT_EQ(splinter.Position2D(), at);
}

TEST_F(PhysicsTest, DebrisBouncesOffAWallWhereverItHits)
{
    Box({0.0f, 0.0f}, {4.4f, 1.4f});
    for (int i = 0; i < 20; ++i) {
        LightBody& splinter = Place({-0.7f, -1.3f - 0.01f * float(i)}).Add<LightBody>();
        splinter.velocity = {-1.0f, 4.6f};
        splinter.radius = 0.5f;
        splinter.solids = Solid;
        int contacts = 0;
        splinter.onContact = [&](const Hit&) { ++contacts; };
        world.Run(0.5);
        EXPECT_EQ(contacts, 1);
        EXPECT_LT(splinter.Position2D().y, -1.5f);
        splinter.onContact = nullptr;
    }
}

TEST_F(PhysicsTest, AColliderMovedAndDestroyedInOneFrameIsRemoved)
{
    for (bool isSwitchedOffFirst : {false, true}) {
        GameObject& object = Place({1.0f, 0.0f});
        object.Add<CircleCollider>();
        world.Frame(1.0 / 60.0);
        object.SetPosition({2.0f, 0.0f, 0.0f});
        if (isSwitchedOffFirst)
            object.SetActive(false);
        object.Destroy();
        world.Frame(0.0);
        world.Frame(1.0 / 60.0);
        EXPECT_FALSE(Physics::AtPoint({2.0f, 0.0f}, Solid));
    }
}

TEST_F(PhysicsTest, TwoWorldsKeepTheirCollidersApart)
{
    CircleCollider& behind = Ball({0.0f, 0.0f}, 1.0f);
    {
        World front;
        CircleCollider& ball = Ball({5.0f, 0.0f}, 1.0f);
        ball.gameObject().SetPosition({8.0f, 0.0f, 0.0f});
        EXPECT_EQ(Physics::AtPoint({8.0f, 0.0f}, Solid), &ball);
        EXPECT_FALSE(Physics::AtPoint({0.0f, 0.0f}, Solid));
    }
    EXPECT_EQ(Physics::AtPoint({0.0f, 0.0f}, Solid), &behind);
}

TEST_F(PhysicsTest, DestroyingTheWorldReportsNoExits)
{
    int exits = 0;
    struct Counts : TriggerLog {
        int* count = nullptr;
        void OnTriggerExit(Collider&) override { ++*count; }
    };
    Ball({0.0f, 0.0f}, 1.0f).gameObject().Add<Counts>().count = &exits;
    Ball({0.5f, 0.0f}, 1.0f, true);
    Step();
    world.~World();
    new (&world) World;
    EXPECT_EQ(exits, 0);
}

// Trigger volumes must report all overlaps, however they and their parents move, turn and grow.
TEST_F(PhysicsTest, TriggersReportAllOverlapsOfMovingAndTurningObjects)
{
    struct Meets : Component {
        std::set<Collider*> met;
        void OnTriggerEnter(Collider& other) override { EXPECT_TRUE(met.insert(&other).second); }
        void OnTriggerExit(Collider& other) override { EXPECT_EQ(met.erase(&other), 1u); }
    };
    Random random(3);
    auto near = [&] { return Vec2(random.Range(-8.0f, 8.0f), random.Range(-8.0f, 8.0f)); };
    std::vector<Collider*> all;
    for (int i = 0; i < 40; ++i) {
        Collider& collider = i % 2
                                 ? static_cast<Collider&>(Ball(near(), random.Range(0.2f, 1.5f), i % 3 == 0))
                                 : Box(near(), near() * 0.3f, 0.0f, i % 3 == 0);
        collider.offset = i % 4 ? near() * 0.1f : Vec2(0.0f);
        collider.Reshape();
        collider.gameObject().Add<Meets>();
        if (i % 5 > 2)
            collider.gameObject().SetParent(&all[size_t(i / 2)]->gameObject());
        all.push_back(&collider);
    }
    size_t pairs = 0;
    for (int round = 0; round < 1500; ++round) {
        for (int change = random.Range(0, 6); change > 0; --change) {
            Collider& collider = *all[size_t(random.Range(0, int(all.size())))];
            GameObject &object = collider.gameObject(),
                       &other = all[size_t(random.Range(0, int(all.size())))]->gameObject();
            switch (random.Range(0, 12)) {
            case 0:
                object.SetAngle(random.Range(0.0f, 360.0f));
                break;
            case 1:
                object.SetLocalScale(Vec3(random.Range(0.5f, 1.5f)));
                break;
            case 2:
                collider.isTrigger = !collider.isTrigger, collider.Reshape();
                break;
            case 3:
                object.SetParent(other.IsUnder(object) ? nullptr : &other);
                break;
            case 4:
                object.SetLayer(object.GetLayer() == Solid ? Other : Solid);
                break;
            case 5:
                EXPECT_TRUE(Physics::AtPoint(collider.Centre(), Solid | Other));
                break;
            case 6:
                object.SetPosition(ToVec3(near()));
                break;
            default:
                object.SetPosition(object.Position() * 0.99f + ToVec3(near() * 0.05f));
            }
        }
        Step();
        const Vec2 point = near();
        std::array<Collider*, 64> found{};
        ASSERT_EQ(std::ssize(Physics::AtPoint(point, Solid | Other, found)),
                  std::count_if(all.begin(), all.end(), [&](Collider* c) { return c->Contains(point); }));
        for (Collider* a : all) {
            const auto& met = a->Get<Meets>()->met;
            pairs += met.size();
            for (Collider* b : all) {
                const float gap = a == b ? 1.0f : Physics::Between(*a, *b).distance;
                const bool mayPair = (a->isTrigger || b->isTrigger) && a->gameObject().GetLayer() == Solid &&
                                     b->gameObject().GetLayer() == Solid;
                if (std::abs(gap) > 1e-3f) {
                    ASSERT_EQ(met.count(b), size_t(gap < 0.0f && mayPair)) << round;
                }
            }
        }
    }
    EXPECT_GT(pairs, 1000u);
}

// Compares the results of queries with a search through all colliders.
TEST_F(PhysicsTest, QueriesMatchASearchThroughAllColliders)
{
    Random random(7);
    std::vector<Collider*> all;
    auto anywhere = [&] { return Vec2(random.Range(-36.0f, 36.0f), random.Range(-20.0f, 20.0f)); };
    for (int i = 0; i < 150; ++i) {
        if (i % 2)
            all.push_back(&Ball(anywhere(), random.Range(0.2f, 2.0f), i % 5 == 0));
        else
            all.push_back(&Box(anywhere(), {random.Range(0.3f, 5.0f), random.Range(0.3f, 5.0f)},
                               random.Range(0.0f, 360.0f), i % 5 == 0));
    }
    int hits = 0;
    for (int round = 0; round < 3000; ++round) {
        all[size_t(random.Range(0, int(all.size())))]->SetPosition(ToVec3(anywhere()));
        Vec2 from = anywhere(), way = random.OnCircle();
        float radius = random.Range(0.05f, 1.0f), distance = random.Range(0.1f, 40.0f);
        Hit hit = Physics::CastCircle(from, radius, way, distance, Solid);
        // Moves along the way in small steps, until a collider is touched that wasn't touched at the start.
        float touched = -1.0f;
        for (Collider* collider : all) {
            auto overlaps = [&](Vec2 at) {
                return glm::distance(collider->NearestOnEdge(at), at) < radius || collider->Contains(at);
            };
            if (overlaps(from))
                continue;
            for (float along = 0.0f; along <= (touched < 0.0f ? distance : touched); along += 0.05f)
                if (overlaps(from + way * along)) {
                    touched = along;
                    break;
                }
        }
        if (hit && hit.distance == 0.0f)
            continue;
        hits += bool(hit);
        if (touched >= 0.0f) {
            ASSERT_TRUE(hit) << round;
            ASSERT_LE(hit.distance, touched + 1e-3f);
        }
        if (hit) {
            ASSERT_NEAR(glm::distance(hit.collider->NearestOnEdge(hit.centre), hit.centre), radius, 2e-3f)
                << round;
        }
        int counted =
            int(std::count_if(all.begin(), all.end(), [&](Collider* c) { return c->Contains(from); }));
        std::array<Collider*, 64> found{};
        ASSERT_EQ(std::ssize(Physics::AtPoint(from, Solid, found)), counted);
    }
    EXPECT_GT(hits, 1000);
}

} // namespace
