// Updates a player's rank and number of matches when a match ends.
#pragma once

#include "protocol/messages/AccountMessages.h"

struct Account;
class Client;
class Server;

class Ranking {
public:
    explicit Ranking(Server& of) : server(of) {}

    struct Result {
        bool isRanked = false, isTeam = false, hasWon = false;
        bool isBest = false;          // best player of the match
        int place = 0;                // 0 is first; not used in team matches
        bool isActive = false;        // the player did anything at all
        bool hasLeft = false;         // left early: a lost match that doesn't count as finished
        int people = 6, fighters = 6; // people: fighters who weren't bots from the start
    };
    // `fullProtection`: protection points that prevent one loss.
    static D2C_SettleRank Settle(Account& account, const Result& result, int fullProtection);
    // Stores the result, then sends it to the client.
    void FinishMatch(const Client& client, const Result& result);

private:
    Server& server;
};
