// Random input for menus, with short waits: taps controls and empty places, presses the menu keys, and
// connects or disconnects a pad.
#pragma once

#include "engine/data/Random.h"
#include "engine/device/Screen.h"
#include "engine/ui/WidgetSnapshot.h"
#include "tests/play/Person.h"

class Monkey {
public:
    // `runFor` runs the game for the given time.
    Monkey(World& where, int seed, std::function<void(double seconds)> runFor)
        : random(seed), world(where), wait(std::move(runFor))
    {}

    // Returns the controls that a finger can press now, except those in `avoided`.
    std::vector<Control*> WithinReach() const
    {
        std::vector<Control*> found = world.FindAll<Control>();
        WidgetSnapshot sight;
        sight.Record();
        std::erase_if(found, [&](const Control* control) {
            return !control->IsUsable() ||
                   std::find(avoided.begin(), avoided.end(), control->gameObject().Name()) != avoided.end() ||
                   sight.At(MiddleOf(*control)) != control;
        });
        return found;
    }

    void Act()
    {
        const std::vector<Control*> controls = WithinReach();
        InputMapping& input = world.Get<InputMapping>();
        const int choice = random.Range(0, 20);
        if (choice < 13 && !controls.empty()) {
            Tap(MiddleOf(*Choose(controls)));
        } else if (choice < 18) {
            constexpr Key keys[] = {Key::Return, Key::Escape, Key::Left, Key::Right, Key::Up, Key::Down};
            const Key key = keys[random.Range(0, int(std::size(keys)))];
            input.KeyChanged(key, true);
            wait(0.04);
            input.KeyChanged(key, false);
        } else if (choice == 18) {
            hasPad = !hasPad;
            hasPad ? input.PadConnected(1, "pad", "A pad", false) : input.PadDisconnected(1);
        } else {
            const Vec2 size = world.Get<Screen>().Size();
            Tap({random.Range(0.0f, size.x), random.Range(0.0f, size.y)});
        }
        wait(random.Range(0, 10) * 0.08);
    }

    Random random;
    // Buttons that are pressed more often than others, the first ones most. Without them, random input would
    // hardly ever leave the options menu.
    std::vector<std::string_view> preferred{"BTN_Continue", "BTN_Fight", "BTN_READY", "BTN_ADD", "BTN_NEXT",
                                            "Single",       "Rematch",   "Continue",  "Play",    "BTN_BACK"};
    std::vector<std::string_view> avoided; // buttons that it never chooses

private:
    Control* Choose(const std::vector<Control*>& controls)
    {
        if (random.Range(0, 5) < 3)
            for (std::string_view button : preferred)
                for (Control* control : controls)
                    if (control->gameObject().Name() == button && random.Range(0, 4) > 0)
                        return control;
        return controls[size_t(random.Range(0, int(controls.size())))];
    }

    // Taps with one of two fingers. Sometimes that finger stays down, while the other one taps later.
    void Tap(Vec2 at)
    {
        const int finger = random.Range(1, 3);
        Touches& touches = world.Get<Touches>();
        touches.Down(finger, at);
        wait(random.Range(0, 3) * 0.02);
        const int end = random.Range(0, 16);
        if (end < 2)
            touches.CancelAll();
        else if (end > 2)
            touches.Up(finger, at);
    }

    World& world;
    const std::function<void(double)> wait;
    bool hasPad = false;
};
