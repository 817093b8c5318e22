// Which control has the focus, and how keys and pads move it. Only input players that are marked as playing
// are heard. A finger hides the focus, the next key shows it again before it does anything.
#pragma once

#include "engine/ui/Control.h"

class InputMapping;

class Selection : public Service {
public:
    explicit Selection(World& world);

    GameObject* Selected() const; // none, or an active object
    void Select(GameObject* object, By by = By::Code);
    // For a fresh menu: the preferred object, else the menu's own first one, else the first control that can
    // have the focus; nothing after a touch.
    void SelectFirst(GameObject* preferred = nullptr);

    // Keys and pads move among the controls under this object only; none: nowhere.
    void NavigateIn(GameObject* menu);
    bool HasMenu() const { return menu; }
    Ref<GameObject> first; // of the menu
    // What lies over the menu without driving: reached straight ahead only.
    std::vector<Ref<GameObject>> beside;
    bool IsBeside(const GameObject& object) const;
    // What opens over the menu, such as a list, has the keys until it is switched off; cancel calls this. A
    // newer menu takes them for as long as it is there, but not from what has a canvas of its own.
    void NavigateOver(GameObject& part, std::function<void()> onCancel);
    bool Reaches(const GameObject& object) const;
    // While somebody keeps a hold, keys and pads do nothing in the menu that this is a part of, or in all
    // menus under it. Fingers always do, and what comes over that menu has its keys.
    using Hold = std::shared_ptr<const Ref<GameObject>>;
    [[nodiscard]] Hold HoldKeys(GameObject& part);
    bool HearsKeys() const;

    // The last input came from a key or a pad, so the focus shows.
    bool ShowsFocus() const { return showsFocus; }
    void HideFocus() { Show(false); } // as a finger does

    // A playing player pressed this action in this frame, and no control has used it up.
    bool WasPressed(std::string_view action) const;
    bool IsAskedBack() const; // by a playing player, or by Escape, which is also a phone's own button

    void Advance(); // each frame, and again once somebody else drives the menus: his press counts

private:
    bool IsPressed(std::string_view action) const;
    void RememberPress(bool moves);
    void Show(bool shows);
    void Move(Way way);
    Way WayPressed(float realDelta);

    World& world;
    InputMapping& input;
    GameObject* Within() const;

    Ref<GameObject> selected, menu, over, coveredMenu;
    std::function<void()> cancelOver;
    bool showsFocus = false, knowsFocus = false; // he led it there, or has pressed what has it
    bool isCancelUsed = false, isSubmitUsed = false;
    std::vector<std::weak_ptr<const Ref<GameObject>>> holds;
    Way held = Way::None;
    float untilRepeat = 0.0f;
};
