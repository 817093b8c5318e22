// The start-up scene: loads the settings, shows the logos, loads the game scene behind the first one, and
// then opens the menus.
#pragma once

#include "engine/object/Operations.h"
#include "engine/object/Template.h"

class UIRect;

class Startup : public Component, public Operable {
public:
    void OnStart() override;
    void OnClickNetWorkError();

    Ref<UIRect> spinner;            // rotates while the game scene is loading
    std::vector<Ref<UIRect>> logos; // in the order in which they are shown; each has a CanvasGroup
    Ref<GameObject> networkError;   // shown if the sound can't be loaded

    // All in real seconds.
    static constexpr float logoInitialDelay = 0.5f;
    static constexpr float logoDisplayDuration = 0.7f;
    static constexpr float showDuration = 0.3f;
    static constexpr float hideDuration = 0.3f;
    static constexpr float pauseBetweenLogosDuration = 0.05f;

    FIELDS(Startup, spinner, logos, networkError)
    OPERATIONS(Startup, OnClickNetWorkError)

private:
    Sequence ShowLogos();
    Sequence ShowLogo(Ref<UIRect> logo);
    Sequence HideLogo(Ref<UIRect> logo);
    Sequence LoadGameScene();
    void OpenMenus();
};
