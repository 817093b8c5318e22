// Records the last seconds of a round from the match camera and saves them as an animated GIF. The screen at
// the end of a round shows the progress.
#pragma once

#include "engine/render/ReplayRecorder.h"

class GIFRecorder : public Component {
public:
    void StartRecording(); // discards what was recorded before
    void PauseRecording();
    void UnPauseRecording();
    void StopRecording(); // also discards the recording
    void SaveRecordingToDisk();

    Ref<ReplayRecorder> recorder; // on the same object
    float m_Progress = 0.0f;      // 0.05 to 1 while the file is written
    std::string m_LastFile;       // full path of the file saved last
    bool m_IsSaving = false;
    bool isCreatingPalette = false; // while SaveRecordingToDisk prepares the file

    void OnCreated() override;
    void OnFrame() override;

private:
    static std::string NewFileName();

    double time = 0.0; // when SaveRecordingToDisk was called
    bool saveStarted = false;
    int m_lastID = 0;
};
