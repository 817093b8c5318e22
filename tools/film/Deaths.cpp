// Plays the matches twice, since deaths can't be predicted: first without pictures, to find the first death
// of each kind, and then again up to each of these, to film it. A seed gives the same match again only in a
// new MatchRunner.
#include "tools/film/Deaths.h"

#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/render/Painter.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "tools/film/Sheets.h"
#include "tools/listen/Recording.h"
#include "tools/simulate/MatchOptions.h"

namespace {

constexpr double Before = 1.0, After = 1.5; // seconds

GameSetup Setup()
{
    return {.screen = DeviceOptions{.hasWindow = false}, .drawMode = GameSetup::DrawMode::OnDemand};
}

// When a death happens. The time counts from the start of the round, since the menus between rounds may take
// longer the second time.
struct Moment {
    std::string kind;
    int seed = 0; // of the match
    int round = 0;
    float at = 0.0f; // seconds since the round began
};

// Kills by swings and by teleporting, of all players so far. If one of the numbers grows with a death, that
// was its cause.
struct KillCounts {
    int swings = 0, arrivals = 0;
    explicit KillCounts(const GameManager& game)
    {
        for (const Player* player : game.players) {
            swings += player->metadata.MeleeKills;
            arrivals += player->metadata.TeleportKills;
        }
    }
};

// A player's state in the previous frame.
struct PlayerState {
    bool isDead = false, isFrozen = false, isFalling = false;
};

// Returns the kind of death as a viewer would describe it.
std::string KindOfDeath(const Player& player, const PlayerState& was, const KillCounts& before,
                        const KillCounts& now)
{
    const Character& body = *player.character;
    if (was.isFalling)
        return LevelManager::Instance().IsPositionOffCliff(player.Position2D()) ? "fallen" : "drowned";
    if (was.isFrozen && !body.IsVisible())
        return "shattered";
    if (body.IsSquished())
        return body.IsBurnt() ? "exploded" : now.arrivals > before.arrivals ? "teleported-into" : "squished";
    if (body.IsBurnt())
        return "burnt";
    if (body.IsSliced())
        return now.swings > before.swings ? "sliced-by-swing" : "sliced-by-disc";
    return "lost-outside";
}

// Plays a match and calls `watch` after each frame. Stops when it returns false, or after `seconds`.
void Play(MatchRunner& runner, const MatchPlan& plan, double seconds, const std::function<bool()>& watch)
{
    runner.Begin(plan);
    const double latest = runner.world.clock.real + seconds;
    do
        runner.Frame();
    while (watch() && !runner.IsOver() && runner.world.clock.real < latest);
    runner.Leave();
}

std::vector<Moment> FindDeaths(const MatchOptions& options)
{
    std::vector<Moment> moments;
    MatchPlan plan = options.plan;
    for (int match = 0; match < options.matches; ++match, ++plan.seed) {
        MatchRunner runner(Setup());
        const GameManager& game = runner.Game();
        std::array<PlayerState, 6> statesBefore;
        KillCounts before(game);
        Play(runner, plan, options.maxSeconds, [&] {
            const KillCounts now(game);
            for (size_t i = 0; i < game.players.size(); ++i) {
                const Player& player = *game.players[i];
                const PlayerState was =
                    std::exchange(statesBefore[i], {player.IsDead(), player.IsFrozen(),
                                                    player.actorState == Actor::ActorState::Falling});
                if (!player.IsDead() || was.isDead)
                    continue;
                const std::string kind = KindOfDeath(player, was, before, now);
                if (std::ranges::find(moments, kind, &Moment::kind) == moments.end())
                    moments.push_back({kind, plan.seed, runner.report.rounds, game.roundTimer});
            }
            before = now;
            return true;
        });
    }
    return moments;
}

} // namespace

bool FilmDeaths(const MatchOptions& options, const std::filesystem::path& folder, double apart)
{
    const std::vector<Moment> moments = FindDeaths(options);
    bool isSaved = true;
    for (const Moment& moment : moments) {
        MatchRunner runner(Setup());
        if (!runner.device || !runner.world.Get<Sounds>().OpenLoopback())
            return false;
        std::filesystem::create_directories(folder / moment.kind);
        Sheets sheets(folder / moment.kind);
        Recording sound(moment.kind);
        int pictures = 0;
        double begun = 0.0;
        MatchPlan plan = options.plan;
        plan.seed = moment.seed;
        Play(runner, plan, options.maxSeconds, [&] {
            const std::vector<float> heard = runner.world.Get<Sounds>().RenderLoopback(float(1.0 / 60.0));
            const double now = runner.world.clock.real;
            if (begun == 0.0 && (runner.report.rounds < moment.round || !GameManager::IsPlaying() ||
                                 runner.Game().roundTimer < moment.at - Before))
                return true;
            if (begun == 0.0)
                begun = now;
            sound.Add(heard);
            if (now < begun + apart * pictures)
                return true;
            runner.painter->Draw();
            const Picture picture = runner.device->Read();
            isSaved &= picture.Save((folder / moment.kind / fmt::format("{:02}.png", ++pictures)).string());
            sheets.Add(picture);
            return now < begun + Before + After;
        });
        isSaved &= sound.Save(folder);
    }
    return isSaved;
}
