// The plain way: every question looks at every collider. Stands in until the fast one is there; goes with it.
#include "engine/physics/Physics.h"

#include "engine/Maths.h"

COMPONENT(Body)
COMPONENT(CircleCollider)
COMPONENT(BoxCollider)
COMPONENT(LightBody)

namespace {

struct Shape {
    Collider* collider = nullptr;
    GameObject* body = nullptr;
    uint32_t layer = 0;
    uint64_t born = 0;
    uint32_t switchedOn = 0; // counts each time
    bool isTrigger = false;
    Vec2 centre{0.0f};
    Vec2 axis{1.0f, 0.0f}; // of a box
    Vec2 half{0.0f};       // zero for a circle
    float radius = 0.0f;   // zero for a box
    Box2D bounds;

    Vec2 Inside(Vec2 point) const // in the box's frame
    {
        Vec2 away = point - centre;
        return {glm::dot(away, axis), Cross(axis, away)};
    }
    Vec2 Outside(Vec2 v) const { return axis * v.x + Perpendicular(axis) * v.y; }
};

// How far a point lies from the shape's edge (below 0: inside) and which way is out.
float DistanceTo(const Shape& shape, Vec2 point, Vec2& out)
{
    if (shape.radius > 0.0f) {
        Vec2 away = point - shape.centre;
        float length = glm::length(away);
        out = length > 1e-6f ? away / length : Vec2(0.0f, 1.0f);
        return length - shape.radius;
    }
    Vec2 p = shape.Inside(point), beyond = glm::abs(p) - shape.half;
    Vec2 sign(p.x < 0.0f ? -1.0f : 1.0f, p.y < 0.0f ? -1.0f : 1.0f);
    if (beyond.x > 0.0f || beyond.y > 0.0f) {
        Vec2 positive = glm::max(beyond, Vec2(0.0f));
        float length = glm::length(positive);
        out = shape.Outside(positive * sign / std::max(length, 1e-9f));
        return length;
    }
    out = beyond.x > beyond.y ? shape.Outside({sign.x, 0.0f}) : shape.Outside({0.0f, sign.y});
    return std::max(beyond.x, beyond.y);
}

// Where a circle on its way first touches the shape: below 0, never.
float TouchAt(const Shape& shape, Vec2 from, Vec2 direction, float radius, float distance)
{
    auto hitCircle = [&](Vec2 centre, float r) {
        Vec2 away = from - centre;
        float b = glm::dot(away, direction), c = LengthSquared(away) - r * r, root = b * b - c;
        return root < 0.0f || b > 0.0f ? -1.0f : std::max(-b - std::sqrt(root), 0.0f);
    };
    if (shape.radius > 0.0f)
        return hitCircle(shape.centre, shape.radius + radius);
    Vec2 p = shape.Inside(from), d(glm::dot(direction, shape.axis), Cross(shape.axis, direction));
    float best = -1.0f;
    auto consider = [&](float t) {
        if (t >= 0.0f && t <= distance && (best < 0.0f || t < best))
            best = t;
    };
    for (int side = 0; side < 2; ++side) {
        int along = 1 - side;
        if (d[side] == 0.0f)
            continue;
        float edge = (d[side] > 0.0f ? -1.0f : 1.0f) * (shape.half[side] + radius);
        float t = (edge - p[side]) / d[side];
        if (t >= 0.0f && std::abs(p[along] + d[along] * t) <= shape.half[along])
            consider(t);
    }
    if (radius > 0.0f)
        for (Vec2 corner : {Vec2(1, 1), Vec2(-1, 1), Vec2(1, -1), Vec2(-1, -1)})
            if (float t = hitCircle(shape.centre + shape.Outside(corner * shape.half), radius); t >= 0.0f)
                consider(t);
    return best;
}

Separation Between(const Shape& a, const Shape& b)
{
    Separation s;
    if (a.radius > 0.0f || b.radius > 0.0f) {
        bool swapped = b.radius <= 0.0f; // the circle second
        const Shape &box = swapped ? b : a, &circle = swapped ? a : b;
        Vec2 out;
        float distance = DistanceTo(box, circle.centre, out);
        s.distance = distance - circle.radius;
        Vec2 onBox = circle.centre - out * distance, onCircle = circle.centre - out * circle.radius;
        s.normal = swapped ? -out : out;
        s.pointOnFirst = swapped ? onCircle : onBox;
        s.pointOnSecond = swapped ? onBox : onCircle;
        return s;
    }
    // Two boxes: the axis on which they stand farthest apart, or overlap least.
    s.distance = -std::numeric_limits<float>::max();
    for (const Shape* owner : {&a, &b}) {
        for (Vec2 axis : {owner->axis, Perpendicular(owner->axis)}) {
            auto reach = [&](const Shape& box) {
                return std::abs(glm::dot(box.axis, axis)) * box.half.x +
                       std::abs(Cross(box.axis, axis)) * box.half.y;
            };
            float between = glm::dot(b.centre - a.centre, axis);
            float gap = std::abs(between) - reach(a) - reach(b);
            if (gap > s.distance) {
                s.distance = gap;
                s.normal = between < 0.0f ? -axis : axis;
            }
        }
    }
    Vec2 out;
    DistanceTo(a, b.centre, out);
    s.pointOnFirst = a.centre + s.normal * glm::dot(b.centre - a.centre, s.normal) * 0.5f;
    s.pointOnSecond = s.pointOnFirst + s.normal * s.distance;
    return s;
}

struct Pair {
    Collider* a;
    Collider* b;
    uint32_t onA, onB;
    bool operator==(const Pair&) const = default;
};

// All of one world's colliders.
struct State {
    std::vector<Shape> shapes;
    std::vector<int> free;
    std::vector<Pair> pairs;
    std::vector<std::pair<Ref<Collider>, Ref<Collider>>> ignored;
    uint32_t switches = 0;
    uint64_t births = 0;
};
State state;

void Read(Shape& shape)
{
    Collider& collider = *shape.collider;
    const Pose& pose = collider.gameObject().WorldPose();
    shape.layer = LayerMask(collider.gameObject().GetLayer()).bits;
    shape.isTrigger = collider.isTrigger;
    shape.centre = Flat(pose.Point(Deep(collider.offset)));
    if (auto* circle = As<CircleCollider>(&collider)) {
        shape.radius = circle->radius * std::abs(pose.scale.x);
        shape.bounds = {shape.centre - shape.radius, shape.centre + shape.radius};
    } else {
        auto& box = static_cast<BoxCollider&>(collider);
        shape.axis = Normalized(Flat(pose.Direction({1.0f, 0.0f, 0.0f})));
        shape.half = glm::abs(box.size * Flat(pose.scale)) * 0.5f;
        Vec2 reach = glm::abs(shape.axis) * shape.half.x + glm::abs(Perpendicular(shape.axis)) * shape.half.y;
        shape.bounds = {shape.centre - reach, shape.centre + reach};
    }
    shape.body = &collider.BodyObject();
}

void Tell(Collider& to, Collider& about, void (Component::*hook)(Collider&))
{
    auto& components = to.gameObject().Components();
    for (size_t i = 0; i < components.size(); ++i)
        if (Component* component = components[i]; component && component->IsActiveAndEnabled())
            (component->*hook)(about);
}

const GameObject* BodyOf(const GameObject* asker)
{
    const GameObject* body = asker;
    for (const GameObject* at = asker; at; at = at->Parent())
        if (at->Get<Body>())
            return at;
    return body;
}

template <class Visit>
void ForAll(LayerMask layers, const GameObject* asker, Visit&& visit)
{
    const GameObject* body = asker ? BodyOf(asker) : nullptr;
    for (const Shape& shape : state.shapes)
        if (shape.collider && (shape.layer & layers.bits) && (!body || shape.body != body))
            visit(shape);
}

// Keeps the nearest that fit, in order.
template <class T>
struct Nearest {
    std::span<T> found;
    std::vector<std::pair<std::pair<float, uint64_t>, T>> all;
    int Finish()
    {
        std::sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.first < b.first; });
        size_t count = std::min(all.size(), found.size());
        for (size_t i = 0; i < count; ++i)
            found[i] = all[i].second;
        return int(count);
    }
};

} // namespace

static void Refresh();

Physics::Physics(World& world)
{
    state = {};
    world.At(Stage::Steps, [] {
        Refresh();
        std::vector<Pair> now;
        auto& shapes = state.shapes;
        for (size_t i = 0; i < shapes.size(); ++i) {
            for (size_t j = i + 1; j < shapes.size(); ++j) {
                const Shape &a = shapes[i], &b = shapes[j];
                if (!a.collider || !b.collider || (!a.isTrigger && !b.isTrigger) || a.body == b.body)
                    continue;
                if (a.bounds.low.x > b.bounds.high.x || b.bounds.low.x > a.bounds.high.x ||
                    a.bounds.low.y > b.bounds.high.y || b.bounds.low.y > a.bounds.high.y)
                    continue;
                if (!(LayerMatrix::MetBy(a.collider->gameObject().GetLayer()).bits & b.layer))
                    continue;
                if (::Between(a, b).distance >= 0.0f)
                    continue;
                bool isIgnored = std::any_of(state.ignored.begin(), state.ignored.end(), [&](auto& pair) {
                    return (pair.first == a.collider && pair.second == b.collider) ||
                           (pair.first == b.collider && pair.second == a.collider);
                });
                if (!isIgnored)
                    now.push_back({a.collider, b.collider, a.switchedOn, b.switchedOn});
            }
        }
        std::vector<Pair> before = std::exchange(state.pairs, now);
        auto isIn = [](const std::vector<Pair>& list, const Pair& pair) {
            return std::find(list.begin(), list.end(), pair) != list.end();
        };
        auto tell = [](const Pair& pair, void (Component::*hook)(Collider&)) {
            if (pair.a->IsActiveAndEnabled() && pair.b->IsActiveAndEnabled())
                Tell(*pair.a, *pair.b, hook);
            if (pair.a->IsActiveAndEnabled() && pair.b->IsActiveAndEnabled())
                Tell(*pair.b, *pair.a, hook);
        };
        for (const Pair& pair : before)
            if (!isIn(now, pair))
                tell(pair, &Component::OnTriggerExit);
        for (const Pair& pair : now)
            if (!isIn(before, pair))
                tell(pair, &Component::OnTriggerEnter);
        for (const Pair& pair : now)
            if (isIn(before, pair))
                tell(pair, &Component::OnTriggerStay);
    });
}

Physics::~Physics()
{
    state = {};
}

// Colliders that moved since the last question.
static void Refresh()
{
    for (Shape& shape : state.shapes)
        if (shape.collider)
            Read(shape);
}

void Collider::OnEnabled()
{
    World::Current().Get<Physics>();
    if (state.free.empty()) {
        state.free.push_back(int(state.shapes.size()));
        state.shapes.emplace_back();
    }
    slot = state.free.back();
    state.free.pop_back();
    Shape& shape = state.shapes[size_t(slot)] = {};
    shape.collider = this;
    shape.born = ++state.births;
    shape.switchedOn = ++state.switches;
    Read(shape);
}

void Collider::OnDisabled()
{
    if (slot < 0)
        return;
    state.shapes[size_t(slot)] = {};
    state.free.push_back(std::exchange(slot, -1));
    std::vector<Pair> left;
    std::erase_if(state.pairs, [&](const Pair& pair) {
        if (pair.a != this && pair.b != this)
            return false;
        left.push_back(pair);
        return true;
    });
    for (const Pair& pair : left) {
        Collider& other = pair.a == this ? *pair.b : *pair.a;
        Tell(other, *this, &Component::OnTriggerExit);
        Tell(*this, other, &Component::OnTriggerExit);
    }
}

void Collider::OnDestroyed() {}
void Collider::Reshape() {}

GameObject& Collider::BodyObject() const
{
    return const_cast<GameObject&>(*BodyOf(&gameObject()));
}

static Shape ShapeOf(const Collider& collider)
{
    Shape shape;
    shape.collider = const_cast<Collider*>(&collider);
    Read(shape);
    return shape;
}

bool Collider::Contains(Vec2 point) const
{
    Vec2 out;
    return DistanceTo(ShapeOf(*this), point, out) <= 0.0f;
}
Box2D Collider::Bounds() const
{
    return ShapeOf(*this).bounds;
}
Vec2 Collider::Centre() const
{
    return ShapeOf(*this).centre;
}
Vec2 Collider::NearestOnEdge(Vec2 point) const
{
    Vec2 out;
    float distance = DistanceTo(ShapeOf(*this), point, out);
    return point - out * distance;
}
float CircleCollider::WorldRadius() const
{
    return ShapeOf(*this).radius;
}
std::array<Vec2, 4> BoxCollider::Corners() const
{
    Shape s = ShapeOf(*this);
    return {s.centre + s.Outside(s.half), s.centre + s.Outside({-s.half.x, s.half.y}),
            s.centre - s.Outside(s.half), s.centre + s.Outside({s.half.x, -s.half.y})};
}

int Physics::InCircle(Vec2 centre, float radius, LayerMask layers, std::span<Collider*> found,
                      const GameObject* asker)
{
    Refresh();
    Nearest<Collider*> nearest{found, {}};
    ForAll(layers, asker, [&](const Shape& shape) {
        Vec2 out;
        if (float distance = DistanceTo(shape, centre, out); distance <= radius)
            nearest.all.push_back({{std::max(distance, 0.0f), shape.born}, shape.collider});
    });
    return nearest.Finish();
}

int Physics::AtPoint(Vec2 point, LayerMask layers, std::span<Collider*> found, const GameObject* asker)
{
    return InCircle(point, 0.0f, layers, found, asker);
}
Collider* Physics::AtPoint(Vec2 point, LayerMask layers, const GameObject* asker)
{
    return InCircle(point, 0.0f, layers, asker);
}
Collider* Physics::InCircle(Vec2 centre, float radius, LayerMask layers, const GameObject* asker)
{
    Collider* found = nullptr;
    InCircle(centre, radius, layers, std::span(&found, 1), asker);
    return found;
}

int Physics::InBox(Vec2 centre, Vec2 size, float degrees, LayerMask layers, std::span<Collider*> found,
                   const GameObject* asker)
{
    Refresh();
    Shape box;
    box.centre = centre;
    box.half = size * 0.5f;
    box.axis = Rotated({1.0f, 0.0f}, degrees);
    Nearest<Collider*> nearest{found, {}};
    ForAll(layers, asker, [&](const Shape& shape) {
        if (::Between(box, shape).distance < 0.0f)
            nearest.all.push_back({{glm::distance(shape.centre, centre), shape.born}, shape.collider});
    });
    return nearest.Finish();
}

int Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        std::span<Hit> found, const GameObject* asker)
{
    Refresh();
    direction = Normalized(direction);
    Nearest<Hit> nearest{found, {}};
    ForAll(layers, asker, [&](const Shape& shape) {
        Vec2 out;
        Hit hit;
        hit.collider = shape.collider;
        float apart = DistanceTo(shape, from, out) - radius;
        if (apart < 0.0f) {
            // Begun inside: a solid counts if the move goes deeper.
            if (shape.isTrigger || radius == 0.0f || glm::dot(direction, out) >= 0.0f)
                return;
            hit.centre = from;
        } else {
            hit.distance = TouchAt(shape, from, direction, radius, distance);
            if (hit.distance < 0.0f || hit.distance > distance)
                return;
            hit.centre = from + direction * hit.distance;
            DistanceTo(shape, hit.centre, out);
        }
        hit.normal = out;
        hit.point = hit.centre - out * radius;
        nearest.all.push_back({{hit.distance, shape.born}, hit});
    });
    return nearest.Finish();
}
Hit Physics::CastCircle(Vec2 from, float radius, Vec2 direction, float distance, LayerMask layers,
                        const GameObject* asker)
{
    Hit hit;
    CastCircle(from, radius, direction, distance, layers, std::span(&hit, 1), asker);
    return hit;
}
Hit Physics::Ray(Vec2 from, Vec2 direction, float distance, LayerMask layers, const GameObject* asker)
{
    return CastCircle(from, 0.0f, direction, distance, layers, asker);
}
int Physics::Ray(Vec2 from, Vec2 direction, float distance, LayerMask layers, std::span<Hit> found,
                 const GameObject* asker)
{
    return CastCircle(from, 0.0f, direction, distance, layers, found, asker);
}

Separation Physics::Between(const Collider& first, const Collider& second)
{
    return ::Between(ShapeOf(first), ShapeOf(second));
}

void Physics::IgnorePair(Collider& a, Collider& b, bool ignore)
{
    std::erase_if(state.ignored, [&](auto& pair) {
        return !pair.first || !pair.second || (pair.first == &a && pair.second == &b);
    });
    if (ignore)
        state.ignored.emplace_back(a, b);
}

void LightBody::OnStep()
{
    if (!isSimulated)
        return;
    velocity *= std::max(1.0f - drag * Clock::Step, 0.0f);
    Vec2 move = velocity * Clock::Step;
    float length = glm::length(move);
    Hit hit = Physics::CastCircle(Position2D(), radius, move, length, solids, &gameObject());
    if (!hit) {
        SetPosition2D(Position2D() + move);
        return;
    }
    SetPosition2D(hit.centre);
    velocity = (velocity - 2.0f * glm::dot(velocity, hit.normal) * hit.normal) * bounce;
    if (onContact)
        onContact(hit);
}
