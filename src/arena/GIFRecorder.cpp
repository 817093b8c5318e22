#include "arena/GIFRecorder.h"

#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "settings/SettingsManager.h"

#include <chrono>
#include <ctime>

COMPONENT(GIFRecorder)

void GIFRecorder::OnCreated()
{
    recorder = Get<ReplayRecorder>();
    if (!recorder)
        recorder = gameObject().Add<ReplayRecorder>();
    recorder->onProcessingDone = [this](int id) {
        m_lastID = id;
        isCreatingPalette = false;
        m_IsSaving = saveStarted = true;
    };
    recorder->onFileSaveProgress = [this](int id, float share) {
        if (id == m_lastID)
            m_Progress = share * 0.95f + 0.05f;
    };
    recorder->onFileSaved = [this](int id, const std::string& path) {
        m_LastFile = path;
        if (id == m_lastID)
            m_IsSaving = isCreatingPalette = false;
    };
    recorder->onFileFailed = [this](int id) {
        if (id == m_lastID)
            m_IsSaving = isCreatingPalette = false;
    };
}

void GIFRecorder::OnFrame()
{
    if (saveStarted && !m_IsSaving) {
        Log::Info("Save time: {0}", GameClock().real - time);
        saveStarted = false;
    }
}

void GIFRecorder::StartRecording()
{
    if (SettingsManager::Instance().showcaseMode)
        return;
    recorder->FlushMemory();
    recorder->Record();
}

void GIFRecorder::PauseRecording()
{
    recorder->Pause();
}

void GIFRecorder::UnPauseRecording()
{
    recorder->Record();
}

void GIFRecorder::StopRecording()
{
    recorder->Pause();
    recorder->FlushMemory();
}

void GIFRecorder::SaveRecordingToDisk()
{
    if (SettingsManager::Instance().showcaseMode)
        return;
    m_Progress = 0.0f;
    Log::Info("Gif save process started!");
    time = GameClock().real;
    isCreatingPalette = true;
    recorder->Save(NewFileName());
    isCreatingPalette = false; // Save has either started or been refused
}

std::string GIFRecorder::NewFileName()
{
    auto now = std::chrono::system_clock::now();
    auto parts =
        std::chrono::duration_cast<std::chrono::microseconds>(now.time_since_epoch()).count() / 100 % 10000;
    std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    std::tm local{};
    localtime_r(&seconds, &local);
    char stamp[32] = {};
    std::strftime(stamp, sizeof stamp, "%Y%m%d%H%M%S", &local);

    std::filesystem::path documents = StoredFiles::Folder();
    if (const char* given = std::getenv("XDG_DOCUMENTS_DIR"); given && *given)
        documents = given;
    else if (const char* home = std::getenv("HOME"); home && *home)
        documents = std::filesystem::path(home) / "Documents";
    return (documents / "QuillatroveReplays" / fmt::format("Quillatrove-{}{:04}.gif", stamp, parts)).string();
}
