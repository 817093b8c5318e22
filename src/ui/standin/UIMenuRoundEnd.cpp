#include "ui/standin/UIMenuRoundEnd.h"

#include "core/GameManager.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Selection.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"
#include "ui/standin/ScoreList.h"

COMPONENT(UIMenuRoundEnd)

void UIMenuRoundEnd::Init()
{
    ++ServerConfig::ins.mGameRounds;
    GameManager::Instance().UpdateMatchScoreTotals();
    if (scores)
        scores->text = ScoreList();
    Start(ShowScores());
}

Sequence UIMenuRoundEnd::ShowScores()
{
    co_await WaitReal(waitTime);
    GameManager& game = GameManager::Instance();
    bool isTeamMatch = SettingsManager::Instance().teamMatch;
    game.GiveRoundEndRank(isTeamMatch);
    if (onScores)
        onScores();
    SetDominance();
    UIResponse_Continue();
}

// Who lies ahead gets the weaker cards when powerups are dealt.
void UIMenuRoundEnd::SetDominance()
{
    GameManager& game = GameManager::Instance();
    if (!SettingsManager::Instance().teamMatch) {
        for (Player* player : game.players)
            player->isDominant = game.GetMatchScore(player->playerID).Rank < 3;
        ServerConfig::ins.isDominant = game.getMyPlayer().isDominant;
        return;
    }
    int own = game.getMyPlayer().team;
    int lead = game.GetMatchScore(own).Net() - game.GetMatchScore(3 - own).Net();
    for (Player* player : game.players)
        player->isDominant = player->team == own ? lead > 1 : lead < -1;
    ServerConfig::ins.isDominant = lead > 1;
}

void UIMenuRoundEnd::UIResponse_Continue()
{
    UIManager& ui = UIManager::Instance();
    const SettingsManager& settings = SettingsManager::Instance();
    size_t winners = GameManager::Instance().matchWinners.size();
    bool isOver = ServerConfig::ins.mGameOver || (!ServerConfig::ins.mRemoteMode && winners == 1) ||
                  settings.tieBreaker || (settings.showcaseMode && winners > 0);
    if (!isOver) {
        World::Current().Get<Selection>().sendNavigationEvents = false;
        Start(GoToNextRound());
        return;
    }
    ui.PopMenu(true);
    World::Current().Get<Selection>().sendNavigationEvents = true;
    if (UIMenuBase* end = ui.GetMenu(MenuType::MatchEnd))
        ui.PushMenu(*end, true);
}

Sequence UIMenuRoundEnd::GoToNextRound()
{
    GameManager& game = GameManager::Instance();
    if (game.matchWinners.size() > 1)
        SettingsManager::Instance().tieBreaker = true;
    if (game.abortLoading)
        co_return;
    co_await game.LoadNextRound();
    if (game.gameState != GameState::Loading)
        co_return;
    game.StartRound(false);
    UIManager::Instance().PopMenu(true);
    World::Current().Get<Selection>().sendNavigationEvents = true;
}
