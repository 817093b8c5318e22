// Voice chat with the phone's own engine, a third-party class that is part of the app. The engine sends its
// messages to this object by name.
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

    void InitSDK(const std::string& jsonConfig) override; // also passes changed settings to the engine

    std::string mUrl; // address from which the engine gets its servers

protected:
    bool Configure(std::string_view setting, const std::string& text) override;

private:
    static bool CheckPermission(const std::string& permission);
    static void RequestPermissions(const std::vector<std::string>& permissions);
    void Init();
    PhoneValue Call(std::string_view method, const std::vector<PhoneValue>& arguments = {}) const;

    PhoneClass* bridge = nullptr;
};
