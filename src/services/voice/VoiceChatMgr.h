// The phone's own voice engine, a foreign class delivered with the app. It answers to this object by its
// name.
#pragma once

#include "engine/device/Phone.h"
#include "services/voice/VoiceBackEnd.h"

class VoiceChatMgr : public VoiceBackEnd {
public:
    static inline Ref<VoiceChatMgr> ins;

    void OnCreated() override;
    void OnStart() override;

    void EnterRoom(const std::string& roomId, const std::string& userId) override;
    void ExitRoom() override;
    bool IsRoomEntered() const override;
    void EnableMic(bool isEnabled) override;
    void EnableSpeaker(bool isEnabled) override;
    int GetMicLevel() const override;
    void AddAudioBlackList(const std::string& userId) override;
    void RemoveAudioBlackList(const std::string& userId) override;
    void Mute(bool isMuted);
    void StartEngine();
    void StopEngine();

    void InitSDK(const std::string& jsonConfig) override; // what has changed reaches the engine at once

    std::string mUrl; // where the engine asks for its servers

protected:
    bool Configure(std::string_view setting, const std::string& text) override;

private:
    static bool CheckPermission(const std::string& permission);
    static void RequestPermissions(const std::vector<std::string>& permissions);
    void Init();
    PhoneValue Call(std::string_view method, const std::vector<PhoneValue>& arguments = {}) const;

    PhoneClass* bridge = nullptr;
};
