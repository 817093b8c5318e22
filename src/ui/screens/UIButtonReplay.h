// Offers the last moments of a round as a small moving picture, and shows how far saving them is.
#pragma once

#include "ui/widgets/UIButton.h"

class LivePicture;
class LocalizedText;

class UIButtonReplay : public UIButton {
public:
    void PrepareThumbnailReplay(); // something new to save
    void ThumbnailReplayReady();
    void SaveReplay(); // its pictures are being prepared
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
