// What changes in a level over time: daylight or a stormy night, the ambient sound, and a floor that falls
// apart.
#include "arena/AudioManager.h"
#include "arena/Camera3D.h"
#include "arena/FallingFloor.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "core/Chance.h"
#include "core/GameManager.h"
#include "engine/render/Atmosphere.h"
#include "fighters/Player.h"
#include "online/ServerConfig.h"
#include "settings/SettingsManager.h"

namespace {

constexpr size_t remainingTiles = 6;

Atmosphere& CurrentAtmosphere()
{
    return World::Current().Get<Atmosphere>();
}

bool IsDeathMatch()
{
    return SettingsManager::Instance().matchType == MatchType::DeathMatch;
}

void SetAtmosphere(Color ambientLight, Color tint, Color fog, bool rains)
{
    Atmosphere& air = CurrentAtmosphere();
    air.ambientLight = ambientLight;
    air.globalTint = tint;
    air.fogColor = fog;
    Camera3D* camera = Camera3D::Find();
    if (camera && rains)
        camera->TurnOnRain();
    else if (camera)
        camera->TurnOffRain();
}

void ShowRig(GameObject* rig, bool show)
{
    if (rig)
        rig->SetActive(show);
}

} // namespace

void Level::OnFrame()
{
    GameManager& game = GameManager::Instance();
    if (game.gameState == GameState::Playing) {
        if (isFallingApart)
            RunFallingApart();
        if (isDarkLevel)
            RunStorm();
    } else if (game.gameState == GameState::Menu) {
        AudioManager::StopLooping(ambientSoundInstance, true);
    }
}

void Level::OnDisabled()
{
    AudioManager::StopLooping(ambientSoundInstance, true);
    RestoreDaylight();
}

// Sorts the tiles so that the floor falls from the outside towards a random point near the middle.
void Level::PrepareFallingApart()
{
    fallingFloorPlaylist.clear();
    if (!isFallingApart || allFallingFloors.empty() || !IsDeathMatch() || !box)
        return;
    Random& random = Random::Synced();
    Vec2 reach = box->size;
    Vec2 last(random.Range(-reach.x, reach.x), 0.0f);
    last.y = random.Range(-reach.y, reach.y);
    if (ServerConfig::ins.mRemoteMode) {
        ServerConfig::ins.setRandomSeed(0);
        last.x = random.Range(-reach.x, reach.x);
        ServerConfig::ins.setRandomSeed(4);
        last.y = random.Range(-reach.y, reach.y);
    }
    last *= 0.4f;

    fallingFloorPlaylist = allFallingFloors;
    std::stable_sort(fallingFloorPlaylist.begin(), fallingFloorPlaylist.end(),
                     [last](const FallingFloor* a, const FallingFloor* b) {
                         return LengthSquared(a->Position2D() - last) < LengthSquared(b->Position2D() - last);
                     });
    fallingApartTimer = fallingApartDuration;
    fallingApartSteps = 0;
}

void Level::RunFallingApart()
{
    if (GameManager::Instance().OpponentsLeftStandingNow() <= 1) {
        isFallingApart = false;
        return;
    }
    if (!IsDeathMatch() || fallingFloorPlaylist.size() <= remainingTiles)
        return;
    // Uses real time, so that slow motion doesn't delay it. Online it follows the time of the round, so that
    // tiles fall at the same time on all clients: after a stall, a client catches up.
    const bool isOnline = ServerConfig::ins.mRemoteMode;
    const float step = isOnline ? Clock::Step : GameClock().realDelta;
    int due = isOnline ? int(GameManager::Instance().roundTimer / step) - fallingApartSteps : 1;
    for (; due > 0 && fallingFloorPlaylist.size() > remainingTiles; --due) {
        ++fallingApartSteps;
        if (fallingApartTimer > 0.0f) {
            fallingApartTimer -= step;
            continue;
        }
        ServerConfig::ins.SeedOnline(5);
        fallingApartTimer = fallingApartDuration * Random::Synced().Range(0.9f, 1.111f);
        if (FallingFloor* tile = fallingFloorPlaylist.back())
            tile->StartFalling(float(due - 1) * step);
        fallingFloorPlaylist.pop_back();
    }
}

void Level::PrepareLight()
{
    CurrentAtmosphere().SetKeyword("GlobalTint_ON", isDarkLevel);
    if (isDarkLevel) {
        bool isUsualDay = Chance::PercentageTrue(90.0f);
        bool isNight = !isUsualDay && IsDeathMatch() && LevelManager::Instance().matchIndex > 5 &&
                       GameManager::Instance().players.size() < 5;
        ShowRig(lightingRigDay, !isNight);
        ShowRig(lightingRigNight, isNight);
        isDarkLevel = isNight;
    }
    if (isDarkLevel) {
        SetAmbientDark();
        stormTimer = Random::Effects().Range(stormDurations[0], stormDurations[1]);
    } else {
        SetAmbientLight();
    }
    if (!ambientSound.empty())
        ambientSoundInstance =
            AudioManager::PlayLooping(isDarkLevel ? "event:/atmos/night" : ambientSound, &gameObject());
}

// Restores daylight, so that menus don't appear in the light of this level.
void Level::RestoreDaylight()
{
    const Atmosphere day(World::Current());
    SetAtmosphere(day.ambientLight, day.globalTint, day.fogColor, false);
    CurrentAtmosphere().SetKeyword("GlobalTint_ON", false);
}

void Level::SetAmbientLight()
{
    SetAtmosphere({0.77f, 0.77f, 0.77f}, globalTintColorLight, fogColor, false);
}

void Level::SetAmbientDark()
{
    SetAtmosphere({0.7f, 0.7f, 0.75f}, globalTintColorDark, {0.85f, 0.875f, 1.0f}, true);
}

void Level::RunStorm()
{
    stormTimer -= GameClock().delta;
    if (stormTimer > 0.0f)
        return;
    stormTimer = Random::Effects().Range(stormDurations[0], stormDurations[1]);
    Start(LightningStrike());
}

Sequence Level::LightningStrike()
{
    AudioManager::PlayOneShot("event:/environment/lightning");
    for (int step = 0; step < 5; ++step) {
        float duration = Random::Effects().Range(lightningDuration[0], lightningDuration[1]);
        if (step % 2 == 0)
            LightningOn(duration);
        else
            LightningOff();
        co_await Wait(duration);
    }
    LightningOff();
}

void Level::LightningOn(float duration)
{
    CurrentAtmosphere().globalTint = globalTintColorFlash;
    for (Player* player : GameManager::Instance().players)
        player->Illuminate(duration);
}

void Level::LightningOff()
{
    CurrentAtmosphere().globalTint = globalTintColorDark;
}
