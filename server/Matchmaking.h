// Matchmaking: players who search for the same type of match get a room together. Bots fill the rest.
#pragma once

#include "protocol/messages/MatchMessages.h"
#include "server/Room.h"

class Matchmaking {
public:
    explicit Matchmaking(Server& server);

    void Update();
    void End(); // closes all rooms; unfinished matches don't count
    // Cancels the client's search, and takes it out of its match.
    void Leave(Client& client);
    bool IsWaiting(const Client& client) const;
    size_t Rooms() const { return rooms.size(); }

private:
    // A party or a single player, who must get into the same room.
    struct Group {
        std::vector<Client*> players;
        MatchmakingType matchType;
        double since;
    };

    void StartMatch(Client& client, const C2G_StartMatch& request);
    void CancelMatch(Client& client, const C2MH_CancleMatch& request);
    void LeaveGame(Client& client, const C2G_LeaveGame_NttReq& request);
    template <class Message>
    void PassToRoom(Client& client, const Message& message);

    bool Cancel(const Client& client);
    void FillRoom(MatchmakingType matchType);
    double LongestWait() const; // seconds to wait for more players

    Server& server;
    std::vector<Group> waiting; // longest wait first
    std::vector<std::unique_ptr<Room>> rooms;
    int64_t lastRoom = 0;
};
