// The voice engine that both back ends use: it records, encodes, sends, receives and plays voices. Each world
// has one.
//
//     auto& engine = World::Current().Get<VoiceEngine>();
//     engine.EnterRoom("4711"); // answered by onEntered
//
// All callbacks are called on the main thread, between frames, never inside the call that causes them.
// Without a microphone it can only play voices, and without a speaker only record them.
#pragma once

#include "engine/object/World.h"

class ServerConnection;
class VoiceDevice;
class VoiceInput;
class VoiceOutput;
struct G2C_Voice;

class VoiceEngine : public Service, public RefTarget {
public:
    explicit VoiceEngine(World& world);
    ~VoiceEngine() override;

    // The app sets the system's devices. A world without devices neither records nor plays voices.
    void SetDevices(std::unique_ptr<VoiceDevice> newMicrophone, std::unique_ptr<VoiceDevice> newSpeaker);
    // While this is on, both devices are off, whatever else is enabled.
    void Suspend(bool newIsSuspended);

    void EnterRoom(const std::string& roomId); // as the user who is logged in
    void ExitRoom();
    bool IsRoomEntered() const { return isEntered; }
    // Called with true when the room was entered, and with false if that failed or the connection to the
    // server is lost. To stay in the room, the caller must then enter it again.
    std::function<void(bool isEntered)> onEntered;

    // Both are off at first.
    void EnableMic(bool isOn);
    void EnableSpeaker(bool isOn);         // also for clips
    int GetMicLevel() const;               // 0 to 100
    void Block(const std::string& userId); // until the room is left
    void Unblock(const std::string& userId);
    // Called when a member of the room begins or stops speaking.
    std::function<void(const std::string& userId, bool isSpeaking)> onSpeaking;

    // Clips. They are recorded into a file, stored on the server under an id, and played once. Each operation
    // that has begun ends with one call of ClipDone.
    using ClipDone = std::function<void(bool isDone, const std::string& path, const std::string& fileId)>;
    // Returns false without a microphone, or while another recording is running. A recording ends by itself
    // after a minute.
    bool StartRecording(const std::string& path, ClipDone done);
    void StopRecording();
    void Upload(const std::string& path, ClipDone done);
    void Download(const std::string& fileId, const std::string& path, ClipDone done);
    void Play(const std::string& path, ClipDone done); // replaces the clip that is being played
    void StopPlaying();

private:
    // The state of an operation on a clip.
    struct Job {
        std::string path, fileId;
        ClipDone done;
        std::string bytes = {};
        size_t sent = 0;
    };

    void Update();
    void SetEntered(bool isIn);
    void SwitchDevices();
    void OnVoice(const G2C_Voice& voice);
    void SendVoice();
    void ReportSpeaking();

    void UpdateClips();
    void SendPiece(const std::shared_ptr<Job>& job);
    void FetchPiece(const std::shared_ptr<Job>& job);
    void End(Job job, bool isDone);

    std::vector<std::function<void()>> pendingCallbacks;
    std::weak_ptr<ServerConnection> connection; // the one through which the room was entered
    int attempts = 0;                           // number of attempts to enter a room
    bool isEntered = false, isMicOn = false, isSpeakerOn = false, isSuspended = false;
    std::vector<std::string> blocked, speaking;
    std::optional<Job> recording, playing;

    std::unique_ptr<VoiceInput> input;
    std::unique_ptr<VoiceOutput> output;
    std::unique_ptr<VoiceDevice> microphone, speaker;
    bool usesMicrophone = false, usesSpeaker = false;
};
