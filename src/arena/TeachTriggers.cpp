#include "arena/TeachTriggers.h"

#include "arena/SpawnArea.h"
#include "core/Tags.h"
#include "engine/physics/Colliders.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "input/InputCancasRoot.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/UIMenuTeach.h"

COMPONENT(DashTrigger)
COMPONENT(DashFinishTrigger)
COMPONENT(TeachAttackTrigger)

namespace {

// The human whose body this is; his volumes don't count.
Player* Learner(const Collider& collider)
{
    if (collider.gameObject().GetTag() != Tags::Player)
        return nullptr;
    auto* player = collider.gameObject().Get<Player>();
    return player && player->playerType == PlayerType::Human ? player : nullptr;
}

void EnterStep(int step)
{
    if (auto* lesson = UIManager::Instance().GetMenu<UIMenuTeach>(UIMenuBase::MenuType::Teach))
        lesson->setTeachStep(step);
}

int Step()
{
    return SettingsManager::Instance().GameOptions.teachIndex;
}

} // namespace

void DashTrigger::OnTriggerEnter(Collider& collider)
{
    if (!SettingsManager::Instance().IsTeaching() || !Learner(collider) || Step() != 3)
        return;
    index = SpawnArea::OfFirstPlayer().number;
    EnterStep(4);
}

void DashTrigger::OnTriggerStay(Collider& collider)
{
    Player* learner = SettingsManager::Instance().IsTeaching() ? Learner(collider) : nullptr;
    if (!learner || Step() < 4)
        return;
    Get<BoxCollider>()->SetEnabled(false);
    Start(PlaceForDash(&learner->gameObject()));
}

Sequence DashTrigger::PlaceForDash(Ref<GameObject> fighter)
{
    co_await Wait(0.1f);
    Player* learner = fighter ? fighter->Get<Player>() : nullptr;
    if (!learner || !posObj)
        co_return;
    learner->SetPosition(Deep(posObj->Position2D(), Actor::zPos));
    learner->setLastInputMove(index <= 3 ? Vec2(1.0f, 1.0f) : Vec2(-1.0f, -1.0f));
}

void DashFinishTrigger::OnCreated()
{
    if (!SettingsManager::Instance().IsTeaching())
        gameObject().Parent()->SetActive(false);
}

// Whoever strolls in before he has learnt to dash has missed nothing.
void DashFinishTrigger::OnTriggerStay(Collider& collider)
{
    if (!SettingsManager::Instance().IsTeaching() || !Learner(collider) || Step() != 6)
        return;
    EnterStep(7);
    gameObject().Parent()->SetActive(false);
}

void TeachAttackTrigger::OnTriggerEnter(Collider& collider)
{
    InputCancasRoot* touch = InputCancasRoot::Instance();
    if (!Learner(collider) || !touch || !touch->teachAttack)
        return;
    touch->teachAttack->SetActive(true);
    gameObject().SetActive(false);
}
