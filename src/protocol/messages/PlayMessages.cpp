#include "protocol/messages/PlayMessages.h"

#include "protocol/messages/MessageDescription.h"

DESCRIBE_MESSAGES(PlayMessages, MP2C_SyncPowerUpGenerate, C2C_PowerUpGet, MP2C_FinalActionStart,
                  MP2C_GuideSwitchOpen, C2C_Actor_Brocast, C2MP_Actor_DashEnd, C2C_Actor_SwitchGoldState,
                  C2MP_Actor_Killed, MP2C_Actor_Kill, GamerData, C2MP_Actor_SyncPR_Ntt, MP2C_Actor_Revive,
                  SyncGamerData, MP2C_Actor_SyncPR_Ntt, C2C_Actor_SwitchFouces)
