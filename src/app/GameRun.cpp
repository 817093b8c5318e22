// The first screens need two archives, and the splash screen loads the others. Reading from disk starts
// before the screen opens, to save time. The archives are opened right after the screen, since they also
// define keys, gamepad buttons and layers, which everything else needs.
#include "app/GameRun.h"

#include "arena/UICircleWipe.h"
#include "core/GameManager.h"
#include "engine/audio/Sound.h"
#include "engine/data/Archive.h"
#include "engine/data/Random.h"
#include "engine/device/Screen.h"
#include "engine/render/Painter.h"
#include "engine/render/Sprites.h"
#include "input/FingerEmulator.h"
#include "online/ServerConfig.h"
#include "services/BundleManager.h"
#include "services/voice/EngineVoiceSdk.h"
#include "services/voice/VoiceBridge.h"
#include "services/voice/VoiceSdkHost.h"
#include "settings/QualityManager.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

constexpr const char* FirstArchives[] = {"common.bundle", "uimeun.bundle"};
constexpr const char* LaterArchives[] = {"players.bundle", "levels.bundle"};

// Configures malloc to return the memory of large objects, such as pictures and sounds, to the system when
// they are freed. In one heap, the gaps between them would add up in the course of a session.
void ConfigureHeap()
{
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 256 << 10);
    mallopt(M_TRIM_THRESHOLD, 2 << 20); // not so low that each frame trims the heap
    mallopt(M_ARENA_MAX, 1);            // otherwise each thread keeps unused memory of its own
#endif
}

// Returns free heap memory to the system; much of it is left behind by the graphics driver. This can make a
// frame longer, so it is done when nobody notices: when the circle wipe has closed, when a match is left, and
// after the game was suspended by an advert or another app. The frame in which this happens has much to do
// itself, so the memory is returned in the next one.
Sequence ReturnFreeMemory()
{
    for (bool wasClosed = false, wasMatch = false;;) {
        co_await EndOfFrame();
        const GameManager* game = GameManager::Find();
        const UICircleWipe* circle = game ? game->transitionCircleWipe.Get() : nullptr;
        const bool isClosed = circle && circle->IsActiveAndEnabled() && circle->progress == 1.0f;
        const bool isMatch = game && !game->players.empty();
        const bool hasSlept = GameClock().realDelta > 1.0f;
        const bool isDue = hasSlept || (isClosed && !wasClosed) || (wasMatch && !isMatch);
        wasClosed = isClosed;
        wasMatch = isMatch;
        if (!isDue)
            continue;
        co_await EndOfFrame();
#ifdef __GLIBC__
        malloc_trim(1 << 20);
#endif
    }
}

void OpenFirstArchives()
{
    std::string problem;
    for (const char* name : FirstArchives)
        if (!Archive::Find(name) &&
            !BundleManager::OpenFile(BundleManager::StreamingAssetsPath(), name, problem))
            throw std::runtime_error(
                fmt::format("{} can't be read: {}. Build the game again to restore it.", name, problem));
}

} // namespace

GameRun::GameRun(const GameSetup& setup, std::string_view firstScene)
{
    ConfigureHeap();
    for (const char* name : FirstArchives)
        BundleManager::ReadAhead(name);
    ServerConfig::ins = {};
    for (Random* random : {&Random::Synced(), &Random::Effects(), &Random::Local()})
        random->Seed(setup.seed);
    if (setup.screen)
        OpenScreen(setup);
    OpenFirstArchives();
    if (device)
        if (std::optional<Picture> icon = Sprites::Pixels("window-icon"))
            device->SetIcon(std::move(*icon));
    for (const char* name : LaterArchives) // read while the logos are shown
        BundleManager::ReadAhead(name);
    world.Get<FingerEmulator>();
    // Without a window, the program ends: its last message must be about that, not about the sound.
    if (setup.hasSound && (device || !setup.screen))
        OpenSound();
    world.LoadScene(firstScene);
}

GameRun::~GameRun() = default;

void GameRun::OpenScreen(const GameSetup& setup)
{
    device = Device::Open(world, *setup.screen);
    if (!device)
        return;
    QualityLevelSettings::CheckAutoQualitySettings();
    painter = std::make_unique<Painter>(world, setup.drawMode == GameSetup::DrawMode::OnDemand);
    if (setup.drawMode == GameSetup::DrawMode::EachFrame)
        world.At(Stage::Draw, [this] { painter->Draw(); });
    world.Start(ReturnFreeMemory());
}

void GameRun::OpenSound()
{
    Sounds& sounds = world.Get<Sounds>();
    if (!sounds.OpenSpeakers())
        fmt::print(stderr, "There is no free sound device: the game is silent until there is one.\n");
    world.Get<Screen>().onBackground.Add(sounds, [&](bool inBackground) { sounds.Suspend(inBackground); });
    voice = std::make_unique<VoiceBridge>(world);
    VoiceSdkHost::sdk = std::make_unique<EngineVoiceSdk>();
}
