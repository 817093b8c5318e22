// Shows the player's party in the lobby. Implemented by the lobby menu, and called by PlayerManager.
#pragma once

#include "protocol/ServerEnums.h"

struct C_MatchGamer;

class PartyLobby {
public:
    virtual void BeginStartMatch(MatchmakingType matchType, bool waits) = 0; // `waits` has no effect
    // Shows a member who has joined. `isMaster`: this client's player is the party's master.
    virtual void InviteFriend(const C_MatchGamer& member, bool isMaster) = 0;
    virtual void LevelRoom(int64_t accountId) = 0; // a member has left
    virtual void ClearRoomPlayer() = 0;
    virtual void SetRoomState(int state) = 0; // 1: the party is searching for a match, 0: no longer
    virtual void RefreshFriendCharacter(int64_t accountId, int characterId, int hat) = 0;

protected:
    ~PartyLobby() = default;
};
