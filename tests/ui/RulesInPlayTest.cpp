// Checks that each setting of the rules page has an effect in a match.
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "fighters/DeathCollider.h"
#include "input/PlayerInput.h"
#include "settings/MatchSettings.h"
#include "tests/core/MatchFixture.h"
#include "throwables/Disc.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMatchSettingModifiersModule.h"
#include "ui/screens/UIMenuMatchSettings.h"
#include "ui/widgets/UISliderButton.h"

namespace {

using Page = UIMatchSettingModifiersModule;
using Mode = GameMode;

struct RulesInPlay : ScriptedMatch {
    UIManager& ui = UIManager::Instance();
    LevelManager& levels = LevelManager::Instance();

    Page& OpenPage()
    {
        auto& menu = *ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings);
        ui.PushMenu(*ui.GetMenu(MenuType::Lobby), true);
        ServerConfig::ins.mRemoteMode = false;
        ui.PushMenu(menu, false);
        menu.UIResponse_Proceed();
        menu.UIResponse_Modifiers();
        return *menu.currentMatchSettingModule->Get<Page>();
    }
    void Play(const MatchSettings& rules, Mode mode, const char* level)
    {
        MatchPlan plan;
        plan.mode = mode;
        plan.level = level;
        plan.rules = [&](MatchSettings& usual) { usual = rules; };
        runner->Begin(plan);
        for (Player* player : game.players)
            player->Get<PlayerAI>()->SetEnabled(false);
        RunTo(GameState::Playing);
        Run(1.0);
    }

    // Makes the first fighter throw a disc at the third, who is a teammate in team matches.
    Disc& Throw()
    {
        Player& thrower = At(0);
        const Vec2 way{1.0f, 0.0f};
        thrower.SetPosition2D({11.0f, 0.0f}); // no obstacle is between them there
        At(2).SetPosition2D({16.0f, 0.0f});
        thrower.SetHasDiscs(1);
        thrower.setLastInputMove(way);
        thrower.RotateSnapTo(way);
        thrower.aimPower = 1.0f;
        EXPECT_TRUE(thrower.ThrowDisc());
        return *game.activeDiscs.back();
    }
    int CanRetrieveDiscs()
    {
        Throw();
        At(0).SetHasDiscs(2); // the hands are full, so the disc drops
        Run(3.0);
        At(0).SetHasDiscs(0);
        At(0).playerInput->inputThrowHeld = true;
        runner->Frame();
        return At(0).retrieveCharge > 0.0f;
    }
    int CanReviveTeammates()
    {
        Kill(1, 0);
        Run(1.2);
        At(2).SetPosition2D(At(0).deathCollider->Position2D());
        Run(2.0);
        return At(0).IsAlive();
    }
    int DoPowerupsSpawn()
    {
        levels.powerupsCollectedThreshold = 100.0f; // as in later rounds
        Run(10.0);
        return !game.spawnedPowerups.empty();
    }
    int DoTrailingPlayersGetShields()
    {
        scores.GetMatchScore(0).Points = 8;
        for (int victim : {1, 2, 3})
            Kill(0, victim);
        RunTo(GameState::Menu);
        RunTo(GameState::Playing);
        return At(1).HasPowerup(PowerupType::Shield);
    }
};

TEST_F(RulesInPlay, EachSettingHasAnEffect)
{
    struct Setting {
        const char* name;
        Ref<UISliderButton> Page::* slider;
        int value, otherValue;
        int expected, otherExpected; // results of `measure` with `value` and with `otherValue`
        std::function<int()> measure;
        Mode mode = Mode::death;
        const char* level = "Chopping_Board";
    };
    const Setting list[] = {
        // Must be the first case: a plan with a level, as the others have, removes all other levels from the
        // list.
        {"warm-up", &Page::warmupRound, 0, 1, 0, 1, [&] { return levels.level->isTutorialLevel; },
         Mode::death, ""},
        {"match length", &Page::matchLength, 0, 2, 15, 24, [&] { return settings.matchScoreGoal; }},
        {"victory condition", &Page::victoryCondition, 0, 1, 1, 0,
         [&] {
             Kill(0, 1);
             return scores.GetMatchScore(0).Points;
         }},
        {"available powerups", &Page::availablePowerups, 0, 1, 0, 1, [&] { return DoPowerupsSpawn(); }},
        {"powerup frequency", &Page::powerupSpawnFreq, 0, 2, 6, 3,
         [&] { return int(levels.powerupSpawnDelay); }},
        {"retrieving discs", &Page::pullBack, 0, 1, 0, 1, [&] { return CanRetrieveDiscs(); }},
        {"homing", &Page::homing, 0, 1, 0, 1, [&] { return Throw().canHome; }},
        {"auto balance", &Page::autoBalance, 0, 1, 0, 1, [&] { return DoTrailingPlayersGetShields(); }},
        {"sudden death", &Page::suddenDeath, 0, 1, 1, 0, [&] { return game.suddenDeathStarted; }},
        {"friendly fire", &Page::friendlyFire, 0, 1, 0, 1,
         [&] {
             Throw();
             Run(0.5);
             return At(2).IsDead();
         },
         Mode::team},
        {"revives", &Page::teamRevives, 0, 1, 0, 1, [&] { return CanReviveTeammates(); }, Mode::team},
    };
    for (const Setting& each : list) {
        SCOPED_TRACE(each.name);
        for (auto [value, expected] :
             {std::pair(each.value, each.expected), std::pair(each.otherValue, each.otherExpected)}) {
            settings.MatchSettings = {};
            settings.MatchSettings.includeTutorial = false;
            Page& page = OpenPage();
            (page.*each.slider)->SetValue(value, true);
            const MatchSettings rules = settings.MatchSettings;
            ui.PopAllMenus();
            Play(rules, each.mode, each.level);
            EXPECT_EQ(each.measure(), expected) << "with the slider at " << value;
            runner->Leave();
        }
    }
}

} // namespace
