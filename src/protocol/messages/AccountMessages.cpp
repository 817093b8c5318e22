#include "protocol/messages/AccountMessages.h"

#include "protocol/messages/MessageDescription.h"

DESCRIBE_MESSAGES(AccountMessages, C2R_Login, R2C_Login, C2G_LoginGate, G2C_LoginGate, C_RankData,
                  G2C_SyncRankData, C2G_Rename, C2G_ChangeAvatar, C_PlayerData, G2C_SyncPlayerData,
                  C_BattleData, G2C_SyncBattleData, C2G_QueryRankListReq, RankListData, G2C_QueryRankListAck,
                  G2C_ForceUpdate, D2C_SettleRank, C2R_HeartBeat, R2C_HeartBeat, C2G_SwitchHeartBeatState,
                  C2G_Feedback_Ntt, G2C_Actor_KickGamer_Ntt)
