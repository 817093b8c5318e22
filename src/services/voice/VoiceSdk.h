// What a vendor's voice SDK can do: rooms, and clips that are recorded, sent and played. A platform that has
// one derives from this and sets it in VoiceSdkHost. A code is the SDK's own; 0 means that it worked.
//
// It tells its events on the main thread, never inside the call that causes them.
#pragma once

#include "engine/object/Event.h"

class VoiceSdk {
public:
    using ClipEvent = Event<int, std::string, std::string>; // code, path, file id

    virtual ~VoiceSdk() = default;
    virtual void Start(const std::string& logFolder, const std::string& appVersion) = 0; // once a run
    virtual void Poll() = 0;                                                             // each frame
    virtual int Init(const std::string& appId, const std::string& userId) = 0;
    virtual int Uninit() = 0;
    // What lets the user into a room, or use clips when none is named.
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
    Event<int, std::string> entered;                // code, and what went wrong
    Event<std::vector<std::string>, bool> speaking; // these users are heard from now on, or no longer

    virtual void AllowClips(const std::string& permit) = 0;
    virtual int StartRecording(const std::string& path) = 0;
    virtual void StopRecording() = 0;
    virtual int ClipMicLevel() const = 0;
    virtual void Upload(const std::string& path) = 0;
    virtual void Download(const std::string& fileId, const std::string& path) = 0;
    // The type is one of the voices that the SDK can give to whoever speaks; 0 is his own.
    virtual void Play(const std::string& path, int voiceType) = 0;
    virtual void StopPlaying() = 0;
    ClipEvent recorded, uploaded, downloaded, played; // one for each call that began, with its path
};
