#include "input/HintBar.h"

#include "engine/animation/Animator.h"
#include "fighters/Player.h"

COMPONENT(HintBar)

void HintBar::Init(Player& newPlayer)
{
    player = newPlayer;
    hintCounter = {};
    currentHint = HintType::None;
    hintTimer = 0.0f;
}

void HintBar::HideHint(float delay)
{
    StopAllSequences();
    Start(Hide(delay));
}

Sequence HintBar::Hide(float delay)
{
    if (delay > 0.0f)
        co_await WaitReal(delay);
    if (anim) {
        anim->ResetTrigger("Show");
        anim->SetTrigger("Hide");
    }
    currentHint = HintType::None;
}
