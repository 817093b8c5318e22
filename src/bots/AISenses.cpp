// The scans for threats, victims and desirable things, and who is hidden.
#include "arena/Plant.h"
#include "bots/AI.h"
#include "core/GameManager.h"
#include "core/Layers.h"
#include "core/Tags.h"
#include "fighters/Disguise.h"
#include "fighters/Player.h"

void AI::ScanPointsOfInterest()
{
    bestDesireSoFar = bestVictimSoFar = bestThreatSoFar = 0.0f;
    const GameManager& game = GameManager::Instance();
    for (GameObject* explosive : game.activeExplosives)
        if (explosive && (explosive->Is(Tags::Grenade) || explosive->Is(Tags::Explosion)))
            ScanAsThreat(*explosive, ThreatType::Explosive);
    // It is enough to look at a few of many fires. Fewer than five are no danger.
    const size_t sampled = game.activeFires.size() / 5;
    for (size_t i = 0; sampled > 0 && i < game.activeFires.size(); i += sampled)
        if (GameObject* fire = game.activeFires[i])
            ScanAsThreat(*fire, ThreatType::Fire);
}

float AI::GetInterestOfThreat(GameObject& threat, ThreatType kind)
{
    const Vec2 at = threat.Position2D();
    if (kind == ThreatType::Explosive)
        return nervousMod * (DistanceTo(at) <= 17.0f && CanSeePoint(at) ? 6.0f : 1.0f);
    // A fire counts fully behind the bot, and not at all straight ahead.
    const float closeness = ThreatCloseness(at);
    return kind == ThreatType::Fire && closeness >= 0.5f
               ? nervousMod * closeness * (0.5f - 0.5f * FacingDot(at))
               : 0.0f;
}

void AI::ScanAsThreat(GameObject& object, ThreatType kind)
{
    if (float interest = GetInterestOfThreat(object, kind); interest > bestThreatSoFar) {
        bestThreatSoFar = interest;
        threatTarget = object;
    }
}

void AI::ScanAsVictim(Player& other)
{
    if (float interest = GetInterestOfVictim(other); interest > bestVictimSoFar) {
        bestVictimSoFar = interest;
        victimTarget = other;
    }
}

void AI::ScanAsDesirable(GameObject& object, DesirableType kind)
{
    if (float interest = GetInterestOfDesire(object, kind); interest > bestDesireSoFar) {
        bestDesireSoFar = interest;
        desireTarget = object;
    }
}

bool AI::CanISeeTarget(Player* target) const
{
    if (!target || botDifficulty == BotDifficulty::impossible)
        return target;
    if (!target->disguise->IsDisguised() && !target->IsInTheShadows())
        return !IsTargetHiddenByPlants(*target);
    // In a disguise or a shadow, a target is noticed if it holds the golden disc, moves, or has only just put
    // on the disguise.
    return target->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding ||
           glm::length(target->velocityStored) > 6.0f - 2.0f * float(Skill()) ||
           target->disguise->timer < Disguise::startDuration * float(Skill() + 1) * 1.5f;
}

bool AI::IsTargetHiddenByPlants(const Player& target) const
{
    return target.IsHidden() && IsPositionHiddenByPlants(target.Position2D(), target.physicsColliderRadius);
}

bool AI::IsPositionHiddenByPlants(Vec2 pos, float r) const
{
    for (Vec2 side : {Vec2(0.0f), Vec2(0.0f, r), Vec2(r, 0.0f), Vec2(0.0f, -r), Vec2(-r, 0.0f)})
        if (!Physics::AtPoint(pos + side, Layers::Plant))
            return false;
    return true;
}

// Returns a plant near `pos`: one that sways, because somebody moves in it, or else a random one. Null if
// there is none.
GameObject* AI::NearbyPlant(Vec2 pos) const
{
    std::array<Collider*, 8> buffer;
    const std::span<Collider*> found = Physics::InCircle(pos, 10.0f, Layers::Plant, buffer);
    if (found.empty())
        return nullptr;
    GameObject* chosen = nullptr;
    float mostTilt = 0.33f;
    for (Collider* leaves : found) {
        const Plant* plant = leaves->GetInParents<Plant>();
        if (!plant || plant->tiltFactor <= 0.33f)
            continue;
        // Only a hard bot looks for the strongest sway.
        if (botDifficulty == BotDifficulty::hard && plant->tiltFactor < mostTilt)
            continue;
        mostTilt = plant->tiltFactor;
        chosen = &leaves->gameObject();
    }
    return chosen ? chosen : &found[size_t(Dice().Range(0, int(found.size())))]->gameObject();
}
