// Events for the messages of the game server. A callback takes the message:
//
//     void OnKill(const MP2C_Actor_Kill& kill);
//
// NetDisconnect is a local event without data: the connection is lost.
#pragma once

#include "engine/data/Fields.h"
#include "online/EventBus.h"

// These must have the same names as the messages: ServerConnection finds the event by its name.
NAMED_ENUM(ListenerType, None, NetDisconnect, Actor_GamerEnterRoom_Ntt, Actor_GamerJoinRoom_Ntt,
           Actor_SyncGameState_Ntt, MP2C_Actor_SyncModeVote_Ntt, MP2C_Actor_ModeVoteResult_Ntt,
           MP2C_Actor_SyncTeam_Ntt, MP2C_Actor_MapChange_Ntt, G2C_Actor_KickGamer_Ntt, MP2C_Actor_SyncPR_Ntt,
           C2C_Actor_Brocast, MP2C_Actor_Kill, MP2C_Actor_Revive, MP2C_Actor_LeaveGame_Ntt,
           MP2C_Actor_SyncBattleInfo, C2C_Actor_SwitchGoldState, MP2C_SyncPowerUpGenerate, C2C_PowerUpGet,
           C2C_Actor_SwitchFouces, MP2C_Actor_SwitchHost, MP2C_FinalActionStart, MP2C_GuideSwitchOpen,
           G2C_ForceUpdate, G2C_SyncRankData, G2C_SyncPlayerData, D2C_SettleRank, G2C_SyncBattleData,
           D2C_InitFriendData, D2C_SyncFriendAdd, D2C_SyncFriendRemove, D2C_SyncFriendPlayerState,
           G2C_GateTeamInvite, G2C_PlayerEnterGateTeam, G2C_PlayerJoinGateTeam, G2C_PlayerLeaveGateTeam,
           G2C_SyncGateTeamState, G2C_GateTeamDismiss, D2C_HandleAddLike, G2C_SyncTeamCharacterIDChange,
           D2C_TalkGet, D2C_GateTeamWorldInvite, G2C_Actor_GateTeamBrocast, G2C_Voice, G2C_VoiceMsg)

using MsgListener = Events<ListenerType>;
