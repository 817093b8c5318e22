#include "server/Social.h"

#include "server/Server.h"

#include <ranges>

namespace {

constexpr int TooManyFans = -4, TooManyIdols = -3, Nobody = -1;
constexpr int Offline = -1, InMatch = 1, InLobby = 0;
enum Channel { World, Private, Team };

} // namespace

Social::Social(Server& of) : server(of)
{
    Handlers& handlers = server.handlers;
    handlers.On(this, &Social::Search, 10 * Limits::ByHand); // clients also look up accounts by themselves
    handlers.On(this, &Social::MakeFriend);
    handlers.On(this, &Social::RemoveFriend);
    handlers.On(this, &Social::AddLike);
    handlers.On(this, &Social::QueryRankList);
    handlers.On(this, &Social::SyncLocation);
    handlers.On(this, &Social::GetNearBy);
    handlers.On(this, &Social::TalkTo);
}

C_FriendData Social::About(const Account& account) const
{
    const Client* client = server.Find(account.id);
    C_FriendData data;
    data.AccountID = account.id;
    data.Name = account.name;
    data.PlayerState = !client ? Offline : client->IsFighting() ? InMatch : InLobby;
    data.AvatarID = account.avatar;
    data.IdolCount = int(server.accounts.Idols(account.id).size());
    data.FansCount = int(server.accounts.Fans(account.id).size());
    data.LikeCount = account.likes;
    data.RankScore = account.rankScore;
    data.LastLoginTime = account.lastLogin;
    data.UserID = client ? client->userId : 0;
    return data;
}

void Social::SendFriends(Client& client)
{
    D2C_InitFriendData friends;
    auto fill = [this](const std::set<int64_t>& ids, std::vector<C_FriendData>& list) {
        for (int64_t id : ids | std::views::take(Limits::Fans))
            if (const Account* account = server.accounts.Find(id))
                list.push_back(About(*account));
    };
    fill(server.accounts.Fans(client.accountId), friends.Fans);
    fill(server.accounts.Idols(client.accountId), friends.Idols);
    client.Send(friends);
}

void Social::SendStateToFriends(const Client& client)
{
    const Account* account = server.accounts.Find(client.accountId);
    if (!account)
        return;
    const C_FriendData data = About(*account);
    std::set<int64_t> who = server.accounts.Fans(account->id);
    who.insert(server.accounts.Idols(account->id).begin(), server.accounts.Idols(account->id).end());
    for (int64_t id : who)
        if (Client* other = server.Find(id))
            other->Send(D2C_SyncFriendPlayerState{{}, account->id, data.UserID, data.PlayerState});
}

void Social::QueueProfile(const Account& account)
{
    changed.insert(account.id);
}

// Sends new profiles to the followers. Those whom the player follows get it only if they follow back: other
// clients would announce a new follower.
void Social::Update()
{
    for (int64_t id : std::exchange(changed, {})) {
        const C_FriendData data = About(*server.accounts.Find(id));
        for (int64_t fan : server.accounts.Fans(id)) {
            Client* other = server.Find(fan);
            if (!other)
                continue;
            other->Send(D2C_SyncFriendAdd{{}, 0, data});
            if (server.accounts.Idols(id).contains(fan))
                other->Send(D2C_SyncFriendAdd{{}, 1, data});
        }
    }
    server.ForEach([this](Client& player) {
        if (player.hasUnseenFans && player.noticesFromStrangers.Take(1, server.now)) {
            player.hasUnseenFans = false;
            SendFriends(player);
        }
    });
}

bool Social::MayNotify(Client& to, int64_t from)
{
    return server.accounts.Idols(to.accountId).contains(from) || to.noticesFromStrangers.Take(1, server.now);
}

void Social::Search(Client& client, const C2G_SearchPlayerReq& request)
{
    G2C_SearchPlayerAck reply;
    if (const Account* account = server.accounts.Find(request.AccountID))
        reply.SearchResults.push_back(About(*account));
    if (!request.Name.empty())
        for (const Account* account : server.accounts.FindByName(request.Name, Limits::SearchResults))
            if (account->id != request.AccountID)
                reply.SearchResults.push_back(About(*account));
    client.Answer(request, std::move(reply));
}

void Social::MakeFriend(Client& client, const C2G_MakeFriendReq& request)
{
    const int64_t fan = client.accountId, idol = request.TargetAccountID;
    G2C_MakeFriendAck reply;
    if (!server.accounts.Find(idol) || idol == fan)
        reply.Result = Nobody;
    else if (server.accounts.Idols(fan).size() >= Limits::Idols)
        reply.Result = TooManyIdols;
    else if (server.accounts.Fans(idol).size() >=
             (server.accounts.Idols(idol).contains(fan) ? Limits::Fans : Limits::StrangersAmongFans))
        reply.Result = TooManyFans;
    if (reply.Result || server.accounts.Idols(fan).contains(idol))
        return client.Answer(request, reply);

    server.accounts.Follow(fan, idol, true, [this, fan, idol, request] {
        if (Client* follower = server.Find(fan)) {
            follower->Answer<G2C_MakeFriendAck>(request);
            follower->Send(D2C_SyncFriendAdd{{}, 0, About(*server.accounts.Find(idol))});
        }
        Client* followed = server.Find(idol);
        if (followed && MayNotify(*followed, fan))
            followed->Send(D2C_SyncFriendAdd{{}, 1, About(*server.accounts.Find(fan))});
        else if (followed)
            followed->hasUnseenFans = true;
    });
}

void Social::RemoveFriend(Client& client, const C2G_RemoveFriendReq& request)
{
    const int64_t fan = client.accountId, idol = request.TargetAccountID;
    if (!server.accounts.Idols(fan).contains(idol)) {
        G2C_RemoveFriendAck reply;
        reply.Result = Nobody;
        return client.Answer(request, reply);
    }
    server.accounts.Follow(fan, idol, false, [this, fan, idol, request] {
        if (Client* follower = server.Find(fan)) {
            follower->Answer<G2C_RemoveFriendAck>(request);
            follower->Send(D2C_SyncFriendRemove{{}, 0, idol});
        }
        if (Client* followed = server.Find(idol))
            followed->Send(D2C_SyncFriendRemove{{}, 1, fan});
    });
}

void Social::AddLike(Client& client, const C2G_AddLike& like)
{
    const int64_t from = client.accountId;
    if (like.TargetAccountID == from)
        return;
    server.accounts.Change(
        like.TargetAccountID, [](Account& account) { ++account.likes; },
        [this, from](const Account& account) {
            QueueProfile(account);
            if (Client* liked = server.Find(account.id); liked && MayNotify(*liked, from))
                liked->Send(D2C_HandleAddLike{{}, account.likes, from});
        });
}

void Social::QueryRankList(Client& client, const C2G_QueryRankListReq& request)
{
    G2C_QueryRankListAck best;
    for (const Account* account : server.accounts.Best(Limits::LeaderboardPlayers))
        best.RankListDatas.push_back({Profiles::About(*account), account->rankScore});
    client.Answer(request, std::move(best));
}

void Social::SyncLocation(Client& client, const C2G_SyncLocation& location)
{
    if (!(std::abs(location.Lat) <= 90 && std::abs(location.Lng) <= 180))
        return client.Refuse("sent a location with an invalid latitude or longitude");
    nearby.Put(client.accountId, location.Lat, location.Lng);
}

void Social::GetNearBy(Client& client, const C2G_GetNearByReq& request)
{
    G2C_GetNearByAck reply;
    for (auto& [distance, account] : nearby.Find(client.accountId, Limits::SearchResults, server.now,
                                                 [this](int64_t id) { return server.Find(id) != nullptr; }))
        reply.Nears.push_back({About(*server.accounts.Find(account)), distance});
    client.Answer(request, std::move(reply));
}

bool Social::MaySayToAll(Client& client)
{
    if (!client.worldLines.Take(1, server.now) || !worldLines.Take(1, server.now))
        return false;
    // Other players at the same address are charged too, so that several accounts can't write more.
    if (Server::IsFromInternet(client))
        server.ForEach([&](Client& other) {
            if (&other != &client && HostOf(other.remoteAddress) == HostOf(client.remoteAddress))
                other.worldLines.Take(1, server.now);
        });
    return true;
}

D2C_TalkGet Social::MakeLine(const Client& by, int channel, const std::string& words, int64_t to) const
{
    return {{}, channel, words, About(*server.accounts.Find(by.accountId)), Server::WallClock(), to};
}

void Social::SayToAll(const Client& client, const std::string& words, int64_t key)
{
    server.TellAll(MakeLine(client, World, words, key));
}

void Social::TalkTo(Client& client, const C2G_TalkTo& line)
{
    if (line.Words.size() > Limits::LongestLine || !Profiles::IsText(line.Words))
        return client.Refuse("sent a chat message that is too long or has control characters");
    bool isSent = true;
    if (line.Type == Private) {
        isSent = server.privateMessages.Write(client, line.TargetAccountID, line.Words);
    } else if (line.Type == World) {
        isSent = MaySayToAll(client);
        if (isSent)
            SayToAll(client, line.Words, 0);
    } else if (client.party) {
        for (Client* member : client.party->members)
            member->Send(MakeLine(client, line.Type, line.Words, 0));
    }
    if (!isSent) // only the sender sees it, marked as not sent
        client.Send(MakeLine(client, line.Type, "✗ " + line.Words, line.TargetAccountID));
}
