#include "server/Server.h"

#include "engine/data/Log.h"
#include "protocol/ErrorCode.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/Network.h"

#include <chrono>
#include <random>

namespace {

constexpr double KeyLifetime = 30; // s

} // namespace

Server::Server(const Settings& given)
    : settings(given), random(given.seed ? given.seed : int32_t(SecretNumber())), store(given.data),
      documents(given.clientConfig)
{}

Server::~Server()
{
    End();
}

void Server::End()
{
    matchmaking.End();
    while (!clients.empty())
        clients.begin()->second->Close();
}

void Server::Listen(Network& network)
{
    auto open = [&](int port, auto makeLine) {
        const int opened = network.Listen(fmt::format("{}:{}", settings.address, port), makeLine);
        if (!opened)
            throw std::runtime_error(fmt::format(
                "The server can't listen on {}:{}. {}", settings.address, port,
                settings.endsWithParent
                    ? "Close the program that uses this port, which `ss -ltnp` lists, and start the game "
                      "again"
                    : "--address must be an address of this computer, which `hostname -I` prints. If another "
                      "program uses the port, such as an open game, close it or choose other ports with "
                      "--httpPort, --loginPort and --gatePort"));
        return opened;
    };
    gatePort = open(settings.gatePort, [this] { return OpenGate(); });
    loginPort = open(settings.loginPort, [this] { return OpenLogin(); });
    httpPort = open(settings.httpPort, [this] { return OpenDocuments(); });
}

bool Server::IsFromInternet(const Line& line)
{
    return !line.remoteAddress.empty() && !Network::IsPrivate(line.remoteAddress);
}

std::string Server::AddressFor(const Line& line, const std::string& named, int port) const
{
    const std::string& host = line.ownHost.empty() ? settings.address : line.ownHost;
    if (named.empty() && Network::IsPrivate(host) && IsFromInternet(line) &&
        Connection::MayLogUnknownClient())
        Log::Warning("{0} connects from the internet, but can't reach the private address {1} that it is "
                     "sent. Set publicLogin and publicGate to the server's public address",
                     line.remoteAddress, host);
    return named.empty() ? fmt::format("{}:{}", host, port) : named;
}

std::shared_ptr<Line> Server::OpenDocuments()
{
    auto line = documents.MakeLine(
        [this](const Line& visitor) { return AddressFor(visitor, settings.publicLogin, loginPort); });
    AddGuest(line);
    return line;
}

std::shared_ptr<Line> Server::OpenLogin()
{
    auto line = login.MakeLine();
    AddGuest(line);
    return line;
}

std::shared_ptr<Line> Server::OpenGate()
{
    auto line = std::make_shared<Client>(*this);
    AddGuest(line);
    return line;
}

// Gives a new connection `loginLimit` seconds to log in or to finish its request. If there are too many, the
// oldest are closed: refusing new ones would let an attacker lock out all players.
void Server::AddGuest(const std::shared_ptr<Line>& line)
{
    guests[++lastGuest] = {line, now + settings.loginLimit};
    while (guests.size() > size_t(settings.mostGuests)) {
        const std::shared_ptr<Line> oldest = guests.begin()->second.line.lock();
        guests.erase(guests.begin());
        if (oldest)
            CloseGuest(*oldest);
    }
}

void Server::CloseGuest(Line& line)
{
    const auto* client = dynamic_cast<Client*>(&line);
    if (!client || !client->accountId)
        line.Close(ErrorCode::ERR_SocketError);
}

void Server::Handle(Client& client, const MessageKind& kind, const void* message)
{
    if (!client.messages.Take(1, now))
        return client.Refuse("sent too many messages");
    client.lastMessageAt = now;
    if (!client.accountId) {
        const auto* login = As<C2G_LoginGate>(kind, message);
        return login ? EnterGate(client, *login) : client.Refuse("sent a message before logging in");
    }
    if (!handlers.Handle(client, kind, message, now))
        client.Refuse(fmt::format("sent {}, which the server doesn't handle", kind.name));
}

void Server::EnterGate(Client& client, const C2G_LoginGate& request)
{
    auto key = keys.extract(request.Key);
    if (key.empty() || key.mapped().until < now)
        return client.Refuse("logged in with an unknown or expired key");
    const int64_t id = key.mapped().accountId;

    if (Client* older = Find(id)) {
        older->Send(G2C_Actor_KickGamer_Ntt());
        older->Close();
    }
    client.LogIn(id, id + settings.userIdOffset);
    clients[id] = std::static_pointer_cast<Client>(client.shared_from_this());
    accounts.Change(id, [](Account& account) { account.lastLogin = WallClock(); });
    Log::Info("Player {0} has logged in. Players online: {1}", id, clients.size());

    G2C_LoginGate reply;
    reply.UserId = client.userId;
    client.Answer(request, reply);
    profiles.SendRank(client);
    social.SendFriends(client);
    profiles.SendProfile(client); // after rank and friends: the client opens the lobby when it arrives
    privateMessages.SendWaiting(client);
    social.SendStateToFriends(client);
    // A client that was running before the server's restart hasn't read this in its configuration.
    if (documents.values.isStopServer)
        client.Send(G2C_ForceUpdate());
}

void Server::Leave(Client& client)
{
    auto found = clients.find(client.accountId);
    if (found == clients.end() || found->second.get() != &client)
        return;
    const std::shared_ptr<Client> alive = found->second;
    clients.erase(found);
    voice.Leave(client);
    parties.Leave(client);
    matchmaking.Leave(client);
    accounts.Change(client.accountId, [](Account& account) { account.lastLogin = WallClock(); });
    social.SendStateToFriends(client);
    Log::Info("Player {0} has left. Players online: {1}", client.accountId, clients.size());
}

void Server::Update(double time)
{
    now = time;
    store.Update();
    login.AnswerDue();
    matchmaking.Update();
    voice.Update();
    if (now >= checkedAt + 1) {
        checkedAt = now;
        CloseSilent();
        login.ForgetGuesses();
        social.Update();
    }
}

void Server::CloseSilent()
{
    while (!guests.empty() && guests.begin()->second.until < now) {
        const std::shared_ptr<Line> line = guests.begin()->second.line.lock();
        guests.erase(guests.begin());
        if (line)
            CloseGuest(*line);
    }
    std::erase_if(keys, [&](auto& key) { return key.second.until < now; });

    std::vector<std::shared_ptr<Client>> silent;
    for (auto& [id, client] : clients) {
        if (now - client->lastMessageAt >
            (client->isShowingAdvert ? settings.advertLimit : settings.silenceLimit))
            silent.push_back(client);
    }
    for (const std::shared_ptr<Client>& client : silent)
        client->Refuse("sent nothing for too long");
}

int64_t Server::MakeKey(int64_t accountId)
{
    const int64_t key = SecretNumber();
    keys[key] = {accountId, now + KeyLifetime};
    return key;
}

int64_t Server::SecretNumber()
{
    static std::random_device source;
    const uint64_t number = uint64_t(source()) << 32 | source();
    return int64_t(number >> 1) | 1;
}

void Server::ForEach(const std::function<void(Client&)>& call) const
{
    for (auto& [id, client] : clients)
        call(*client);
}

Client* Server::Find(int64_t accountId) const
{
    auto found = clients.find(accountId);
    return found == clients.end() ? nullptr : found->second.get();
}

int64_t Server::WallClock()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}
