#include "engine/render/ReplayRecorder.h"

#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "engine/render/Gif.h"
#include "engine/render/RenderWorld.h"

#include <atomic>
#include <thread>

COMPONENT(ReplayRecorder)

struct ReplayRecorder::Saving {
    int id = 0;
    std::string path, problem;
    std::vector<SharedPicture> pictures;
    std::atomic<float> share = 0.0f;
    std::atomic<bool> isOver = false; // the thread has finished
    std::thread thread;

    ~Saving()
    {
        if (thread.joinable())
            thread.join();
    }
};

ReplayRecorder::ReplayRecorder() = default;
ReplayRecorder::~ReplayRecorder() = default;

void ReplayRecorder::FlushMemory()
{
    frames.clear();
}
void ReplayRecorder::Record()
{
    isRecording = true;
}
void ReplayRecorder::Pause()
{
    isRecording = false;
}

void ReplayRecorder::OnFrame()
{
    if (saving) {
        if (onFileSaveProgress)
            onFileSaveProgress(saving->id, saving->share);
        if (saving->isOver) {
            std::unique_ptr<Saving> done = std::move(saving);
            done->thread.join();
            if (!done->problem.empty())
                Log::Error("The replay could not be saved: {0}", done->problem);
            if (done->problem.empty() && onFileSaved)
                onFileSaved(done->id, done->path);
            else if (!done->problem.empty() && onFileFailed)
                onFileFailed(done->id);
        }
    }

    // Uses real time, so that slow motion is slow in the replay, too.
    const float apart = 1.0f / picturesEachSecond;
    sinceLast += GameClock().realDelta;
    if (!isRecording || sinceLast < apart)
        return;
    sinceLast = std::min(sinceLast - apart, apart); // the rest counts, or the replay would run too fast
    const float aspect = World::Current().Get<Screen>().Aspect();
    const Vec2 shown = glm::round(glm::sqrt(size.x * size.y * Vec2(aspect, 1.0f / aspect)));
    Ref<ReplayRecorder> self = this;
    World::Current().Get<RenderWorld>().Capture(true, shown, [self](Picture picture) {
        if (!self || !self->isRecording)
            return;
        if (!self->frames.empty() && self->frames.back()->width != picture.width)
            self->frames.clear(); // the phone was turned, and a GIF has only one size
        self->frames.push_back(std::make_shared<const Picture>(std::move(picture)));
        while (float(self->frames.size()) > self->picturesEachSecond * self->secondsKept)
            self->frames.pop_front();
    });
}

void ReplayRecorder::Save(std::string path)
{
    if (saving || frames.empty()) {
        Log::Warning(saving ? "A replay is being saved already" : "There is no replay to save");
        return;
    }
    saving = std::make_unique<Saving>();
    saving->id = ++lastId;
    saving->path = std::move(path);
    saving->pictures.assign(frames.begin(), frames.end());
    auto palette = std::make_shared<GifPalette>(saving->pictures);
    if (onProcessingDone)
        onProcessingDone(saving->id);
    saving->thread = std::thread([&save = *saving, palette, each = 1.0f / picturesEachSecond] {
        std::string gif = WriteGif(save.pictures, *palette, each, [&](float share) { save.share = share; });
        if (!StoredFiles::Write(save.path, gif, &save.problem) && save.problem.empty())
            save.problem = "the file can't be written";
        save.isOver = true;
    });
}
