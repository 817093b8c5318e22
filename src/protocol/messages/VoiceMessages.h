// Voice chat, live and in recorded clips. Sound is encoded as Opus at 16 kHz.
#pragma once

#include "protocol/messages/Message.h"

// Enters a voice room and leaves the last one; an empty name only leaves. Rooms are named after the account
// of a party's master ("4711"), or after a match and a side in it ("12_1"). Side 0 is everybody, in matches
// without teams.
struct C2G_EnterVoiceRoom_Req : Request {
    std::string RoomId;
    MESSAGE(241, C2G_EnterVoiceRoom_Req, RoomId)
};

struct G2C_EnterVoiceRoom_Ack : Reply {
    int Result = 0; // negative: the player isn't a member of this room
    MESSAGE(242, G2C_EnterVoiceRoom_Ack, Result)
};

// 20 ms of sound. Index counts all pieces of this length, including silent ones, which aren't sent.
struct C2G_Voice {
    int Index = 0;
    std::string Sound;
    MESSAGE(243, C2G_Voice, Index, Sound)
};

struct G2C_Voice {
    int64_t AccountID = 0;
    int Index = 0;
    std::string Sound;
    MESSAGE(244, G2C_Voice, AccountID, Index, Sound)
};

// Clips are sent in pieces. The client waits for each reply before it sends the next piece, so that clips
// don't delay the messages of a match.
struct C2G_PutVoiceClip_Req : Request {
    std::string FileId; // empty: starts a new clip
    std::string Sound;
    int IsLast = 0;
    MESSAGE(245, C2G_PutVoiceClip_Req, FileId, Sound, IsLast)
};

struct G2C_PutVoiceClip_Ack : Reply {
    int Result = 0;
    std::string FileId;
    MESSAGE(246, G2C_PutVoiceClip_Ack, Result, FileId)
};

struct C2G_GetVoiceClip_Req : Request {
    std::string FileId;
    int From = 0;
    MESSAGE(247, C2G_GetVoiceClip_Req, FileId, From)
};

struct G2C_GetVoiceClip_Ack : Reply {
    int Result = 0;
    std::string Sound;
    int IsLast = 0;
    MESSAGE(248, G2C_GetVoiceClip_Ack, Result, Sound, IsLast)
};

// Shares a clip with a voice room, whose members can download it from then on.
struct C2G_VoiceMsg {
    std::string RoomId, FileId;
    MESSAGE(249, C2G_VoiceMsg, RoomId, FileId)
};

struct G2C_VoiceMsg {
    int64_t AccountID = 0;
    std::string FileId;
    MESSAGE(250, G2C_VoiceMsg, AccountID, FileId)
};
