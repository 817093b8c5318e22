// Records the last moments of a round from the match camera, and saves them as a picture that moves. The
// round-end screen reads how far that is.
#pragma once

#include "engine/render/ReplayRecorder.h"

class GIFRecorder : public Component {
public:
    void StartRecording(); // what was there is forgotten
    void PauseRecording();
    void UnPauseRecording();
    void StopRecording(); // and what was there is forgotten
    void SaveRecordingToDisk();

    Ref<ReplayRecorder> recorder; // on the same object
    float m_Progress = 0.0f;      // 0.05 to 1 while the file is written
    std::string m_LastFile;       // the last one saved, with its folder
    bool m_IsSaving = false;
    bool isCreatingPalette = false; // before that

    void OnCreated() override;
    void OnFrame() override;

private:
    static std::string NewFileName();

    double time = 0.0; // when saving was asked for
    bool saveStarted = false;
    int m_lastID = 0;
};
