// The title. When it is first shown in a run it also loads what the game is made of, asks for the login and
// begins the tutorial if that is due. Later it waits for a press and leads to the main menu.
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
    void OnBack() override {} // there is nothing before it

    void UIResponse_Begin();     // to the main menu
    void UIResponse_StartOne();  // to the lobby: to play alone,
    void UIResponse_StartMore(); // or with others

    Ref<GameObject> logo, buttonPrompt;
    Ref<Animator> splashCameraAnimator, logoAnimator; // each with a trigger "Go"
    std::vector<Ref<GameObject>> btns;                // usable once all is loaded
    Ref<GameObject> noviceGuidance;                   // for whoever is here for the first time
    Ref<UIRect> sliderProgress; // as wide as what is loaded; shown and hidden with what it fills
    Ref<Text> sliderProgressText, versionText;

    static constexpr float submitDelay = 0.2f; // real seconds

    FIELDS_AFTER(UIMenuBase, UIMenuSplash, logo, buttonPrompt, splashCameraAnimator, logoAnimator, btns,
                 noviceGuidance, sliderProgress, sliderProgressText, versionText)
    OPERATIONS_AFTER(UIMenuBase, UIMenuSplash, UIResponse_Begin, UIResponse_StartOne, UIResponse_StartMore)

private:
    enum class Load { Due, Running, Done };

    Sequence Intro();
    Sequence GoOn();
    Sequence AwaitLesson();
    void ShowProgress();
    void SetProgress(float percent, const std::string& text);
    void ChooseMode(bool isOnline);
    void OpenLobby();

    // The load, in this order.
    void LoadArchives();
    void OnArchive(WebResult result, const WebAnswer& answer);
    void LoadCharacters();
    void HandOver();
    void RoleInit();
    void OnFailure(const std::string& problem);

    Load load = Load::Due;
    int loadAssetCount = 0;         // archives loaded
    std::optional<double> loadTime; // when the first answer came, in real time
    bool allowInput = true;
    bool isCovered = false;              // by another menu
    SequenceHandle introRoutine, lesson; // the second while the first lesson is on its way
    SoundInstance logoRiser;
};
