#include "services/voice/VoiceChatMgr.h"

#include "engine/data/Log.h"

COMPONENT(VoiceChatMgr)

void VoiceChatMgr::OnCreated()
{
    ins = this;
    gameObject().MoveToScene(World::Current().LastingScene());
    Phone& phone = World::Current().Get<Phone>();
    phone.Receive(*this, "OnHasAudio",
                  [this](const std::string& user) { OnVoiceChatStartSpeak.Raise(user); });
    phone.Receive(*this, "OnNoAudio", [this](const std::string& user) { OnVoiceChatStopSpeak.Raise(user); });
}

void VoiceChatMgr::OnStart()
{
    const std::string microphone = "android.permission.RECORD_AUDIO";
    if (!CheckPermission(microphone))
        RequestPermissions({microphone}); // the engine notices the player's answer by itself
    Init();
}

bool VoiceChatMgr::CheckPermission(const std::string& permission)
{
    constexpr int Denied = -1;
    try {
        const PhoneValue answer =
            World::Current().Get<Phone>().activity.CallStatic("checkSelfPermission", {permission});
        const int result = std::get<int>(answer);
        Log::Info("==============> result :{0}", result);
        return result != Denied;
    } catch (const std::exception& problem) { // a device without such permissions grants everything
        Log::Info("DataPersist error : {0}", problem.what());
        return true;
    }
}

void VoiceChatMgr::RequestPermissions(const std::vector<std::string>& permissions)
{
    try {
        World::Current().Get<Phone>().activity.CallStatic("requestPermissions", {permissions, 0});
    } catch (const std::exception& problem) {
        Log::Info("DataPersist error : {0}", problem.what());
    }
}

void VoiceChatMgr::Init()
{
    bridge = World::Current().Get<Phone>().FindClass("com.qorvane.voice.VoiceChatBridge");
    if (!bridge) {
        Log::Warning("[VoiceChatMgr] init sdk fail: {0}", "this device has no voice engine");
        return;
    }
    try {
        bridge->CallStatic("init", {PhoneActivity(), APPID, mUrl});
    } catch (const std::exception& problem) {
        Log::Warning("[VoiceChatMgr] init sdk fail: {0}", problem.what());
    }
}

void VoiceChatMgr::InitSDK(const std::string& jsonConfig)
{
    const auto before = std::pair(APPID, mUrl);
    VoiceBackEnd::InitSDK(jsonConfig);
    if (bridge && before != std::pair(APPID, mUrl))
        Init();
}

bool VoiceChatMgr::Configure(std::string_view setting, const std::string& text)
{
    if (setting != "SetUrl")
        return VoiceBackEnd::Configure(setting, text);
    mUrl = text;
    return true;
}

PhoneValue VoiceChatMgr::Call(std::string_view method, const std::vector<PhoneValue>& arguments) const
{
    if (!bridge)
        return {};
    try {
        return bridge->CallStatic(method, arguments);
    } catch (const std::exception& problem) {
        Log::Error("ParseDataError{0}", problem.what());
        return {};
    }
}

void VoiceChatMgr::EnterRoom(const std::string& roomId, const std::string& userId)
{
    Call("enterRoom", {roomId, userId});
}

void VoiceChatMgr::ExitRoom()
{
    Call("exitRoom");
}

bool VoiceChatMgr::IsRoomEntered() const
{
    const PhoneValue answer = Call("isRoomEntered");
    const bool* isEntered = std::get_if<bool>(&answer);
    return isEntered && *isEntered;
}

void VoiceChatMgr::EnableMic(bool isEnabled)
{
    Call("enableMic", {isEnabled});
}

void VoiceChatMgr::EnableSpeaker(bool isEnabled)
{
    Call("enableSpeaker", {isEnabled});
}

int VoiceChatMgr::GetMicLevel() const
{
    const PhoneValue answer = Call("getMicLevel");
    const int* level = std::get_if<int>(&answer);
    return level ? *level : 0;
}

void VoiceChatMgr::AddAudioBlackList(const std::string& userId)
{
    Call("addAudioBlackList", {userId});
}

void VoiceChatMgr::RemoveAudioBlackList(const std::string& userId)
{
    Call("removeAudioBlackList", {userId});
}

void VoiceChatMgr::Mute(bool isMuted)
{
    Call("mute", {isMuted});
}

void VoiceChatMgr::StartEngine()
{
    Call("start");
}

void VoiceChatMgr::StopEngine()
{
    Call("stop");
}
