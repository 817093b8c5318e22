// Records the last moments of a round from the match camera, and saves them as a picture that moves.
#pragma once

#include "engine/object/World.h"

class GIFRecorder : public Component {
public:
    void StartRecording(); // what was there is forgotten
    void PauseRecording();
    void UnPauseRecording();
    void SaveRecordingToDisk();
};
