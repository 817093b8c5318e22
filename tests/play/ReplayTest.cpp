#include "arena/GIFRecorder.h"
#include "core/GameManager.h"
#include "core/MatchRunner.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Device.h"
#include "engine/render/Painter.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

// The last moments of a round are on disk when the round-end screen asks for them.
TEST(Replay, IsSavedAsAFile)
{
    UseGameContent();
    setenv("XDG_DOCUMENTS_DIR", StoredFiles::Folder().c_str(), 1);
    MatchRunner match(MatchRunner::Closed::Yes);
    DeviceOptions options;
    options.hasWindow = false;
    options.size = {320.0f, 180.0f};
    std::unique_ptr<Device> device = Device::Open(match.world, options);
    ASSERT_TRUE(device);
    Painter painter(match.world);
    match.world.At(Stage::Draw, [&] { painter.Draw(); });
    match.Open();
    SettingsManager::Instance().GameOptions.recordReplays = true;
    MatchPlan plan;
    plan.level = "Chopping_Board";
    match.Begin(plan);
    GIFRecorder* recorder = match.Game().gifRecorder;
    ASSERT_TRUE(recorder);
    for (int i = 0; i < 3000 && recorder->recorder->Frames().size() < 8; ++i)
        match.Frame();
    recorder->PauseRecording();
    recorder->SaveRecordingToDisk();
    EXPECT_TRUE(recorder->m_IsSaving);
    recorder->SaveRecordingToDisk(); // a second press does nothing
    for (int i = 0; i < 100000 && recorder->m_IsSaving; ++i)
        match.world.Frame(0.0001);
    EXPECT_FLOAT_EQ(recorder->m_Progress, 1.0f);
    std::string gif = StoredFiles::Read(recorder->m_LastFile).value_or("");
    EXPECT_TRUE(gif.starts_with("GIF89a"));
    if (const char* keep = std::getenv("KEEP_REPLAY"))
        StoredFiles::Write(keep, gif);
}
