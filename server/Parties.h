// Friends who gather in a lobby and go into matches together. Whoever invited the others leads.
#pragma once

#include "protocol/messages/SocialMessages.h"

#include <deque>
#include <set>

class Client;
class Server;

struct Party {
    int64_t id = 0;
    int matchType = 0;
    std::vector<Client*> members;   // the master first
    std::set<int64_t> haveFinished; // accounts that are back from the last match, or came after it
};

class Parties {
public:
    explicit Parties(Server& server);

    static bool IsMaster(const Client& client); // also of himself alone
    void Leave(Client& client);
    // The members see their master wait for a match, or no longer.
    void TellWaiting(const Client& master, bool isWaiting);
    void TellCharacter(const Client& client);

private:
    void Invite(Client& client, const C2G_GateTeamInviteOther& invitation);
    void Join(Client& client, const C2G_JoinTeamReq& request);
    void LeaveParty(Client& client, const C2G_PlayerLeaveGateTeam& leave);
    void Broadcast(Client& client, const C2G_GateTeamBrocast& message);

    int TakeInvitation(Client& client, const C2G_JoinTeamReq& request);
    void TellWhenAllHaveFinished(Party& party);
    C_MatchGamer About(const Client& client) const;

    struct Invitation {
        std::weak_ptr<Party> party;
        int64_t guest; // his account; 0: whoever comes
        double until;
    };

    Server& server;
    std::unordered_map<int64_t, Invitation> invitations; // by their keys
    std::deque<int64_t> inOrder;                         // of their ends
    int64_t lastParty = 0;
};
