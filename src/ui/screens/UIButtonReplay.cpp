#include "ui/screens/UIButtonReplay.h"

#include "engine/ui/LivePicture.h"
#include "engine/ui/LocalizedText.h"
#include "ui/widgets/UIButtonStyle.h"

COMPONENT(UIButtonReplay)

void UIButtonReplay::Allow(bool isAllowed)
{
    isInteractable = isAllowed;
    Refresh();
}

void UIButtonReplay::PrepareThumbnailReplay()
{
    replayStartedProcessing = replayStartedSaving = replaySaved = false;
    ThumbnailReplayReady();
}

void UIButtonReplay::ThumbnailReplayReady()
{
    Allow(true);
    spinner->SetActive(false);
    thumbnailReplay->isVisible = true;
    label->SetTerm("ui_savereplay");
    SetProgressBar(0.0f);
    if (auto* style = Get<UIButtonStyle>())
        style->Bounce();
}

void UIButtonReplay::SaveReplay()
{
    replayStartedProcessing = true;
    label->SetTerm("ui_preparingreplay");
    Allow(false);
    spinner->SetActive(true);
}

void UIButtonReplay::OnReplayProcessingDone()
{
    replayStartedProcessing = false;
    replayStartedSaving = true;
    SetProgressBar(0.1f);
    label->SetTerm("ui_savingreplay");
}

void UIButtonReplay::OnReplaySaved()
{
    replayStartedProcessing = replayStartedSaving = false;
    replaySaved = true;
    label->SetTerm("ui_savedreplay");
    spinner->SetActive(false);
    Allow(true);
    SetProgressBar(1.0f);
}

void UIButtonReplay::SetProgressBar(float progress)
{
    progress = Clamp01(progress);
    progressBar->SetActive(progress > 0.0f);
    progressBar->SetLocalScale({progress, 1.0f, 1.0f});
}
