// Private chat messages. A message is stored before the sender sees it as sent, and deleted once the
// addressee has received it. So it isn't lost while the addressee is offline or when the server stops.
#pragma once

#include "protocol/messages/SocialMessages.h"

#include <set>

class Client;
class Server;

class PrivateMessages {
public:
    explicit PrivateMessages(Server& server);

    // Returns false if the addressee doesn't exist or may not get another message now.
    bool Write(const Client& from, int64_t to, const std::string& words);
    // Sends all waiting messages to a client that has just logged in.
    void SendWaiting(Client& client);
    // Deletes the messages that the client has received. A client sends each heartbeat after the reply to the
    // one before, so the second heartbeat after a message proves that the message has arrived.
    void DeleteReceived(const Client& from);

private:
    struct PrivateMessage {
        int64_t id = 0, sender = 0;
        std::string words;
        int64_t time = 0;
        int sentAt = -1; // the addressee's heartBeats when it was sent; -1: not sent yet
    };

    D2C_TalkGet About(const PrivateMessage& message, int64_t to) const;
    void Add(int64_t to, PrivateMessage message);
    void Deliver(Client& to);
    // Whether too many of the sender's messages are waiting. Old ones don't count: their addressees may have
    // stopped playing, and would block the sender for ever.
    bool HasReachedLimit(int64_t sender) const;

    Server& server;
    std::unordered_map<int64_t, std::vector<PrivateMessage>> waiting; // by addressee
    std::unordered_map<int64_t, std::multiset<int64_t>> written; // times of the waiting messages, by sender
    int64_t lastMessage = 0;
};
