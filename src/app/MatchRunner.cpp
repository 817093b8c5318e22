#include "app/MatchRunner.h"

#include "arena/LevelManager.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "core/Roster.h"
#include "core/Scoreboard.h"
#include "engine/data/Options.h"
#include "engine/data/Random.h"
#include "engine/physics/Physics.h"
#include "engine/ui/UIRect.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "services/BundleManager.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UILoadingOverlay.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/screens/UIMenuUnlocked.h"
#include "ui/widgets/UIButton.h"

namespace {

// Distributes the difficulties so that, over a series of seeds, bots of each difficulty play against those of
// every other one, from every position.
BotDifficulty MixedDifficulty(const MatchPlan& plan, size_t fighter)
{
    uint32_t seed = uint32_t(plan.seed), apart = plan.fighters == 2 ? 1 + seed / 4 % 3 : 1;
    return BotDifficulty((seed + uint32_t(fighter) * apart) % 4);
}

} // namespace

MatchRunner::MatchRunner(const GameSetup& setup) : GameRun(setup, "GameScene")
{
    ServerConfig::ins.SwitchToLocalPlay();
    RunUntil([] { return GameManager::Exists(); });
    BundleManager& bundles = BundleManager::Instance();
    for (const char* later : {"levels.bundle", "players.bundle"})
        if (!Archive::Find(later))
            bundles.GetBundle(bundles.StreamingAssetsPath(), later);
    bool isLoaded = false;
    Roster::Instance().InitLoadCharactersOK();
    world.Start(Game().loadCharacters([&](WebResult result, const WebAnswer& answer) {
        if (result == WebResult::ERROR)
            Log::Error("The characters can't be loaded: {0}", answer.error);
        isLoaded = true;
    }));
    RunUntil([&] { return isLoaded; });
    ServerConfig::ins.mRemoteMode = false; // opening the lobby has set it

    world.Get<Physics>(); // created first, so that its work in a step is counted
    world.At(Stage::Messages, [this] { allocationsBefore = countAllocations ? countAllocations() : 0; });
    world.At(Stage::Steps, [this] {
        if (countAllocations && Game().gameState == GameState::Playing)
            allocationsOfSteps.push_back(int(countAllocations() - allocationsBefore));
    });
}

GameManager& MatchRunner::Game() const
{
    return GameManager::Instance();
}

void MatchRunner::RunUntil(const std::function<bool()>& condition)
{
    for (int frames = 0; !condition(); ++frames) {
        if (frames == 6000) {
            Log::Error("The game isn't ready after {0} frames", frames);
            return;
        }
        world.Frame(1.0 / 60.0);
    }
}

void MatchRunner::Begin(const MatchPlan& plan)
{
    for (Random* random : {&Random::Synced(), &Random::Effects(), &Random::Local()})
        random->Seed(plan.seed);
    report = {};
    tracks = {};
    allocationsOfSteps.clear();
    startedAt = world.clock.game;
    isOver = false;

    UIManager& ui = UIManager::Instance();
    ServerConfig::ins.mRemoteMode = false; // the lobby sets it when it opens
    menus = plan.menus;
    ApplyPlan(plan);
    FillLobby(plan);
    if (UIMenuBase* touchControls = ui.GetMenu(MenuType::Game))
        if (auto* group = touchControls->Get<CanvasGroup>())
            group->alpha = plan.hasHuman ? 1.0f : 0.0f; // bots don't use them
    // Without the loading overlay, the match starts at once instead of after the overlay's animation.
    Ref<UILoadingOverlay> loading = std::exchange(ui.uiLoadingOverlay, nullptr);
    ui.WaitForMatchStartThenClose(nullptr, false);
    ui.uiLoadingOverlay = loading;
    if (Game().gameState == GameState::Menu)
        isOver = true; // the match could not start
    for (size_t i = 0; i < Game().players.size(); ++i) {
        size_t rank = plan.mode == GameMode::team ? i / 2 : i; // teams of equal strength
        report.difficulties.push_back(plan.difficulty.value_or(MixedDifficulty(plan, rank)));
        if (auto* bot = Game().players[i]->Get<PlayerAI>())
            bot->botDifficulty = report.difficulties.back();
    }
}

void MatchRunner::ApplyPlan(const MatchPlan& plan)
{
    SettingsManager& settings = SettingsManager::Instance();
    settings.MatchSettings = {};
    settings.MatchSettings.includeTutorial = plan.includeTutorial;
    if (plan.rules)
        plan.rules(settings.MatchSettings);
    settings.GameOptions.teachMode = settings.GameOptions.showButtonHints = false; // no tutorial or hints
    settings.SelectMatchType(plan.mode);
    settings.botDifficulty = plan.difficulty.value_or(BotDifficulty::medium);
    settings.numPlayers = plan.hasHuman;
    settings.numBots = plan.fighters - settings.numPlayers;
    settings.PrepareMatchLength();
    if (!plan.level.empty()) {
        std::vector<LevelAsset>& levels = LevelManager::Instance().levelAssets;
        std::vector<std::string_view> paths;
        for (const LevelAsset& asset : levels)
            paths.push_back(asset.path);
        CheckName("The level", plan.level, paths, [](auto path, auto name) { return path.ends_with(name); });
        auto isNamed = [&](const LevelAsset& asset) { return asset.path.ends_with(plan.level); };
        auto named = std::find_if(levels.begin(), levels.end(), isNamed);
        // The tutorial level has no winner. It is only played before the others, so these must stay in the
        // list.
        if (named->complexity == LevelAsset::Complexity::Tutorial)
            settings.MatchSettings.includeTutorial = true;
        else
            std::erase_if(levels, [&](const LevelAsset& asset) { return !isNamed(asset); });
    }
}

void MatchRunner::FillLobby(const MatchPlan& plan)
{
    auto* lobby = UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby);
    if (!lobby)
        return;
    lobby->ResetAllPlayers();
    uint32_t roster = uint32_t(Roster::characterLoadTypes().size());
    for (int i = 0; i < plan.fighters; ++i) {
        uint32_t pick = uint32_t(plan.seed) * uint32_t(plan.fighters) + uint32_t(i);
        UILobbyPlayer& slot = *lobby->uiPlayers[size_t(i)];
        UICharacterGridCell* character = lobby->GetAvailableGridCell(int(pick % roster));
        if (plan.hasHuman && i == 0) {
            slot.SelectGridCell(character);
            slot.SetReadyState(UILobbyPlayer::ReadyState::Ready);
        } else {
            slot.SetBot(character);
        }
        slot.SetTeam(plan.mode != GameMode::team ? Teams::None : i % 2 == 0 ? Teams::One : Teams::Two);
    }
}

void MatchRunner::Frame(double seconds)
{
    UIMenuBase* current = UIManager::Instance().GetCurrentMenu();
    bool areScoresShown = current && current->MenuID == MenuType::RoundEnd;
    // Speeds up the scores, because nobody reads them.
    world.Frame(areScoresShown && menus == MatchPlan::Menus::hurried ? 0.5 : seconds);
    if (Game().players.empty()) // the match was abandoned
        isOver = true;
    PressContinue(UIManager::Instance().GetCurrentMenu());
    TrackFighters();
}

void MatchRunner::PressContinue(UIMenuBase* current)
{
    if (ServerConfig::ins.mGameRounds > report.rounds)
        RecordScores();
    UIButton* next = nullptr;
    if (auto* scores = As<UIMenuRoundEnd>(current))
        next = scores->continueButton;
    else if (auto* end = As<UIMenuMatchEnd>(current))
        next = end->rematchButton;
    else if (auto* unlocked = As<UIMenuUnlocked>(current))
        next = unlocked->continueButton->Get<UIButton>();
    bool isEnd = current && current->MenuID == MenuType::MatchEnd;
    if (isEnd && menus == MatchPlan::Menus::hurried)
        isOver = true;
    if (!next || menus == MatchPlan::Menus::manual || !next->IsActiveAndEnabled() || !next->isInteractable) {
        untilPressed = menus == MatchPlan::Menus::shown ? 1.5f : 0.0f;
        return;
    }
    untilPressed -= world.clock.realDelta;
    if (untilPressed > 0.0f)
        return;
    if (isEnd)
        isOver = true;
    else
        next->Click();
}

void MatchRunner::TrackFighters()
{
    GameManager& game = Game();
    if (game.gameState != GameState::Playing)
        return;
    for (size_t i = 0; i < game.players.size(); ++i) {
        const Player& player = *game.players[i];
        FighterTrack& track = tracks[i];
        report.notANumber += !IsFinite(player.Position());
        const bool isOutside = player.IsAlive() && !LevelManager::Instance().IsInBounds(player.Position2D());
        const bool wasFrozen = std::exchange(track.isFrozen, player.IsFrozen());
        // Another explosion may have frozen the player again.
        const bool hasNewIce = player.ice.timer < std::exchange(track.iceTimer, player.ice.timer);
        if (!player.IsAlive() || isOutside || track.isFrozen != wasFrozen || hasNewIce ||
            LengthSquared(player.Position2D() - track.place) > 0.01f) {
            track.place = player.Position2D();
            // The time for which a player is frozen doesn't count.
            track.still = track.isFrozen ? -Actor::freezeDuration : 0.0f;
        }
        track.still += world.clock.delta;
        track.outside = isOutside ? track.outside + world.clock.delta : 0.0f;
        report.stuck = std::max(report.stuck, track.still);
        report.outside = std::max(report.outside, track.outside);
    }
    for (const Disc* disc : game.activeDiscs)
        report.notANumber += disc && !IsFinite(disc->Position());
}

void MatchRunner::RecordScores()
{
    ++report.rounds;
    report.levels.push_back(LevelManager::Instance().currentScene);
    report.roundSeconds.push_back(Game().roundTimer);
    report.scores.clear();
    for (auto& [row, score] : Scoreboard::Instance().matchScores)
        report.scores.emplace_back(row, score.Total);
    if (onScores)
        onScores();
}

void MatchRunner::Quit()
{
    GameManager& game = Game();
    if (isOver && Scoreboard::Instance().matchWinners.size() == 1)
        report.winner = Scoreboard::Instance().matchWinners.front();
    report.gameSeconds = world.clock.game - startedAt;

    PlayerMetadata sum;
    for (Player* player : game.players)
        for (int PlayerMetadata::* kind :
             {&PlayerMetadata::ThrowKills, &PlayerMetadata::MeleeKills, &PlayerMetadata::PushKills,
              &PlayerMetadata::ExplosiveKills, &PlayerMetadata::SquishKills, &PlayerMetadata::FireKills,
              &PlayerMetadata::TeleportKills, &PlayerMetadata::TeamKills, &PlayerMetadata::Deaths,
              &PlayerMetadata::FallSuicides, &PlayerMetadata::ExplosiveSuicides,
              &PlayerMetadata::OutOfBoundsSuicides})
            sum.*kind += player->metadata.*kind;
    report.kills = {{"throw", sum.ThrowKills},         {"melee", sum.MeleeKills},   {"push", sum.PushKills},
                    {"explosion", sum.ExplosiveKills}, {"squish", sum.SquishKills}, {"fire", sum.FireKills},
                    {"teleport", sum.TeleportKills},   {"team", sum.TeamKills}};

    report.deaths = sum.Deaths + sum.FallSuicides + sum.ExplosiveSuicides + sum.OutOfBoundsSuicides;
    report.ownFalls = sum.FallSuicides;

    UIManager::Instance().QuitMatch(true, 0);
    isOver = true;
}

void MatchRunner::Leave()
{
    Quit();
    world.Run(3.0); // until all fades and unloading have finished
    if (auto* lobby = UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby))
        lobby->uiPlayers[0]->Reset(); // otherwise its fighter would count as left over from the match
    report.objects = CountObjects();
    report.sequences = world.SequenceCount();
    report.pooled = ObjectPool::CountAllSpawned();
    if (!allocationsOfSteps.empty()) {
        auto middle = allocationsOfSteps.begin() + std::ptrdiff_t(allocationsOfSteps.size() / 2);
        std::nth_element(allocationsOfSteps.begin(), middle, allocationsOfSteps.end());
        report.allocations = *middle;
    }
}

// Objects in pools are not counted: a pool keeps as many as were ever needed at once.
int MatchRunner::CountObjects()
{
    World& world = World::Current();
    int waiting = 0;
    for (ObjectPool* pool : world.FindAll<ObjectPool>())
        pool->gameObject().VisitTree(true, [&](const GameObject&) {
            ++waiting;
            return false;
        });
    return world.ObjectCount() - waiting;
}

MatchReport MatchRunner::Play(const MatchPlan& plan, double maxGameSeconds)
{
    Begin(plan);
    // Game time stands still in menus and transitions, so real time is limited as well.
    double latest = world.clock.real + 2.0 * maxGameSeconds + 60.0;
    while (!isOver && world.clock.game - startedAt < maxGameSeconds && world.clock.real < latest)
        Frame();
    Leave();
    return report;
}
