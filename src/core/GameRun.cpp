// The first screens need two archives; the splash brings the others. They come before all else: keys, pads
// and layers are content, too.
#include "core/GameRun.h"

#include "engine/audio/Sound.h"
#include "engine/data/Archive.h"
#include "engine/data/Random.h"
#include "engine/data/StoredFiles.h"
#include "engine/device/Screen.h"
#include "engine/render/Painter.h"
#include "input/FingerEmulator.h"
#include "online/ServerConfig.h"
#include "services/BundleManager.h"
#include "services/voice/EngineVoiceSdk.h"
#include "services/voice/VoiceBridge.h"
#include "services/voice/VoiceSdkHost.h"
#include "settings/QualityManager.h"

#include <future>

namespace {

using Entries = std::vector<ContentEntry>;

Entries ReadArchive(const std::string& file)
{
    std::string problem;
    const auto bytes = StoredFiles::Read(file, &problem);
    std::optional<Entries> entries = bytes ? Archive::Unpack(*bytes, problem) : std::nullopt;
    if (!entries)
        throw std::runtime_error(fmt::format("The game's content can't be read: {}: {}", file, problem));
    return std::move(*entries);
}

// Those that aren't open yet, read side by side.
void OpenFirstArchives()
{
    std::vector<std::pair<std::string, std::future<Entries>>> readings;
    for (std::string name : {"common.bundle", "uimeun.bundle"})
        if (!Archive::Find(name))
            readings.emplace_back(name, std::async(std::launch::async, ReadArchive,
                                                   BundleManager::StreamingAssetsPath() + name));
    for (auto& [name, reading] : readings)
        Archive::Open(name, reading.get());
}

} // namespace

GameRun::GameRun(const GameSetup& setup, std::string_view firstScene)
{
    OpenFirstArchives();
    ServerConfig::ins = {};
    for (Random* random : {&Random::Play(), &Random::Show(), &Random::Bots()})
        random->Seed(setup.seed);
    if (setup.screen)
        OpenScreen(setup);
    world.Get<FingerEmulator>();
    if (setup.hasSound)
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
    painter = std::make_unique<Painter>(world, setup.drawn == GameSetup::Drawn::OnCall);
    if (setup.drawn == GameSetup::Drawn::EachFrame)
        world.At(Stage::Draw, [this] { painter->Draw(); });
}

void GameRun::OpenSound()
{
    Sounds& sounds = world.Get<Sounds>();
    if (!sounds.OpenSpeakers())
        fmt::print(stderr, "There is no sound device: the game is silent.\n");
    world.Get<Screen>().onBackground.push_back([&](bool inBackground) { sounds.Suspend(inBackground); });
    voice = std::make_unique<VoiceBridge>(world);
    VoiceSdkHost::sdk = std::make_unique<EngineVoiceSdk>();
}
