// A way for the people of a room to hear each other. There are two, and the client configuration says which
// one is used: the phone's own engine (VoiceChatMgr) and a vendor's SDK (VoiceSdkHost). Whatever a device
// lacks does nothing.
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

    // Takes its section, named after its class, from the client configuration. Throws std::runtime_error at a
    // setting that it doesn't have; those before it stay.
    virtual void InitSDK(const std::string& jsonConfig);

    std::string APPID = "0";
    Event<std::string> OnVoiceChatStartSpeak, OnVoiceChatStopSpeak; // by user id

protected:
    // False: there is no setting of that name.
    virtual bool Configure(std::string_view setting, const std::string& text);
};
