#include "protocol/messages/CustomRoomMessages.h"

#include "protocol/messages/MessageDescription.h"

DESCRIBE_MESSAGES(CustomRoomMessages, MatchRoomDetail, MatchGamerBundle, MatchRoomBundle,
                  C2G_CreateMatchRoom_Req, G2C_CreateMatchRoom_Ack, C2G_JoinMatchRoom_Req,
                  G2C_JoinMatchRoom_Ack, C2G_LeaveMatchRoom_Req, G2C_LeaveMatchRoom_Ack,
                  C2G_MatchRoomStart_Req, G2C_MatchRoomStart_Ack, C2G_GetMatchRoom_Req, G2C_GetMatchRoom_Ack,
                  MH2C_Actor_MatchRoomClose, MH2C_Actor_GamerJoin, MH2C_Actor_GamerLeave)
