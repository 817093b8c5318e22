// The interface of a vendor's voice SDK: rooms, and clips that are recorded, sent and played. A platform that
// has one implements it, and sets VoiceSdkHost::sdk. Return codes are the SDK's own; 0 means success.
//
// Its events are raised on the main thread, never inside the call that causes them.
#pragma once

#include "engine/object/Event.h"

class VoiceSdk {
public:
    using ClipEvent = Event<int, std::string, std::string>; // code, path, file id

    virtual ~VoiceSdk() = default;
    // Called once per run.
    virtual void Start(const std::string& logFolder, const std::string& appVersion) = 0;
    virtual void Poll() = 0; // called each frame
    virtual int Init(const std::string& appId, const std::string& userId) = 0;
    virtual int Uninit() = 0;
    // Returns the permit to enter a room, or to use clips if `roomId` is empty.
    virtual std::string MakePermit(int64_t appId, const std::string& roomId, const std::string& userId,
                                   const std::string& key) = 0;

    virtual void EnterRoom(const std::string& roomId, const std::string& permit) = 0;
    virtual int ExitRoom() = 0;
    virtual bool IsRoomEntered() const = 0;
    virtual int MicPermission() const = 0;
    virtual void EnableMic(bool isEnabled) = 0;
    virtual void EnableSpeaker(bool isEnabled) = 0;
    virtual int MicLevel() const = 0;
    virtual void Block(const std::string& userId) = 0;
    virtual void Unblock(const std::string& userId) = 0;
    Event<int, std::string> entered;                // code and error message
    Event<std::vector<std::string>, bool> speaking; // whether these users are speaking, when that has changed

    virtual void AllowClips(const std::string& permit) = 0;
    virtual int StartRecording(const std::string& path) = 0;
    virtual void StopRecording() = 0;
    virtual int ClipMicLevel() const = 0;
    virtual void Upload(const std::string& path) = 0;
    virtual void Download(const std::string& fileId, const std::string& path) = 0;
    // `voiceType` is one of the SDK's voice effects; 0 is the speaker's own voice.
    virtual void Play(const std::string& path, int voiceType) = 0;
    virtual void StopPlaying() = 0;
    // Raised once for each call that was accepted, with its path.
    ClipEvent recorded, uploaded, downloaded, played;
};
