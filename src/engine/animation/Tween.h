// A tween changes a value over time: of an object, a widget, or anything with a setter. It ends silently when
// its target is destroyed or goes back to its pool. It can be awaited or given a completion.
//
//     Tween::Scale(hat, Vec3(1.0f), 0.15f).From(Vec3(1.3f)).With(Ease::OutBack).InRealTime();
//     co_await Tween::Float(lamp, 0.0f, 1.0f, 0.5f, [this](float glow) { SetGlow(glow); });
//
// The default ease is OutQuad, which slows down towards the end. In each frame tweens run before sequences,
// so a tween ends before a wait of the same length.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/object/World.h"

class Tween {
public:
    Tween() = default;

    // These change any value. The setter is called with `from` at once, then once a frame, and at the end
    // with exactly `to`.
    template <class Set>
    static Tween Float(const RefTarget& target, float from, float to, float seconds, Set set)
    {
        return Start(target, Vec4(from), Vec4(to), seconds,
                     [set = std::move(set)](const Vec4& value) { set(value.x); });
    }
    template <class Set>
    static Tween Vector(const RefTarget& target, Vec3 from, Vec3 to, float seconds, Set set)
    {
        return Start(target, Vec4(from, 0.0f), Vec4(to, 0.0f), seconds,
                     [set = std::move(set)](const Vec4& value) { set(Vec3(value)); });
    }
    template <class Set>
    static Tween Colour(const RefTarget& target, Color from, Color to, float seconds, Set set)
    {
        return Start(target, {from.r, from.g, from.b, from.a}, {to.r, to.g, to.b, to.a}, seconds,
                     [set = std::move(set)](const Vec4& v) { set(Color{v.x, v.y, v.z, v.w}); });
    }

    // These change an object from its current value to `to`.
    static Tween Scale(GameObject& object, Vec3 to, float seconds);
    static Tween LocalMove(GameObject& object, Vec3 to, float seconds);

    // These move an object and bring it back. `vibrato` is the number of swings, `elasticity` (0 to 1) how
    // far they go to the opposite side. A shake is random.
    static Tween PunchTurn(GameObject& object, Vec3 degrees, float seconds);
    static Tween PunchScale(GameObject& object, Vec3 by, float seconds, int vibrato, float elasticity);
    static Tween PunchMove(GameObject& object, Vec3 by, float seconds, int vibrato);
    static Tween ShakeTurn(GameObject& object, Vec3 degrees, float seconds);
    static Tween ShakeMove(GameObject& object, Vec3 by, float seconds);

    // Options. Each returns the same tween.
    Tween& From(Vec3 start); // begins at `start` instead, and sets it at once
    Tween& From(float start);
    Tween& With(Ease ease);
    Tween& With(Curve curve);
    Tween& InRealTime();
    Tween& Loops(int count, bool backAndForth = false); // -1: endlessly
    Tween& Then(std::function<void()> completion);

    bool IsRunning() const;
    void Complete(); // jumps to the end and runs the completion
    void Kill();     // stops it where it is, without the completion

    // All tweens of one target.
    static void CompleteAll(const RefTarget& target);
    static void KillAll(const RefTarget& target);

private:
    friend class Tweens;
    explicit Tween(uint32_t number) : serial(number) {}
    static Tween Start(const RefTarget& target, Vec4 from, Vec4 to, float seconds,
                       std::function<void(const Vec4&)> set);

    uint32_t serial = 0;
};
