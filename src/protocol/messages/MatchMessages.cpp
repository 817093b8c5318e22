#include "protocol/messages/MatchMessages.h"

#include "protocol/messages/MessageDescription.h"

DESCRIBE_MESSAGES(MatchMessages, GamerBundle, GamerInfo, MapInfo, Actor_GamerEnterRoom_Ntt,
                  Actor_MatchSucess_Ntt, MP2C_Actor_SwitchHost, Actor_GamerJoinRoom_Ntt,
                  MP2C_Actor_ModeVoteResult_Ntt, MP2C_Actor_SyncModeVote_Ntt, C2MP_Actor_SelectTeam_Ntt,
                  C2MP_Actor_SelectMode_Ntt, MP2C_Actor_SyncTeam_Ntt, GameInfo, BattleInfo,
                  MP2C_Actor_SyncBattleInfo, Actor_SyncGameState_Ntt, C2G_StartMatch, C2G_ChangeCharacterID,
                  G2C_MatchResult, C2MH_CancleMatch, MH2C_CancleMatchResult, C2MP_Actor_LoadSceneOver_Ntt,
                  MP2C_Actor_MapChange_Ntt, C2MP_Actor_LevelCompleted_Ntt, MP2C_Actor_LevelCompleted_Ntt,
                  C2MP_Actor_LevelFailed_Ntt, MP2C_Actor_LevelFailed_Ntt, C2G_LeaveGame_NttReq,
                  G2C_LeaveGame_NttAck, MP2C_Actor_LeaveGame_Ntt, MH2C_Actor_MatchingGamerChange_Ntt,
                  G2C_MatchingGamerChange_Ntt)
