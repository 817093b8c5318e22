#pragma once

#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"

// One chat message.
struct ChatData {
    int typeId = 0; // 0: world chat, 1: private, other: party chat
    std::string msg;
    C_FriendData friendData; // the sender
    int64_t time = 0;        // when it was sent, in milliseconds since 1970
    int64_t param = 0;       // world: key of a recruit message, or 0; private: account ID of the receiver
    // Serial number on this client. Old messages are dropped, so an index in the list would change.
    int64_t number = 0;
    bool isOfEarlierLogin = false; // received before the last login, and still unread

    FIELDS(ChatData, typeId, msg, friendData, time, param)
};

// A party that looks for members through world chat.
struct WorldInviteData {
    int64_t GateTeamActorID = 0;
    MatchmakingType MatchType = MatchmakingType::Normal;
    int64_t Key = 0;
};
