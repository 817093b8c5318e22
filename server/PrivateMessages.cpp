#include "server/PrivateMessages.h"

#include "server/Server.h"

namespace {
constexpr int Private = 1; // chat channel
} // namespace

PrivateMessages::PrivateMessages(Server& of) : server(of)
{
    // A damaged database that was repaired may lack accounts whose messages are still there.
    server.store.Run("CREATE TABLE IF NOT EXISTS letter "
                     "(id INTEGER PRIMARY KEY, sender INTEGER, addressee INTEGER, words TEXT, time INTEGER);"
                     "DELETE FROM letter WHERE sender NOT IN (SELECT id FROM account) "
                     "OR addressee NOT IN (SELECT id FROM account)");
    Statement all = server.store.Read("SELECT id, sender, addressee, words, time FROM letter ORDER BY id");
    while (all.Step()) {
        PrivateMessage message;
        int64_t to = 0;
        all.Get(0, message.id);
        all.Get(1, message.sender);
        all.Get(2, to);
        all.Get(3, message.words);
        all.Get(4, message.time);
        lastMessage = message.id;
        Add(to, std::move(message));
    }
}

void PrivateMessages::Add(int64_t to, PrivateMessage message)
{
    written[message.sender].insert(message.time);
    waiting[to].push_back(std::move(message));
}

// The sender gets a copy too, and `to` tells its client which conversation the message belongs to.
D2C_TalkGet PrivateMessages::About(const PrivateMessage& message, int64_t to) const
{
    return {{},           Private, message.words, server.social.About(*server.accounts.Find(message.sender)),
            message.time, to};
}

bool PrivateMessages::HasReachedLimit(int64_t sender) const
{
    const auto own = written.find(sender);
    if (own == written.end())
        return false;
    const auto counted = own->second.upper_bound(Server::WallClock() - Limits::WaitingMessagesCountFor);
    return std::distance(counted, own->second.end()) >= Limits::WaitingFromOneSender;
}

bool PrivateMessages::Write(const Client& from, int64_t to, const std::string& words)
{
    if (!server.accounts.Find(to))
        return false;
    const bool isFriend = to == from.accountId || server.accounts.Idols(to).contains(from.accountId);
    if (Client* addressee = server.Find(to)) {
        // An addressee who is online gets the message at once, so the limits on waiting messages don't apply.
        if (!isFriend && !addressee->messagesFromStrangers.Take(1, server.now))
            return false;
    } else if (const auto box = waiting.find(to);
               HasReachedLimit(from.accountId) ||
               (box != waiting.end() &&
                box->second.size() >= (isFriend ? Limits::WaitingMessages : Limits::WaitingFromStrangers))) {
        return false;
    }
    const PrivateMessage message{++lastMessage, from.accountId, words, Server::WallClock()};
    server.store.Write(
        [message, to](Store::Changes& change) {
            change("INSERT INTO letter (id, sender, addressee, words, time) VALUES (?, ?, ?, ?, ?)")
                .Run(message.id, message.sender, to, message.words, message.time);
        },
        [this, message, to] {
            Add(to, message);
            if (Client* sender = server.Find(message.sender); sender && message.sender != to)
                sender->Send(About(message, to));
            if (Client* addressee = server.Find(to))
                Deliver(*addressee);
        });
    return true;
}

void PrivateMessages::Deliver(Client& to)
{
    const auto box = waiting.find(to.accountId);
    if (box == waiting.end())
        return;
    for (PrivateMessage& message : box->second) {
        if (message.sentAt >= 0)
            continue;
        to.Send(About(message, to.accountId));
        message.sentAt = to.heartBeats;
    }
}

void PrivateMessages::SendWaiting(Client& client)
{
    if (const auto box = waiting.find(client.accountId); box != waiting.end())
        for (PrivateMessage& message : box->second)
            message.sentAt = -1; // may have been lost with the last connection: send it again
    Deliver(client);
}

void PrivateMessages::DeleteReceived(const Client& from)
{
    const auto box = waiting.find(from.accountId);
    if (box == waiting.end())
        return;
    std::erase_if(box->second, [&](const PrivateMessage& message) {
        if (message.sentAt < 0 || message.sentAt + 2 > from.heartBeats)
            return false;
        const auto own = written.find(message.sender);
        own->second.erase(own->second.find(message.time));
        if (own->second.empty())
            written.erase(own);
        server.store.Write(
            [id = message.id](Store::Changes& change) { change("DELETE FROM letter WHERE id = ?").Run(id); });
        return true;
    });
    if (box->second.empty())
        waiting.erase(box);
}
