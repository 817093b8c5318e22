// The voice room that the player is in: that of their party, or of their team in a match. There is only one
// at a time.
//
//     VoiceChatController& room = VoiceChatController::Open("4711", me); // entered in the next frame
//     room.AddUUID(friend);
//     ...
//     VoiceChatController::Close();
//
// The client configuration says which back end is used, and whether players can talk at any time or send each
// other clips. Clips are recorded while the microphone is on.
#pragma once

#include "engine/object/Component.h"

class Actor;
class VoiceBackEnd;
struct G2C_VoiceMsg;

class VoiceChatController : public Component {
public:
    static inline Ref<VoiceChatController> ins;
    static VoiceChatController& Open(std::string room, std::string user); // replaces the current one
    static void Close();

    // The user's settings. They are stored, and apply to every room.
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

    // The account ids of the members of a match's room. Empty for a party's room, whose members are those of
    // the party.
    std::vector<std::string> uuidList;
    void AddUUID(const std::string& uuid); // ignores an empty id, and one that is in the list
    bool IsInMatch() const { return !uuidList.empty(); }
    const std::string& RoomId() const { return roomId; }

    // Players who aren't heard. AddWhite has no effect on a muted player before RemoveMute.
    void AddBlack(Actor& actor);
    void AddWhite(Actor& actor);
    void AddMute(Actor& actor);
    void RemoveMute(Actor& actor);

    // A clip that a member of the room has sent. It is kept until it has been played.
    struct VoiceMsg {
        std::string url;  // its file id
        std::string file; // empty until it has been downloaded
        Ref<Actor> actor; // the speaker; null outside a match
    };
    void ReceiveVoiceMsg(const std::string& uuid, const std::string& url);
    VoiceMsg* GetVoiceMsgByUrl(const std::string& url);
    VoiceMsg* GetVoiceMsgByFile(const std::string& file);

private:
    static VoiceBackEnd* BackEnd();
    void Enter();
    void ListenToClips();
    void OnVoiceMsg(const G2C_VoiceMsg& message);
    bool IsMember(const std::string& uuid) const;

    std::string roomId, userId;
    Ref<VoiceBackEnd> entered; // stays the same if the configuration changes
    bool sendsClips = false;
    bool gameOpenStart = false; // the user's settings have been applied to the room
    float curTime = 0.0f;
    std::vector<Ref<Actor>> blackList, muteList;
    std::vector<VoiceMsg> voiceMsgList; // oldest first
};
