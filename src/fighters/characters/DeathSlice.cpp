#include "fighters/characters/DeathSlice.h"

#include "arena/AudioManager.h"
#include "arena/ParticleManager.h"
#include "engine/render/Renderer.h"

COMPONENT(DeathSlice)

void DeathSlice::OnCreated()
{
    Debris3D::OnCreated();
    Debris3D::InitDebris();
}

void DeathSlice::InitDebris(Color colour)
{
    Debris3D::InitDebris();
    sliceColor = colour;
}

void DeathSlice::OnFrame()
{
    if (parent)
        Debris3D::OnFrame();
    else
        gameObject().Destroy(); // its fighter has left the match
}

void DeathSlice::Slice(Vec2 sliceDirection)
{
    gameObject().SetParent(nullptr);
    if (parent)
        gameObject().SetRotation(parent->Rotation());
    if (orientUpwards) {
        Vec3 turn = ToEuler(gameObject().Rotation());
        gameObject().SetRotation(FromEuler({0.0f, turn.y, turn.z}));
    }
    gameObject().SetActive(true);
    ApplyForce(ToVec3(Normalized(sliceDirection)));
}

void DeathSlice::Reset()
{
    if (parent) {
        gameObject().SetRotation(parent->Rotation());
        gameObject().SetParent(parent);
    }
    Debris3D::Reset();
}

void DeathSlice::OnBounce()
{
    Debris3D::OnBounce();
    if (isSticky && rb)
        rb->velocity *= 0.3f;
}

void DeathSlice::GetSquished()
{
    ParticleManager::PlayPFX(PFXType::Splatter, Position(), sliceColor, nullptr);
    AudioManager::PlayOneShotAt("event:/death/squished_small", Position());
    Reset();
}
