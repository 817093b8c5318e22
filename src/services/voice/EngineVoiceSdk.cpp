#include "services/voice/EngineVoiceSdk.h"

#include "services/voice/VoiceEngine.h"

VoiceEngine& EngineVoiceSdk::Engine()
{
    return World::Current().Get<VoiceEngine>();
}

VoiceEngine::ClipDone EngineVoiceSdk::RaiseWhenDone(const ClipEvent& event)
{
    return [&event](bool isDone, const std::string& path, const std::string& fileId) {
        event.Raise(isDone ? 0 : 1, path, fileId);
    };
}

void EngineVoiceSdk::EnterRoom(const std::string& roomId, const std::string&)
{
    VoiceEngine& engine = Engine();
    engine.onEntered = [this](bool isEntered) { entered.Raise(isEntered ? 0 : 1, ""); };
    engine.onSpeaking = [this](const std::string& userId, bool isHeard) {
        speaking.Raise({userId}, isHeard);
    };
    engine.EnterRoom(roomId);
}

int EngineVoiceSdk::ExitRoom()
{
    Engine().ExitRoom();
    return 0;
}

bool EngineVoiceSdk::IsRoomEntered() const
{
    return Engine().IsRoomEntered();
}

void EngineVoiceSdk::EnableMic(bool isEnabled)
{
    Engine().EnableMic(isEnabled);
}

void EngineVoiceSdk::EnableSpeaker(bool isEnabled)
{
    Engine().EnableSpeaker(isEnabled);
}

int EngineVoiceSdk::MicLevel() const
{
    return Engine().GetMicLevel();
}

void EngineVoiceSdk::Block(const std::string& userId)
{
    Engine().Block(userId);
}

void EngineVoiceSdk::Unblock(const std::string& userId)
{
    Engine().Unblock(userId);
}

int EngineVoiceSdk::StartRecording(const std::string& path)
{
    return Engine().StartRecording(path, RaiseWhenDone(recorded)) ? 0 : 1;
}

void EngineVoiceSdk::StopRecording()
{
    Engine().StopRecording();
}

void EngineVoiceSdk::Upload(const std::string& path)
{
    Engine().Upload(path, RaiseWhenDone(uploaded));
}

void EngineVoiceSdk::Download(const std::string& fileId, const std::string& path)
{
    Engine().Download(fileId, path, RaiseWhenDone(downloaded));
}

void EngineVoiceSdk::Play(const std::string& path, int) // it has no voice effects
{
    Engine().Play(path, RaiseWhenDone(played));
}

void EngineVoiceSdk::StopPlaying()
{
    Engine().StopPlaying();
}
