#include "server/Matchmaking.h"

#include "engine/data/Log.h"
#include "server/Server.h"

namespace {
constexpr int Refused = -1;
constexpr int PlayEvents = 40; // per second; a host sends them for up to six fighters

template <class Reply>
Reply WithResult(int result)
{
    Reply reply;
    reply.Result = result;
    return reply;
}
} // namespace

Matchmaking::Matchmaking(Server& of) : server(of)
{
    Handlers& handlers = server.handlers;
    handlers.On(this, &Matchmaking::StartMatch);
    handlers.On(this, &Matchmaking::CancelMatch);
    handlers.On(this, &Matchmaking::LeaveGame);
    handlers.On(this, &Matchmaking::PassToRoom<C2MP_Actor_SelectMode_Ntt>);
    handlers.On(this, &Matchmaking::PassToRoom<C2MP_Actor_SelectTeam_Ntt>);
    handlers.On(this, &Matchmaking::PassToRoom<C2MP_Actor_LoadSceneOver_Ntt>);
    handlers.On(this, &Matchmaking::PassToRoom<C2C_Actor_SwitchFouces>, PlayEvents);
    handlers.On(this, &Matchmaking::PassToRoom<C2C_Actor_SwitchGoldState>, PlayEvents);
    // Clients may send these in every frame. The room itself limits how much of them it relays.
    handlers.On(this, &Matchmaking::PassToRoom<C2MP_Actor_SyncPR_Ntt>, Handlers::Unlimited);
    handlers.On(this, &Matchmaking::PassToRoom<C2C_Actor_Brocast>, Handlers::Unlimited);
    handlers.On(this, &Matchmaking::PassToRoom<C2MP_Actor_DashEnd>, Handlers::Unlimited);
    handlers.On(this, &Matchmaking::PassToRoom<C2C_PowerUpGet>, Handlers::Unlimited);
    handlers.On(this, &Matchmaking::PassToRoom<C2MP_Actor_Killed>, Handlers::Unlimited);
}

// Drops messages that arrive after the match, when the client has no room any more.
template <class Message>
void Matchmaking::PassToRoom(Client& client, const Message& message)
{
    if (client.room)
        client.room->Handle(client, message);
}

void Matchmaking::StartMatch(Client& client, const C2G_StartMatch& request)
{
    const auto matchType = MatchmakingType(request.MatchType);
    if (matchType != MatchmakingType::Normal && matchType != MatchmakingType::Ranked)
        return client.Refuse("asked for a type of match that doesn't exist");
    if (client.IsFighting() || IsWaiting(client) || !Parties::IsMaster(client))
        return client.Answer(request, WithResult<G2C_MatchResult>(Refused));
    if (!server.profiles.TakeBundle(client, *request.Bundle))
        return;
    client.Answer<G2C_MatchResult>(request);
    client.lastMatchShowsUntil = 0; // the client has been in the lobby since
    Group group{client.party ? client.party->members : std::vector{&client}, matchType, server.now};
    std::erase_if(group.players, [](const Client* player) { return player->IsFighting(); });
    for (Client* player : group.players)
        if (player->room)
            player->room->Leave(*player);
    waiting.push_back(std::move(group));
    server.parties.SendSearchState(client, true);
}

// Only the master can cancel a party's search. A request from another member means a search of their own,
// from before they joined.
void Matchmaking::CancelMatch(Client& client, const C2MH_CancleMatch& request)
{
    const bool isCancelled = Parties::IsMaster(client) && Cancel(client);
    client.Answer(request, WithResult<MH2C_CancleMatchResult>(isCancelled ? 0 : Refused));
}

// The request may refer to the previous match, which the player has left to join a party. It then has no
// effect on the party's search or match.
void Matchmaking::LeaveGame(Client& client, const C2G_LeaveGame_NttReq& request)
{
    const bool mayMeanLast = server.now < std::exchange(client.lastMatchShowsUntil, 0.0);
    if (!mayMeanLast || (client.room && client.room->IsKnownTo(client)))
        Leave(client);
    client.Answer<G2C_LeaveGame_NttAck>(request);
}

void Matchmaking::Leave(Client& client)
{
    Cancel(client);
    if (client.room)
        client.room->Leave(client);
}

bool Matchmaking::IsWaiting(const Client& client) const
{
    return std::any_of(waiting.begin(), waiting.end(), [&](const Group& group) {
        return std::any_of(group.players.begin(), group.players.end(),
                           [&](const Client* player) { return player == &client; });
    });
}

// The master cancels the search for the whole party, another member only for themselves.
bool Matchmaking::Cancel(const Client& client)
{
    for (Group& group : waiting) {
        if (!std::erase(group.players, &client))
            continue;
        if (Parties::IsMaster(client)) {
            group.players.clear();
            server.parties.SendSearchState(client, false);
        }
        std::erase_if(waiting, [](const Group& left) { return left.players.empty(); });
        return true;
    }
    return false;
}

void Matchmaking::End()
{
    rooms.clear();
    waiting.clear();
}

void Matchmaking::Update()
{
    for (MatchmakingType type : {MatchmakingType::Normal, MatchmakingType::Ranked})
        FillRoom(type);
    for (const auto& room : rooms)
        room->Update();
    std::erase_if(rooms, [](const auto& room) { return room->IsOver(); });
}

// Groups wait longer while another player could still join: one who is neither in a match nor searching.
double Matchmaking::LongestWait() const
{
    size_t idle = 0;
    server.ForEach([&](const Client& player) { idle += !player.IsFighting(); });
    for (const Group& group : waiting)
        idle -= group.players.size();
    const Settings& settings = server.settings;
    return idle > 0 ? settings.matchWait : std::min(settings.loneWait, settings.matchWait);
}

// Starts with the group that has waited longest, and adds others while they fit.
void Matchmaking::FillRoom(MatchmakingType matchType)
{
    std::vector<Client*> players;
    std::vector<size_t> taken;
    std::optional<double> since;
    const size_t places = size_t(server.settings.roomSize);
    for (size_t i = 0; i < waiting.size() && players.size() < places; ++i) {
        const Group& group = waiting[i];
        if (group.matchType != matchType || players.size() + group.players.size() > places)
            continue;
        players.insert(players.end(), group.players.begin(), group.players.end());
        taken.push_back(i);
        since = since ? since : group.since;
    }
    if (!since || (players.size() < places && server.now < *since + LongestWait()))
        return;
    for (; !taken.empty(); taken.pop_back())
        waiting.erase(waiting.begin() + std::ptrdiff_t(taken.back()));
    rooms.push_back(std::make_unique<Room>(server, ++lastRoom, matchType, players));
    for (Client* player : players) {
        player->room = rooms.back().get();
        server.social.SendStateToFriends(*player);
    }
    Log::Info("Opened room {0} for {1} players", lastRoom, players.size());
}
