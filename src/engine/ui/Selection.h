// Keeps which control has the focus, and moves it by keys and pads. Only input players with isPlaying count.
// A touch hides the focus, and the next key only shows it again.
#pragma once

#include "engine/ui/Control.h"

class InputMapping;

class Selection : public Service {
public:
    explicit Selection(World& world);

    GameObject* Selected() const; // null, or an active object
    void Select(GameObject* object, By by = By::Code);
    // Sets the focus to the preferred object, else to `first`. If neither is visible, nothing gets the focus
    // before the next key: any other control might do something that the player doesn't want. After a touch,
    // nothing gets it either, but the next key uses the same order.
    void SelectFirst(GameObject* preferred = nullptr);
    GameObject* SelectedOrNext() const; // also the preferred object that the next key after a touch selects

    // Limits keys and pads to the controls under this object; null: they reach none.
    void NavigateIn(GameObject* menu);
    bool HasMenu() const { return menu; }
    Ref<GameObject> first; // gets the focus first in this menu
    // Parts over the menu that keys can reach too, but only if they are straight ahead.
    PoolVector<Ref<GameObject>> beside;
    bool IsBeside(const GameObject& object) const;
    // Gives keys and pads to a part that opens over the menu, such as a list, until it is
    // deactivated. The cancel key calls `onCancel`. A newer menu takes them while it is open,
    // unless the part has a canvas of its own.
    void NavigateOver(GameObject& part, std::function<void()> onCancel);
    bool Reaches(const GameObject& object) const;
    // Disables keys and pads in the menu that contains this object, or in all menus under it, for as long as
    // the result is kept. Touches still work, and so do keys in another menu that opens over it.
    using Hold = std::shared_ptr<const Ref<GameObject>>;
    [[nodiscard]] Hold HoldKeys(GameObject& part);
    bool AcceptsKeys() const;

    // Whether the focus is visible, because the last input came from a key or pad.
    bool ShowsFocus() const { return showsFocus; }
    void HideFocus() { Show(false); } // as a touch does

    // Whether a playing player has pressed this action in this frame, and no control has used it.
    bool WasPressed(std::string_view action) const;
    bool WasBackPressed() const; // whether cancel or Escape was pressed; a phone's back button is Escape

    // Called each frame, and again when another player takes over the menus, so that their press counts.
    void Advance();

private:
    bool IsPressed(std::string_view action) const;
    void RememberPress(bool moves);
    void Show(bool shows);
    void Move(Way way);
    Way WayPressed(float realDelta);
    GameObject* FindAny() const; // the first control that can have the focus

    World& world;
    InputMapping& input;
    GameObject* NavigationRoot() const;

    Ref<GameObject> selected, menu, overlay, menuUnderOverlay;
    Ref<GameObject> next; // was preferred after a touch, so the next key selects it
    std::function<void()> onOverlayCancel;
    // `isFocusChosen`: the player has moved the focus to this control or pressed it, and so knows it.
    bool showsFocus = false, isFocusChosen = false;
    bool isCancelUsed = false, isSubmitUsed = false;
    std::vector<std::weak_ptr<const Ref<GameObject>>> holds;
    Way held = Way::None;
    float untilRepeat = 0.0f;
};
