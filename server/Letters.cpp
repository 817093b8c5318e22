#include "server/Letters.h"

#include "server/Server.h"

namespace {
constexpr int Private = 1; // chat channel
} // namespace

Letters::Letters(Server& of) : server(of)
{
    server.store.Run("CREATE TABLE IF NOT EXISTS letter "
                     "(id INTEGER PRIMARY KEY, sender INTEGER, addressee INTEGER, words TEXT, time INTEGER)");
    Statement all = server.store.Read("SELECT id, sender, addressee, words, time FROM letter ORDER BY id");
    while (all.Step()) {
        Letter letter;
        int64_t to = 0;
        all.Get(0, letter.id);
        all.Get(1, letter.sender);
        all.Get(2, to);
        all.Get(3, letter.words);
        all.Get(4, letter.time);
        lastLetter = letter.id;
        Add(to, std::move(letter));
    }
}

void Letters::Add(int64_t to, Letter letter)
{
    ++written[letter.sender];
    waiting[to].push_back(std::move(letter));
}

// The sender gets a copy too, and `to` tells its client which conversation the message belongs to.
D2C_TalkGet Letters::About(const Letter& letter, int64_t to) const
{
    return {{},          Private, letter.words, server.social.About(*server.accounts.Find(letter.sender)),
            letter.time, to};
}

bool Letters::Write(const Client& from, int64_t to, const std::string& words)
{
    if (!server.accounts.Find(to))
        return false;
    const bool isFriend = to == from.accountId || server.accounts.Idols(to).contains(from.accountId);
    if (Client* addressee = server.Find(to)) {
        // An addressee who is online gets the message at once, so the limits on waiting messages don't apply.
        if (!isFriend && !addressee->strangersLines.Take(1, server.now))
            return false;
    } else if (const auto box = waiting.find(to);
               written[from.accountId] >= Limits::WaitingLettersOfOne ||
               (box != waiting.end() &&
                box->second.size() >= (isFriend ? Limits::Letters : Limits::StrangersLetters))) {
        return false;
    }
    const Letter letter{++lastLetter, from.accountId, words, Server::WallClock()};
    server.store.Write(
        [letter, to](Store::Changes& change) {
            change("INSERT INTO letter (id, sender, addressee, words, time) VALUES (?, ?, ?, ?, ?)")
                .Run(letter.id, letter.sender, to, letter.words, letter.time);
        },
        [this, letter, to] {
            Add(to, letter);
            if (Client* sender = server.Find(letter.sender); sender && letter.sender != to)
                sender->Send(About(letter, to));
            if (Client* addressee = server.Find(to))
                Deliver(*addressee);
        });
    return true;
}

void Letters::Deliver(Client& to)
{
    const auto box = waiting.find(to.accountId);
    if (box == waiting.end())
        return;
    for (Letter& letter : box->second) {
        if (letter.sentAt >= 0)
            continue;
        to.Send(About(letter, to.accountId));
        letter.sentAt = to.heartBeats;
    }
}

void Letters::Welcome(Client& client)
{
    if (const auto box = waiting.find(client.accountId); box != waiting.end())
        for (Letter& letter : box->second)
            letter.sentAt = -1; // may have been lost with the last connection: send it again
    Deliver(client);
}

void Letters::HearBeat(const Client& from)
{
    const auto box = waiting.find(from.accountId);
    if (box == waiting.end())
        return;
    std::erase_if(box->second, [&](const Letter& letter) {
        if (letter.sentAt < 0 || letter.sentAt + 2 > from.heartBeats)
            return false;
        if (--written[letter.sender] == 0)
            written.erase(letter.sender);
        server.store.Write(
            [id = letter.id](Store::Changes& change) { change("DELETE FROM letter WHERE id = ?").Run(id); });
        return true;
    });
    if (box->second.empty())
        waiting.erase(box);
}
