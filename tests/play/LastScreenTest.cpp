// Compares the last screen of a match with a log of what has happened in it.
#include "app/MatchRunner.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/MatchAward.h"
#include "core/Roster.h"
#include "core/Scoreboard.h"
#include "engine/data/Localization.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/ui/Graphic.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"
#include "tests/play/Tries.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/SettleUIPlayer.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/screens/UIMenuUnlocked.h"
#include "ui/screens/UIScoreRow.h"
#include "ui/widgets/UIButton.h"

namespace {

class WatchedMatch {
public:
    explicit WatchedMatch(int seed)
    {
        MatchPlan plan;
        plan.seed = seed;
        plan.mode = GameMode(seed % 3);
        plan.fighters = 2 + seed % 5;
        plan.hasHuman = seed % 2 == 0;
        plan.includeTutorial = false;
        plan.menus = MatchPlan::Menus::manual;
        plan.rules = [seed](MatchSettings& rules) {
            rules.matchLength = MatchLength(seed / 3 % 3);
            rules.victoryConditionDeathMatch =
                seed / 9 % 2 == 0 ? VictoryCondition::Kills : VictoryCondition::Survival;
        };
        runner.Begin(plan);
        world.At(Stage::Steps, [this] { RecordDeaths(true); });
        world.At(Stage::Frame, [this] { RecordDeaths(false); }); // the killer may have been reset by then
    }

    std::string Play()
    {
        UIMenuMatchEnd& end = *ui.GetMenu<UIMenuMatchEnd>(MenuType::MatchEnd);
        UIMenuRoundEnd& scores = *ui.GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd);
        while (!ui.IsCurrent(MenuType::MatchEnd) || !end.settleBackGround->IsActive()) {
            if (world.clock.real > 4 * 3600.0)
                return "the match doesn't end";
            world.Frame(ui.IsCurrent(MenuType::Game) || !ui.GetCurrentMenu() ? 1.0 / 60.0 : 0.05);
            if (auto* gift = As<UIMenuUnlocked>(ui.GetCurrentMenu());
                gift && gift->continueButton->IsActive())
                gift->UIResponse_Close();
            if (ui.IsCurrent(MenuType::RoundEnd) && scores.continueButton->IsActiveAndEnabled() &&
                scores.continueButton->isInteractable) {
                ReadPoints(scores);
                scores.continueButton->Click();
            }
        }
        world.Run(0.5);
        Compare(end);
        return mistakes;
    }

private:
    struct Record {
        int kills = 0, deaths = 0;
        bool wasAlive = false;
    };

    void RecordDeaths(bool isKillerKnown)
    {
        log.resize(game.players.size());
        // Fighters who don't take part in a tie-break disappear before it. That isn't a death.
        const bool isLeftOut =
            SettingsManager::Instance().tieBreaker && game.gameState == GameState::TransitionIn;
        const bool isInPlay = GameManager::IsInPlay() && !isLeftOut;
        for (size_t i = 0; i < log.size(); ++i) {
            const Player& player = *game.players[i];
            if (std::exchange(log[i].wasAlive, !player.IsDead()) && player.IsDead() && isInPlay) {
                ++log[i].deaths;
                unclear += !isKillerKnown;
                for (size_t k = 0; k < log.size(); ++k)
                    log[k].kills += k != i && player.killer == game.players[k].Get();
            }
        }
    }

    // Reads the points in the rows of the scores, before these are closed.
    void ReadPoints(const UIMenuRoundEnd& scores)
    {
        if (SettingsManager::Instance().tieBreaker)
            return;
        points.clear();
        for (const UIScoreRow* row : scores.uiScoreRows)
            if (row->gameObject().IsActive())
                points[row->RowID()] =
                    int(std::count_if(row->uiScorePoints.begin(), row->uiScorePoints.end(),
                                      [](const UIScorePoint* dot) { return dot->isActive; }));
    }

    void Expect(bool isTrue, const std::string& otherwise)
    {
        if (!isTrue)
            mistakes += otherwise + "; ";
    }

    void Compare(const UIMenuMatchEnd& end)
    {
        const bool isTeamMatch = SettingsManager::Instance().teamMatch;
        size_t ofSide[3] = {};
        std::vector<std::string> names;
        for (size_t i = 0; i < game.players.size(); ++i) {
            const Player& player = *game.players[i];
            const int side = isTeamMatch ? player.team : 0;
            const auto& rows = side == 0   ? end.settleUIPlayers
                               : side == 1 ? end.settleRedUIPlayers
                                           : end.settleBlueUIPlayers;
            const SettleUIPlayer& row = *rows[ofSide[side]++];
            const auto says = [&](size_t column) { return row.SettleScores[column]->text; };
            Expect(std::abs(player.metadata.TotalKills - log[i].kills) <= unclear &&
                       says(0) == std::to_string(player.metadata.TotalKills),
                   fmt::format("fighter {}: the screen shows {} kills, the log has {}", i, says(0),
                               log[i].kills));
            Expect(says(2) == std::to_string(log[i].deaths),
                   fmt::format("fighter {}: the screen shows {} deaths, the log has {}", i, says(2),
                               log[i].deaths));
            const bool isBot = player.Get<PlayerAI>();
            Expect((row.playerName->text == Localization::Text("机器人")) == isBot,
                   fmt::format("fighter {} is {}a bot, but called {}", i, isBot ? "" : "not ",
                               row.playerName->text));
            for (const MatchAward* award : player.awards) {
                const bool isForPeace = award == &MatchAward::Pacifist || award == &MatchAward::NoKills;
                Expect(
                    !isForPeace || log[i].kills == 0,
                    fmt::format("fighter {} has the award {} with {} kills", i, award->Name, log[i].kills));
            }
        }
        CompareTitle(end);
    }

    // The title must name the player or team with the most points. After a tie it isn't checked, as a
    // tie-break has decided.
    void CompareTitle(const UIMenuMatchEnd& end)
    {
        int best = -1, leaders = 0, row = -1;
        for (auto& [id, count] : points) {
            if (count > best) {
                best = count;
                leaders = 0;
                row = id;
            }
            leaders += count == best;
        }
        if (leaders != 1)
            return;
        std::string winner;
        if (SettingsManager::Instance().teamMatch)
            winner = Localization::Text(row == 1 ? "ui_teamred" : "ui_teamblue");
        else
            for (const Player* player : game.players)
                if (player->playerID == row)
                    winner = Localization::Text(Roster::CharacterName(player->character->characterType));
        Expect(
            end.matchEndTitle->text.find(winner) == 0,
            fmt::format("the title is \"{}\", but {} has the most points", end.matchEndTitle->text, winner));
    }

    StoredFiles::TemporaryStorage stored;
    MatchRunner runner;
    World& world = runner.world;
    GameManager& game = runner.Game();
    UIManager& ui = UIManager::Instance();
    std::vector<Record> log; // by fighter
    int unclear = 0;         // deaths whose killer may be missing in the log
    std::map<int, int> points;
    std::string mistakes;
};

} // namespace

TEST(LastScreen, ShowsTheRecordedKillsDeathsAndWinner)
{
    UseGameContent();
    Log::SetMinimumLevel(Log::Level::Error);
    PlayTries(9, [](int seed) { return WatchedMatch(seed).Play(); });
    Log::SetMinimumLevel(Log::Level::Info);
}
