// From matchmaking to the end of a match: the room, its phases, votes, teams, maps and scores.
//
// Some messages are only part of the protocol, and neither the game nor its server uses them:
// Actor_MatchSucess_Ntt, GameInfo, the four about completed and failed levels, and the two about the number
// of players who are searching for a match (MatchingGamerChange).
#pragma once

#include "protocol/messages/Message.h"

struct GamerBundle {
    int64_t AccountID = 0;
    std::string Name;
    int CharacterId = 0, HeadId = 0;
    MESSAGE(191, GamerBundle, AccountID, Name, CharacterId, HeadId)
};

struct GamerInfo {
    int64_t UserID = 0;
    int IDInRoom = 0;
    Nested<GamerBundle> Bundle;
    int IsBot = 0, BotDiffculty = 0;
    MESSAGE(163, GamerInfo, UserID, IDInRoom, Bundle, IsBot, BotDiffculty)
};

struct MapInfo {
    int MapId = 0, RandomSeed = 0;
    MESSAGE(164, MapInfo, MapId, RandomSeed)
};

struct Actor_GamerEnterRoom_Ntt : RoomMessage {
    Nested<GamerInfo> MyGamer;
    std::vector<GamerInfo> Gamers;
    int64_t RoomId = 0;
    MESSAGE(165, Actor_GamerEnterRoom_Ntt, MyGamer, Gamers, RoomId)
};

struct Actor_MatchSucess_Ntt : RoomMessage {
    int64_t GamerID = 0;
    MESSAGE(166, Actor_MatchSucess_Ntt, GamerID)
};

struct MP2C_Actor_SwitchHost : RoomMessage {
    int64_t HostID = 0;
    MESSAGE(167, MP2C_Actor_SwitchHost, HostID)
};

struct Actor_GamerJoinRoom_Ntt : RoomMessage {
    Nested<GamerInfo> Gamer;
    MESSAGE(168, Actor_GamerJoinRoom_Ntt, Gamer)
};

struct MP2C_Actor_ModeVoteResult_Ntt : RoomMessage {
    int Mode = 0, Score = 0;
    MESSAGE(169, MP2C_Actor_ModeVoteResult_Ntt, Mode, Score)
};

struct MP2C_Actor_SyncModeVote_Ntt : RoomMessage {
    std::vector<int> VoteData;
    MESSAGE(170, MP2C_Actor_SyncModeVote_Ntt, VoteData)
};

struct C2MP_Actor_SelectTeam_Ntt : RoomMessage {
    int Team = 0;
    MESSAGE(171, C2MP_Actor_SelectTeam_Ntt, Team)
};

struct C2MP_Actor_SelectMode_Ntt : RoomMessage {
    int Mode = 0;
    MESSAGE(172, C2MP_Actor_SelectMode_Ntt, Mode)
};

struct MP2C_Actor_SyncTeam_Ntt : RoomMessage {
    std::vector<int64_t> Team0;
    std::vector<int64_t> Team1;
    MESSAGE(173, MP2C_Actor_SyncTeam_Ntt, Team0, Team1)
};

struct GameInfo {
    int MapIdx = 0;
    MESSAGE(174, GameInfo, MapIdx)
};

struct BattleInfo {
    int64_t UserID = 0;
    int Score = 0, KillCount = 0, KillSelfCount = 0, KillOurCount = 0, KilledCount = 0;
    MESSAGE(175, BattleInfo, UserID, Score, KillCount, KillSelfCount, KillOurCount, KilledCount)
};

struct MP2C_Actor_SyncBattleInfo : RoomMessage {
    std::vector<BattleInfo> BattleInfos;
    int Team0Score = 0, Team1Score = 0;
    MESSAGE(176, MP2C_Actor_SyncBattleInfo, BattleInfos, Team0Score, Team1Score)
};

struct Actor_SyncGameState_Ntt : RoomMessage {
    int GameState = 0; // ServerGameState
    // Length of the phase in ms. For InGame: how long a fighter must hold the golden disc to win the round.
    int IParam = 0;
    // InGame: ms since the round's start. GameOver: the winner's user id or, in a team match, team (0 or 1).
    // Power: which offer of powerup cards this is, from 0.
    int64_t LParam = 0;
    MESSAGE(179, Actor_SyncGameState_Ntt, GameState, IParam, LParam)
};

struct C2G_StartMatch : Request {
    int GameMode = 0, MatchType = 0;
    Nested<GamerBundle> Bundle;
    MESSAGE(192, C2G_StartMatch, GameMode, MatchType, Bundle)
};

struct C2G_ChangeCharacterID {
    int CharacterId = 0, HeadId = 0;
    MESSAGE(193, C2G_ChangeCharacterID, CharacterId, HeadId)
};

struct G2C_MatchResult : MatchReply {
    MESSAGE(194, G2C_MatchResult)
};

struct C2MH_CancleMatch : Request {
    MESSAGE(195, C2MH_CancleMatch)
};

struct MH2C_CancleMatchResult : MatchReply {
    MESSAGE(196, MH2C_CancleMatchResult)
};

struct C2MP_Actor_LoadSceneOver_Ntt : RoomMessage {
    int MapId = 0;
    MESSAGE(198, C2MP_Actor_LoadSceneOver_Ntt, MapId)
};

struct MP2C_Actor_MapChange_Ntt : RoomMessage {
    Nested<::MapInfo> MapInfo;
    MESSAGE(199, MP2C_Actor_MapChange_Ntt, MapInfo)
};

struct C2MP_Actor_LevelCompleted_Ntt : RoomMessage {
    int MapIdx = 0;
    MESSAGE(200, C2MP_Actor_LevelCompleted_Ntt, MapIdx)
};

struct MP2C_Actor_LevelCompleted_Ntt : RoomMessage {
    int64_t UserID = 0;
    int RankIdx = 0;
    MESSAGE(201, MP2C_Actor_LevelCompleted_Ntt, UserID, RankIdx)
};

struct C2MP_Actor_LevelFailed_Ntt : RoomMessage {
    MESSAGE(202, C2MP_Actor_LevelFailed_Ntt)
};

struct MP2C_Actor_LevelFailed_Ntt : RoomMessage {
    int64_t UserID = 0;
    MESSAGE(203, MP2C_Actor_LevelFailed_Ntt, UserID)
};

struct C2G_LeaveGame_NttReq : Request {
    MESSAGE(204, C2G_LeaveGame_NttReq)
};

struct G2C_LeaveGame_NttAck : Reply {
    MESSAGE(205, G2C_LeaveGame_NttAck)
};

struct MP2C_Actor_LeaveGame_Ntt : RoomMessage {
    int64_t UserID = 0;
    MESSAGE(206, MP2C_Actor_LeaveGame_Ntt, UserID)
};

struct MH2C_Actor_MatchingGamerChange_Ntt : RoomMessage {
    int Count = 0;
    MESSAGE(213, MH2C_Actor_MatchingGamerChange_Ntt, Count)
};

struct G2C_MatchingGamerChange_Ntt {
    int Count = 0;
    MESSAGE(214, G2C_MatchingGamerChange_Ntt, Count)
};
