#include "throwables/Grenade.h"

#include "arena/AudioManager.h"
#include "arena/ParticleManager.h"
#include "core/GameManager.h"
#include "engine/animation/Easing.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "fighters/Player.h"
#include "throwables/Disc.h"
#include "throwables/Explosion.h"

COMPONENT(Grenade)

void Grenade::OnEnabled()
{
    explosiveTimer = 1.33f;
    blinkRate = blinkRateInit;
    blinkCounter = 0;
    blinkOn = false;
    blinkTimer = 0.0f;
}

void Grenade::OnFrame()
{
    if (explosiveTimer <= 0.0f) {
        explosiveTimer = 0.0f;
        Explode();
        return;
    }
    explosiveTimer -= GameClock().delta;
    blinkRate = Lerp(0.03f, blinkRateInit, Easing::EaseIn(explosiveTimer / 1.5f));
    if (blinkRate > blinkTimer) {
        blinkTimer += GameClock().delta;
    } else {
        Blink();
        blinkTimer = 0.0f;
    }
}

void Grenade::Blink()
{
    if (!parentDisc)
        return;
    blinkOn = !blinkOn;
    if (blinkOn) {
        if (blinkPFX) {
            if (parentDisc->discPowerup & Powerups::FireDisc)
                blinkPFX->SetStartColor(blinkColorFire);
            else if (parentDisc->discPowerup & Powerups::SlimeDisc)
                blinkPFX->SetStartColor(blinkColorSlime);
            else
                blinkPFX->SetStartColor({}); // a pooled disc may still have another colour
            blinkPFX->Emit(1);
        }
        AudioManager::PlayOneShotAndSetParameter("event:/powerups/grenade_blink", "counter",
                                                 float(blinkCounter++), &gameObject());
    }
    if (parentDisc->discRenderer)
        parentDisc->discRenderer->SetColor("_Color", blinkOn ? Color{} : parentDisc->projectileColor);
}

void Grenade::Explode()
{
    GameObject& self = gameObject();
    Ref<Disc> disc = parentDisc;
    if (!disc) {
        self.SetActive(false);
        return;
    }
    GameManager& game = GameManager::Instance();
    bool isIce = disc->discPowerup & Powerups::SlimeDisc,
         isFire = !isIce && (disc->discPowerup & Powerups::FireDisc);
    bool isMini = disc->isMiniDisc;
    Vec3 place = Position();
    if (isIce) {
        ParticleManager::PlayPFX(isMini ? PFXType::ExplosionFreezeMini : PFXType::ExplosionFreeze, place);
    } else if (isMini) {
        ParticleManager::PlayPFX(PFXType::ExplosionMini, place);
    } else {
        ParticleManager::PlayPFX(PFXType::Explosion, place);
        ParticleManager::PlayPFX(isFire ? PFXType::ExplosionFire : PFXType::ExplosionDebris, place);
    }
    TemplateRef kind = isIce    ? game.explosionFreezeTemplate
                       : isFire ? game.explosionFireTemplate
                                : game.explosionTemplate;
    if (kind) {
        if (auto* blast = ObjectPool::Spawn<Explosion>(*kind, place + Vec3(0.0f, 0.0f, -1.0f))) {
            game.activeExplosives.emplace_back(blast->gameObject());
            blast->owner = discOwner;
            blast->Init(isMini);
        }
    }
    disc->Explode(1.75f);
    self.SetActive(false);
}
