// The first thing that the app does: it reads the user's settings, shows the logos one after another, loads
// the game scene behind the first and hands over to the menus.
#pragma once

#include "engine/object/Operations.h"
#include "engine/object/Template.h"

class UIRect;

class Startup : public Component, public Operable {
public:
    void OnStart() override;
    void OnClickNetWorkError();

    Ref<UIRect> spinner;            // turns while the game scene loads
    std::vector<Ref<UIRect>> logos; // in order, each with a CanvasGroup
    Ref<GameObject> networkError;   // tells that there can be no sound

    // Real seconds.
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
    void HandOver();
};
