// Loads the templates that every match needs, and creates the object pools for them.
#include "core/GameManager.h"

#include "arena/LevelManager.h"
#include "core/Roster.h"
#include "engine/render/RenderWorld.h"
#include "services/BundleManager.h"

Sequence GameManager::loadCharacters(WebCallBack callback)
{
    co_await Roster::Instance().LoadCharacterTemplates();

    BundleManager& bundles = BundleManager::Instance();
    const std::string archive = "players.bundle";
    struct GameplayTemplate {
        std::string_view name;
        TemplateRef* into;
    };
    const GameplayTemplate playerFiles[] = {
        {"Player", &playerTemplate},
        {"Disc", &discTemplate},
        {"Javelin", &javelinTemplate},
        {"Powerup", &powerupTemplate},
        {"DiscTrail", &discTrailTemplate},
        {"Explosion", &explosionTemplate},
        {"ExplosionFreeze", &explosionFreezeTemplate},
        {"ExplosionFire", &explosionFireTemplate},
        {"VFXRico", &VFXRico},
        {"ImpactLine", &impactLine},
        {"ImpactLineMini", &impactLineMini},
        {"UIPowerupCanvas", &UIPowerupCanvasTemplate},
        {"UIOffscreenPointer", &UIOffscreenPointer},
    };
    SequenceHandle load; // the last load; all take one frame, so it is enough to wait for this one
    for (const GameplayTemplate& file : playerFiles) {
        auto take = [&file](WebResult result, const WebAnswer& answer) {
            if (result == WebResult::OK)
                *file.into = answer.asset;
            else if (result == WebResult::ERROR)
                Log::Error("loadPlayer ERROR: {0}", answer.error);
        };
        load = bundles.Start(bundles.LoadAssetAsync(archive, std::string(file.name), take));
    }
    co_await load;
    std::string missing;
    for (const GameplayTemplate& file : playerFiles)
        if (!*file.into)
            missing += (missing.empty() ? "" : ", ") + std::string(file.name);
    LevelManager::Instance().powerupPrefab = powerupTemplate;
    CreatePools();

    // A character may be missing, but no match is possible without the templates above.
    WebAnswer answer;
    if (!missing.empty())
        answer.error = "missing in " + archive + ": " + missing;
    callback(missing.empty() ? WebResult::OK : WebResult::ERROR, answer);
}

// Skips templates that already have a pool, or aren't loaded yet.
void GameManager::CreatePools()
{
    RenderWorld& scene = World::Current().Get<RenderWorld>();
    scene.AddToFights(ObjectPool::CreatePool(VFXRico, 36));
    scene.AddToFights(ObjectPool::CreatePool(impactLine, 12));
    scene.AddToFights(ObjectPool::CreatePool(impactLineMini, 12));
    for (const TemplateRef& of :
         {discTemplate, discTrailTemplate, explosionTemplate, explosionFireTemplate, explosionFreezeTemplate})
        scene.AddToFights(ObjectPool::CreatePool(of, 72));
    for (const TemplateRef& character : Roster::Instance().characters)
        ObjectPool::CreatePool(character, maxPlayers);
}
