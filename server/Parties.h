// Parties: players who meet in a lobby and play matches together. The one who started it is the master.
#pragma once

#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"

#include <deque>
#include <set>

class Client;
class Server;

struct Party {
    int64_t id = 0;
    MatchmakingType matchType = MatchmakingType::Normal; // that the master plays
    std::vector<Client*> members;                        // the master first
    std::set<int64_t> haveFinished; // accounts that are back from the last match, or joined after it
};

class Parties {
public:
    explicit Parties(Server& server);

    static bool IsMaster(const Client& client); // also true without a party
    void Leave(Client& client);
    // Tells the other members whether their master is searching for a match.
    void SendSearchState(const Client& master, bool isWaiting);
    void SendCharacter(const Client& client);

private:
    void Invite(Client& client, const C2G_GateTeamInviteOther& invitation);
    void Join(Client& client, const C2G_JoinTeamReq& request);
    void LeaveParty(Client& client, const C2G_PlayerLeaveGateTeam& leave);
    void Broadcast(Client& client, const C2G_GateTeamBrocast& message);

    int TakeInvitation(Client& client, const C2G_JoinTeamReq& request);
    void SendWhenAllHaveFinished(Party& party);
    C_MatchGamer About(const Client& client) const;

    struct Invitation {
        std::weak_ptr<Party> party;
        int64_t guest; // invited account; 0: anybody
        double until;
    };

    Server& server;
    std::unordered_map<int64_t, Invitation> invitations; // by key
    std::deque<int64_t> inOrder;                         // keys, first to expire first
    int64_t lastParty = 0;
};
