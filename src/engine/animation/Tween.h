// A tween moves one value over time: of an object, a widget, or anything with a setter. It dies quietly with
// its target. Await it, or give it a completion.
//
//     Tween::Scale(hat, Vec3(1.0f), 0.15f).From(Vec3(1.3f)).With(Ease::OutBack).InRealTime();
//     co_await Tween::Float(lamp, 0.0f, 1.0f, 0.5f, [this](float glow) { SetGlow(glow); });
//
// Without a named ease it slows down towards its end (out quad). Within a frame, tweens end before sequences
// go on that waited as long.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/object/World.h"

class Tween {
public:
    Tween() = default;

    // Any value: the setter gets `from` at once, each step's value, and exactly `to` at the end.
    static Tween Float(const Living& target, float from, float to, float seconds,
                       std::function<void(float)> set);
    static Tween Vector(const Living& target, Vec3 from, Vec3 to, float seconds,
                        std::function<void(Vec3)> set);
    static Tween Colour(const Living& target, Color from, Color to, float seconds,
                        std::function<void(Color)> set);

    // Of an object: from where it is to `to`.
    static Tween Scale(GameObject& object, Vec3 to, float seconds);
    static Tween LocalMove(GameObject& object, Vec3 to, float seconds);

    // There and back: strength, swings (vibrato) and how far it swings through (elasticity, 0 to 1).
    static Tween PunchTurn(GameObject& object, Vec3 degrees, float seconds, int vibrato = 10,
                           float elasticity = 1.0f);
    static Tween PunchScale(GameObject& object, Vec3 by, float seconds, int vibrato = 10,
                            float elasticity = 1.0f);
    static Tween PunchMove(GameObject& object, Vec3 by, float seconds, int vibrato = 10,
                           float elasticity = 1.0f);
    static Tween ShakeTurn(GameObject& object, Vec3 degrees, float seconds, int vibrato = 10,
                           bool fadeOut = true);
    static Tween ShakeMove(GameObject& object, Vec3 by, float seconds, int vibrato = 10, bool fadeOut = true);

    // How it runs; each answers the same tween.
    Tween& From(Vec3 start); // begins there and ends at the value given before; set at once
    Tween& From(float start);
    Tween& With(Ease ease);
    Tween& With(Curve curve);
    Tween& InRealTime();
    Tween& Loops(int count, bool backAndForth = false); // -1: for ever
    Tween& Then(std::function<void()> completion);

    bool IsRunning() const;
    void Complete(); // jumps to the end and runs the completion
    void Kill();     // neither

    // All tweens of one target.
    static void CompleteAll(const Living& target);
    static void KillAll(const Living& target);

private:
    friend class Tweens;
    explicit Tween(uint32_t number) : serial(number) {}
    uint32_t serial = 0;
};
