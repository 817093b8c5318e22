// The button that saves the replay of a round. It shows the replay as a small animation, and the progress of
// saving it.
#pragma once

#include "ui/widgets/UIButton.h"

class LivePicture;
class LocalizedText;

class UIButtonReplay : public UIButton {
public:
    void PrepareThumbnailReplay(); // resets the button, so that a replay can be saved
    void ThumbnailReplayReady();
    void SaveReplay(); // shows that the replay is being prepared
    void OnReplayProcessingDone();
    void OnReplaySaved();
    void SetProgressBar(float progress);

    bool replayStartedProcessing = false;
    bool replayStartedSaving = false;
    bool replaySaved = false;

    Ref<LocalizedText> label;
    Ref<LivePicture> thumbnailReplay;
    Ref<GameObject> spinner, progressBar;

    FIELDS_AFTER(UIButton, UIButtonReplay, label, thumbnailReplay, spinner, progressBar)

private:
    void Allow(bool isAllowed);
};
