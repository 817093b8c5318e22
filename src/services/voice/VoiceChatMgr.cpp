#include "services/voice/VoiceChatMgr.h"

#include "engine/data/Log.h"

COMPONENT(VoiceChatMgr)

void VoiceChatMgr::OnCreated()
{
    ins = this;
    gameObject().MoveToScene(World::Current().LastingScene());
}

void VoiceChatMgr::OnStart()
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

void VoiceChatMgr::Call(std::string_view method, const std::vector<PhoneValue>& arguments)
{
    if (!bridge)
        return;
    try {
        bridge->CallStatic(method, arguments);
    } catch (const std::exception& problem) {
        Log::Error("ParseDataError{0}", problem.what());
    }
}

void VoiceChatMgr::EnterRoom(const std::string& roomId, const std::string& userId)
{
    Call("enterRoom", {roomId, userId});
}

void VoiceChatMgr::ExitRoom()
{
    Call("exitRoom", {});
}

void VoiceChatMgr::EnableMic(bool enable)
{
    Call("enableMic", {enable});
}

void VoiceChatMgr::EnableSpeaker(bool enable)
{
    Call("enableSpeaker", {enable});
}
