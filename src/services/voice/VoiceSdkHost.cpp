#include "services/voice/VoiceSdkHost.h"

#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/object/World.h"
#include "online/DevConfig.h"
#include "services/voice/VoiceChatController.h"

#include <charconv>

COMPONENT(VoiceSdkHost)

namespace {

template <class Item>
Item TakeFirst(std::vector<Item>& list)
{
    Item first = std::move(list.front());
    list.erase(list.begin());
    return first;
}

} // namespace

void VoiceSdkHost::OnCreated()
{
    gameObject().MoveToScene(World::Current().LastingScene());
    if (!sdk)
        return;
    ins = this;
    hasRun = true;
    sdk->Start(StoredFiles::Folder().string(), DevConfig::GetVersion());
    sdk->entered.Add(*this, [this](int err, const std::string&) { OnEnterRoomComplete(err); });
    sdk->speaking.Add(*this, [this](const std::vector<std::string>& users, bool areHeard) {
        for (const std::string& user : users)
            (areHeard ? OnVoiceChatStartSpeak : OnVoiceChatStopSpeak).Raise(user);
    });
}

void VoiceSdkHost::OnFrame()
{
    if (!hasRun)
        return;
    sdk->Poll();
    PlayNext();
    UploadNext();
    DownloadNext();
}

void VoiceSdkHost::OnDestroyed()
{
    if (hasRun)
        UnInit();
}

bool VoiceSdkHost::Configure(std::string_view setting, const std::string& text)
{
    if (setting != "SetAuthKey")
        return VoiceBackEnd::Configure(setting, text);
    AUTH_KEY = text;
    return true;
}

std::string VoiceSdkHost::MakePermit(const std::string& roomId, const std::string& userId) const
{
    int64_t appId = 0;
    std::from_chars(APPID.data(), APPID.data() + APPID.size(), appId);
    return sdk->MakePermit(appId, roomId, userId, AUTH_KEY);
}

void VoiceSdkHost::Init(const std::string& userId)
{
    if (isInit)
        return Log::Info("already initialized");
    if (const int code = sdk->Init(APPID, userId); code != 0)
        return Log::Info("Init Failed {0}", code);
    sdk->AllowClips(MakePermit("", userId));
    Log::Info("Check permission Code is {0}", sdk->MicPermission());
    isInit = true;
}

void VoiceSdkHost::UnInit()
{
    if (!isInit)
        return Log::Info("not initialized");
    const int code = sdk->Uninit();
    isInit = code != 0;
    if (isInit)
        Log::Info("UnInit Failed {0}", code);
}

void VoiceSdkHost::EnterRoom(const std::string& roomId, const std::string& userId)
{
    if (roomId.empty())
        return;
    Init(userId);
    wantsRoom = isInit;
    if (isInit)
        sdk->EnterRoom(roomId, MakePermit(roomId, userId));
}

// Applies the user's settings, because an SDK may enter a room with microphone and speaker on. Leaves the
// room again if the user no longer wants it.
void VoiceSdkHost::OnEnterRoomComplete(int err)
{
    if (!wantsRoom)
        return ExitRoom();
    sdk->EnableMic(err == 0 && VoiceChatController::enableMicrophone);
    sdk->EnableSpeaker(err == 0 && VoiceChatController::enableSpeaker);
}

void VoiceSdkHost::ExitRoom()
{
    wantsRoom = false;
    if (sdk->IsRoomEntered())
        if (const int code = sdk->ExitRoom(); code != 0)
            Log::Info("ExitRoom Failed {0}", code);
    sdk->EnableMic(false);
    sdk->EnableSpeaker(false);
}

bool VoiceSdkHost::IsRoomEntered() const
{
    return sdk->IsRoomEntered();
}

void VoiceSdkHost::EnableMic(bool isEnabled)
{
    sdk->EnableMic(isEnabled);
}

void VoiceSdkHost::EnableSpeaker(bool isEnabled)
{
    sdk->EnableSpeaker(isEnabled);
}

int VoiceSdkHost::GetMicLevel() const
{
    return sdk->MicLevel();
}

void VoiceSdkHost::AddAudioBlackList(const std::string& userId)
{
    sdk->Block(userId);
}

void VoiceSdkHost::RemoveAudioBlackList(const std::string& userId)
{
    sdk->Unblock(userId);
}

int VoiceSdkHost::GetPttMicLevel() const
{
    return sdk->ClipMicLevel();
}

void VoiceSdkHost::StartRecord()
{
    if (recording)
        return;
    recording =
        std::make_unique<AudioRecordDelegateImpl>(*sdk, [this](int code, const std::string& path, auto&) {
            if (code == 0)
                mRecordedFileList.push_back(path);
            recording.reset();
        });
    recording->start();
}

void VoiceSdkHost::StopRecord()
{
    if (recording)
        sdk->StopRecording();
}

void VoiceSdkHost::DropRecordings()
{
    StopRecord();
    recording.reset();
    uploading.reset();
    mRecordedFileList.clear();
}

void VoiceSdkHost::UploadNext()
{
    if (uploading || mRecordedFileList.empty())
        return;
    uploading =
        std::make_unique<FileUploadDelegateImpl>(*sdk, [this](int code, auto&, const std::string& fileId) {
            uploading.reset();
            if (code == 0)
                OnVoiceChatUploadComplete.Raise(fileId);
        });
    uploading->start(TakeFirst(mRecordedFileList));
}

void VoiceSdkHost::DownloadFile(const std::string& fileId)
{
    if (!fileId.empty())
        downloads.push_back(fileId);
}

void VoiceSdkHost::DownloadNext()
{
    if (downloading || downloads.empty())
        return;
    downloading = std::make_unique<FileDownloadDelegateImpl>(
        *sdk, [this](int code, const std::string& path, const std::string& fileId) {
            downloading.reset();
            if (code != 0)
                return;
            mPlayFileList.push_back(path);
            OnVoiceChatDownloadComplete.Raise(fileId, path);
        });
    downloading->start(TakeFirst(downloads),
                       (StoredFiles::Folder() / fmt::format("{}.silk_down", sUid++)).string());
}

void VoiceSdkHost::PlayNext()
{
    if (!playing && !mPlayFileList.empty())
        Play(TakeFirst(mPlayFileList));
}

void VoiceSdkHost::Play(const std::string& fileToPlay)
{
    if (playing)
        return sdk->StopPlaying();
    if (fileToPlay.empty())
        return;
    playing = std::make_unique<AudioPlayDelegateImpl>(*sdk, [this](int, const std::string& path, auto&) {
        playing.reset();
        std::error_code missing;
        std::filesystem::remove(path, missing);
        OnVoiceChatStopPlay.Raise(path);
    });
    playing->start(fileToPlay);
    OnVoiceChatStartPlay.Raise(fileToPlay);
}
