// Everything between players: following and likes, search, players nearby, the leaderboard and chat.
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
    // Tells followers and followed players that this one came, left, or began or ended a match.
    void SendStateToFriends(const Client& client);
    // Sends the changed profile to followers, within a second and only once if it changes several times.
    void QueueProfile(const Account& account);
    void Update(); // once a second
    // Whether `to` may be notified about this account now. Limited for accounts that `to` doesn't follow.
    bool MayNotify(Client& to, int64_t from);
    // Whether the client may write to the world chat now. Limited for each player, and for all together so
    // that the chat stays readable.
    bool MaySayToAll(Client& client);
    // Sends a line to the world chat in the client's name. `key` is that of an invitation, or 0.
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
    D2C_TalkGet MakeLine(const Client& by, int channel, const std::string& words, int64_t to) const;

    Server& server;
    Nearby nearby;
    std::set<int64_t> changed; // accounts whose new profile Update will send
    Allowance worldLines = Limits::AllWorldLines;
};
