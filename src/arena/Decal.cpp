#include "arena/Decal.h"

#include "arena/DecalManager.h"
#include "engine/data/Random.h"
#include "engine/physics/Physics.h"

COMPONENT(Decal)
COMPONENT(SplatDecal)
COMPONENT(IceDecal)

void Decal::OnEnabled()
{
    Random& random = Random::Effects();
    float size = random.Range(minSize, maxSize);
    originalScale = {size, size, 3.0f};
    timeElapsed = 0.0f;
    isLasting = false;
    splatState = SplatState::TransitionIn;
    gameObject().SetLocalRotation(gameObject().LocalRotation() * TurnZ(random.Range(-90.0f, 90.0f)));
    transitionDuration = scaleInDuration;
    ShowSize(scaleInCurve.At(0.0f));
}

void Decal::OnFrame()
{
    if (splatState == SplatState::Stopped)
        return;
    bool isPlaying = splatState == SplatState::Playing;
    bool growsIn = splatState == SplatState::TransitionIn;
    const Curve& curve = growsIn ? scaleInCurve : scaleOutCurve;
    float duration = isPlaying ? lifetime : transitionDuration;
    if (timeElapsed < duration) {
        timeElapsed += GameClock().delta;
        if (!isPlaying)
            ShowSize(curve.At(timeElapsed / transitionDuration));
        return;
    }

    timeElapsed = 0.0f;
    if (isPlaying) {
        splatState = SplatState::TransitionOut;
        transitionDuration = scaleOutDuration;
        return;
    }
    if (decal)
        decal->SetLocalScale(originalScale * curve.At(1.0f));
    splatState = growsIn && lifetime > 0.0f && !isLasting ? SplatState::Playing : SplatState::Stopped;
    if (!growsIn)
        DecalManager::Instance().RecycleDecal(gameObject());
}

void Decal::ShowSize(float share)
{
    if (decal)
        decal->SetLocalScale({originalScale.x * share, originalScale.y * share, originalScale.z});
}

void Decal::SetScaleInDuration(float duration)
{
    transitionDuration = Random::Effects().Range(0.9f, 1.2f) * duration;
}

void Decal::Init()
{
    if (decal)
        decal->SetLocalScale(originalScale);
}

void Decal::SetRotation(Quat rotation)
{
    gameObject().SetRotation(rotation * TurnZ(Random::Effects().Range(-30.0f, 30.0f)));
}

void SplatDecal::OnEnabled()
{
    if (Collider* under = Physics::AtPoint(Position2D(), reparentLayers)) {
        Vec3 scale = under->gameObject().LocalScale();
        if (scale.x != scale.y || scale.y != scale.z) {
            Log::Warning("Decal tried to parent with an object that has non-uniform scale!");
            gameObject().SetActive(false);
            return;
        }
        gameObject().SetParent(&under->gameObject());
    }
    Decal::OnEnabled();
    SetScaleInDuration(transitionDuration);
}

// Fades the splat: it is part of the hit at first, but must not distract players later.
void SplatDecal::OnFrame()
{
    Decal::OnFrame();
    constexpr float fadeStart = 0.5f, fadeEnd = 1.7f;
    if (age >= fadeEnd || !rend)
        return;
    age += GameClock().delta;
    float share = Clamp01((age - fadeStart) / (fadeEnd - fadeStart));
    rend->SetColor("_Color", color.WithAlpha(color.a * Lerp(1.0f, 0.4f, share)));
}

void SplatDecal::SetColor(Color targetColor)
{
    color = targetColor;
    age = 0.0f;
    if (rend)
        rend->SetColor("_Color", targetColor);
}

void IceDecal::OnEnabled()
{
    Decal::OnEnabled();
    if (rend)
        rend->ClearOverrides();
}
