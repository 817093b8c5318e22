// Input of a new player, by finger, keys or pad: either random, or what the lesson and the menus ask for.
#pragma once

#include "arena/SpawnArea.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "engine/device/Screen.h"
#include "engine/ui/WidgetSnapshot.h"
#include "fighters/Player.h"
#include "input/PlayerInput.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/play/Person.h"
#include "ui/framework/MenuType.h"
#include "ui/screens/InputCancasRoot.h"

class Newcomer {
public:
    enum class FightButton { Dash, Swing, Throw, Pause };

    // `next` runs one frame of the game.
    Newcomer(World& where, Person::By how, int seed, std::function<void()> next)
        : random(seed), world(where), by(how), person(where, how), playFrame(std::move(next))
    {}

    void Wait(double seconds)
    {
        Until([] { return false; }, seconds);
    }
    template <class Condition>
    bool Until(Condition condition, double seconds)
    {
        for (const double end = world.clock.real + seconds; !condition(); playFrame())
            if (world.clock.real >= end)
                return false;
        return true;
    }

    // Walks in this direction, at full speed for a length of 1; (0, 0) lets go.
    void Walk(Vec2 way)
    {
        InputMapping& input = world.Get<InputMapping>();
        if (by == Person::By::Finger) {
            PushStick(way);
        } else if (by == Person::By::Pad) {
            input.PadAxisChanged(1, PadAxis::LeftX, way.x);
            input.PadAxisChanged(1, PadAxis::LeftY, way.y);
        } else {
            constexpr float half = 0.38f; // sin 22.5°, as keys have eight directions
            const KeyBindings own = OwnKeys();
            input.KeyChanged(own.MoveLeft, way.x < -half);
            input.KeyChanged(own.MoveRight, way.x > half);
            input.KeyChanged(own.MoveDown, way.y < -half);
            input.KeyChanged(own.MoveUp, way.y > half);
        }
    }

    void Hold(FightButton button, bool isDown)
    {
        const KeyBindings own = OwnKeys();
        const Key keys[]{own.Dash, own.Swipe, own.Throw, Key::P};
        constexpr PadButton buttons[]{PadButton::South, PadButton::West, PadButton::East, PadButton::Start};
        if (by == Person::By::Keys)
            return world.Get<InputMapping>().KeyChanged(keys[size_t(button)], isDown);
        if (by == Person::By::Pad)
            return world.Get<InputMapping>().PadButtonChanged(1, buttons[size_t(button)], isDown);
        const InputCancasRoot* touch = InputCancasRoot::Instance();
        if (!touch)
            return;
        const GameObject* controls[]{touch->Dash, touch->Attack, touch->Throw, touch->btnPause};
        const GameObject& control = *controls[size_t(button)];
        if (!isDown)
            world.Get<Touches>().Up(2, MiddleOf(control));
        else if (control.IsActive())
            world.Get<Touches>().Down(2, MiddleOf(control));
    }
    void Press(FightButton button, double seconds = 0.05)
    {
        Hold(button, true);
        Wait(seconds);
        Hold(button, false);
        Wait(0.05);
    }

    // Makes one random input. It takes up to 1.5 seconds.
    void PressAnything()
    {
        const int choice = random.Range(0, 20);
        if (choice < 7) {
            const float angle = random.Range(0.0f, 6.28f);
            Walk({std::cos(angle), std::sin(angle)});
            Wait(random.Range(0.05f, 1.2f));
            if (random.Range(0, 5) > 0)
                Walk(Vec2(0.0f));
        } else if (choice < 11) {
            Press(FightButton(random.Range(0, 4)), random.Range(0.02f, 0.6f));
        } else if (choice == 11) {
            world.Get<Screen>().TellBackground(true);
            playFrame();
            world.Get<Screen>().TellBackground(false);
        } else if (by == Person::By::Finger) {
            Swipe();
        } else if (by == Person::By::Keys) {
            constexpr Key keys[]{Key::Return, Key::Escape, Key::Left, Key::Right, Key::Up, Key::Down,
                                 Key::I,      Key::H,      Key::Q,    Key::Tab,   Key::E,  Key::Backspace};
            const Key key = keys[random.Range(0, int(std::size(keys)))];
            world.Get<InputMapping>().KeyChanged(key, true);
            Wait(random.Range(0.02f, 0.4f));
            world.Get<InputMapping>().KeyChanged(key, false);
        } else {
            const auto button = PadButton(random.Range(0, int(PadButton::Count)));
            world.Get<InputMapping>().PadButtonChanged(1, button, true);
            Wait(random.Range(0.02f, 0.4f));
            world.Get<InputMapping>().PadButtonChanged(1, button, false);
        }
        Wait(random.Range(0.0f, 0.3f));
    }

    void ReleaseAll()
    {
        Walk(Vec2(0.0f));
        world.Get<Touches>().CancelAll();
        world.Get<InputMapping>().LoseFocus();
        playFrame();
    }

    // Returns the positions of all controls that a finger can press now, in pixels.
    std::vector<Vec2> Buttons() const
    {
        std::vector<Vec2> places;
        WidgetSnapshot sight;
        sight.Record();
        for (const Control* control : world.FindAll<Control>())
            if (control->IsUsable() && sight.At(MiddleOf(*control)) == control)
                places.push_back(MiddleOf(*control));
        return places;
    }

    // Does the next thing that the screen asks for: a step of the lesson, or a button on the way to a match.
    void DoAsShown()
    {
        const UIManager* ui = UIManager::Find();
        const InputCancasRoot* touch = InputCancasRoot::Instance();
        const bool isTaught = ui && ui->IsCurrent(MenuType::Teach) && touch;
        if (isTaught && touch->Joystick->IsActive()) {
            Walk(Normalized(SpawnArea::OfFirstPlayer().center->Position2D() - Me().Position2D()));
            return playFrame();
        }
        Walk(Vec2(0.0f));
        if (isTaught && touch->Dash->IsActive())
            Press(FightButton::Dash);
        else if (ui && !isTaught)
            PressNextButton();
        Wait(0.3);
    }

    bool IsPlaying() const
    {
        return UIManager::Exists() && UIManager::Instance().IsCurrent(MenuType::Game) &&
               GameManager::IsPlaying() && !SettingsManager::Instance().IsTeaching();
    }

    // Follows the screen into a match whose controls all work. Returns what is wrong, or an empty string.
    std::string ReachWholeMatch(double seconds = 60.0)
    {
        std::string trouble = "No match has begun";
        for (const double end = world.clock.real + seconds; world.clock.real < end && !trouble.empty();) {
            DoAsShown();
            if (IsPlaying())
                trouble = FindDeadControl();
        }
        if (!trouble.empty() && UIManager::Exists() && UIManager::Instance().GetCurrentMenu())
            trouble += " (" + UIManager::Instance().GetCurrentMenu()->gameObject().Name() + ")";
        return trouble;
    }

    Random random;

private:
    // Tries all controls of a match with the player's device. Returns the first that is hidden or has no
    // effect, or an empty string.
    std::string FindDeadControl()
    {
        const InputCancasRoot& touch = *InputCancasRoot::Instance();
        for (const GameObject* control : {touch.Joystick.Get(), touch.Dash.Get(), touch.Attack.Get(),
                                          touch.Throw.Get(), touch.btnPause.Get(), touch.emoji.Get()})
            if (!control->IsActive())
                return control->Name() + " isn't shown";
        const PlayerInput& intents = *Me().playerInput;
        Walk({0.0f, 1.0f});
        const bool walks = Until([&] { return intents.inputMove.y > 0.5f || Me().IsDead(); }, 0.5);
        Walk(Vec2(0.0f));
        if (!walks)
            return "Walking has no effect";
        for (auto [button, intent] : {std::pair(FightButton::Dash, &PlayerInput::inputDash),
                                      std::pair(FightButton::Swing, &PlayerInput::inputAttack),
                                      std::pair(FightButton::Throw, &PlayerInput::inputThrowHeld)}) {
            Hold(button, true);
            const bool isHeard = Until([&] { return intents.*intent; }, 0.2);
            Hold(button, false);
            Wait(0.05);
            if (!isHeard)
                return fmt::format("FightButton {} has no effect", int(button));
        }
        Press(FightButton::Pause);
        if (!Until([] { return UIManager::Instance().IsCurrent(MenuType::Pause); }, 0.5))
            return "The pause button has no effect";
        Wait(0.3);
        if (!person.Press("Continue") || !Until([&] { return IsPlaying(); }, 1.0))
            return "The pause can't be ended";
        return "";
    }

    // Returns the keys that were chosen in the options, or else the default ones.
    static KeyBindings OwnKeys()
    {
        if (SettingsManager::Exists())
            if (const KeyBindings& own = SettingsManager::Instance().GameOptions.keyboardOneBindings;
                own.useCustomBindings)
                return own;
        return {.MoveUp = Key::W,
                .MoveRight = Key::D,
                .MoveDown = Key::S,
                .MoveLeft = Key::A,
                .Dash = Key::Space,
                .Swipe = Key::J,
                .Throw = Key::K};
    }

    Player& Me() const { return GameManager::Instance().getMyPlayer(); }

    void PushStick(Vec2 way)
    {
        Touches& touches = world.Get<Touches>();
        const InputCancasRoot* touch = InputCancasRoot::Instance();
        const GameObject* stick = touch ? touch->Joystick->Find("Ring") : nullptr;
        const bool isPushing = way != Vec2(0.0f) && stick && stick->IsActive();
        if (!isPushing) {
            if (std::exchange(isOnStick, false))
                touches.Up(1, Vec2(0.0f));
            return;
        }
        const Vec2 middle = MiddleOf(*stick);
        if (!std::exchange(isOnStick, true))
            touches.Down(1, middle);
        touches.Move(1, middle + way * 100.0f);
    }

    void Swipe()
    {
        const Vec2 size = world.Get<Screen>().Size();
        Touches& touches = world.Get<Touches>();
        const auto anywhere = [&] {
            std::vector<Vec2> places = Buttons();
            places.emplace_back(random.Range(0.0f, size.x), random.Range(0.0f, size.y));
            return places[size_t(random.Range(0, int(places.size())))];
        };
        const int finger = random.Range(0, 4);
        touches.Down(finger, anywhere());
        Wait(random.Range(0.0f, 0.3f));
        if (random.Range(0, 2) == 0)
            touches.Move(finger, anywhere());
        Wait(random.Range(0.0f, 0.3f));
        if (random.Range(0, 5) > 0)
            touches.Up(finger, anywhere());
    }

    void PressNextButton()
    {
        if (person.FindControl("BTN_NEXT"))
            person.Submit(); // keys and pads must confirm the fighter first
        for (const char* button :
             {"BTN_Continue", "Continue", "Close", "BTN_CLOSE", "Alone", "Rematch", "BTN_Fight", "BTN_READY",
              "BTN_ADD", "BTN_NEXT", "Gift", "Choose", "Single"})
            if (person.Press(button))
                return;
        if (person.FindControl("Advert")) // the chosen fighter is locked: goes back to choose another
            person.GoBack("Back");
        else if (UIManager::Instance().IsCurrent(MenuType::Options))
            person.GoBack("BTN_BACK");
    }

    World& world;
    const Person::By by;
    Person person;
    const std::function<void()> playFrame;
    bool isOnStick = false;
};
