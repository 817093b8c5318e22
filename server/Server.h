// The game server. It has three ports: HTTP for the documents that clients load at the start, login, and the
// gate for everything else. Each feature has its own class, which registers the messages that it handles.
//
// Everything but the store's writer runs on one thread, and takes the time from Update, so a test can play a
// whole match in a moment. Without Listen no ports are opened; tests connect their clients directly.
#pragma once

#include "engine/data/Random.h"
#include "server/Accounts.h"
#include "server/Client.h"
#include "server/Documents.h"
#include "server/Handlers.h"
#include "server/Login.h"
#include "server/Matchmaking.h"
#include "server/Parties.h"
#include "server/PrivateMessages.h"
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

    // Opens the three ports. Throws if one can't be opened.
    void Listen(Network& network);
    int httpPort = 0, loginPort = 0, gatePort = 0;

    // Disconnects all players. Unfinished matches don't count for anybody.
    void End();

    // Does everything that is due. `now` is in seconds, on any steady clock.
    void Update(double now);

    std::shared_ptr<Line> OpenDocuments();
    std::shared_ptr<Line> OpenLogin();
    std::shared_ptr<Line> OpenGate();

    // Returns the player with this account, or null if they aren't logged in.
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

    static bool IsFromInternet(const Line& line); // neither this machine nor a private network
    // Returns the address at which a client can reach another port of this server: `named` if it is set, else
    // the host to which the client has connected.
    std::string AddressFor(const Line& line, const std::string& named, int port) const;
    // Returns a key that lets this account enter the gate. It works once, and only for KeyLifetime.
    int64_t MakeKey(int64_t accountId);
    static int64_t SecretNumber(); // unpredictable, above 0
    static int64_t WallClock();    // ms since 1970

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
    PrivateMessages privateMessages{*this};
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

    void AddGuest(const std::shared_ptr<Line>& line);
    static void CloseGuest(Line& line);
    void Handle(Client& client, const MessageKind& kind, const void* message);
    void EnterGate(Client& client, const C2G_LoginGate& request);
    void Leave(Client& client);
    void CloseSilent();

    std::map<int64_t, Guest> guests; // new connections, oldest first
    int64_t lastGuest = 0;
    std::unordered_map<int64_t, Key> keys;                        // by key, until it is used
    std::unordered_map<int64_t, std::shared_ptr<Client>> clients; // by account
    double checkedAt = 0;
};
