#include "server/Parties.h"

#include "protocol/ServerEnums.h"
#include "server/Server.h"

namespace {

constexpr int MostGuests = 2;              // the lobby has no more places for them
constexpr double InvitationLifetime = 600; // s; invitations stay in the chat, where players may see them late
constexpr int AlreadyMember = 1, Full = -1, Expired = -6; // clients show a text for the negative ones

template <class Message>
void SendToOthers(const Client& client, const Message& message)
{
    if (client.party)
        for (Client* member : client.party->members)
            if (member != &client)
                member->Send(message);
}

} // namespace

Parties::Parties(Server& of) : server(of)
{
    Handlers& handlers = server.handlers;
    handlers.On(this, &Parties::Invite);
    handlers.On(this, &Parties::Join);
    handlers.On(this, &Parties::LeaveParty);
    handlers.On(this, &Parties::Broadcast);
}

bool Parties::IsMaster(const Client& client)
{
    return !client.party || client.party->members.front() == &client;
}

C_MatchGamer Parties::About(const Client& client) const
{
    C_MatchGamer gamer;
    gamer.CharacterId = client.bundle.CharacterId;
    gamer.HeadId = client.bundle.HeadId;
    gamer.IsMaster = IsMaster(client);
    gamer.Data = server.social.About(*server.accounts.Find(client.accountId));
    return gamer;
}

void Parties::Invite(Client& client, const C2G_GateTeamInviteOther& invitation)
{
    Client* guest = invitation.UserID ? server.FindUser(invitation.UserID) : nullptr;
    if (client.IsFighting() || guest == &client || (invitation.UserID && !guest))
        return;
    if (!(guest ? server.social.MayNotify(*guest, client.accountId) : server.social.MaySayToAll(client)))
        return;
    if (!client.party) {
        client.party = std::make_shared<Party>();
        client.party->id = ++lastParty;
        client.party->members = {&client};
    }
    Party& party = *client.party; // every member may invite others
    if (IsMaster(client))
        party.matchType = MatchmakingType(invitation.MatchType);

    for (; !inOrder.empty() && invitations[inOrder.front()].until < server.now; inOrder.pop_front())
        invitations.erase(inOrder.front());
    const int64_t key = Server::SecretNumber();
    inOrder.push_back(key);
    invitations[key] = {client.party, guest ? guest->accountId : 0, server.now + InvitationLifetime};
    if (guest) {
        guest->Send(G2C_GateTeamInvite{party.id, client.accountId, int(party.matchType), key});
        return;
    }
    // Clients look up the invitation by the key in the chat line, so it must arrive before that line.
    server.TellAll(D2C_GateTeamWorldInvite{{}, party.id, int(party.matchType), key});
    server.social.SayToAll(client, "", key);
}

void Parties::Join(Client& client, const C2G_JoinTeamReq& request)
{
    G2C_JoinTeamAck reply;
    reply.Result = TakeInvitation(client, request);
    client.Answer(request, reply);
    if (reply.Result)
        return;

    Party& party = *client.party;
    G2C_PlayerEnterGateTeam all;
    all.MatchType = int(party.matchType);
    for (const Client* member : party.members) {
        all.Gamer.push_back(About(*member));
        if (party.members.size() == 2 && member == party.members.front())
            party.members.front()->Send(all); // with the first guest, the master learns of the party
    }
    SendToOthers(client, G2C_PlayerJoinGateTeam{About(client)});
    client.Send(all);
    // Reports the new member as back from the last match, since the master may be waiting for all members.
    Broadcast(client, C2G_GateTeamBrocast{int(TeamBrocastType::MatchEnd), 0});
}

// Returns 0 if the client has joined the party.
int Parties::TakeInvitation(Client& client, const C2G_JoinTeamReq& request)
{
    if (client.party && client.party->id == request.GateTeamActorID)
        return AlreadyMember; // even if the invitation has expired
    auto found = invitations.find(request.Key);
    if (found == invitations.end() || found->second.until < server.now ||
        (found->second.guest && found->second.guest != client.accountId))
        return Expired;
    const std::shared_ptr<Party> party = found->second.party.lock();
    if (!party || party->id != request.GateTeamActorID)
        return Expired;
    const Client& master = *party->members.front();
    if (master.IsFighting() || server.matchmaking.IsWaiting(master))
        return Expired;
    // The party must also fit into one room, or its search would never end.
    const int guests = std::clamp(server.documents.values.MaxInviteFriend, 0, MostGuests);
    if (int(party->members.size()) >= std::min(1 + guests, server.settings.roomSize))
        return Full;
    Leave(client);
    if (client.room)
        client.lastMatchShowsUntil = server.now + server.settings.silenceLimit;
    server.matchmaking.Leave(client);
    client.party = party;
    party->members.push_back(&client);
    return 0;
}

// Also tells the client itself that party and search are over: it may not know of a member who joined, or of
// a search that began, while its request was on the way. If a match has started, the client stays in it.
void Parties::LeaveParty(Client& client, const C2G_PlayerLeaveGateTeam&)
{
    if (!client.party)
        return;
    Leave(client);
    client.Send(G2C_SyncGateTeamState());
    client.Send(G2C_GateTeamDismiss{client.accountId});
}

void Parties::Leave(Client& client)
{
    const std::shared_ptr<Party> party = client.party;
    if (!party)
        return;
    if (!client.room)
        server.matchmaking.Leave(client);
    if (IsMaster(client)) {
        SendToOthers(client, G2C_GateTeamDismiss{client.accountId});
        for (Client* member : std::exchange(party->members, {}))
            member->party = nullptr;
        return;
    }
    SendToOthers(client, G2C_PlayerLeaveGateTeam{client.accountId});
    client.party = nullptr;
    std::erase(party->members, &client);
    party->haveFinished.erase(client.accountId);
    SendWhenAllHaveFinished(*party);
}

void Parties::SendSearchState(const Client& master, bool isWaiting)
{
    if (isWaiting && master.party)
        master.party->haveFinished.clear();
    SendToOthers(master, G2C_SyncGateTeamState{isWaiting});
}

void Parties::SendCharacter(const Client& client)
{
    SendToOthers(client, G2C_SyncTeamCharacterIDChange{
                             {}, client.accountId, client.bundle.CharacterId, client.bundle.HeadId});
}

void Parties::Broadcast(Client& client, const C2G_GateTeamBrocast& message)
{
    if (!client.party)
        return;
    const G2C_Actor_GateTeamBrocast relayed{{}, client.accountId, message.Type, message.LParam};
    for (Client* member : client.party->members)
        member->Send(relayed);
    if (message.Type == int(TeamBrocastType::MatchEnd) &&
        client.party->haveFinished.insert(client.accountId).second)
        SendWhenAllHaveFinished(*client.party);
}

// Clients wait for a MatchEnd notice from each member, and for this last one.
void Parties::SendWhenAllHaveFinished(Party& party)
{
    if (party.haveFinished.empty() || party.haveFinished.size() < party.members.size())
        return;
    party.haveFinished.clear();
    for (Client* member : party.members)
        member->Send(G2C_Actor_GateTeamBrocast{
            {}, party.members.front()->accountId, int(TeamBrocastType::MatchEnd), 0});
}
