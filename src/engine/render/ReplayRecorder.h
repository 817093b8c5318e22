// Records the last seconds of the match camera's picture, and saves them as an animated GIF. The file is
// written by another thread, but all callbacks run on the main thread.
#pragma once

#include "engine/object/World.h"
#include "engine/render/Picture.h"

#include <deque>

class ReplayRecorder : public Component {
public:
    Vec2 size{480.0f, 270.0f}; // of a picture; with another aspect ratio, it has as many pixels
    float picturesEachSecond = 15.0f;
    float secondsKept = 3.0f;

    void FlushMemory();
    void Record(); // begins or continues
    void Pause();  // keeps what was recorded
    const std::deque<SharedPicture>& Frames() const { return frames; }

    // Saves the recording to a file. While another save is running, or if nothing was recorded,
    // it only logs a warning.
    void Save(std::string path);

    std::function<void(int id)> onProcessingDone; // writing of the file begins
    std::function<void(int id, float share)> onFileSaveProgress;
    std::function<void(int id, const std::string& path)> onFileSaved;
    std::function<void(int id)> onFileFailed;

    void OnFrame() override;

    FIELDS(ReplayRecorder, size, picturesEachSecond, secondsKept)

    ReplayRecorder();
    ~ReplayRecorder() override; // waits until a file that is being written is finished

private:
    struct Saving;
    std::unique_ptr<Saving> saving;
    std::deque<SharedPicture> frames;
    float sinceLast = 0.0f;
    int lastId = 0;
    bool isRecording = false;
};
