// The game's server: login, and the gate through which all else goes. It runs on one thread and on the time
// that Update gives it, so a test plays a whole match in a moment; without Listen it has no sockets, and a
// test joins its lines by hand.
//
// Each matter has a class of its own, which tells Handlers the messages that it answers.
#pragma once

#include "engine/data/Random.h"
#include "server/Accounts.h"
#include "server/Client.h"
#include "server/Documents.h"
#include "server/Handlers.h"
#include "server/Letters.h"
#include "server/Login.h"
#include "server/Matchmaking.h"
#include "server/Parties.h"
#include "server/Profiles.h"
#include "server/Ranking.h"
#include "server/Settings.h"
#include "server/Social.h"
#include "server/Store.h"
#include "server/Voice.h"

class Network;

class Server {
public:
    explicit Server(const Settings& settings);
    ~Server();

    // Opens the three ports; throws when one can't be had.
    void Listen(Network& network);
    int httpPort = 0, loginPort = 0, gatePort = 0;

    // Lets everybody go. Nobody's match counts as lost by it.
    void End();

    // Everything that is due by now, in seconds.
    void Update(double now);

    std::shared_ptr<Line> OpenDocuments();
    std::shared_ptr<Line> OpenLogin();
    std::shared_ptr<Line> OpenGate();

    // Who is logged in; none when he isn't.
    Client* Find(int64_t accountId) const;
    Client* FindUser(int64_t userId) const { return Find(userId - settings.userIdOffset); }
    size_t Players() const { return clients.size(); }
    void ForEach(const std::function<void(Client&)>& call) const;
    template <class Message>
    void TellAll(const Message& message) const
    {
        std::string packet;
        Pack(MessageKind::Of<Message>(), &message, packet);
        ForEach([&](Client& player) { player.Write(packet); });
    }

    static bool IsFromOutside(const Line& line); // not from home
    // What a client is told about another of our ports: the name that is set, or the host at which its line
    // has reached us.
    std::string WhereToFind(const Line& line, const std::string& named, int port) const;
    // Lets a player of this account in, once and soon.
    int64_t MakeKey(int64_t accountId);
    static int64_t SecretNumber(); // that nobody can guess
    static int64_t WallClock();    // in ms since 1970

    const Settings settings;
    double now = 0;
    Random random;
    Store store;
    Accounts accounts{store};
    Documents documents;
    Handlers handlers;
    Login login{*this};
    Profiles profiles{*this};
    Social social{*this};
    Letters letters{*this};
    Parties parties{*this};
    Ranking ranking{*this};
    Matchmaking matchmaking{*this};
    Voice voice{*this};

private:
    friend class Client;
    struct Guest {
        std::weak_ptr<Line> line;
        double until;
    };
    struct Key {
        int64_t accountId;
        double until;
    };

    void Expect(const std::shared_ptr<Line>& line);
    static void CloseGuest(Line& line);
    void Handle(Client& client, const MessageKind& kind, const void* message);
    void EnterGate(Client& client, const C2G_LoginGate& request);
    void Leave(Client& client);
    void CloseTheSilent();

    std::map<int64_t, Guest> guests; // who hasn't said yet who he is, the oldest first
    int64_t lastGuest = 0;
    std::unordered_map<int64_t, Key> keys;                        // one for each login, good once
    std::unordered_map<int64_t, std::shared_ptr<Client>> clients; // by account
    double checkedAt = 0;
};
