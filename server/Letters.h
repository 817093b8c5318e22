// What friends write to each other. A line is stored before its sender sees it as sent, and until its
// addressee has it: he may be away, or his phone in a pocket, and the server may end.
#pragma once

#include "protocol/messages/SocialMessages.h"

class Client;
class Server;

class Letters {
public:
    explicit Letters(Server& server);

    // False when there is no room for it.
    bool Write(const Client& from, int64_t to, const std::string& words);
    // He has just come, and gets all that waits for him.
    void Welcome(Client& client);
    // What was sent to him before his last heartbeat but one has arrived: he answers each answer.
    void HearBeat(const Client& from);

private:
    struct Letter {
        int64_t id = 0, sender = 0;
        std::string words;
        int64_t time = 0;
        int sentAt = -1; // the addressee's heartbeats until then; -1: not yet
    };

    D2C_TalkGet About(const Letter& letter, int64_t to) const;
    void Add(int64_t to, Letter letter);
    void Deliver(Client& to);

    Server& server;
    std::unordered_map<int64_t, std::vector<Letter>> waiting; // by addressee
    std::unordered_map<int64_t, int> written;                 // of those, by sender
    int64_t lastLetter = 0;
};
