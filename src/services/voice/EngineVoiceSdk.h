// The game's own voice engine behind the interface of a vendor's SDK. It identifies users by their connection
// to the game server, and needs neither accounts nor permits.
#pragma once

#include "services/voice/VoiceSdk.h"

class VoiceEngine;

class EngineVoiceSdk : public VoiceSdk {
public:
    void Start(const std::string&, const std::string&) override {}
    void Poll() override {}
    int Init(const std::string&, const std::string&) override { return 0; }
    int Uninit() override { return 0; }
    std::string MakePermit(int64_t, const std::string&, const std::string&, const std::string&) override
    {
        return "";
    }

    void EnterRoom(const std::string& roomId, const std::string& permit) override;
    int ExitRoom() override;
    bool IsRoomEntered() const override;
    int MicPermission() const override { return 0; }
    void EnableMic(bool isEnabled) override;
    void EnableSpeaker(bool isEnabled) override;
    int MicLevel() const override;
    void Block(const std::string& userId) override;
    void Unblock(const std::string& userId) override;

    void AllowClips(const std::string&) override {}
    int StartRecording(const std::string& path) override;
    void StopRecording() override;
    int ClipMicLevel() const override { return MicLevel(); }
    void Upload(const std::string& path) override;
    void Download(const std::string& fileId, const std::string& path) override;
    void Play(const std::string& path, int voiceType) override;
    void StopPlaying() override;

private:
    static VoiceEngine& Engine();
    // Returns a callback that raises `event` when a clip operation has ended.
    static std::function<void(bool, const std::string&, const std::string&)> RaiseWhenDone(
        const ClipEvent& event);
};
