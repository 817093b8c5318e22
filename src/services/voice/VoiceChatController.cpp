#include "services/voice/VoiceChatController.h"

#include "core/GameManager.h"
#include "engine/data/StoredSettings.h"
#include "fighters/Player.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/messages/VoiceMessages.h"
#include "services/voice/VoiceChatMgr.h"
#include "services/voice/VoiceSdkHost.h"

COMPONENT(VoiceChatController)

namespace {

constexpr int RoomVoice = 1, PushToTalk = 2; // values of ChatType
constexpr int OwnEngine = 0, VendorSdk = 1;  // values of ChatSdk

template <class List, class Item>
bool Contains(const List& list, const Item& item)
{
    return std::find(list.begin(), list.end(), item) != list.end();
}

std::string MemberId(const Actor& actor)
{
    return actor.userInfo ? std::to_string(actor.userInfo->AccountID) : std::string();
}

Actor* FighterOf(const std::string& member)
{
    if (const GameManager* game = GameManager::Find())
        for (Player* player : game->players)
            if (MemberId(*player) == member)
                return player;
    return nullptr;
}

std::array<VoiceBackEnd*, 2> BackEnds()
{
    return {VoiceSdkHost::ins, VoiceChatMgr::ins};
}

} // namespace

VoiceChatController& VoiceChatController::Open(std::string room, std::string user)
{
    Close();
    GameObject& object = GameObject::Create("VoiceChatController");
    object.MoveToScene(World::Current().LastingScene());
    auto& controller = object.Add<VoiceChatController>();
    controller.roomId = std::move(room);
    controller.userId = std::move(user);
    ins = controller;
    return controller;
}

void VoiceChatController::Close()
{
    if (ins)
        ins->gameObject().DestroyNow(); // the next room may be entered in this very frame
}

void VoiceChatController::LoadSwitches()
{
    enableMicrophone = StoredSettings::GetInt("enableMicrophone", 1) == 1;
    enableSpeaker = StoredSettings::GetInt("enableSpeaker", 1) == 1;
}

void VoiceChatController::EnableMic(bool isEnabled)
{
    enableMicrophone = isEnabled;
    StoredSettings::SetInt("enableMicrophone", isEnabled);
    if (!ins)
        return;
    for (VoiceBackEnd* backEnd : BackEnds())
        if (backEnd)
            backEnd->EnableMic(isEnabled);
    if (!ins->sendsClips || !VoiceSdkHost::ins)
        return;
    if (isEnabled)
        VoiceSdkHost::ins->StartRecord();
    else
        VoiceSdkHost::ins->StopRecord();
}

void VoiceChatController::EnableSpeaker(bool isEnabled)
{
    enableSpeaker = isEnabled;
    StoredSettings::SetInt("enableSpeaker", isEnabled);
    if (!ins)
        return;
    for (VoiceBackEnd* backEnd : BackEnds())
        if (backEnd)
            backEnd->EnableSpeaker(isEnabled);
}

// Returns null if the configuration names no engine, or one that this device doesn't have.
VoiceBackEnd* VoiceChatController::BackEnd()
{
    switch (ConfigDyncmicClient::ins.ChatSdk) {
    case OwnEngine:
        return VoiceChatMgr::ins;
    case VendorSdk:
        return VoiceSdkHost::ins;
    }
    return nullptr;
}

void VoiceChatController::OnStart()
{
    Enter();
    LoadSwitches();
    EnableMic(enableMicrophone);
    EnableSpeaker(enableSpeaker);
}

void VoiceChatController::Enter()
{
    const int type = ConfigDyncmicClient::ins.ChatType;
    VoiceBackEnd* backEnd = BackEnd();
    if (type == RoomVoice && backEnd) {
        entered = backEnd;
        backEnd->EnterRoom(roomId, userId);
    } else if (type == PushToTalk && backEnd && backEnd == VoiceSdkHost::ins) {
        VoiceSdkHost::ins->Init(userId);
        EnableMic(false);
        sendsClips = true;
        ListenToClips();
    }
}

void VoiceChatController::OnFrame()
{
    curTime += GameClock().realDelta;
    if (curTime <= 0.2f)
        return;
    curTime = 0.0f;
    if (sendsClips) {
        // Switches the microphone off if the recording has ended by itself, or couldn't begin.
        if (enableMicrophone && !(VoiceSdkHost::ins && VoiceSdkHost::ins->IsRecording()))
            EnableMic(false);
    } else if (!entered) {
        Enter(); // the configuration may arrive after the player has joined a party
    } else if (!gameOpenStart && (entered != VoiceSdkHost::ins || IsRoomEntered())) {
        gameOpenStart = true;
        EnableMic(enableMicrophone);
        EnableSpeaker(enableSpeaker);
    }
}

void VoiceChatController::OnDestroyed()
{
    if (entered)
        entered->ExitRoom();
    if (!sendsClips)
        return;
    StopListening(*this);
    if (VoiceSdkHost::ins)
        VoiceSdkHost::ins->DropRecordings(); // clips from this room must not be sent to the next one
}

bool VoiceChatController::IsRoomEntered() const
{
    for (const VoiceBackEnd* backEnd : BackEnds())
        if (backEnd && backEnd->IsRoomEntered())
            return true;
    return false;
}

int VoiceChatController::GetMicLevel() const
{
    for (const VoiceBackEnd* backEnd : BackEnds())
        if (backEnd)
            return backEnd->GetMicLevel();
    return 0;
}

int VoiceChatController::GetPttMicLevel() const
{
    return VoiceSdkHost::ins ? VoiceSdkHost::ins->GetPttMicLevel() : 0;
}

void VoiceChatController::AddUUID(const std::string& uuid)
{
    if (!uuid.empty() && !Contains(uuidList, uuid))
        uuidList.push_back(uuid);
}

bool VoiceChatController::IsMember(const std::string& uuid) const
{
    if (Contains(uuidList, uuid))
        return true;
    const auto& party = PlayerManager::Instance().teamList;
    return !IsInMatch() && std::any_of(party.begin(), party.end(), [&](const C_MatchGamer& member) {
        return std::to_string(member.Data->AccountID) == uuid;
    });
}

void VoiceChatController::AddBlack(Actor& actor)
{
    const int sdk = ConfigDyncmicClient::ins.ChatSdk;
    const std::string member = MemberId(actor);
    if (Contains(blackList, &actor) || !IsMember(member) || (sdk != OwnEngine && sdk != VendorSdk))
        return;
    blackList.push_back(&actor);
    if (VoiceBackEnd* backEnd = BackEnd())
        backEnd->AddAudioBlackList(member);
}

void VoiceChatController::AddWhite(Actor& actor)
{
    const auto& players = GameManager::Instance().players;
    const std::string member = MemberId(actor);
    if (players.empty() || players[0] == &actor || !Contains(blackList, &actor) ||
        Contains(muteList, &actor) || !IsMember(member))
        return;
    std::erase(blackList, &actor);
    if (VoiceBackEnd* backEnd = BackEnd())
        backEnd->RemoveAudioBlackList(member);
}

void VoiceChatController::AddMute(Actor& actor)
{
    if (Contains(muteList, &actor))
        return;
    AddBlack(actor);
    muteList.push_back(&actor);
}

void VoiceChatController::RemoveMute(Actor& actor)
{
    std::erase(muteList, &actor);
}

void VoiceChatController::ListenToClips()
{
    VoiceSdkHost& sdk = *VoiceSdkHost::ins;
    sdk.OnVoiceChatUploadComplete.Add(
        *this, [this](const std::string& fileId) { LoginHelper::sendVoiceMsg(roomId, fileId); });
    sdk.OnVoiceChatDownloadComplete.Add(*this, [this](const std::string& url, const std::string& file) {
        if (VoiceMsg* clip = GetVoiceMsgByUrl(url))
            clip->file = file;
    });
    sdk.OnVoiceChatStopPlay.Add(*this, [this](const std::string& file) {
        if (const VoiceMsg* clip = GetVoiceMsgByFile(file))
            voiceMsgList.erase(voiceMsgList.begin() + (clip - voiceMsgList.data()));
    });
    MsgListener::AddListener(ListenerType::G2C_VoiceMsg, this, &VoiceChatController::OnVoiceMsg);
}

void VoiceChatController::OnVoiceMsg(const G2C_VoiceMsg& message)
{
    ReceiveVoiceMsg(std::to_string(message.AccountID), message.FileId);
}

void VoiceChatController::ReceiveVoiceMsg(const std::string& uuid, const std::string& url)
{
    Actor* speaker = FighterOf(uuid);
    if (!IsMember(uuid) || (speaker && Contains(blackList, speaker)))
        return;
    voiceMsgList.push_back({url, "", speaker});
    if (VoiceSdkHost::ins)
        VoiceSdkHost::ins->DownloadFile(url);
}

VoiceChatController::VoiceMsg* VoiceChatController::GetVoiceMsgByUrl(const std::string& url)
{
    for (VoiceMsg& clip : voiceMsgList)
        if (clip.url == url)
            return &clip;
    return nullptr;
}

VoiceChatController::VoiceMsg* VoiceChatController::GetVoiceMsgByFile(const std::string& file)
{
    for (VoiceMsg& clip : voiceMsgList)
        if (clip.file == file)
            return &clip;
    return nullptr;
}
