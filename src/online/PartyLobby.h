// How the lobby shows the party that is formed in it. The store calls the lobby menu, if it is one of these.
#pragma once

#include "engine/Common.h"

struct C_MatchGamer;

class PartyLobby {
public:
    virtual void BeginStartMatch(int matchType, bool waits) = 0; // waits: until the party is complete
    virtual void InviteFriend(const C_MatchGamer& member, bool isMaster) = 0; // has come; isMaster: I lead
    virtual void LevelRoom(int64_t accountId) = 0; // he leaves the room; no level is meant
    virtual void ClearRoomPlayer() = 0;
    virtual void SetRoomState(int state) = 0; // 1: the party's match is being made
    virtual void RefreshFriendCharacter(int64_t accountId, int characterId, int hat) = 0;

protected:
    ~PartyLobby() = default;
};
