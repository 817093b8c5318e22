// Rooms that players open by name. Part of the protocol, but neither the game nor its server uses them.
#pragma once

#include "protocol/messages/MatchMessages.h"

struct MatchRoomDetail {
    int64_t MatchRoomId = 0;
    std::string Name;
    int GamerCount = 0;
    int64_t Master = 0;
    MESSAGE(215, MatchRoomDetail, MatchRoomId, Name, GamerCount, Master)
};

struct MatchGamerBundle {
    int64_t UserId = 0;
    Nested<GamerBundle> Bundle;
    MESSAGE(217, MatchGamerBundle, UserId, Bundle)
};

struct MatchRoomBundle {
    Nested<MatchRoomDetail> Detail;
    std::vector<MatchGamerBundle> Gamers;
    MESSAGE(216, MatchRoomBundle, Detail, Gamers)
};

struct C2G_CreateMatchRoom_Req : Request {
    std::string Name;
    MESSAGE(218, C2G_CreateMatchRoom_Req, Name)
};

struct G2C_CreateMatchRoom_Ack : Reply {
    int Result = 0;
    Nested<MatchRoomBundle> Bundle;
    MESSAGE(219, G2C_CreateMatchRoom_Ack, Result, Bundle)
};

struct C2G_JoinMatchRoom_Req : Request {
    int64_t RoomID = 0;
    MESSAGE(220, C2G_JoinMatchRoom_Req, RoomID)
};

struct G2C_JoinMatchRoom_Ack : Reply {
    int Result = 0;
    Nested<MatchRoomBundle> Bundle;
    MESSAGE(221, G2C_JoinMatchRoom_Ack, Result, Bundle)
};

struct C2G_LeaveMatchRoom_Req : Request {
    MESSAGE(222, C2G_LeaveMatchRoom_Req)
};

struct G2C_LeaveMatchRoom_Ack : Reply {
    int Result = 0;
    MESSAGE(223, G2C_LeaveMatchRoom_Ack, Result)
};

struct C2G_MatchRoomStart_Req : Request {
    MESSAGE(224, C2G_MatchRoomStart_Req)
};

struct G2C_MatchRoomStart_Ack : Reply {
    int Result = 0;
    MESSAGE(225, G2C_MatchRoomStart_Ack, Result)
};

struct C2G_GetMatchRoom_Req : Request {
    int Page = 0;
    MESSAGE(226, C2G_GetMatchRoom_Req, Page)
};

struct G2C_GetMatchRoom_Ack : Reply {
    int Count = 0;
    std::vector<MatchRoomDetail> Rooms;
    MESSAGE(227, G2C_GetMatchRoom_Ack, Count, Rooms)
};

struct MH2C_Actor_MatchRoomClose : RoomMessage {
    MESSAGE(228, MH2C_Actor_MatchRoomClose)
};

struct MH2C_Actor_GamerJoin : RoomMessage {
    Nested<MatchGamerBundle> Bundle;
    MESSAGE(229, MH2C_Actor_GamerJoin, Bundle)
};

struct MH2C_Actor_GamerLeave : RoomMessage {
    int64_t UserId = 0;
    MESSAGE(230, MH2C_Actor_GamerLeave, UserId)
};
