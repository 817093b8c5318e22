// Messages about a running round. The room relays C2C messages to all clients, including the sender.
#pragma once

#include "protocol/messages/Message.h"

struct MP2C_SyncPowerUpGenerate : RoomMessage {
    int TypeSeed = 0, PosSeed = 0;
    MESSAGE(177, MP2C_SyncPowerUpGenerate, TypeSeed, PosSeed)
};

struct C2C_PowerUpGet : RoomMessage {
    int64_t UserId = 0;
    int Type = 0; // 1: collected, 0: destroyed
    int PowerType = 0;
    MESSAGE(178, C2C_PowerUpGet, UserId, Type, PowerType)
};

struct MP2C_FinalActionStart : RoomMessage {
    MESSAGE(180, MP2C_FinalActionStart)
};

struct MP2C_GuideSwitchOpen : RoomMessage {
    MESSAGE(181, MP2C_GuideSwitchOpen)
};

struct C2C_Actor_Brocast : RoomMessage {
    int64_t UserID = 0;
    int Type = 0; // BrocastType; Actions.h says what the lists mean
    std::vector<int> IParams;
    std::vector<float> FParams;
    MESSAGE(182, C2C_Actor_Brocast, UserID, Type, IParams, FParams)
};

struct C2MP_Actor_DashEnd : RoomMessage {
    int64_t UserID = 0;
    MESSAGE(183, C2MP_Actor_DashEnd, UserID)
};

struct C2C_Actor_SwitchGoldState : RoomMessage {
    int64_t UserID = 0;
    int Handle = 0;          // 1: holds the golden disc now
    int64_t HandleTimer = 0; // total ms of holding it; set by the server
    MESSAGE(184, C2C_Actor_SwitchGoldState, UserID, Handle, HandleTimer)
};

struct C2MP_Actor_Killed : RoomMessage {
    int64_t Killer = 0, Killed = 0;
    int KillType = 0; // ServerKillerType
    std::vector<int> IParams;
    std::vector<float> FParams;
    MESSAGE(185, C2MP_Actor_Killed, Killer, Killed, KillType, IParams, FParams)
};

struct MP2C_Actor_Kill : RoomMessage {
    int64_t Killer = 0, Killed = 0;
    int KillType = 0;
    std::vector<int> IParams;
    std::vector<float> FParams;
    MESSAGE(186, MP2C_Actor_Kill, Killer, Killed, KillType, IParams, FParams)
};

struct GamerData {
    float X = 0, Y = 0;   // where the fighter stands
    float RX = 0, RY = 0; // the direction it faces
    float SX = 0, SY = 0; // the direction in which it wants to move
    MESSAGE(189, GamerData, X, Y, RX, RY, SX, SY)
};

struct C2MP_Actor_SyncPR_Ntt : RoomMessage {
    int64_t UserID = 0;
    Nested<GamerData> Data;
    MESSAGE(187, C2MP_Actor_SyncPR_Ntt, UserID, Data)
};

struct MP2C_Actor_Revive : RoomMessage {
    int64_t UserId = 0;
    MESSAGE(188, MP2C_Actor_Revive, UserId)
};

struct SyncGamerData {
    int IDInRoom = 0;
    Nested<::GamerData> GamerData;
    MESSAGE(190, SyncGamerData, IDInRoom, GamerData)
};

struct MP2C_Actor_SyncPR_Ntt : RoomMessage {
    std::vector<SyncGamerData> SyncGamerDatas;
    MESSAGE(197, MP2C_Actor_SyncPR_Ntt, SyncGamerDatas)
};

struct C2C_Actor_SwitchFouces : RoomMessage {
    int64_t UserId = 0;
    int Fouces = 0; // 1: the player's app is in the foreground
    MESSAGE(210, C2C_Actor_SwitchFouces, UserId, Fouces)
};
