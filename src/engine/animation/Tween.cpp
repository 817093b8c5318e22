// Every tween is a value of up to four numbers and a setter. Its time is computed from the clock and not
// summed up, so a tween and a wait that begin together end in the same frame.
#include "engine/animation/Tween.h"

#include "engine/data/Random.h"

#include <deque>

namespace {

enum class Motion : uint8_t { Travel, Punch, Shake };

struct Running {
    uint32_t serial;
    Ref<const RefTarget> target;
    Vec4 from, to;
    std::function<void(const Vec4&)> set;
    std::function<void()> completion;
    Curve curve;
    double begun;
    float seconds;
    int loops = 1;
    int vibrato = 0;
    float elasticity = 0.0f;
    uint32_t shakeSeed = 0;
    Ease ease = Ease::OutQuad;
    Motion motion = Motion::Travel;
    bool isBackAndForth = false;
    bool isInRealTime = false;
    bool isOver = false;
};

float ShakeAt(uint32_t seed, int swing, int axis)
{
    uint32_t mixed = (seed + uint32_t(swing * 4 + axis)) * 2654435761u;
    mixed ^= mixed >> 15;
    mixed *= 2246822519u;
    return float(mixed >> 8) * 0x1p-23f - 1.0f;
}

Vec4 ValueAt(const Running& tween, float share)
{
    switch (tween.motion) {
    case Motion::Punch: {
        float swing = std::sin(share * float(tween.vibrato) * Pi) * (1.0f - share);
        return tween.from + tween.to * (swing < 0.0f ? swing * tween.elasticity : swing);
    }
    case Motion::Shake: {
        float along = share * float(tween.vibrato);
        int swing = int(along);
        float between = Eased(Ease::InOutSine, along - float(swing));
        Vec4 offset;
        for (int axis = 0; axis < 4; ++axis) {
            float a = swing == 0 ? 0.0f : ShakeAt(tween.shakeSeed, swing, axis);
            offset[axis] = LerpUnclamped(a, ShakeAt(tween.shakeSeed, swing + 1, axis), between);
        }
        return tween.from + tween.to * offset * (1.0f - share);
    }
    case Motion::Travel:
        break;
    }
    float eased = tween.curve.IsEmpty() ? Eased(tween.ease, share) : tween.curve.At(share);
    return tween.from + (tween.to - tween.from) * eased;
}

Vec4 EndOf(const Running& tween)
{
    bool endsAtStart = tween.motion != Motion::Travel || (tween.isBackAndForth && tween.loops % 2 == 0);
    if (endsAtStart)
        return tween.from;
    return tween.curve.IsEmpty() ? tween.to : ValueAt(tween, 1.0f);
}

} // namespace

class Tweens : public Service {
public:
    explicit Tweens(World& home) : world(home)
    {
        world.At(Stage::Tweens, [this] { Advance(); });
    }

    static Tweens& Here() { return World::Current().Get<Tweens>(); }

    Tween Add(const RefTarget& target, Vec4 from, Vec4 to, float seconds,
              std::function<void(const Vec4&)> set, Motion motion = Motion::Travel)
    {
        Running& tween = all.emplace_back();
        tween.serial = ++lastSerial;
        tween.target = &target;
        tween.from = from;
        tween.to = to;
        tween.set = std::move(set);
        tween.seconds = seconds;
        tween.begun = world.clock.game;
        tween.motion = motion;
        tween.set(from); // if a sequence starts it, this frame's tweens have already run
        return Tween(tween.serial);
    }

    // Adds a tween that moves an object away from its current value and back.
    template <void (GameObject::*set)(Vec3)>
    Tween Swing(GameObject& object, Motion motion, Vec3 rest, Vec3 by, float seconds, int vibrato = 10,
                float elasticity = 1.0f)
    {
        const Tween tween = Add(
            object, Vec4(rest, 0.0f), Vec4(by, 0.0f), seconds,
            [&object](const Vec4& value) { (object.*set)(Vec3(value)); }, motion);
        Running& running = all.back();
        running.vibrato = vibrato;
        running.elasticity = elasticity;
        if (motion == Motion::Shake)
            running.shakeSeed = Random::Effects().Next();
        return tween;
    }

    Running* Find(uint32_t serial)
    {
        // The list is sorted by serial.
        auto found =
            std::lower_bound(all.begin(), all.end(), serial,
                             [](const Running& tween, uint32_t wanted) { return tween.serial < wanted; });
        return found != all.end() && found->serial == serial && !found->isOver && found->target ? &*found
                                                                                                : nullptr;
    }

    void End(Running& tween)
    {
        tween.isOver = true;
        tween.set(EndOf(tween));
        if (tween.completion && tween.target) // the setter may have destroyed the target
            std::exchange(tween.completion, nullptr)();
    }

    template <class Do>
    void ForAllOf(const RefTarget& target, Do&& act)
    {
        size_t count = all.size();
        for (size_t i = 0; i < count; ++i)
            if (!all[i].isOver && all[i].target.Get() == &target)
                act(all[i]);
    }

    World& world;

private:
    void Advance()
    {
        size_t count = all.size();
        for (size_t i = 0; i < count; ++i)
            if (!all[i].isOver)
                Advance(all[i]);
        std::erase_if(all, [](const Running& tween) { return tween.isOver; });
    }

    void Advance(Running& tween)
    {
        if (!tween.target) {
            tween.isOver = true;
            return;
        }
        constexpr double Slack = 1e-5; // for rounding errors, as in Sequences
        double now = tween.isInRealTime ? world.clock.real : world.clock.game;
        double passed = now - tween.begun + Slack;
        double rounds =
            tween.seconds > 0.0f ? passed / tween.seconds : std::numeric_limits<double>::infinity();
        if (tween.loops >= 0 && rounds >= tween.loops) {
            End(tween);
            return;
        }
        if (!std::isfinite(rounds))
            return;
        double round = std::floor(rounds);
        float share = float(rounds - round);
        if (tween.isBackAndForth && std::fmod(round, 2.0) == 1.0)
            share = 1.0f - share;
        tween.set(ValueAt(tween, share));
    }

    // A deque, so that entries don't move when setters and completions add others.
    std::deque<Running, PoolAllocator<Running>> all;
    uint32_t lastSerial = 0;
};

Tween Tween::Start(const RefTarget& target, Vec4 from, Vec4 to, float seconds,
                   std::function<void(const Vec4&)> set)
{
    return Tweens::Here().Add(target, from, to, seconds, std::move(set));
}

Tween Tween::Scale(GameObject& object, Vec3 to, float seconds)
{
    return Vector(object, object.LocalScale(), to, seconds,
                  [&object](Vec3 scale) { object.SetLocalScale(scale); });
}

Tween Tween::LocalMove(GameObject& object, Vec3 to, float seconds)
{
    return Vector(object, object.LocalPosition(), to, seconds,
                  [&object](Vec3 at) { object.SetLocalPosition(at); });
}

Tween Tween::PunchTurn(GameObject& object, Vec3 degrees, float seconds)
{
    return Tweens::Here().Swing<&GameObject::SetLocalEuler>(object, Motion::Punch, object.LocalEuler(),
                                                            degrees, seconds);
}

Tween Tween::PunchScale(GameObject& object, Vec3 by, float seconds, int vibrato, float elasticity)
{
    return Tweens::Here().Swing<&GameObject::SetLocalScale>(object, Motion::Punch, object.LocalScale(), by,
                                                            seconds, vibrato, elasticity);
}

Tween Tween::PunchMove(GameObject& object, Vec3 by, float seconds, int vibrato)
{
    return Tweens::Here().Swing<&GameObject::SetLocalPosition>(object, Motion::Punch, object.LocalPosition(),
                                                               by, seconds, vibrato);
}

Tween Tween::ShakeTurn(GameObject& object, Vec3 degrees, float seconds)
{
    return Tweens::Here().Swing<&GameObject::SetLocalEuler>(object, Motion::Shake, object.LocalEuler(),
                                                            degrees, seconds);
}

Tween Tween::ShakeMove(GameObject& object, Vec3 by, float seconds)
{
    return Tweens::Here().Swing<&GameObject::SetLocalPosition>(object, Motion::Shake, object.LocalPosition(),
                                                               by, seconds);
}

Tween& Tween::From(Vec3 start)
{
    if (Running* tween = Tweens::Here().Find(serial)) {
        tween->from = Vec4(start, 0.0f);
        tween->set(tween->from);
    }
    return *this;
}

Tween& Tween::From(float start)
{
    return From(Vec3(start));
}

Tween& Tween::With(Ease ease)
{
    if (Running* tween = Tweens::Here().Find(serial))
        tween->ease = ease;
    return *this;
}

Tween& Tween::With(Curve curve)
{
    if (Running* tween = Tweens::Here().Find(serial))
        tween->curve = std::move(curve);
    return *this;
}

Tween& Tween::InRealTime()
{
    Tweens& tweens = Tweens::Here();
    if (Running* tween = tweens.Find(serial)) {
        tween->isInRealTime = true;
        tween->begun = tweens.world.clock.real;
    }
    return *this;
}

Tween& Tween::Loops(int count, bool backAndForth)
{
    if (Running* tween = Tweens::Here().Find(serial)) {
        tween->loops = count;
        tween->isBackAndForth = backAndForth;
    }
    return *this;
}

Tween& Tween::Then(std::function<void()> completion)
{
    if (Running* tween = Tweens::Here().Find(serial))
        tween->completion = std::move(completion);
    return *this;
}

bool Tween::IsRunning() const
{
    return serial != 0 && World::Exists() && Tweens::Here().Find(serial);
}

void Tween::Complete()
{
    if (Running* tween = serial ? Tweens::Here().Find(serial) : nullptr)
        Tweens::Here().End(*tween);
}

void Tween::Kill()
{
    if (Running* tween = serial ? Tweens::Here().Find(serial) : nullptr)
        tween->isOver = true;
}

void Tween::CompleteAll(const RefTarget& target)
{
    Tweens::Here().ForAllOf(target, [](Running& tween) { Tweens::Here().End(tween); });
}

void Tween::KillAll(const RefTarget& target)
{
    Tweens::Here().ForAllOf(target, [](Running& tween) { tween.isOver = true; });
}
