// A back end of the voice chat. There are two, and the client configuration says which one is used: the
// phone's own engine (VoiceChatMgr) or a vendor's SDK (VoiceSdkHost). Functions that a device doesn't support
// do nothing.
#pragma once

#include "engine/object/Component.h"
#include "engine/object/Event.h"

class VoiceBackEnd : public Component {
public:
    virtual void EnterRoom(const std::string& roomId, const std::string& userId) = 0;
    virtual void ExitRoom() = 0;
    virtual bool IsRoomEntered() const = 0;
    virtual void EnableMic(bool isEnabled) = 0;
    virtual void EnableSpeaker(bool isEnabled) = 0;
    virtual int GetMicLevel() const = 0; // 0 to 100
    virtual void AddAudioBlackList(const std::string& userId) = 0;
    virtual void RemoveAudioBlackList(const std::string& userId) = 0;

    // Reads the section of the client configuration that is named after its class. Throws std::runtime_error
    // for an unknown setting; the settings before it stay in effect.
    virtual void InitSDK(const std::string& jsonConfig);

    std::string APPID = "0";
    Event<std::string> OnVoiceChatStartSpeak, OnVoiceChatStopSpeak; // with the user id

protected:
    // Returns false if there is no setting of that name.
    virtual bool Configure(std::string_view setting, const std::string& text);
};
