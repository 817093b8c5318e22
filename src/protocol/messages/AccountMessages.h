// Login, the player's own profile and rank, the leaderboard, and heartbeats.
#pragma once

#include "protocol/messages/Message.h"

struct C2R_Login : Request {
    float DevVersion = 0;
    std::string Account, Password;
    MESSAGE(101, C2R_Login, DevVersion, Account, Password)
};

struct R2C_Login : Reply {
    int Result = 0;
    std::string Address;
    int64_t Key = 0;
    MESSAGE(102, R2C_Login, Result, Address, Key)
};

struct C2G_LoginGate : Request {
    int64_t Key = 0;
    MESSAGE(103, C2G_LoginGate, Key)
};

struct G2C_LoginGate : Reply {
    int64_t UserId = 0;
    MESSAGE(104, G2C_LoginGate, UserId)
};

struct C_RankData {
    int Score = 0, ProtectScore = 0, Protect = 0;
    MESSAGE(106, C_RankData, Score, ProtectScore, Protect)
};

struct G2C_SyncRankData {
    Nested<C_RankData> RankData;
    MESSAGE(105, G2C_SyncRankData, RankData)
};

struct C2G_Rename {
    std::string Name;
    MESSAGE(107, C2G_Rename, Name)
};

struct C2G_ChangeAvatar {
    int AvatarID = 0;
    MESSAGE(108, C2G_ChangeAvatar, AvatarID)
};

struct C_PlayerData {
    int64_t AccountID = 0;
    std::string Name;
    int AvatarID = 0, NoramlFininshCount = 0, RankFininshCount = 0, LikeCount = 0;
    MESSAGE(109, C_PlayerData, AccountID, Name, AvatarID, NoramlFininshCount, RankFininshCount, LikeCount)
};

struct G2C_SyncPlayerData {
    Nested<C_PlayerData> PlayerData;
    int64_t ServerTime = 0;
    MESSAGE(110, G2C_SyncPlayerData, PlayerData, ServerTime)
};

struct C_BattleData {
    int64_t AccountID = 0;
    int Credit = 0;
    MESSAGE(111, C_BattleData, AccountID, Credit)
};

struct G2C_SyncBattleData {
    Nested<C_BattleData> BattleData;
    MESSAGE(124, G2C_SyncBattleData, BattleData)
};

struct C2G_QueryRankListReq : Request {
    MESSAGE(125, C2G_QueryRankListReq)
};

struct RankListData {
    Nested<C_PlayerData> PlayerData;
    int Score = 0;
    MESSAGE(127, RankListData, PlayerData, Score)
};

struct G2C_QueryRankListAck : Reply {
    std::vector<RankListData> RankListDatas;
    MESSAGE(126, G2C_QueryRankListAck, RankListDatas)
};

struct G2C_ForceUpdate {
    int Type = 0;
    MESSAGE(148, G2C_ForceUpdate, Type)
};

struct D2C_SettleRank : ActorPush {
    int LastRankScore = 0, PositiveProtectScore = 0, FinishGameProtectScore = 0, ContinueProtectScore = 0,
        NewProtectScore = 0, AddRankScore = 0, AddRankMvpScore = 0, NewRankScore = 0, ProtectType = 0;
    MESSAGE(149, D2C_SettleRank, LastRankScore, PositiveProtectScore, FinishGameProtectScore,
            ContinueProtectScore, NewProtectScore, AddRankScore, AddRankMvpScore, NewRankScore, ProtectType)
};

struct C2R_HeartBeat : Request {
    MESSAGE(207, C2R_HeartBeat)
};

struct R2C_HeartBeat : Reply {
    MESSAGE(208, R2C_HeartBeat)
};

struct C2G_SwitchHeartBeatState {
    int State = 0;
    MESSAGE(209, C2G_SwitchHeartBeatState, State)
};

// Part of the protocol, but neither the game nor its server uses it.
struct C2G_Feedback_Ntt {
    std::string Contact, Suggestion, RamSize, OSV;
    MESSAGE(211, C2G_Feedback_Ntt, Contact, Suggestion, RamSize, OSV)
};

struct G2C_Actor_KickGamer_Ntt : RoomMessage {
    MESSAGE(212, G2C_Actor_KickGamer_Ntt)
};
