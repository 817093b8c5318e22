#include "fighters/characters/CharacterLiquids.h"

#include "arena/AudioManager.h"
#include "arena/Decal.h"
#include "arena/DecalManager.h"
#include "core/GameManager.h"
#include "engine/animation/Animator.h"
#include "engine/data/Random.h"
#include "engine/render/Renderer.h"
#include "fighters/Actor.h"
#include "fighters/characters/DeathSlice.h"
#include "fighters/Hat.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"

COMPONENT(CharacterCoffee)
COMPONENT(CharacterHotSauce)
COMPONENT(CharacterRamen)
COMPONENT(CharacterMilk)
COMPONENT(CharacterDrinks)

namespace {

void SetActive(std::initializer_list<GameObject*> objects, bool active)
{
    for (GameObject* object : objects)
        if (object)
            object->SetActive(active);
}

} // namespace

bool ShowsLiquid(const Actor* actor)
{
    return actor && actor->IsDead() && GameManager::IsInPlay();
}

void Spill::Print(const Actor* actor) const
{
    if (actor && actor->IsAlive())
        return;
    const SettingsManager& settings = SettingsManager::Instance();
    bool staysForTheRound = settings.matchType == MatchType::DeathMatch &&
                            (!settings.teamMatch || !settings.MatchSettings.teamRevives);
    for (GameObject* stain : stains) {
        if (!stain)
            continue;
        Decal* decal = DecalManager::Instance().SpawnSplatDecal(nullptr, ToVec3(stain->Position2D(), depth),
                                                                stain->LocalRotation(), colour);
        if (!decal)
            continue;
        decal->originalScale = stain->LocalScale();
        decal->SetScaleInDuration(spreadSeconds);
        decal->isLasting = staysForTheRound;
    }
}

void CharacterCoffee::OnStart()
{
    SetActive({milkPourPFX, milkSplatPFX}, false);
}

void CharacterCoffee::Reset()
{
    CharacterPieces::Reset();
    SetActive({milkPourPFX, milkSplatPFX}, false);
}

::Color CharacterCoffee::Color() const
{
    return ShowsLiquid(actor) ? coffeeLiquidColor : CharacterPieces::Color();
}

void CharacterCoffee::SetIsSquished(bool value)
{
    if (value) {
        PrintSpillDecals();
        AudioManager::PlayOneShotAt("event:/death/sliced_coffee", Position());
    }
    CharacterPieces::SetIsSquished(value);
}

void CharacterCoffee::Slice(Vec2 sliceVector)
{
    const GameObject& rig = anim ? anim->gameObject() : gameObject();
    auto outwards = [&](size_t index) {
        Vec2 way = index < sliceVectors.size() ? sliceVectors[index] : Vec2(0.0f, 1.0f);
        return Flat(rig.WorldPose().Direction(ToVec3(way)));
    };
    CharacterPlayer::Slice(sliceVectors.empty() ? sliceVector : outwards(0));
    for (size_t i = 0; i < extraSlices.size(); ++i) {
        float astray = Random::Effects().Range(-15.0f, 15.0f);
        if (DeathSlice* piece = extraSlices[i])
            piece->Slice(Rotated(outwards(i + 1), astray));
    }
    Start(SpillCoffee());
    AudioManager::PlayOneShotAt(SliceSound(), Position());
}

void CharacterCoffee::Faceplant()
{
    AudioManager::PlayOneShotAt("event:/death/spill_liquid", Position());
}

void CharacterCoffee::PrintSpillDecals()
{
    Spill{milkDecalPositions, decalOffset, coffeeLiquidColor, 0.85f}.Print(actor);
}

Sequence CharacterCoffee::SpillCoffee()
{
    SetActive({milkSplatPFX, milkPourPFX}, true);
    co_await Wait(0.05f);
    PrintSpillDecals();
}

void CharacterHotSauce::PrintSpillDecals()
{
    decalOffset = -0.26f;
    CharacterCoffee::PrintSpillDecals();
}

void CharacterRamen::PrintSpillDecals()
{
    decalOffset = -0.24f;
    CharacterCoffee::PrintSpillDecals();
}

bool CharacterRamen::ShouldCurrentHatHideHair() const
{
    if (!currentHat || hair.empty() || currentHat->number <= HatType::Crown)
        return false;
    HatType type = currentHat->number;
    if (type == HatType::Antlers || type == HatType::CatEars || type == HatType::Fork)
        return true;
    return currentHat->hatAttachment == Hat::HatAttachment::HatJoint && currentHat->hideHair;
}

void CharacterRamen::AddHat(HatType targetHatType)
{
    CharacterCoffee::AddHat(targetHatType);
    ShowHair(hair, !ShouldCurrentHatHideHair());
}

void CharacterRamen::RemoveCurrentHat()
{
    CharacterCoffee::RemoveCurrentHat();
    ShowHair(hair, true);
}

void CharacterRamen::ShowCurrentHat()
{
    CharacterCoffee::ShowCurrentHat();
    ShowHair(hair, !ShouldCurrentHatHideHair());
}

void CharacterMilk::OnStart()
{
    SetActive({milkPourPFX, milkSplatPFX, liquidSurface}, false);
}

void CharacterMilk::Reset()
{
    CharacterPlayer::Reset();
    SetActive({milkPourPFX, milkSplatPFX, liquidSurface}, false);
}

::Color CharacterMilk::Color() const
{
    return ShowsLiquid(actor) ? LiquidColor() : CharacterPlayer::Color();
}

void CharacterMilk::SetIsSquished(bool value)
{
    if (value)
        PrintSpillDecals();
    CharacterPlayer::SetIsSquished(value);
}

void CharacterMilk::Slice(Vec2 sliceVector)
{
    CharacterPlayer::Slice(sliceVector);
    SetActive({liquidSurface}, true);
    Start(SpillMilk());
}

void CharacterMilk::Faceplant()
{
    AudioManager::PlayOneShotAt("event:/death/spill_liquid", Position());
}

void CharacterMilk::PrintSpillDecals()
{
    Spill{milkDecalPositions, -0.022f, StainColor(), 1.0f}.Print(actor);
}

Sequence CharacterMilk::SpillMilk()
{
    SetActive({milkSplatPFX, milkPourPFX}, true);
    co_await Wait(0.45f);
    PrintSpillDecals();
    co_await Wait(0.1f);
    SetActive({liquidSurface}, false);
}
