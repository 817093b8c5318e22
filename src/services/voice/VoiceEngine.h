// The voice engine behind both back ends: it records, encodes, sends, receives and plays. There is one in a
// world.
//
//     auto& engine = World::Current().Get<VoiceEngine>();
//     engine.EnterRoom("4711"); // answered by onEntered
//
// Every event arrives on the main thread, between frames, never inside the call that causes it. Without a
// microphone or a speaker that half is simply off.
#pragma once

#include "engine/object/World.h"

class ServerConnection;
class VoiceDevice;
class VoiceInput;
class VoiceOutput;
struct G2C_Voice;

class VoiceEngine : public Service, public Living {
public:
    explicit VoiceEngine(World& world);
    ~VoiceEngine() override;

    // The app gives it the system's; a world without any neither speaks nor listens.
    void SetDevices(std::unique_ptr<VoiceDevice> newMicrophone, std::unique_ptr<VoiceDevice> newSpeaker);
    // Both devices rest, whatever is switched on.
    void Suspend(bool isToRest);

    void EnterRoom(const std::string& roomId); // as whoever is logged in
    void ExitRoom();
    bool IsRoomEntered() const { return isEntered; }
    // Also when the line to the server is lost: whoever still wants the room enters it again.
    std::function<void(bool isEntered)> onEntered;

    // Both are off at first.
    void EnableMic(bool isOn);
    void EnableSpeaker(bool isOn);         // clips too
    int GetMicLevel() const;               // 0 to 100
    void Block(const std::string& userId); // until the room is left
    void Unblock(const std::string& userId);
    // A member of the room begins or stops to be heard.
    std::function<void(const std::string& userId, bool isSpeaking)> onSpeaking;

    // Clips: recorded into a file, kept by the server under an id, played once. Each is answered once.
    using ClipDone = std::function<void(bool isDone, const std::string& path, const std::string& fileId)>;
    // False without a microphone, or while recording. A clip ends by itself after a minute.
    bool StartRecording(const std::string& path, ClipDone done);
    void StopRecording();
    void Upload(const std::string& path, ClipDone done);
    void Download(const std::string& fileId, const std::string& path, ClipDone done);
    void Play(const std::string& path, ClipDone done); // in place of what is being played
    void StopPlaying();

private:
    // What is under way with one clip.
    struct Job {
        std::string path, fileId;
        ClipDone done;
        std::string bytes = {};
        size_t sent = 0;
    };

    void Update();
    void SetEntered(bool isIn);
    void UseDevices();
    void Hear(const G2C_Voice& voice);
    void SendVoice();
    void TellSpeaking();

    void UpdateClips();
    void SendPiece(const std::shared_ptr<Job>& job);
    void FetchPiece(const std::shared_ptr<Job>& job);
    void End(Job job, bool isDone);

    std::vector<std::function<void()>> events;
    std::weak_ptr<ServerConnection> line; // on which the room was entered
    int attempts = 0;                     // to enter rooms
    bool isEntered = false, isMicOn = false, isSpeakerOn = false, isResting = false;
    std::vector<std::string> blocked, speaking;
    std::optional<Job> recording, playing;

    std::unique_ptr<VoiceInput> input;
    std::unique_ptr<VoiceOutput> output;
    std::unique_ptr<VoiceDevice> microphone, speaker;
    bool usesMicrophone = false, usesSpeaker = false;
};
