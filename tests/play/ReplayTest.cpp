#include "app/MatchRunner.h"
#include "arena/GIFRecorder.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "engine/data/StoredFiles.h"
#include "engine/render/Painter.h"
#include "engine/ui/LivePicture.h"
#include "fighters/Player.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIButtonReplay.h"
#include "ui/screens/UIMenuOptions.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/widgets/UIButton.h"

#include <gtest/gtest.h>

namespace {

// A match that is drawn and recorded.
struct Replay : testing::Test {
    void SetUp() override
    {
        setenv("XDG_DOCUMENTS_DIR", StoredFiles::Folder().c_str(), 1);
        ASSERT_TRUE(match.device);
        SettingsManager::Instance().GameOptions.recordReplays = true;
        match.Begin(Plan());
        recorder = match.Game().gifRecorder;
        ASSERT_TRUE(recorder);
    }
    template <class Condition>
    void RunUntil(Condition condition, int frames, double seconds = 1.0 / 60.0)
    {
        for (int i = 0; i < frames && !condition(); ++i)
            match.Frame(seconds);
        EXPECT_TRUE(condition());
    }

    static MatchPlan Plan()
    {
        MatchPlan plan;
        plan.level = "Chopping_Board";
        plan.menus = MatchPlan::Menus::manual;
        return plan;
    }
    static GameSetup Small()
    {
        UseGameContent();
        return {.screen = DeviceOptions{.size = {400.0f, 180.0f}, .hasWindow = false}}; // a phone's shape
    }
    MatchRunner match{Small()};
    GIFRecorder* recorder = nullptr;
};

TEST_F(Replay, IsSavedAsAGifThatOtherProgramsCanRead)
{
    RunUntil([&] { return match.Game().gameState == GameState::Playing; }, 3000);
    for (Player* player : match.Game().players) // otherwise the round may end too early
        player->SetIsInvulnerable(true);
    const auto& frames = recorder->recorder->Frames();
    RunUntil([&] { return frames.size() >= 45; }, 3000); // the recorder keeps no more
    EXPECT_NEAR(float(frames.back()->width) / float(frames.back()->height), 400.0f / 180.0f, 0.01f);
    match.Game().PauseAndBakeRecording();
    EXPECT_TRUE(recorder->m_IsSaving);
    recorder->SaveRecordingToDisk(); // a second press does nothing
    RunUntil([&] { return !recorder->m_IsSaving; }, 100000, 0.0001);
    EXPECT_FLOAT_EQ(recorder->m_Progress, 1.0f);
    std::string gif = StoredFiles::Read(recorder->m_LastFile).value_or("");
    EXPECT_LT(gif.size(), 8u << 20);
    // An independent program must be able to read the file.
    std::string list = recorder->m_LastFile + ".txt";
    EXPECT_EQ(std::system(fmt::format("giftext '{}' > '{}'", recorder->m_LastFile, list).c_str()), 0);
    std::string description = StoredFiles::Read(list).value_or("");
    EXPECT_NE(description.find("Image #45"), std::string::npos) << description.substr(0, 500);
    if (const char* keep = std::getenv("KEEP_REPLAY"))
        StoredFiles::Write(keep, gif);
}

TEST_F(Replay, IsNoFasterThanTheMatchAtAnyFrameRate)
{
    RunUntil([&] { return match.Game().gameState == GameState::Playing; }, 3000);
    for (Player* player : match.Game().players)
        player->SetIsInvulnerable(true);
    for (double framesPerSecond : {50.0, 20.0}) {
        recorder->StartRecording();
        for (int frame = 0; frame < int(2.0 * framesPerSecond); ++frame)
            match.Frame(1.0 / framesPerSecond);
        EXPECT_NEAR(int(recorder->recorder->Frames().size()), 30, 2) << framesPerSecond;
    }
}

TEST_F(Replay, PlaysOnTheScoreScreenAndIsSavedOnce)
{
    auto* scores = UIManager::Instance().GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd);
    RunUntil([&] { return recorder->recorder->Frames().size() >= 8; }, 3000);
    match.Game().EndRound(true);
    RunUntil([&] { return scores->replayButton->IsActiveAndEnabled(); }, 3000);
    auto first = scores->replayScreen->picture;
    RunUntil([&] { return scores->replayScreen->picture != first; }, 60);

    UIButtonReplay& button = *scores->replayButton;
    button.Click();
    EXPECT_TRUE(button.replayStartedSaving);
    RunUntil([&] { return button.replaySaved; }, 100000, 0.0001);
    std::string file = recorder->m_LastFile;
    EXPECT_TRUE(StoredFiles::Read(file).has_value());
    button.Click();
    EXPECT_FALSE(button.replayStartedSaving);

    // If the file can't be written, the player can try again.
    button.PrepareThumbnailReplay();
    setenv("XDG_DOCUMENTS_DIR", "/dev/null", 1);
    button.Click();
    RunUntil([&] { return !button.replayStartedSaving; }, 100000, 0.0001);
    EXPECT_FALSE(button.replaySaved);
    EXPECT_TRUE(button.isInteractable);
    EXPECT_EQ(recorder->m_LastFile, file);
}

// The recorded frames must be freed, as they take more than 20 MB.
TEST_F(Replay, IsFreedOnceItCanNoLongerBeSaved)
{
    constexpr double frame = 0.05;
    GameManager& game = match.Game();
    UIManager& ui = UIManager::Instance();
    auto* scores = ui.GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd);
    const auto showScores = [&] {
        game.EndRound(true);
        RunUntil([&] { return scores->replayButton->thumbnailReplay->picture != nullptr; }, 1000, frame);
        RunUntil([&] { return scores->replayButton->IsActiveAndEnabled(); }, 1000, frame);
    };
    const std::pair<const char*, std::function<void()>> ways[]{
        {"left in a pause",
         [&] {
             ui.Pause(nullptr);
             ui.QuitMatch(true, 1);
         }},
        {"cancelled", [&] { ui.QuitMatch(false, 0); }},
        {"left while it is saved",
         [&] {
             showScores();
             scores->replayButton->Click();
             scores->UIResponse_Quit();
             RunUntil([&] { return !recorder->m_IsSaving; }, 100000, 0.0001);
             EXPECT_TRUE(StoredFiles::Read(recorder->m_LastFile).has_value());
         }},
        {"at the match's end",
         [&] {
             Scoreboard::Instance().matchWinners = {0};
             showScores();
             scores->continueButton->Click();
             RunUntil([&] { return !LevelManager::Instance().level; }, 1000, frame);
         }},
        {"recording switched off",
         [&] { ui.GetMenu<UIMenuOptions>(MenuType::Options)->OnChangeRecordReplays(0); }},
    };
    for (const auto& [name, leave] : ways) {
        SCOPED_TRACE(name);
        if (game.players.empty())
            match.Begin(Plan());
        const auto& frames = recorder->recorder->Frames();
        RunUntil([&] { return frames.size() >= 8; }, 1000, frame);
        const std::vector<std::weak_ptr<const Picture>> pictures(frames.begin(), frames.end());
        leave();
        for (int i = 0; i < 20; ++i)
            match.Frame(frame);
        EXPECT_TRUE(frames.empty()); // the lobby must not be recorded either
        match.Quit();
        match.Frame();
        EXPECT_TRUE(std::ranges::all_of(pictures, [](const auto& picture) { return picture.expired(); }));
    }
}

// Without a recording, the scores show a picture of the moment that decided the round or the match, even if
// several fighters are alive then.
TEST_F(Replay, IsReplacedByAStillPictureIfRecordingIsOff)
{
    SettingsManager::Instance().GameOptions.recordReplays = false;
    GameManager& game = match.Game();
    auto* scores = UIManager::Instance().GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd);
    std::shared_ptr<const Picture> before;
    for (bool endsMatch : {false, true}) {
        RunUntil([&] { return game.gameState == GameState::Playing; }, 3000);
        if (endsMatch)
            game.Start(game.EndMatch());
        else
            game.AddGoldenDiscPoint(*game.players[0]);
        RunUntil([&] { return scores->continueButton->IsActiveAndEnabled(); }, 3000);
        EXPECT_NE(scores->replayScreen->picture, before);
        before = scores->replayScreen->picture;
        scores->continueButton->Click();
    }
}

} // namespace
