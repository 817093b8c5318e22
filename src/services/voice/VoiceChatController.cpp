#include "services/voice/VoiceChatController.h"

#include "engine/data/StoredSettings.h"
#include "online/ConfigDyncmicClient.h"
#include "services/voice/VoiceChatMgr.h"

COMPONENT(VoiceChatController)

void VoiceChatController::LoadSwitches()
{
    enableMicrophone = StoredSettings::GetInt("enableMicrophone", 1) == 1;
    enableSpeaker = StoredSettings::GetInt("enableSpeaker", 1) == 1;
}

void VoiceChatController::OnCreated()
{
    if (ins)
        ins->Leave();
    ins = this;
}

void VoiceChatController::InitRoom(std::string room, std::string user)
{
    roomId = std::move(room);
    userId = std::move(user);
}

void VoiceChatController::OnStart()
{
    LoadSwitches();
    TryEnter();
}

void VoiceChatController::OnFrame()
{
    // The configuration, which says whether there are rooms, can come after the player's party.
    if (!hasEntered)
        TryEnter();
}

void VoiceChatController::TryEnter()
{
    const auto& config = ConfigDyncmicClient::ins;
    if (ins != this || config.ChatType != 1 || config.ChatSdk != 0 || !VoiceChatMgr::ins)
        return;
    hasEntered = true;
    VoiceChatMgr::ins->EnterRoom(roomId, userId);
    VoiceChatMgr::ins->EnableMic(enableMicrophone);
    VoiceChatMgr::ins->EnableSpeaker(enableSpeaker);
}

void VoiceChatController::OnDestroyed()
{
    Leave();
}

void VoiceChatController::Leave()
{
    // Whatever the configuration says by now.
    if (hasEntered && VoiceChatMgr::ins)
        VoiceChatMgr::ins->ExitRoom();
    hasEntered = false;
}

void VoiceChatController::EnableMic(bool isEnabled)
{
    enableMicrophone = isEnabled;
    StoredSettings::SetInt("enableMicrophone", isEnabled);
    if (VoiceChatMgr::ins)
        VoiceChatMgr::ins->EnableMic(isEnabled);
}

void VoiceChatController::EnableSpeaker(bool isEnabled)
{
    enableSpeaker = isEnabled;
    StoredSettings::SetInt("enableSpeaker", isEnabled);
    if (VoiceChatMgr::ins)
        VoiceChatMgr::ins->EnableSpeaker(isEnabled);
}
