#include "services/voice/SystemVoiceDevice.h"

#include "engine/data/Log.h"

#include <SDL.h>

SystemVoiceDevice::~SystemVoiceDevice()
{
    if (thread.joinable()) {
        {
            std::lock_guard lock(access);
            isWanted = false;
            isEnding = true;
        }
        change.notify_one();
        thread.join();
    }
    if (hasAudioSystem)
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool SystemVoiceDevice::IsAvailable()
{
    hasAudioSystem = hasAudioSystem || SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    // -1 means that the system can't list its devices.
    return hasAudioSystem && SDL_GetNumAudioDevices(kind == Kind::Microphone) != 0;
}

void SystemVoiceDevice::Switch(bool isOn)
{
    if (isOn && !IsAvailable())
        return;
    if (isOn && !thread.joinable())
        thread = std::thread([this] { Run(); });
    {
        std::lock_guard lock(access);
        isWanted = isOn;
        hasFailed = false;
    }
    change.notify_one();
}

void SystemVoiceDevice::Run()
{
    constexpr std::chrono::seconds CheckInterval(1);
    SDL_AudioDeviceID device = 0; // 0: closed
    bool wasLost = false;         // while it was on, as when the system's sound server restarts
    std::unique_lock lock(access);
    while (!isEnding || device) {
        const bool isLost = device && SDL_GetAudioDeviceStatus(device) == SDL_AUDIO_STOPPED;
        if (isWanted == bool(device) && !isLost) {
            if (device)
                change.wait_for(lock, CheckInterval);
            else
                change.wait(lock);
            continue;
        }
        const bool isToOpen = !device;
        lock.unlock();
        if (isToOpen)
            device = Open();
        else
            SDL_CloseAudioDevice(std::exchange(device, 0));
        lock.lock();
        if (!isToOpen) {
            wasLost = isLost;
            continue;
        }
        hasFailed = !device;
        if (!device && wasLost)
            change.wait_for(lock, CheckInterval, [this] { return !isWanted; });
        else if (!device)
            isWanted = false; // no further attempt before the next Switch
    }
}

uint32_t SystemVoiceDevice::Open()
{
    SDL_AudioSpec spec{};
    spec.freq = VoiceRate;
    spec.format = AUDIO_S16SYS;
    spec.channels = 1;
    spec.samples = uint16_t(VoiceFrame().size());
    spec.userdata = this;
    spec.callback = [](void* device, Uint8* bytes, int length) {
        if (length == int(sizeof(VoiceFrame)))
            static_cast<SystemVoiceDevice*>(device)->process(*reinterpret_cast<VoiceFrame*>(bytes));
    };
    const bool isMicrophone = kind == Kind::Microphone;
    const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, isMicrophone, &spec, nullptr, 0);
    if (device)
        SDL_PauseAudioDevice(device, 0);
    else if (!hasFailed) // only at the first of several attempts
        Log::Warning("The {0} can't be used for voice chat: {1}", isMicrophone ? "microphone" : "speaker",
                     SDL_GetError());
    return device;
}
