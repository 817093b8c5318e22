#include "arena/TeachTriggers.h"

#include "arena/SpawnArea.h"
#include "core/GameManager.h"
#include "engine/physics/Physics.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"

COMPONENT(DashTrigger)
COMPONENT(DashFinishTrigger)
COMPONENT(TeachAttackTrigger)

namespace {

// Returns the first player if `collider` is their body and `place` is in the booth where they have started.
// Otherwise returns null.
Player* FindLearner(const Component& place, const Collider& collider)
{
    const GameManager& game = GameManager::Instance();
    Player* learner = game.players.empty() ? nullptr : game.players.front().Get();
    const GameObject* start = learner ? learner->playerSpawnPoint.Get() : nullptr;
    const bool isLearner = learner && &collider.gameObject() == &learner->gameObject() &&
                           learner->playerType == PlayerType::Human;
    return isLearner && start && start->Parent() && place.gameObject().IsUnder(*start->Parent()) ? learner
                                                                                                 : nullptr;
}

int LessonStep()
{
    return SettingsManager::Instance().GameOptions.teachIndex;
}

} // namespace

void DashTrigger::OnTriggerStay(Collider& collider)
{
    if (!SettingsManager::Instance().IsTeaching() || LessonStep() != 3 || !FindLearner(*this, collider))
        return;
    GameManager::Instance().events.lessonStepReached.Raise(4);
    Start(PlaceForDash());
}

// Moves the player back to `posObj` until they have dashed to the next lesson, because they may be pushed
// away or dash in another direction.
Sequence DashTrigger::PlaceForDash()
{
    co_await Wait(0.1f);
    while (LessonStep() == 6 && posObj && !GameManager::Instance().players.empty()) {
        Player& learner = GameManager::Instance().getMyPlayer();
        if (learner.IsAlive() && !learner.IsDashing()) {
            learner.SetPosition(ToVec3(posObj->Position2D(), Actor::zPos));
            learner.setLastInputMove(SpawnArea::OfFirstPlayer().number <= 3 ? Vec2(1.0f) : Vec2(-1.0f));
        }
        co_await Wait(0.6f);
    }
}

void DashFinishTrigger::OnCreated()
{
    if (!SettingsManager::Instance().IsTeaching())
        gameObject().Parent()->SetActive(false);
}

// Ignores players who come here before the lesson about dashing. If they are still here when it begins, they
// finish it at once.
void DashFinishTrigger::OnTriggerStay(Collider& collider)
{
    if (!SettingsManager::Instance().IsTeaching() || LessonStep() != 6 || !FindLearner(*this, collider))
        return;
    GameManager::Instance().events.lessonStepReached.Raise(7);
    gameObject().Parent()->SetActive(false);
}

void TeachAttackTrigger::OnTriggerEnter(Collider& collider)
{
    if (Player* learner = FindLearner(*this, collider); learner && !pointing.IsRunning())
        pointing = Start(PointUntilDone(learner));
}

void TeachAttackTrigger::OnTriggerExit(Collider& collider)
{
    if (FindLearner(*this, collider))
        pointing.Stop();
}

Sequence TeachAttackTrigger::PointUntilDone(Ref<Player> learner)
{
    const Ref<GameManager> game = GameManager::Instance();
    const auto point = [&game](bool isPointing) {
        if (game)
            game->events.attackHintNeeded.Raise(isPointing);
    };
    const Finally stopPointing([&] { point(false); }); // also when the round ends
    while (learner && !learner->hasCompletedTutorial) {
        point(!SettingsManager::Instance().IsTeaching()); // not before the other lessons are over
        co_await NextFrame();
    }
}
