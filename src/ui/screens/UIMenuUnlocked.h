// Shows an unlocked character, or an unlocked hat on the character who can wear it. Call UnlockCharacter or
// UnlockHat first, then open the menu as an overlay.
#pragma once

#include "core/HatType.h"
#include "ui/framework/UIMenuBase.h"
#include "ui/widgets/UIPlayer.h"

class Particles;
class Player;
class UIMenuSpecialPackage;

// The model of the unlocked character, which appears with an animation.
class UIUnlockedPlayer : public UIPlayer {
public:
    using UIPlayer::SetupUIPlayer;
    void SetupUIPlayer(const Template* figure, HatType hat);
    void Show();

private:
    Ref<CanvasGroup> canvasGroup;
};

class UIMenuUnlocked : public UIMenuBase {
public:
    void UnlockCharacter(CharacterType character);
    void UnlockHat(CharacterType character, HatType hat);
    void Init() override;
    void OnDisabled() override;
    void UIResponse_Close() override;
    void ContinueOpen();        // shows the next hat of a package
    void UIResponse_EquipNow(); // the character wears the hat from now on, also in the current match

    Ref<UIRect> headerRT;
    Ref<Text> unlockedTitle, characterTitle;
    Ref<GameObject> continueButton, equipButton;
    CharacterType characterType = CharacterType::None;
    HatType hatType = HatType::None; // None: a character was unlocked
    Ref<UIUnlockedPlayer> uiPlayer;
    std::vector<Ref<UIRect>> backgroundCircles;
    Ref<Particles> appearPFX;
    Ref<UIMenuSpecialPackage> uISpecialPackage; // the package whose hats are shown one by one; null: none

    static constexpr float shortWaitTime = 0.2f;
    static constexpr float autoCloseDelay = 10.0f; // seconds until it closes itself after an online match

    FIELDS_AFTER(UIMenuBase, UIMenuUnlocked, headerRT, unlockedTitle, characterTitle, continueButton,
                 equipButton, uiPlayer, backgroundCircles, appearPFX)
    OPERATIONS_AFTER(UIMenuBase, UIMenuUnlocked, UIResponse_EquipNow)

private:
    Sequence IntroAnimation();
    Player* Wearer() const; // the player with this character in the current match; null: none
};
