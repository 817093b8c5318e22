// Players among each other: whom they follow and like, who is near and who is best, and what they say.
#pragma once

#include "protocol/Limits.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "server/Nearby.h"

#include <set>

struct Account;
class Client;
class Server;

class Social {
public:
    explicit Social(Server& server);

    C_FriendData About(const Account& account) const;
    void SendFriends(Client& client);
    // To all who know him: he came, went, or began or ended a match.
    void TellState(const Client& client);
    // To his friends, who replace what they know of him: within a second, however often it changes.
    void TellProfile(const Account& account);
    void Update(); // once a second
    // Whether a player sees at once what another wants of him: always, if he follows him.
    bool MayShow(Client& to, int64_t from);
    // Everybody hears everybody there, so all together may say no more than one can read.
    bool MaySayToAll(Client& client);
    // A line that only he could have written; to the whole world, with the key to his party.
    void SayToAll(const Client& client, const std::string& words, int64_t key);

private:
    void Search(Client& client, const C2G_SearchPlayerReq& request);
    void MakeFriend(Client& client, const C2G_MakeFriendReq& request);
    void RemoveFriend(Client& client, const C2G_RemoveFriendReq& request);
    void AddLike(Client& client, const C2G_AddLike& like);
    void QueryRankList(Client& client, const C2G_QueryRankListReq& request);
    void SyncLocation(Client& client, const C2G_SyncLocation& location);
    void GetNearBy(Client& client, const C2G_GetNearByReq& request);
    void TalkTo(Client& client, const C2G_TalkTo& line);
    D2C_TalkGet Said(const Client& by, int channel, const std::string& words, int64_t to) const;

    Server& server;
    Nearby nearby;
    std::set<int64_t> changed; // accounts
    Allowance worldLines = Limits::AllWorldLines;
};
