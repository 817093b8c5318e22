// The voice room that the player is in: his party's, or that of his side in a match. There is one at a time.
//
//     VoiceChatController& room = VoiceChatController::Open("4711", me); // entered in the next frame
//     room.AddUUID(friend);
//     ...
//     VoiceChatController::Close();
//
// The client configuration says which back end carries it, and whether people talk at any time or send each
// other clips: these are recorded while the microphone is switched on.
#pragma once

#include "engine/object/Component.h"

class Actor;
class VoiceBackEnd;
struct G2C_VoiceMsg;

class VoiceChatController : public Component {
public:
    static inline Ref<VoiceChatController> ins;
    static VoiceChatController& Open(std::string room, std::string user); // in place of the current one
    static void Close();

    // The user's switches. They are stored and outlive every room.
    static inline bool enableMicrophone = true;
    static inline bool enableSpeaker = true;
    static void LoadSwitches();
    static void EnableMic(bool isEnabled);
    static void EnableSpeaker(bool isEnabled);

    void OnStart() override;
    void OnFrame() override;
    void OnDestroyed() override;

    bool IsRoomEntered() const;
    int GetMicLevel() const; // 0 to 100
    int GetPttMicLevel() const;

    // The members of a match's room, by account id. A party's are those who are in the party.
    std::vector<std::string> uuidList;
    void AddUUID(const std::string& uuid); // once, and not an empty one
    bool IsInMatch() const { return !uuidList.empty(); }
    const std::string& RoomId() const { return roomId; }

    // Who isn't heard. A muted fighter stays so until RemoveMute and AddWhite.
    void AddBlack(Actor& actor);
    void AddWhite(Actor& actor);
    void AddMute(Actor& actor);
    void RemoveMute(Actor& actor);

    // A clip that somebody has sent, until it has been played.
    struct VoiceMsg {
        std::string url;  // its file id
        std::string file; // empty until it is here
        Ref<Actor> actor; // who speaks; none outside a match
    };
    void ReceiveVoiceMsg(const std::string& uuid, const std::string& url);
    VoiceMsg* GetVoiceMsgByUrl(const std::string& url);
    VoiceMsg* GetVoiceMsgByFile(const std::string& file);

private:
    static VoiceBackEnd* BackEnd();
    void Enter();
    void ListenToClips();
    void HearVoiceMsg(const G2C_VoiceMsg& message);
    bool IsMember(const std::string& uuid) const;

    std::string roomId, userId;
    Ref<VoiceBackEnd> entered; // whatever the configuration says by now
    bool sendsClips = false;
    bool gameOpenStart = false; // the switches have been told since the room was entered
    float curTime = 0.0f;
    std::vector<Ref<Actor>> blackList, muteList;
    std::vector<VoiceMsg> voiceMsgList; // oldest first
};
