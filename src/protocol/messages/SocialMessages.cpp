#include "protocol/messages/SocialMessages.h"

#include "protocol/messages/MessageDescription.h"

DESCRIBE_MESSAGES(SocialMessages, C_FriendData, D2C_InitFriendData, D2C_SyncFriendAdd, D2C_SyncFriendRemove,
                  C_NearFriendData, C2G_MakeFriendReq, G2C_MakeFriendAck, C2G_RemoveFriendReq,
                  G2C_RemoveFriendAck, C2G_SearchPlayerReq, G2C_SearchPlayerAck, D2C_SyncFriendPlayerState,
                  C_MatchGamer, G2C_PlayerEnterGateTeam, G2C_PlayerJoinGateTeam, G2C_PlayerLeaveGateTeam,
                  C2G_PlayerLeaveGateTeam, G2C_GateTeamDismiss, G2C_GateTeamInvite, D2C_GateTeamWorldInvite,
                  C2G_GateTeamInviteOther, C2G_JoinTeamReq, G2C_JoinTeamAck, G2C_SyncGateTeamState,
                  G2C_SyncTeamCharacterIDChange, C2G_GateTeamBrocast, G2C_Actor_GateTeamBrocast, C2G_AddLike,
                  D2C_HandleAddLike, C2G_SyncLocation, C2G_GetNearByReq, G2C_GetNearByAck, C2G_TalkTo,
                  D2C_TalkGet)
