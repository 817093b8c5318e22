#include "ui/framework/UIMenuRoundTitles.h"

#include "arena/AudioManager.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "engine/animation/Tween.h"
#include "engine/render/Particles.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"

COMPONENT(UIMenuRoundTitles)

void UIMenuRoundTitles::Init()
{
    UIMenuBase::Init();
    HideString();
    ShowRoundTitles();
}

void UIMenuRoundTitles::Cleanup()
{
    UIMenuBase::Cleanup();
    titleSequence.clear();
    titlesShowing = false;
}

void UIMenuRoundTitles::ShowRoundTitles()
{
    titleSequence.clear();
    nextMoment = 0;
    elapsed = 0.0f;
    titlesShowing = true;

    float at = 0.0f;
    auto show = [&](RoundTitleType title, bool animateIn, float seconds) {
        titleSequence.push_back({at, [this, title, animateIn] { ShowString(title, animateIn); }});
        at += seconds;
    };
    auto hide = [&](float seconds) {
        titleSequence.push_back({at, [this] { HideString(); }});
        at += seconds;
    };
    const Level* level = LevelManager::Instance().level;
    if (level && level->isTutorialLevel) {
        show(RoundTitleType::WarmUp, true, 1.2f);
        hide(0.3f);
    } else if (SettingsManager::Instance().tieBreaker) {
        show(RoundTitleType::TieBreaker, true, 1.5f);
        show(RoundTitleType::FirstKillWins, false, 1.5f);
        hide(0.3f);
    }
    show(RoundTitleType::Ready, true, 1.0f);
    show(RoundTitleType::Go, true, 0.15f);
    titlesDuration = at;
    titleSequence.push_back({at, [this] { titlesShowing = false; }});
    at += 0.55f;
    titleSequence.push_back({at, [this] { OnTitleSequenceComplete(); }});
}

void UIMenuRoundTitles::OnFrame()
{
    while (nextMoment < titleSequence.size() && titleSequence[nextMoment].at <= elapsed) {
        auto action = titleSequence[nextMoment++].action;
        action();
    }
    // Limits long frames, as game time does, so that the titles keep in step with the rest of the opening.
    elapsed += std::min(GameClock().realDelta, float(Clock::LongestFrame));
}

// By now play has usually begun, with the touch controls on top of this menu. Then only the text is hidden.
void UIMenuRoundTitles::OnTitleSequenceComplete()
{
    HideString();
    if (UIManager::Instance().GetCurrentMenu() == this)
        UIResponse_Close();
}

void UIMenuRoundTitles::HideString()
{
    titleCanvas->SetEnabled(false);
}

void UIMenuRoundTitles::ShowString(RoundTitleType titleType, bool animateIn)
{
    titleCanvas->SetEnabled(true);
    titleText->text = fmt::format("{}!", NameOf(titleType));
    if (animateIn) {
        Tween::CompleteAll(*titleRoot);
        titleRoot->SetLocalScale(Vec3(1.0f));
        Tween::Scale(*titleRoot, Vec3(1.0f), 0.15f).From(Vec3(0.5f)).With(Ease::OutBack).InRealTime();
    }
    if (titleType == RoundTitleType::Go) {
        AudioManager::PlayOneShot("event:/ui/roundtitle_go");
        goPFX->SetShapeScale({titleText->PreferredWidth() * 0.5f, 1.0f, 1.0f});
        goPFX->Play();
    } else if (titleType != RoundTitleType::Ready) {
        AudioManager::PlayOneShot("event:/ui/roundtitle_other");
    }
}
