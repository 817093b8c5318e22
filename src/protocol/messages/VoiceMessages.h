// Players who talk with each other: live, and in clips that are recorded first. Sound is Opus, 16 kHz.
#pragma once

#include "protocol/messages/Message.h"

// A player is in one voice room at a time; another one, or none (""), takes its place. Rooms are named after
// the account that leads a party, "4711", or after a match and a side in it, "12_1". Side 0 is everybody,
// where there are no teams.
struct C2G_EnterVoiceRoom_Req : Request {
    std::string RoomId;
    MESSAGE(241, C2G_EnterVoiceRoom_Req, RoomId)
};

struct G2C_EnterVoiceRoom_Ack : Reply {
    int Result = 0; // negative: he doesn't belong there
    MESSAGE(242, G2C_EnterVoiceRoom_Ack, Result)
};

// 20 ms. Index counts them, those too in which nobody spoke and which aren't sent.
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

// Clips travel in pieces, each answered before the next one leaves, so that play goes on beside them.
struct C2G_PutVoiceClip_Req : Request {
    std::string FileId; // empty: a new one begins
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

// Gives a clip to a voice room, whose members may fetch it from then on.
struct C2G_VoiceMsg {
    std::string RoomId, FileId;
    MESSAGE(249, C2G_VoiceMsg, RoomId, FileId)
};

struct G2C_VoiceMsg {
    int64_t AccountID = 0;
    std::string FileId;
    MESSAGE(250, G2C_VoiceMsg, AccountID, FileId)
};
