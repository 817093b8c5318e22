// What a finished match does to its players' ranks.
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
        bool isBest = false;          // of all
        int place = 0;                // 0: nobody did better; without teams
        bool isActive = false;        // he did something
        bool hasLeft = false;         // before the end: he loses, and has not finished a match
        int people = 6, fighters = 6; // the rest were bots from the start
    };
    static D2C_SettleRank Settle(Account& account, const Result& result);
    // Tells him, once it is stored.
    void FinishMatch(const Client& client, const Result& result);

private:
    Server& server;
};
