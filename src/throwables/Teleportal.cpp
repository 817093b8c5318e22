#include "throwables/Teleportal.h"

#include "arena/SmallVisuals.h"
#include "engine/animation/Easing.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"

COMPONENT(Teleportal)

void Teleportal::OnStart()
{
    if (auto* box = Get<BoxCollider>())
        thickness = box->size.y * 0.5f + box->offset.y;
    if (GameObject* part = gameObject().Find("Teleport_Wall_Exit")) {
        wall = part->Get<Renderer>();
        if (GameObject* ground = part->Find("GroundGlow"))
            glow = ground->Get<Renderer>();
    }
    if (wall)
        initColor = wall->GetColor("_Color");
    if (glow)
        initGlowColor = glow->GetColor("_Color");
    scroll = GetInChildren<ScrollingUV>(true);
    if (scroll)
        initScrollSpeed = scroll->scrollSpeed;
}

void Teleportal::Flash(Color color)
{
    flashColor = color;
    glowColor = color.WithAlpha(glow ? glow->GetColor("_Color").a : color.a);
    flashTime = flashDuration;
}

void Teleportal::OnFrame()
{
    if (flashTime <= 0.0f)
        return;
    flashTime -= GameClock().delta;
    float strength = Easing::EaseOut(std::max(flashTime, 0.0f) / flashDuration);
    if (wall)
        wall->SetColor("_Color", Lerp(initColor, flashColor, strength));
    if (glow)
        glow->SetColor("_Color", Lerp(initGlowColor, glowColor, strength));
    if (scroll)
        scroll->scrollSpeed = Lerp(initScrollSpeed, flashScrollSpeed, strength);
}
