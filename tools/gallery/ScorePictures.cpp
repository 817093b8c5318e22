#include "tools/gallery/ScorePictures.h"

#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Device.h"
#include "engine/render/Painter.h"
#include "fighters/Player.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/ServerEnums.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/widgets/UIButton.h"

namespace {

// A match of six fighters with made-up scores and a made-up winner.
class ScoreStage {
public:
    ScoreStage(const std::filesystem::path& into, const MenuStage::Shape& screen, GameMode mode)
        : folder(into), shape(screen)
    {
        if (!runner.device)
            return;
        runner.world.Get<Screen>().SetInsets({shape.notch, 0.0f, shape.notch, 0.0f});
        MatchPlan plan;
        plan.fighters = 6;
        plan.mode = mode;
        plan.menus = MatchPlan::Menus::manual;
        plan.includeTutorial = false;
        runner.Begin(plan);
        RunUntil([&] { return runner.Game().gameState == GameState::Playing; });
    }
    ~ScoreStage()
    {
        ServerConfig::ins = {};
        PlayerManager::Instance().ClearPlayer();
    }

    void GoOnline()
    {
        PlayerManager& room = PlayerManager::Instance();
        for (Player* player : runner.Game().players) {
            room.AddPlayer({100 + player->playerID, player->playerID,
                            GamerBundle{500 + player->playerID, "Maximiliane", 0, 0}, 0, 0});
            player->userInfo = room.players.back();
        }
        ServerConfig::ins.mRemoteMode = true;
        ServerConfig::ins.mSelectModeTime = 60.0f;
        // Updates the names in the rows of the scores, since the players got theirs only now.
        UIManager::Instance().GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd)->ResetScores();
    }
    void EndRound()
    {
        int points = 3;
        for (auto& [row, score] : Scoreboard::Instance().matchScores)
            score.Points = points = points * 5 % 11;
        runner.Game().EndRound(true);
        RunUntil([] { return UIManager::Instance().IsCurrent(MenuType::RoundEnd); });
        runner.world.Run(25.0);
    }
    void DealCards()
    {
        Actor_SyncGameState_Ntt phase;
        phase.GameState = int(ServerGameState::Power);
        phase.IParam = 20000;
        MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt, phase);
        runner.world.Run(3.0);
    }
    void EndMatch()
    {
        ServerConfig::ins.mGameOver = true;
        Scoreboard::Instance().matchWinners = {2};
        UIManager::Instance().GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd)->UIResponse_Continue();
    }
    template <class Condition>
    void RunUntil(Condition condition)
    {
        for (int i = 0; i < 6000 && !condition(); ++i)
            runner.Frame();
    }
    void Draw(std::string_view name)
    {
        runner.painter->Draw();
        std::string file = fmt::format("{}-{}-{}.png", name, shape.name, Localization::CurrentCode());
        isFine = isFine && runner.device->Read().Save((folder / file).string());
    }

    const std::filesystem::path& folder;
    const MenuStage::Shape& shape;
    MatchRunner runner{{.screen = DeviceOptions{.size = shape.size, .hasWindow = false},
                        .drawMode = GameSetup::DrawMode::OnDemand}};
    bool isFine = true;
};

bool DrawMatch(const std::filesystem::path& folder, const MenuStage::Shape& shape, GameMode mode,
               const std::string& language)
{
    StoredFiles::TemporaryStorage stored;
    ScoreStage stage(folder, shape, mode);
    if (!stage.runner.device)
        return false;
    Localization::SetLanguage(language);
    const std::string_view kind = NameOf(mode);
    const bool isOnline = mode == GameMode::golden;
    if (isOnline)
        stage.GoOnline();
    stage.EndRound();
    stage.Draw(fmt::format("Scores-{}", kind));
    if (isOnline) {
        stage.DealCards();
        stage.Draw("Scores-cards");
    }
    stage.EndMatch();
    auto* end = UIManager::Instance().GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd);
    stage.RunUntil([&] { return end->startTiming; });
    stage.runner.world.Run(0.3);
    stage.Draw(fmt::format("MatchEnd-{}", kind));
    UIManager& ui = UIManager::Instance();
    stage.RunUntil([&] {
        if (UIMenuBase* won = ui.FindMenu(MenuType::Unlocked); won && ui.IsOverlayMenu(won))
            ui.RemoveAllOverlayMenu(true);
        return end->rematchButton->IsActiveAndEnabled();
    });
    stage.runner.world.Run(0.5);
    stage.Draw(fmt::format("Results-{}", kind));
    return stage.isFine;
}

} // namespace

bool DrawScores(const std::filesystem::path& folder, const MenuStage::Shape& shape)
{
    for (const std::string& language : Localization::Languages())
        for (GameMode mode : {GameMode::death, GameMode::team, GameMode::golden})
            if (!DrawMatch(folder, shape, mode, language))
                return false;
    return true;
}
