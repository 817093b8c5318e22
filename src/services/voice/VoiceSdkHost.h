// Runs a vendor's voice SDK: its rooms, and the clips of push-to-talk, which are sent and played one after
// another. It is part of the start-up scene. On a platform without an SDK, `ins` stays null.
#pragma once

#include "services/voice/VoiceBackEnd.h"
#include "services/voice/VoiceClips.h"

class VoiceSdkHost : public VoiceBackEnd {
public:
    static inline Ref<VoiceSdkHost> ins;
    static inline std::unique_ptr<VoiceSdk> sdk; // must be set before the start-up scene is loaded

    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

    // Also called by EnterRoom. Later calls have no effect before UnInit, so the first user stays.
    void Init(const std::string& userId);
    void UnInit();

    void EnterRoom(const std::string& roomId, const std::string& userId) override;
    void ExitRoom() override;
    bool IsRoomEntered() const override;
    void EnableMic(bool isEnabled) override;
    void EnableSpeaker(bool isEnabled) override;
    int GetMicLevel() const override;
    void AddAudioBlackList(const std::string& userId) override;
    void RemoveAudioBlackList(const std::string& userId) override;

    // Clips. Recorded clips are uploaded; downloaded clips are played and then deleted. Both happen in order.
    void StartRecord();
    void StopRecord();
    bool IsRecording() const { return recording != nullptr; }
    void DropRecordings(); // also one that is being recorded or uploaded
    int GetPttMicLevel() const;
    void DownloadFile(const std::string& fileId);
    void Play(const std::string& fileToPlay); // if another clip is playing, stops that one and plays neither
    Event<std::string> OnVoiceChatUploadComplete;                 // file id
    Event<std::string, std::string> OnVoiceChatDownloadComplete;  // file id, path
    Event<std::string> OnVoiceChatStartPlay, OnVoiceChatStopPlay; // path

protected:
    bool Configure(std::string_view setting, const std::string& text) override;

private:
    std::string MakePermit(const std::string& roomId, const std::string& userId) const;
    void OnEnterRoomComplete(int err);
    void UploadNext();
    void DownloadNext();
    void PlayNext();

    std::string AUTH_KEY;
    bool hasRun = false, isInit = false, wantsRoom = false;
    std::vector<std::string> mRecordedFileList, mPlayFileList; // paths, oldest first
    std::vector<std::string> downloads;                        // file ids, oldest first
    int sUid = 0;                                              // number of downloads so far
    std::unique_ptr<AudioRecordDelegateImpl> recording;        // at most one operation of each kind
    std::unique_ptr<FileUploadDelegateImpl> uploading;
    std::unique_ptr<FileDownloadDelegateImpl> downloading;
    std::unique_ptr<AudioPlayDelegateImpl> playing;
};
