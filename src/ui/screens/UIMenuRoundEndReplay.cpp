// Shows the last moments of a round behind its scores, and saves them as a file if the player wants to.
// Without a recording it shows a still picture of the deciding hit.
#include "arena/AudioManager.h"
#include "arena/GIFRecorder.h"
#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/LivePicture.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIButtonReplay.h"
#include "ui/screens/UIMenuRoundEnd.h"

namespace {

bool IsRecorded()
{
    return SettingsManager::Instance().GameOptions.recordReplays && GameManager::Instance().gifRecorder;
}

bool IsThrowHeld()
{
    for (const InputPlayer& player : World::Current().Get<InputMapping>().Players())
        if (player.GetButton("Throw"))
            return true;
    return false;
}

} // namespace

// Takes the picture a moment after the deciding hit, when its effect can be seen.
Sequence UIMenuRoundEnd::CaptureStill()
{
    co_await Wait(0.1f);
    World& world = World::Current();
    const Vec2 size = world.Get<Screen>().Size() * 0.5f; // half the resolution will do, since it is dimmed
    replayScreen->picture = world.Get<RenderWorld>().CaptureToShow(true, size);
}

void UIMenuRoundEnd::StartReplay()
{
    if (IsRecorded()) {
        const auto& frames = GameManager::Instance().gifRecorder->recorder->Frames();
        replayFrames.assign(frames.begin(), frames.end());
        if (replayFrames.empty()) {
            Log::Warning("replayRecorder.m_Frames was empty!");
            return;
        }
    }
    replayScreen->color.a = 0.0f;
    replayScreen->isVisible = true;
    replayIndex = 0;
    replayTime = 0.0f;
    replayIsPlaying = true;
}

void UIMenuRoundEnd::StopReplay()
{
    replayFrames.clear();
    replayIsPlaying = false;
    replayScreen->isVisible = false;
    // Not every round has a deciding hit, and an old picture must not appear behind the next scores.
    replayScreen->picture = replayButton->thumbnailReplay->picture = nullptr;
}

// Advances the replay. While a player holds the throw button, the scores are hidden, unless cards are shown.
void UIMenuRoundEnd::ShowReplay()
{
    if (!replayIsPlaying)
        return;
    const bool isWatched = IsThrowHeld() && !replayFrames.empty() && !AreCardsShown();
    const float delta = GameClock().realDelta, share = Clamp01(10.0f * delta);
    replayTargetAlpha = isWatched ? 0.8f : 0.5f;
    auto* group = wrapper->Get<CanvasGroup>();
    group->alpha += ((isWatched ? 0.0f : 1.0f) - group->alpha) * share;
    float& alpha = replayScreen->color.a;
    if (!isWatched && alpha < replayTargetAlpha)
        alpha = std::min(alpha + 0.5f * delta, replayTargetAlpha); // fades in slowly
    else
        alpha += (replayTargetAlpha - alpha) * share;

    if (replayFrames.empty() || GameManager::Instance().gameState == GameState::Paused)
        return;
    const float apart = 1.0f / GameManager::Instance().gifRecorder->recorder->picturesEachSecond;
    replayTime += delta;
    if (replayTime <= apart)
        return;
    replayTime = std::min(replayTime - apart, apart); // doesn't run faster after a long frame
    replayIndex %= replayFrames.size();
    replayScreen->picture = replayButton->thumbnailReplay->picture = replayFrames[replayIndex++];
}

void UIMenuRoundEnd::UIResponse_SaveReplay()
{
    if (replayButton->replaySaved || replayButton->replayStartedProcessing ||
        replayButton->replayStartedSaving)
        return;
    replayButton->SaveReplay();
    ShowContinue(false);
    GIFRecorder& recorder = *GameManager::Instance().gifRecorder;
    savedBefore = recorder.m_LastFile;
    recorder.SaveRecordingToDisk();
    OnReplayProcessingDone(); // if saving was refused, ShowSaving notices it
}

void UIMenuRoundEnd::OnReplayProcessingDone()
{
    replayButton->OnReplayProcessingDone();
    ShowContinue(!ServerConfig::ins.mRemoteMode && !AreCardsShown()); // continuing would deal new cards
    AudioManager::PlayOneShot("event:/ui/show");
}

void UIMenuRoundEnd::ShowSaving()
{
    if (!replayButton->replayStartedSaving)
        return;
    const GIFRecorder& recorder = *GameManager::Instance().gifRecorder;
    if (recorder.m_IsSaving) {
        replayButton->SetProgressBar(recorder.isCreatingPalette ? 0.05f : recorder.m_Progress);
    } else if (recorder.m_LastFile != savedBefore) {
        replayButton->OnReplaySaved();
    } else {
        replayButton->PrepareThumbnailReplay(); // the player can try again
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("ui_replayfailed"), 2.0f);
    }
}
