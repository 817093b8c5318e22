// Input of a player with one device: a finger, keys or a pad. Finds controls by their names, and presses them
// as that device does.
#pragma once

#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "ui/framework/UIManager.h"

#include <gtest/gtest.h>

// Returns the middle of the widget on the screen, in pixels.
inline Vec2 MiddleOf(const GameObject& widget)
{
    const UIRect& rect = *widget.Get<UIRect>();
    rect.UpdatePosition();
    return rect.LocalToScreen(rect.LocalArea().Middle());
}
inline Vec2 MiddleOf(const Control& control)
{
    return MiddleOf(control.gameObject());
}

class Person {
public:
    enum class By { Finger, Keys, Pad };

    using Keys = std::array<Key, 6>; // left, up, right, down, submit, back

    Person(World& where, By how, int ofPad = 1) : world(&where), by(how), pad(ofPad)
    {
        if (by == By::Pad)
            world->Get<InputMapping>().PadConnected(pad, "pad", "A pad", false);
    }
    Person(World& where, const Keys& ofKeyboard) : world(&where), by(By::Keys), keys(ofKeyboard) {}

    // Presses the control with this name in the current menu, or in an element shown over it, such as the
    // chat. Returns false if there is none, or if it is disabled or can't be reached.
    bool Press(std::string_view name)
    {
        WaitUntilPressesCount();
        Control* control = FindControl(name);
        for (; control && !world->Get<Touches>().IsIntended(*control); control = FindControl(name))
            world->Run(0.02);
        if (!control || !control->IsUsable())
            return false;
        if (by == By::Finger)
            return Touch(*control);
        if (!MoveTo(*control))
            return false;
        Push(Way::None);
        return true;
    }

    // Leaves a menu. A finger needs this button; keys and pads have a key of their own for it.
    bool GoBack(std::string_view button)
    {
        if (by == By::Finger)
            return Press(button);
        WaitUntilPressesCount();
        Send(keys[5], PadButton::East);
        return true;
    }

    // Presses submit with keys or a pad. Does nothing for a finger, which has no focus to submit.
    void Submit()
    {
        if (by != By::Finger)
            Push(Way::None);
    }

    Control* FindControl(std::string_view name) const
    {
        Control* found = nullptr;
        const auto search = [&](GameObject& menu) {
            menu.VisitTree(false, [&](const GameObject& part) {
                if (part.Name() == name && !found)
                    found = part.Get<Control>();
                return found != nullptr;
            });
        };
        if (UIMenuBase* menu = UIManager::Instance().GetCurrentMenu())
            search(menu->gameObject());
        for (GameObject* other : world->Get<Selection>().beside)
            if (other && !found)
                search(*other);
        return found;
    }

    // Presses an arrow, or submit for Way::None.
    void Push(Way way)
    {
        constexpr PadButton buttons[] = {PadButton::Left, PadButton::Up, PadButton::Right, PadButton::Down,
                                         PadButton::South};
        Send(keys[size_t(way)], buttons[size_t(way)]);
    }

private:
    // Waits until a press counts for what is shown now. For a moment after a press that has changed the
    // screen, further presses still count for what was there before.
    void WaitUntilPressesCount()
    {
        while (world->Get<Touches>().HasScreenChanged())
            world->Run(0.02);
    }

    bool Touch(Control& control)
    {
        const Vec2 at = MiddleOf(control);
        Touches& touches = world->Get<Touches>();
        if (touches.FindAt(at) != &control)
            return false;
        touches.Down(0, at);
        world->Run(0.05);
        touches.Up(0, at);
        world->Run(0.25);
        return true;
    }

    // Moves the focus to `target` with as few arrow presses as possible. Returns false if it can't get there.
    bool MoveTo(Control& target)
    {
        Selection& selection = world->Get<Selection>();
        if (const GameObject* touched = selection.Selected();
            !touched || !touched->Get<Control>() || touched->Get<Control>()->navigation == Navigation::None)
            Push(Way::Down); // brings the focus back after a touch
        GameObject* selected = selection.Selected();
        Control* start = selected ? selected->Get<Control>() : nullptr;
        std::vector<std::pair<Control*, size_t>> seen{{start, 0}};
        for (size_t i = 0; start && i < seen.size() && seen[i].first != &target; ++i)
            for (Way way : {Way::Left, Way::Up, Way::Right, Way::Down}) {
                Control* next = seen[i].first->FindNext(way);
                if (next &&
                    std::none_of(seen.begin(), seen.end(), [&](auto& at) { return at.first == next; }))
                    seen.emplace_back(next, i);
            }
        auto found = std::find_if(seen.begin(), seen.end(), [&](auto& at) { return at.first == &target; });
        if (found == seen.end())
            return false;
        std::vector<Control*> stops;
        for (size_t i = size_t(found - seen.begin()); i != 0; i = seen[i].second)
            stops.push_back(seen[i].first);
        for (; !stops.empty(); stops.pop_back()) {
            auto* at = selection.Selected()->Get<Control>();
            for (Way way : {Way::Left, Way::Up, Way::Right, Way::Down})
                if (at && at->FindNext(way) == stops.back()) {
                    Push(way);
                    break;
                }
        }
        return selection.Selected() == &target.gameObject();
    }

    void Send(Key key, PadButton button)
    {
        InputMapping& input = world->Get<InputMapping>();
        for (bool isDown : {true, false}) {
            if (by == By::Pad)
                input.PadButtonChanged(pad, button, isDown);
            else
                input.KeyChanged(key, isDown);
            world->Run(0.05);
        }
        world->Run(0.25); // buttons react to keys with a short delay
    }

    World* world;
    By by;
    int pad = 1;
    Keys keys{Key::Left, Key::Up, Key::Right, Key::Down, Key::Return, Key::Escape};
};
ENUM_NAMES(Person::By, Finger, Keys, Pad)
