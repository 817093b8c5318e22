#include "fighters/characters/Character.h"

#include "arena/AudioManager.h"
#include "arena/Debris3D.h"
#include "core/GameManager.h"
#include "core/LayerExt.h"
#include "core/Layers.h"
#include "core/Roster.h"
#include "core/Scoreboard.h"
#include "core/SetActive.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/data/Random.h"
#include "engine/object/ObjectPool.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "fighters/BoundsAlarm.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "services/BundleManager.h"
#include "settings/SettingsManager.h"

COMPONENT(Character)

namespace {

const Template* LoadHatPart(const TemplateRef& known, const std::string& name)
{
    if (const Template* part = known)
        return part;
    if (name.empty() || !BundleManager::Exists())
        return Template::Find(name);
    return BundleManager::Instance().LoadAsset("players.bundle", name);
}

void CopyMesh(const GameObject& worn, const GameObject& piece)
{
    const MeshRenderer* from = worn.Get<MeshRenderer>();
    const Debris3D* debris = piece.Get<Debris3D>();
    if (MeshRenderer* to = debris && debris->debris ? debris->debris->Get<MeshRenderer>() : nullptr;
        to && from)
        to->mesh = from->mesh;
}

// Returns the seconds since the last frame. For a fighter, time stands still during a pause.
float PassedTime(const Character& character)
{
    const bool isFigure = character.characterMode == Character::CharacterMode::UI;
    return isFigure ? GameClock().realDelta : GameClock().delta;
}

} // namespace

void Character::InitCharacter(CharacterMode mode)
{
    characterMode = mode;
    FindParts();
    SetHat();

    bool isFigure = mode == CharacterMode::UI;
    LayerExt::MoveFromLayerToLayer(gameObject(), isFigure ? Layers::Default : Layers::UI,
                                   isFigure ? Layers::UI : Layers::Default);
    if (!isFigure)
        gameObject().SetLocalScale(Vec3(1.0f));
    if (anim) {
        anim->SetController(isFigure ? animControllerUI : animControllerGameplay);
        anim->isOnRealTime = isFigure;
        // Each figure starts its idle animation at another point, so that they don't move in sync.
        if (isFigure && anim->IsActiveAndEnabled())
            anim->SetFloat("IdleOffset", Random::Effects().Range(0.0f, 0.99f));
    }
    SetFacialExpression(idleFace, 0.7f);
}

void Character::FindParts()
{
    anim = GetInChildren<Animator>(true);
    Renderer* right = rightDisc ? rightDisc->GetInChildren<Renderer>(true) : nullptr;
    Renderer* left = leftDisc ? leftDisc->GetInChildren<Renderer>(true) : nullptr;
    meleeDiscRenderers.clear();
    if (right && left)
        meleeDiscRenderers = {right, left};
    visibleBits.clear();
    for (Renderer* bit : gameObject().GetAllInChildren<Renderer>(true))
        visibleBits.push_back(bit);
}

void Character::Reset()
{
    SetIsHoldingGoldenDisc(false);
    SetIsSquished(false); // before SetIsVisible, which would crush the body again and repeat its sounds
    SetIsVisible(true);
    SetIsBurnt(false);
    SetIsSlimed(false);
    SetIsSliced(false);
    SetActive(bodySquished, false);
    if (actor && anim) {
        anim->SetBool("IsSliced", false);
        anim->SetBool("IsFalling", false);
    }
    SetHat();
    if (currentHat && currentHatDebrisInstance)
        currentHatDebrisInstance->Reset();
}

::Color Character::Color() const
{
    int team = actor ? actor->team : Teams::None;
    return team == Teams::One ? colorTeamOne : team == Teams::Two ? colorTeamTwo : colorDefault;
}

void Character::PaintBody(const std::string& material)
{
    for (Renderer* bit : colorableBits)
        if (bit)
            bit->material = material;
}

void Character::SetFaceSheetOffset(FacialExpression expression)
{
    if (faceplate)
        faceplate->SetVector("_MainTex_ST", TileOf(expression));
}

void Character::SetFacialExpression(FacialExpression expression, float duration)
{
    Random& random = Random::Effects();
    if (expression == FacialExpression::idle && currentFacialExpression == FacialExpression::idle) {
        constexpr float blinksPerSecond = 0.6f;
        if (random.Unit() >= blinksPerSecond * PassedTime(*this))
            return;
        SetFaceSheetOffset(blinkFace);
        facialExpressionTimer = random.Range(0.07f, 0.1f);
        currentFacialExpression = FacialExpression::blink;
        return;
    }
    currentFacialExpression = expression;
    SetFaceSheetOffset(expression == FacialExpression::idle ? idleFace : expression);
    facialExpressionTimer = duration > 0.0f ? random.Range(duration, duration + 0.1f) : -1.0f;
}

void Character::OnFrame()
{
    facialExpressionTimer -= PassedTime(*this);
    if (facialExpressionTimer > 0.0f)
        return;
    if (characterMode == CharacterMode::UI)
        SetFacialExpression(FacialExpression::idle, 0.7f);
    else if (const Player* player = As<Player>(actor.Get()))
        SetFacialExpression(FaceFor(*player), 0.7f);
}

FacialExpression Character::FaceFor(const Player& player) const
{
    if (player.IsDead())
        return FacialExpression::dead;
    if (player.HasPowerup(PowerupType::ReverseInputs))
        return FacialExpression::bamboozled;
    if (player.IsAiming())
        return FacialExpression::focus;
    if (player.IsFrozen())
        return FacialExpression::retrieving;
    if (player.actorState == Actor::ActorState::Falling || player.isOnFire)
        return FacialExpression::panic;

    bool isDecided = SettingsManager::Instance().matchType == MatchType::DeathMatch &&
                     GameManager::Instance().OpponentsLeftStandingNow() <= 1;
    if (isDecided)
        return player.isShowingOff ? victoryFace : FacialExpression::happy;
    if (player.boundsAlarm->IsUrgent())
        return FacialExpression::worried;
    if (player.IsStunned())
        return FacialExpression::hurt;
    if (player.IsDashing() || player.IsAttacking() || player.isLunging)
        return FacialExpression::aggressive;
    return FacialExpression::idle;
}

Sequence Character::FallOffCliff()
{
    constexpr float duration = 0.45f, depth = 5.0f;
    auto sink = [this](float by) {
        if (anim)
            anim->gameObject().SetLocalPosition({0.0f, 0.0f, by});
    };
    Finally stand([&] { sink(0.0f); });
    co_await Wait(0.3f);
    for (float passed = 0.0f; passed < duration; passed += GameClock().delta) {
        sink(depth * passed / duration);
        co_await NextFrame();
    }
}

void Character::SetIsVisible(bool value)
{
    if (_isVisible == value)
        return;
    _isVisible = value;
    if (actor)
        SetActive(actor->shadow, value);
    if (value) {
        SetIsSliced(_isSliced);
        SetIsBurnt(_isBurnt);
        SetIsSquished(_isSquished);
    }
    for (auto* bits : {&visibleBits, &meleeDiscRenderers})
        for (Renderer* bit : *bits)
            if (bit)
                bit->isVisible = value;
    if (value)
        ShowCurrentHat();
    else
        HideCurrentHat();
}

void Character::SetIsSliced(bool value)
{
    if (value && !_isSliced)
        AudioManager::PlayOneShotAt("event:/death/sliced", Position());
    _isSliced = value;
}

void Character::SetIsBurnt(bool value)
{
    if (_isBurnt == value)
        return;
    _isBurnt = value;
    if (!value && actor && anim)
        anim->SetBool("IsBurnt", false);
    PaintBody(value ? bodyMatBurnt : BodyMatNormal());
}

void Character::SetIsSlimed(bool value)
{
    if (_isSlimed == value)
        return;
    _isSlimed = value;
    for (Renderer* bit : colorableBits)
        if (bit)
            bit->SetFloat("_SnowThr", value ? 0.425f : 0.0f);
}

void Character::SetIsSquished(bool value)
{
    if (_isSquished == value)
        return;
    _isSquished = value;
    if (actor)
        SetActive(actor->shadow, !value);
    for (GameObject* bit : squishableBits)
        SetActive(bit, !value);
    SetActive(bodySquished, value);
    if (!value)
        return;
    if (bodySquished) {
        Tween::CompleteAll(*bodySquished);
        Tween::Scale(*bodySquished, Vec3(0.8f), 0.25f).From(Vec3(0.0f)).With(Ease::OutBack);
    }
    SetMeleeDiscs(0);
    AudioManager::PlayOneShotAt("event:/death/squished", Position());
}

void Character::Slice(Vec2 sliceVector)
{
    if (actor && actor->IsAlive() && anim)
        anim->SetBool("IsSliced", true);
    SetIsSliced(true);
    LoseCurrentHat(sliceVector);
}

void Character::Wear(HatType hat)
{
    equippedHat = hat;
    SetHat();
}

void Character::SetHat()
{
    if (!hatJoint || !faceJoint)
        return;
    Player* player = As<Player>(actor.Get());
    if (equippedHat != HatType::None)
        AddHat(equippedHat);
    else if (player && !SettingsManager::Instance().trailerMode &&
             Scoreboard::Instance().IsLeadingPlayer(*player))
        AddHat(HatType::Crown);
    else
        RemoveCurrentHat();
}

void Character::AddHat(HatType targetHatType)
{
    if (currentHat && currentHat->number == targetHatType) {
        ShowCurrentHat();
        return;
    }
    RemoveCurrentHat();

    const Hat* hat = Roster::Instance().GetHat(targetHatType);
    const Template* worn = hat ? LoadHatPart(hat->hatTemplate, hat->hatTemplateName) : nullptr;
    if (!worn)
        return;
    bool isOnFace = hat->hatAttachment == Hat::HatAttachment::Faceplate;
    GameObject& copy = ObjectPool::Spawn(*worn, isOnFace ? faceJoint : hatJoint, Vec3(0.0f));
    hat->Place(copy);
    copy.SetLocalScale(Vec3(1.0f));
    LayerExt::MoveFromLayerToLayer(copy, copy.GetLayer(), gameObject().GetLayer());
    currentHat = hat;
    currentHatInstance = copy;
    if (const Template* piece =
            actor ? LoadHatPart(hat->hatDebrisTemplate, hat->hatDebrisTemplateName) : nullptr) {
        preparedHatDebris = piece->MakeInactive(nullptr);
        CopyMesh(copy, *preparedHatDebris);
    }
    Log::Info("{0} wears {1}", NameOf(characterType), hat->name);
    ShowCurrentHat();
}

// Also removes a hat that was knocked off, since it isn't a child of the character.
void Character::OnDestroyed()
{
    if (currentHatDebrisInstance)
        ObjectPool::Recycle(currentHatDebrisInstance->gameObject());
    if (preparedHatDebris)
        preparedHatDebris->Destroy();
}

void Character::RemoveCurrentHat()
{
    if (currentHat && currentHatInstance) {
        lastHatPosition = currentHatInstance->Position();
        HideCurrentHat(); // without a pool, Recycle destroys it only after this frame has been drawn
        ObjectPool::Recycle(*currentHatInstance);
        if (currentHatDebrisInstance) {
            currentHatDebrisInstance->Reset();
            ObjectPool::Recycle(currentHatDebrisInstance->gameObject());
        }
        if (preparedHatDebris)
            preparedHatDebris->Destroy();
    }
    currentHat = nullptr;
    currentHatInstance = nullptr;
    currentHatDebrisInstance = nullptr;
}

void Character::ShowCurrentHat()
{
    if (currentHat)
        SetActive(currentHatInstance, true);
}

void Character::HideCurrentHat()
{
    if (currentHat)
        SetActive(currentHatInstance, false);
}

void Character::LoseCurrentHat(Vec2 direction)
{
    if (!currentHat)
        return;
    if (actor) {
        if (currentHatDebrisInstance) {
            currentHatDebrisInstance->SetPosition(actor->Position());
            currentHatDebrisInstance->Reset();
        } else if (GameObject* piece = std::exchange(preparedHatDebris, nullptr)) {
            piece->SetLocalPosition(actor->Position());
            piece->SetLocalRotation(actor->gameObject().Rotation());
            piece->SetActive(true);
            Debris3D* debris = piece->Get<Debris3D>();
            currentHatDebrisInstance = debris;
            if (Collider* body = debris ? debris->Get<Collider>() : nullptr; body && actor->physicsCollider)
                Physics::IgnorePair(*body, *actor->physicsCollider);
            if (debris)
                debris->InitDebris();
        }
        if (currentHatDebrisInstance)
            currentHatDebrisInstance->ApplyForce(ToVec3(Normalized(direction)));
    }
    HideCurrentHat();
}

void Character::BounceCurrentHat()
{
    if (!currentHatInstance)
        return;
    Tween::CompleteAll(*currentHatInstance);
    Vec3 full = currentHatInstance->LocalScale();
    Tween::Scale(*currentHatInstance, full, 0.15f).From(Vec3(0.8f)).With(Ease::OutBack).InRealTime();
}

void Character::SquashTallHat(bool squash)
{
    if (currentHat && currentHat->isTall && currentHatInstance)
        currentHatInstance->SetLocalScale({1.0f, 1.0f, squash ? 0.4f : 1.0f});
}

Vec3 Character::GetHatInstancePos() const
{
    return currentHatInstance ? currentHatInstance->Position() : lastHatPosition;
}

void Character::UpdateUIScaleAndPosition(float parentWidth, float relativeScale)
{
    float size = parentWidth * relativeScale;
    gameObject().SetLocalScale(Vec3(size));
    gameObject().SetLocalPosition({0.0f, -size, -100.0f});
}

float Character::GetBodyHeight() const
{
    // From the floor to the joint of the hat.
    Vec3 top = hatJoint ? hatJoint->Position() : Position();
    return std::abs(WorldToGUIPoint(top).y - WorldToGUIPoint(Position()).y);
}

Vec2 Character::WorldToGUIPoint(Vec3 world)
{
    const Camera* camera = Camera::Main();
    if (!camera)
        return Vec2(0.0f);
    Vec2 pixel = Flat(camera->WorldToScreen(world));
    return {pixel.x, camera->PixelSize().y - pixel.y};
}
