#include "tools/online/SnapshotWriter.h"

#include "arena/FallingFloor.h"
#include "arena/InteractiveObstacle.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingFloor.h"
#include "arena/MovingObstacle.h"
#include "arena/UICircleWipe.h"
#include "core/GameManager.h"
#include "core/MatchAward.h"
#include "core/Scoreboard.h"
#include "engine/ui/Graphic.h"
#include "fighters/characters/Character.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"
#include "online/UserInfo.h"
#include "settings/SettingsManager.h"
#include "throwables/Disc.h"
#include "throwables/Powerup.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/screens/UIScoreRow.h"

using Thing = Snapshot::Thing;

namespace {

int PlaceOf(const Actor* actor)
{
    return actor && actor->userInfo ? actor->userInfo->RoomIndex : -1;
}

template <size_t Size>
void CopyText(const std::string& text, char (&into)[Size])
{
    into[text.copy(into, Size - 1)] = 0;
}

bool IsOpen(const Player& player)
{
    return player.IsAlive() && !player.IsDashing() && !player.IsInvulnerable() && !player.IsShielded() &&
           !player.IsAttacking();
}

// Returns the places, as bits, of the opponents that `strikeCollider` touches and that can be hit.
int StruckBy(const Player& attacker, const Collider& strikeCollider)
{
    int places = 0;
    for (const Player* victim : GameManager::Instance().players) {
        if (victim != &attacker && IsOpen(*victim) &&
            GameManager::Instance().AreOpponents(*victim, attacker) &&
            Physics::Between(strikeCollider, *victim->damageCollider).IsOverlap() &&
            !Physics::Line(victim->Position2D(), strikeCollider.Position2D(), victim->obstacleLayer,
                           &victim->gameObject()))
            places |= 1 << PlaceOf(victim);
    }
    return places;
}

int PiercedBy(const Player& thrower)
{
    int places = 0;
    for (const Disc* disc : GameManager::Instance().activeDiscs)
        if (disc && disc->owner == &thrower && disc->movement != Projectile::Movement::Dropped)
            places |= StruckBy(thrower, *disc->projectileCollider);
    return places;
}

std::string AwardNames(const Player& player)
{
    std::string names;
    for (const MatchAward* award : player.awards)
        names.append(names.empty() ? "" : ", ").append(award->Name);
    return names;
}

} // namespace

void SnapshotWriter::Write(Snapshot& snapshot)
{
    const GameManager& game = GameManager::Instance();
    UIMenuBase* menu = UIManager::Instance().GetCurrentMenu();
    snapshot.round = Scoreboard::Instance().roundNumber;
    snapshot.state = int(game.gameState);
    auto* end = As<UIMenuMatchEnd>(menu);
    snapshot.isOver = end != nullptr;
    if (end) {
        snapshot.best = PlaceOf(game.players[size_t(end->getMVPId())]);
        CopyText(end->matchEndTitle->text, snapshot.title);
    }
    CopyText(LevelManager::Instance().currentScene, snapshot.level);
    WriteFighters(snapshot);
    WriteThings(snapshot);
    WriteScores(snapshot);
    WriteRoundEnd(snapshot);
}

void SnapshotWriter::WriteFighters(Snapshot& snapshot)
{
    Scoreboard& scores = Scoreboard::Instance();
    snapshot.winner = -1;
    snapshot.fighters = {};
    for (const Player* player : GameManager::Instance().players) {
        const size_t place = size_t(PlaceOf(player));
        const int row = scores.GetRowID(*player);
        Snapshot::Fighter& fighter = snapshot.fighters[place];
        fighter.isThere = true;
        fighter.isDead = player->IsDead();
        fighter.isOwn = player->IsControlledHere();
        fighter.isSpawning = player->isSpawningIn;
        fighter.x = player->Position().x;
        fighter.y = player->Position().y;
        fighter.discs = player->HasDiscs();
        fighter.powerups = player->activePowerup;
        fighter.total = scores.GetMatchScore(row).Net();
        fighter.isFrozen = player->IsFrozen();
        fighter.isOnFire = player->isOnFire;
        fighter.isShielded = player->IsShielded();
        fighter.isDisguised = player->disguise->IsDisguised();
        fighter.isFalling = player->actorState == Actor::ActorState::Falling;
        fighter.isHidden = !player->character->IsVisible();
        fighter.isOpen = IsOpen(*player);
        const GoldenDiscState golden = player->HasGoldenDisc();
        fighter.golden = int(golden == GoldenDiscState::IsDropped ? GoldenDiscState::No : golden);
        fighter.cut =
            player->IsAttacking() && player->HasDiscs() > 0 ? StruckBy(*player, *player->meleeCollider) : 0;
        fighter.pierced = PiercedBy(*player);
        if (snapshot.isOver)
            CopyText(AwardNames(*player), fighter.awards);
        if (scores.matchWinners.size() == 1 && scores.matchWinners.front() == row)
            snapshot.winner = SettingsManager::Instance().teamMatch ? player->team : int(place);

        ActState& acts = actStates[place];
        // A swing can end in the frame in which it begins, if its lunge meets another one, and so can a
        // throw, if the disc is caught. So lunges and the number of throws are checked too.
        const bool lunges = !std::exchange(acts.isLunging, player->isLunging) && player->isLunging;
        const bool throws = std::exchange(acts.throws, player->metadata.Throws) < player->metadata.Throws;
        const std::array<bool, Snapshot::Acts> now{player->IsDashing(), player->IsAttacking() || lunges,
                                                   player->IsAiming(),  throws,
                                                   player->isFalling,   !player->canUseTeleportal};
        for (size_t act = 0; act < now.size(); ++act)
            acts.begun[act] += now[act] && !acts.now[act];
        acts.now = now;
        fighter.begun = acts.begun;
    }
}

void SnapshotWriter::WriteThings(Snapshot& snapshot)
{
    GameManager& game = GameManager::Instance();
    snapshot.thingCount = 0;
    auto note = [&](Thing::Kind kind, int name, Vec2 place, int number = 0) {
        snapshot.things.at(snapshot.thingCount++) = {kind, name, number, place.x, place.y};
    };
    snapshot.goldenDiscs = int(std::count_if(game.players.begin(), game.players.end(), [](Player* player) {
        return player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding && !player->IsDead();
    }));
    for (Disc* disc : game.activeDiscs) {
        if (!disc)
            continue;
        snapshot.goldenDiscs += disc->isGoldenDisc;
        if (disc->movement == Projectile::Movement::Dropped)
            note(disc->isGoldenDisc ? Thing::Kind::GoldenDisc : Thing::Kind::Disc,
                 disc->isGoldenDisc ? 0 : PlaceOf(disc->owner), disc->Position2D(), disc->discId);
    }
    for (GameObject* object : game.spawnedPowerups)
        if (Powerup* powerup = object ? object->Get<Powerup>() : nullptr; powerup && !powerup->IsTaken())
            note(Thing::Kind::Powerup, 0, powerup->Position2D(), powerup->Id);

    const LevelManager& levels = LevelManager::Instance();
    const Level* level = levels.level;
    if (!level)
        return;
    // A point away from the centre is compared, so that a wrong rotation shows too.
    constexpr float arm = 5.0f;
    int name = 0;
    for (MovingObstacle* block : level->allMovingObstacles)
        if (++name; block)
            note(Thing::Kind::Block, name, block->Position2D() + block->gameObject().Up2D() * arm);
    for (MovingFloor* floor : level->allMovingFloors)
        if (++name; floor)
            note(Thing::Kind::Block, name, floor->Position2D());
    name = 0;
    for (FallingFloor* tile : level->allFallingFloors)
        if (++name; tile && tile->fallState < FallingFloor::FallState::Falling)
            note(Thing::Kind::Tile, name, tile->Position2D());
    name = 0;
    for (InteractiveObstacle* scenery : level->allInteractiveObstacles)
        if (++name; scenery && scenery->Id > 0 && scenery->gameObject().IsActive())
            note(Thing::Kind::Scenery, name, {});
    if (const BoxCollider* box = levels.levelBoundary) {
        note(Thing::Kind::Boundary, 0, box->Position2D() - box->size * 0.5f);
        note(Thing::Kind::Boundary, 1, box->Position2D() + box->size * 0.5f);
    }
}

void SnapshotWriter::WriteScores(Snapshot& snapshot)
{
    snapshot.points.fill(-1);
    auto* scores = As<UIMenuRoundEnd>(UIManager::Instance().GetCurrentMenu());
    if (!scores)
        return;
    const bool areTeams = SettingsManager::Instance().teamMatch;
    for (const UIScoreRow* row : scores->uiScoreRows) {
        if (!row || !row->gameObject().IsActive())
            continue;
        if (areTeams)
            snapshot.points.at(size_t(row->RowID() - 1)) = row->curScore.Net();
        for (const Player* player : GameManager::Instance().players)
            if (!areTeams && player->playerID == row->RowID())
                snapshot.points[size_t(PlaceOf(player))] = row->curScore.Net();
    }
}

void SnapshotWriter::WriteRoundEnd(Snapshot& snapshot)
{
    const GameManager& game = GameManager::Instance();
    const bool ends = game.gameState == GameState::TransitionOut || game.gameState == GameState::Menu;
    if (!ends)
        focus = -2;
    for (const UICircleWipe* wipe : {game.victoryCircleWipe.Get(), game.transitionCircleWipe.Get()})
        if (ends && focus < 0 && wipe && wipe->progress > 0.0f && wipe->progress < 1.0f)
            focus = wipe->target ? PlaceOf(wipe->target->Get<Player>()) : -1;
    snapshot.focus = focus;
}
