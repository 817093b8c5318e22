// The title screen. When it is shown for the first time, it also loads the game's archives and characters,
// starts the login, and starts the tutorial if that is due. Later it waits for a press and leads to the main
// menu.
#pragma once

#include "engine/audio/Sound.h"
#include "engine/object/Template.h"
#include "services/WebResult.h"
#include "ui/framework/UIMenuBase.h"

class Animator;
class Text;

class UIMenuSplash : public UIMenuBase {
public:
    void Setup() override;
    void Init() override;
    void Suspend() override;
    void Resume() override;
    void OnBack() override {} // there is no menu to go back to

    void UIResponse_Begin();     // opens the main menu
    void UIResponse_StartOne();  // opens the lobby for local play
    void UIResponse_StartMore(); // opens the lobby, for online play if logged in
    // Whether the game or the tutorial match is still being loaded, so that no other match can start.
    bool IsLoading() const { return load != Load::Done || tutorialStart.IsRunning(); }

    Ref<GameObject> logo, buttonPrompt;
    Ref<Animator> splashCameraAnimator, logoAnimator; // each with a trigger "Go"
    std::vector<Ref<GameObject>> btns;                // enabled once everything is loaded
    Ref<GameObject> noviceGuidance;                   // shown only the first time that the game is started
    Ref<UIRect> sliderProgress; // its width shows the progress; its parent is visible while loading
    Ref<Text> sliderProgressText, versionText;

    static constexpr float submitDelay = 0.2f; // real seconds

    FIELDS_AFTER(UIMenuBase, UIMenuSplash, logo, buttonPrompt, splashCameraAnimator, logoAnimator, btns,
                 noviceGuidance, sliderProgress, sliderProgressText, versionText)
    OPERATIONS_AFTER(UIMenuBase, UIMenuSplash, UIResponse_Begin, UIResponse_StartOne, UIResponse_StartMore)

private:
    enum class Load { Due, Running, Done };

    Sequence Intro();
    Sequence OpenMainMenu();
    Sequence WaitForTutorial();
    void ShowProgress();
    void SetProgress(float percent, const std::string& text);
    void ChooseMode(bool isOnline);
    void OpenLobby();

    // Loading, in this order.
    void LoadArchives();
    void OnArchive(WebResult result, const WebAnswer& answer);
    void LoadCharacters();
    void FinishLoading();
    void RoleInit();
    void OnFailure(const std::string& problem);

    Load load = Load::Due;
    int loadAssetCount = 0;         // archives loaded so far
    std::optional<double> loadTime; // real time of BundleManager's first answer
    bool allowInput = true;
    bool isCovered = false; // another menu covers this one
    SequenceHandle introRoutine;
    SequenceHandle tutorialStart; // runs while the tutorial match is being started
    SoundInstance logoRiser;
};
