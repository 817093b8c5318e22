#pragma once

#include "protocol/messages/SocialMessages.h"

// One line of a chat.
struct ChatData {
    int typeId = 0; // 0 world, 1 private, else the party
    std::string msg;
    C_FriendData friendData; // who said it
    int64_t time = 0;        // as the server tells it
    int64_t param = 0;       // world: the key of a recruit, or 0; private: to whom
    int64_t number = 0;      // grows from line to line: old ones go, so a place in the list says nothing
    bool isOfEarlierLogin = false; // and still unread

    FIELDS(ChatData, typeId, msg, friendData, time, param)
};

// A party that looks for members in the whole world.
struct WorldInviteData {
    int64_t GateTeamActorID = 0;
    int MatchType = 0; // 0 the limited-time match, else ranked
    int64_t Key = 0;
};
