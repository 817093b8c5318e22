// The base class of all menus. Each menu has a class that derives from it, and a template in content that is
// named "Menu" and the menu's type:
//
//     template MenuPause from Menu
//         UIMenuPause
//         - Wrapper
//             + Title text=ui_pause
//
// The menu manager creates the menu on first use, and keeps it. Menus run on real time, because game time
// stops while they are open.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/object/Operations.h"
#include "engine/object/Template.h"

class CanvasGroup;
class UIRect;
enum class MenuType : int; // MenuType.h lists them
std::span<const std::pair<std::string_view, int64_t>> NamesOf(MenuType);

class UIMenuBase : public Component, public Operable {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Menus;

    // Called by the menu manager. An override calls the base class first, unless it replaces its behaviour.
    virtual void Setup();                     // once, before the menu is first shown
    virtual void Init();                      // each time the menu is shown
    virtual void UpdateMasterButtonPrompts(); // another player or device controls the menus now
    virtual void Suspend();                   // another menu has opened over this one
    virtual void Resume();                    // this menu is current again, or has been all along
    virtual void Cleanup();                   // the menu is about to be hidden; may be called repeatedly

    virtual void ZoomInWrapper(); // a short zoom; menus call it when they open
    void FadeIn();                // from transparent to opaque in 0.15 s
    void Fade(float to, float seconds, Ease ease = Ease::OutQuad);
    virtual void UIResponse_Close();
    virtual void OnBack() { UIResponse_Close(); } // "back" was pressed on a key, a pad or the phone
    bool IsOpen() const;                          // also true while other menus cover it
    Sequence Closed();                            // ends when the menu is closed, not when it is covered

    MenuType MenuID{};      // set by the menu manager; for menus in the scene, by content
    float startPosZ = 0.0f; // depth: smaller values lie in front; if equal, the menu shown last
    bool isPassive = false; // an overlay that leaves keys, pads and Escape to the menu below
    Ref<GameObject> initialSelection, lastSelection;
    // Prompts for the player who controls the menus. By default all prompts in the menu.
    std::vector<Ref<GameObject>> masterButtonPrompts;
    Ref<UIRect> wrapper; // the child "Wrapper"
    Ref<CanvasGroup> canvasGroup;

    FIELDS(UIMenuBase, MenuID, startPosZ, isPassive, initialSelection, masterButtonPrompts)
    OPERATIONS(UIMenuBase, UIResponse_Close)
};
