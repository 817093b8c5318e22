// Friends, likes, players nearby, parties before a match, and chat.
#pragma once

#include "protocol/messages/Message.h"

struct C_FriendData {
    int64_t AccountID = 0;
    std::string Name;
    int PlayerState = 0, AvatarID = 0, IdolCount = 0, FansCount = 0, LikeCount = 0, RankScore = 0;
    int64_t LastLoginTime = 0, UserID = 0;
    MESSAGE(115, C_FriendData, AccountID, Name, PlayerState, AvatarID, IdolCount, FansCount, LikeCount,
            RankScore, LastLoginTime, UserID)
};

struct D2C_InitFriendData : FriendPush {
    std::vector<C_FriendData> Fans;
    std::vector<C_FriendData> Idols;
    MESSAGE(112, D2C_InitFriendData, Fans, Idols)
};

struct D2C_SyncFriendAdd : FriendPush {
    int IsFans = 0;
    Nested<C_FriendData> CFriendData;
    MESSAGE(113, D2C_SyncFriendAdd, IsFans, CFriendData)
};

struct D2C_SyncFriendRemove : FriendPush {
    int IsFans = 0;
    int64_t AccountID = 0;
    MESSAGE(114, D2C_SyncFriendRemove, IsFans, AccountID)
};

struct C_NearFriendData {
    Nested<C_FriendData> CFriendData;
    double Distance = 0;
    MESSAGE(116, C_NearFriendData, CFriendData, Distance)
};

struct C2G_MakeFriendReq : Request {
    int64_t TargetAccountID = 0;
    MESSAGE(117, C2G_MakeFriendReq, TargetAccountID)
};

struct G2C_MakeFriendAck : Reply {
    int Result = 0;
    MESSAGE(118, G2C_MakeFriendAck, Result)
};

struct C2G_RemoveFriendReq : Request {
    int64_t TargetAccountID = 0;
    MESSAGE(119, C2G_RemoveFriendReq, TargetAccountID)
};

struct G2C_RemoveFriendAck : Reply {
    int Result = 0;
    MESSAGE(120, G2C_RemoveFriendAck, Result)
};

struct C2G_SearchPlayerReq : Request {
    int64_t AccountID = 0;
    std::string Name;
    MESSAGE(121, C2G_SearchPlayerReq, AccountID, Name)
};

struct G2C_SearchPlayerAck : Reply {
    std::vector<C_FriendData> SearchResults;
    MESSAGE(122, G2C_SearchPlayerAck, SearchResults)
};

struct D2C_SyncFriendPlayerState : FriendStatePush {
    int64_t AccountID = 0, UserID = 0;
    int PlayerState = 0;
    MESSAGE(123, D2C_SyncFriendPlayerState, AccountID, UserID, PlayerState)
};

struct C_MatchGamer {
    int CharacterId = 0, IsMaster = 0;
    Nested<C_FriendData> Data;
    int HeadId = 0;
    MESSAGE(142, C_MatchGamer, CharacterId, IsMaster, Data, HeadId)
};

struct G2C_PlayerEnterGateTeam {
    std::vector<C_MatchGamer> Gamer;
    int MatchType = 0;
    MESSAGE(128, G2C_PlayerEnterGateTeam, Gamer, MatchType)
};

struct G2C_PlayerJoinGateTeam {
    Nested<C_MatchGamer> Gamer;
    MESSAGE(129, G2C_PlayerJoinGateTeam, Gamer)
};

struct G2C_PlayerLeaveGateTeam {
    int64_t AccountID = 0;
    MESSAGE(130, G2C_PlayerLeaveGateTeam, AccountID)
};

struct C2G_PlayerLeaveGateTeam {
    MESSAGE(131, C2G_PlayerLeaveGateTeam)
};

struct G2C_GateTeamDismiss {
    int64_t AccountID = 0;
    MESSAGE(132, G2C_GateTeamDismiss, AccountID)
};

struct G2C_GateTeamInvite {
    int64_t GateTeamActorID = 0, SenderAccountID = 0;
    int MatchType = 0;
    int64_t Key = 0;
    MESSAGE(133, G2C_GateTeamInvite, GateTeamActorID, SenderAccountID, MatchType, Key)
};

struct D2C_GateTeamWorldInvite : ActorPush {
    int64_t GateTeamActorID = 0;
    int MatchType = 0;
    int64_t Key = 0;
    MESSAGE(134, D2C_GateTeamWorldInvite, GateTeamActorID, MatchType, Key)
};

struct C2G_GateTeamInviteOther {
    int64_t UserID = 0;
    int MatchType = 0;
    MESSAGE(135, C2G_GateTeamInviteOther, UserID, MatchType)
};

struct C2G_JoinTeamReq : Request {
    int64_t GateTeamActorID = 0, Key = 0;
    MESSAGE(136, C2G_JoinTeamReq, GateTeamActorID, Key)
};

struct G2C_JoinTeamAck : Reply {
    int Result = 0;
    MESSAGE(137, G2C_JoinTeamAck, Result)
};

struct G2C_SyncGateTeamState {
    int State = 0;
    MESSAGE(138, G2C_SyncGateTeamState, State)
};

struct G2C_SyncTeamCharacterIDChange : ActorPush {
    int64_t AccountID = 0;
    int NewCharacterID = 0, NewHeadID = 0;
    MESSAGE(139, G2C_SyncTeamCharacterIDChange, AccountID, NewCharacterID, NewHeadID)
};

struct C2G_GateTeamBrocast {
    int Type = 0;
    int64_t LParam = 0;
    static constexpr int firstField = 2;
    MESSAGE(140, C2G_GateTeamBrocast, Type, LParam)
};

struct G2C_Actor_GateTeamBrocast : ActorPush {
    int64_t AccountID = 0;
    int Type = 0;
    int64_t LParam = 0;
    MESSAGE(141, G2C_Actor_GateTeamBrocast, AccountID, Type, LParam)
};

struct C2G_AddLike {
    int64_t TargetAccountID = 0;
    MESSAGE(143, C2G_AddLike, TargetAccountID)
};

struct D2C_HandleAddLike : ActorPush {
    int NewLikeCount = 0;
    int64_t SenderAccountID = 0;
    MESSAGE(144, D2C_HandleAddLike, NewLikeCount, SenderAccountID)
};

struct C2G_SyncLocation {
    double Lat = 0, Lng = 0;
    MESSAGE(145, C2G_SyncLocation, Lat, Lng)
};

struct C2G_GetNearByReq : Request {
    MESSAGE(146, C2G_GetNearByReq)
};

struct G2C_GetNearByAck : Reply {
    std::vector<C_NearFriendData> Nears;
    MESSAGE(147, G2C_GetNearByAck, Nears)
};

struct C2G_TalkTo {
    int Type = 0;
    std::string Words;
    int64_t TargetAccountID = 0, Param = 0;
    MESSAGE(231, C2G_TalkTo, Type, Words, TargetAccountID, Param)
};

struct D2C_TalkGet : ActorPush {
    int Type = 0;
    std::string Words;
    Nested<C_FriendData> Sender;
    int64_t Time = 0, Param = 0;
    MESSAGE(232, D2C_TalkGet, Type, Words, Sender, Time, Param)
};
