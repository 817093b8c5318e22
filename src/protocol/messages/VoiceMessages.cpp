#include "protocol/messages/VoiceMessages.h"

#include "protocol/messages/MessageDescription.h"

DESCRIBE_MESSAGES(VoiceMessages, C2G_EnterVoiceRoom_Req, G2C_EnterVoiceRoom_Ack, C2G_Voice, G2C_Voice,
                  C2G_PutVoiceClip_Req, G2C_PutVoiceClip_Ack, C2G_GetVoiceClip_Req, G2C_GetVoiceClip_Ack,
                  C2G_VoiceMsg, G2C_VoiceMsg)
