// A gift is shown: a character, or a hat on the one who may wear it. Whoever unlocked it prepares this first,
// then lays it over the others.
#pragma once

#include "core/HatType.h"
#include "ui/framework/UIMenuBase.h"
#include "ui/widgets/UIPlayer.h"

class Particles;
class Player;
class UIMenuSpecialPackage;

// The figure, which jumps in.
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
    void ContinueOpen();        // to the next hat of a package
    void UIResponse_EquipNow(); // the fighter of this match puts it on

    Ref<UIRect> headerRT;
    Ref<Text> unlockedTitle, characterTitle;
    Ref<GameObject> continueButton, equipButton;
    CharacterType characterType = CharacterType::None;
    HatType hatType = HatType::None; // None: it is the character that is new
    Ref<UIUnlockedPlayer> uiPlayer;
    std::vector<Ref<UIRect>> backgroundCircles;
    Ref<Particles> appearPFX;
    Ref<UIMenuSpecialPackage> uISpecialPackage; // whose hats are being shown

    static constexpr float shortWaitTime = 0.2f;
    static constexpr float patience = 10.0f; // of other people, in seconds

    FIELDS_AFTER(UIMenuBase, UIMenuUnlocked, headerRT, unlockedTitle, characterTitle, continueButton,
                 equipButton, uiPlayer, backgroundCircles, appearPFX)
    OPERATIONS_AFTER(UIMenuBase, UIMenuUnlocked, UIResponse_EquipNow)

private:
    Sequence IntroAnimation();
    Player* Wearer() const; // who plays that character now
};
