// The phone's voice engine, a foreign class delivered with the app. On a device without it every call does
// nothing.
#pragma once

#include "engine/device/Phone.h"
#include "engine/object/Component.h"

class VoiceChatMgr : public Component {
public:
    static inline Ref<VoiceChatMgr> ins;

    void OnCreated() override;
    void OnStart() override;

    void EnterRoom(const std::string& roomId, const std::string& userId);
    void ExitRoom();
    void EnableMic(bool enable);
    void EnableSpeaker(bool enable);

    std::string APPID = "0"; // the engine gets both as it starts
    std::string mUrl;

private:
    void Call(std::string_view method, const std::vector<PhoneValue>& arguments);

    PhoneClass* bridge = nullptr;
};
