// What every menu is to the menu manager: one class, and one template in content, "Menu" and its type's name:
//
//     template MenuPause from Menu
//         UIMenuPause
//         - Wrapper
//             + Title text=ui_pause
//
// The manager makes it when somebody first asks for it, and keeps it. Menus run on real time: play stands
// still under them.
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

    // The manager calls these; an override calls the base's first, unless it replaces it.
    virtual void Setup();                     // once, before it is first shown
    virtual void Init();                      // each time it is shown
    virtual void UpdateMasterButtonPrompts(); // somebody else drives the menus now
    virtual void Suspend();                   // another menu covers it
    virtual void Resume();                    // it is current again; also when nothing covered it
    virtual void Cleanup();                   // it is about to be hidden; may come several times

    virtual void ZoomInWrapper(); // a small jump towards the player; menus call it when they open
    void FadeIn();                // from nothing, in 0.15 s
    void Fade(float to, float seconds, Ease ease = Ease::OutQuad);
    virtual void UIResponse_Close();
    virtual void OnBack() { UIResponse_Close(); } // a key, a pad or the phone asks for the way back
    bool IsOpen() const;                          // also while others cover it
    Sequence Closed(); // waits for its end; whatever comes to lie over it changes nothing

    MenuType MenuID{};      // the manager's word for it; content names those that the scene holds
    float startPosZ = 0.0f; // depth among menus: a smaller one lies in front, of equals the last shown
    bool isPassive = false; // an overlay that leaves keys, pads and Escape to what lies below
    Ref<GameObject> initialSelection, lastSelection;
    std::vector<Ref<GameObject>> masterButtonPrompts; // of whoever drives the menus; unless named, all it has
    Ref<UIRect> wrapper;                              // its part "Wrapper"
    Ref<CanvasGroup> canvasGroup;

    FIELDS(UIMenuBase, MenuID, startPosZ, isPassive, initialSelection, masterButtonPrompts)
    OPERATIONS(UIMenuBase, UIResponse_Close)
};
