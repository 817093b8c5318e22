// The way into a match: those who wait for the same kind get a room together, with bots in the places that
// stay empty.
#pragma once

#include "protocol/messages/MatchMessages.h"
#include "server/Room.h"

class Matchmaking {
public:
    explicit Matchmaking(Server& server);

    void Update();
    void End(); // of all rooms, whose matches don't count
    // Whatever he waits for or plays.
    void Leave(Client& client);
    bool IsWaiting(const Client& client) const;
    size_t Rooms() const { return rooms.size(); }

private:
    // Who goes in together.
    struct Group {
        std::vector<Client*> players;
        int matchType;
        double since;
    };

    void StartMatch(Client& client, const C2G_StartMatch& request);
    void CancelMatch(Client& client, const C2MH_CancleMatch& request);
    void LeaveGame(Client& client, const C2G_LeaveGame_NttReq& request);
    template <class Message>
    void PassToRoom(Client& client, const Message& message);

    bool Cancel(const Client& client);
    void FillRoom(int matchType);
    double Patience() const; // of those who search

    Server& server;
    std::vector<Group> waiting; // the longest first
    std::vector<std::unique_ptr<Room>> rooms;
    int64_t lastRoom = 0;
};
