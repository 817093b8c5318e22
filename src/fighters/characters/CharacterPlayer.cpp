#include "fighters/characters/CharacterPlayer.h"

#include "arena/AudioManager.h"
#include "arena/ParticleManager.h"
#include "core/ColorManager.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Physics.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/DeathSlice.h"
#include "fighters/Player.h"

COMPONENT(CharacterPlayer)

void CharacterPlayer::InitCharacter(CharacterMode mode)
{
    Character::InitCharacter(mode);
    if (deathSlice)
        deathSliceInitPos = deathSlice->gameObject().LocalPosition();

    if (mode == CharacterMode::UI) {
        for (GameObject* disc : {leftDisc.Get(), rightDisc.Get()})
            if (disc)
                disc->SetActive(false);
        Reset();
        if (!uiShadow && uiShadowTemplate) {
            uiShadow = uiShadowTemplate->MakeInPlace(&gameObject());
            uiShadow->SetSiblingIndex(0); // so that the figure is drawn over it
        }
    } else {
        if (deathSlice)
            PrepareSlice(*deathSlice);
        player = As<Player>(actor.Get());
    }
    if (uiShadow)
        uiShadow->SetActive(mode == CharacterMode::UI);
}

// Paints a piece like the rest of the body, and lets it pass through its own fighter.
void CharacterPlayer::PrepareSlice(DeathSlice& piece)
{
    piece.InitDebris(Color());
    for (Renderer* bit : piece.gameObject().GetAllInChildren<Renderer>(true))
        if (std::find(colorableBits.begin(), colorableBits.end(), bit) == colorableBits.end())
            colorableBits.emplace_back(bit);
    if (Collider* body = piece.Get<Collider>(); body && actor && actor->physicsCollider)
        Physics::IgnorePair(*body, *actor->physicsCollider);
}

void CharacterPlayer::Reset()
{
    StopAllSequences(); // otherwise a body could still spill its liquid in the next round
    if (IsSliced())
        ColorManager::Instance().BlendIntoFloor(gameObject(), 0.0f);
    Character::Reset();
    if (deathSlice) {
        deathSlice->Reset();
        deathSlice->gameObject().SetLocalPosition(deathSliceInitPos);
    }
}

void CharacterPlayer::OnFrame()
{
    Character::OnFrame();
    if (!player || !neckJoint)
        return;
    // Keep dash trail and shield at the height of the neck.
    auto raise = [height = neckJoint->Position().z](GameObject* object) {
        if (object)
            object->SetPosition(ToVec3(object->Position2D(), height));
    };
    raise(player->dashTrail ? &player->dashTrail->gameObject() : nullptr);
    raise(player->shield);
}

void CharacterPlayer::SetTeam(int newTeam)
{
    team = newTeam;
    UpdateColors();
}

const std::string& CharacterPlayer::BodyMatNormal() const
{
    return team == Teams::Two ? _bodyMatTeamTwo : team == Teams::One ? _bodyMatTeamOne : _bodyMatNormal;
}

::Color CharacterPlayer::DiscColor() const
{
    int side = player ? player->team : Teams::None;
    return side > Teams::None ? ColorManager::Instance().teamColors[size_t(side)] : _discColor;
}

void CharacterPlayer::PaintDisc(size_t hand, ::Color colour, bool isGolden)
{
    if (hand >= meleeDiscRenderers.size() || !meleeDiscRenderers[hand])
        return;
    Renderer& disc = *meleeDiscRenderers[hand];
    ColorManager::Instance().SetDiscColor(disc, colour, false, isGolden);
    // Otherwise half of it would show through the body.
    disc.SetColor("_OccludedColor", {0.0f, 0.0f, 0.0f, 0.0f});
}

void CharacterPlayer::UpdateColors()
{
    PaintBody(BodyMatNormal());
    PaintDisc(0, DiscColor());
    PaintDisc(1, DiscColor());
    GameObject* flat = bodySquished ? bodySquished->Find("Squished") : nullptr;
    if (Renderer* picture = flat ? flat->Get<Renderer>() : nullptr)
        picture->SetColor("_Color", Color());
}

void CharacterPlayer::SetIsSliced(bool value)
{
    Character::SetIsSliced(value);
    for (GameObject* part : bodyNormal)
        if (part)
            part->SetActive(!value);
    for (GameObject* part : bodySliced)
        if (part)
            part->SetActive(value);
}

void CharacterPlayer::SetDangerEffect(float value)
{
    if (_dangerEffect == value)
        return;
    _dangerEffect = value;
    ::Color glow = Lerp(::Color{0.0f, 0.0f, 0.0f, 1.0f}, dangerColor, value);
    for (Renderer* bit : colorableBits)
        if (bit)
            bit->SetColor("_EmissionColor", glow);
}

void CharacterPlayer::SetIsBurnt(bool value)
{
    if (_isBurnt == value)
        return;
    ::Color colour = value ? ColorManager::Instance().burntDiscColor : DiscColor();
    PaintDisc(0, colour);
    PaintDisc(1, colour);
    Character::SetIsBurnt(value);
}

void CharacterPlayer::SetIsHoldingGoldenDisc(bool value)
{
    if (_hasGoldenDisc == value)
        return;
    _hasGoldenDisc = value;
    PaintDisc(0, value ? ColorManager::Instance().goldenDiscColor : DiscColor());
}

void CharacterPlayer::SetMeleeDiscs(int numDiscs)
{
    if (_isSquished)
        numDiscs = 0;
    if (numDiscs < 0 || numDiscs > 2)
        return;
    if (rightDisc)
        rightDisc->SetActive(numDiscs >= 1);
    if (leftDisc)
        leftDisc->SetActive(numDiscs == 2);
}

void CharacterPlayer::SetMiniDiscs(int numGhostDiscs)
{
    if (numGhostDiscs < 0 || numGhostDiscs > 3 || meleeDiscRenderers.size() < 2)
        return;
    auto makeGhost = [this](size_t hand) {
        if (Renderer* disc = meleeDiscRenderers[hand])
            disc->material = ColorManager::Instance().discMaterialGhost;
    };
    bool isGrowing = numGhostDiscs == 1 || numGhostDiscs == 2;
    if (isGrowing) {
        SetMeleeDiscs(numGhostDiscs);
        if (actor && anim)
            anim->SetInt("HasDiscs", numGhostDiscs);
    }
    if (numGhostDiscs == 1) {
        makeGhost(0);
        PaintDisc(1, DiscColor());
    } else if (numGhostDiscs == 2) {
        PaintDisc(0, DiscColor());
        makeGhost(1);
    } else {
        PaintDisc(0, _hasGoldenDisc ? ColorManager::Instance().goldenDiscColor : DiscColor(), _hasGoldenDisc);
        PaintDisc(1, DiscColor());
    }
}

void CharacterPlayer::ShowBlow(Vec3 at)
{
    if (Particles* flash = blow ? blow->Get<Particles>() : nullptr) {
        blow->SetPosition(at);
        flash->Play();
    }
}

void CharacterPlayer::SetIsSquished(bool value)
{
    constexpr float AboveWalls = 3.0f;
    if (value && !IsSquished())
        ShowBlow(Position() - Vec3(0.0f, 0.0f, AboveWalls));
    Character::SetIsSquished(value);
}

void CharacterPlayer::Slice(Vec2 sliceVector)
{
    Character::Slice(sliceVector);
    ShowBlow(Position() - ToVec3(Normalized(sliceVector), 1.2f));
    if (deathSlice) {
        // An avocado's stone always flies out of its front.
        bool isAvocado = characterType == CharacterType::Avocado && actor;
        deathSlice->Slice(isAvocado ? actor->gameObject().Up2D() : sliceVector);
    }
    Start(DelayFaceplant());
}

Sequence CharacterPlayer::DelayFaceplant()
{
    co_await Wait(slicedFaceplantDelay);
    Faceplant();
    for (float t = 0.0f; t < 1.0f;) {
        co_await NextFrame();
        t += GameClock().delta * 2.5f;
        ColorManager::Instance().BlendIntoFloor(gameObject(), Clamp01(t));
    }
}

void CharacterPlayer::Faceplant()
{
    if (!_isVisible || _isSquished)
        return;
    GameObject* shadow = actor ? actor->shadow.Get() : nullptr;
    ParticleManager::PlayPFX(PFXType::SpawnBurst, shadow ? shadow->Position() : Position(), nullptr);
    AudioManager::PlayOneShotAt("event:/combat/faceplant", Position());
}

void CharacterPlayer::EvaporateSlice()
{
    EvaporatePiece(deathSlice);
}

void CharacterPlayer::EvaporatePiece(DeathSlice* piece)
{
    if (piece && piece->gameObject().IsActive())
        ParticleManager::PlayPFX(PFXType::SpawnBurst, piece->Position(), nullptr);
}

void CharacterPlayer::FallInHazard()
{
    Character::FallInHazard();
    ShowPiece(deathSlice);
}

// Keeps a piece visible that was cut off, since it doesn't fall with the body.
void CharacterPlayer::ShowPiece(DeathSlice* piece)
{
    if (piece && _isSliced)
        piece->gameObject().ForAllInChildren<Renderer>(true, [](Renderer& bit) { bit.isVisible = true; });
}
