#include "fighters/Disguise.h"

#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/GameManager.h"
#include "engine/animation/Animator.h"
#include "engine/data/Random.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "protocol/Actions.h"

COMPONENT(Disguise)

void Disguise::Consider(float passed)
{
    if (!GameManager::IsPlaying())
        return;
    const float speed = glm::length(player->velocity);
    const bool mayHide = player->HasPowerup(PowerupType::Disguise) && speed < 5.5f && !player->IsStunned() &&
                         !player->isShowingOff && !player->IsDashing() && !player->isLunging &&
                         !player->IsFrozen() && player->canWalk && !player->isSpawningIn &&
                         !player->IsHidden() && player->IsAlive();
    if (!mayHide)
        return BreakDisguise();
    if (speed >= 0.5f)
        return;
    timer += passed * player->timeScaler;
    player->metadata.TimeDisguised += passed;
    if (timer >= startDuration)
        SetIsDisguised(true);
}

void Disguise::BreakDisguise()
{
    SetIsDisguised(false);
    timer = 0.0f;
}

void Disguise::End()
{
    BreakDisguise();
    if (isDisguised) // a copy, whose owner's message is late or was missed while loading
        setDisguised(false, -1);
}

void Disguise::JiggleDisguise()
{
    if (isDisguised)
        Get<Animator>()->SetTrigger("Jiggle");
}

void Disguise::SetIsDisguised(bool value)
{
    if (isDisguised == value || !player->IsControlledHere())
        return;
    const int prop = setDisguised(value, -1);
    player->SendBrocastMsg(Action::PowerupDisguise{value, prop});
}

int Disguise::setDisguised(bool value, int id)
{
    isDisguised = value;
    player->character->SetIsVisible(!value);
    player->setPlayerTeam(!value);
    if (player->IsShielded())
        player->shield->SetActive(!value);
    else if (player->IsFrozen())
        player->frozenBlockAnimator->SetBool("IsOn", !value);
    Get<Animator>()->ResetTrigger(value ? "Off" : "On"); // both may be set in the same frame
    Get<Animator>()->SetTrigger(value ? "On" : "Off");
    if (!value) {
        timer = 0.0f;
        return -1;
    }
    player->StopEmoji();
    if (id < 0 || id >= int(props.size())) // another client may send any number
        id = Choose();
    Show(id);
    return id;
}

// Returns the index of a prop that suits the place: one like the nearest scenery, otherwise one that the
// level lists, otherwise any.
int Disguise::Choose() const
{
    int count = int(props.size());
    Random& random = Random::Effects();
    int chosen = random.Range(1, count);
    const Level* level = LevelManager::Instance().level;
    if (!level)
        return chosen;
    DisguiseType wanted = level->GetNearestDisguse(player->Position(), 15.0f);
    const auto& offered = level->availableDisguiseTypes;
    if (wanted == DisguiseType::None && !offered.empty())
        wanted = offered[size_t(random.Range(0, int(offered.size())))];
    if (wanted != DisguiseType::None)
        for (int i = 0; i < count; ++i)
            if (props[size_t(i)].type == wanted)
                chosen = i;
    return chosen;
}

void Disguise::Show(int id)
{
    for (int i = 0; i < int(props.size()); ++i) {
        GameObject& prop = *props[size_t(i)].object;
        prop.SetActive(i == id);
        if (i == id && props[size_t(i)].type == DisguiseType::Rock) {
            // Give each rock a different size.
            Random& random = Random::Effects();
            float wide = random.Range(0.4f, 0.5f), high = random.Range(0.75f, 1.0f),
                  deep = random.Range(0.4f, 0.5f);
            prop.SetLocalScale({wide, high, deep});
            prop.SetLocalPosition({0.0f, 0.0f, -obstacle->LocalScale().y});
        }
    }
}
