// Keeps the last seconds of what the match camera shows, and saves them as a picture that moves. The file is
// put together beside the game, on a thread of its own; all callbacks come on the main thread.
#pragma once

#include "engine/object/World.h"
#include "engine/render/Picture.h"

#include <deque>

class ReplayRecorder : public Component {
public:
    Vec2 size{480.0f, 270.0f}; // of a picture; on a screen of another shape it has as many pixels
    float picturesEachSecond = 15.0f;
    float secondsKept = 3.0f;

    void FlushMemory();
    void Record(); // begins, or goes on
    void Pause();  // what was recorded stays
    const std::deque<SharedPicture>& Frames() const { return frames; }

    // Refused with a warning while another save is under way, or with nothing recorded.
    void Save(std::string path);

    std::function<void(int id)> onProcessingDone; // the file is being written
    std::function<void(int id, float share)> onFileSaveProgress;
    std::function<void(int id, const std::string& path)> onFileSaved;
    std::function<void(int id)> onFileFailed;

    void OnFrame() override;

    FIELDS(ReplayRecorder, size, picturesEachSecond, secondsKept)

    ReplayRecorder();
    ~ReplayRecorder() override; // a file under way is finished first

private:
    struct Saving;
    std::unique_ptr<Saving> saving;
    std::deque<SharedPicture> frames;
    float sinceLast = 0.0f;
    int lastId = 0;
    bool isRecording = false;
};
