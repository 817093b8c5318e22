#include "server/Social.h"

#include "server/Server.h"

#include <numbers>

namespace {

constexpr size_t MostIdols = 200, MostFans = 400; // both lists go into one packet at the login
constexpr int TooManyFans = -4, TooManyIdols = -3, Nobody = -1;
constexpr int Offline = -1, InMatch = 1, InLobby = 0;
constexpr size_t MostFound = 50, MostBest = 100, MostNear = 50;
constexpr double EarthRadius = 6371000; // m
constexpr size_t LongestLine = 300;     // in bytes; clients cut theirs earlier
constexpr size_t MostUnheard = 10'000;
constexpr int MostUnheardOfOne = 100;
constexpr double BestLifetime = 5; // s
enum Channel { World, Private, Team };

double Distance(std::pair<double, double> a, std::pair<double, double> b)
{
    const double degree = std::numbers::pi / 180;
    const double north = std::sin((b.first - a.first) * degree / 2),
                 east = std::sin((b.second - a.second) * degree / 2);
    const double part = north * north + std::cos(a.first * degree) * std::cos(b.first * degree) * east * east;
    return 2 * EarthRadius * std::asin(std::min(std::sqrt(part), 1.0));
}

} // namespace

Social::Social(Server& of) : server(of)
{
    Handlers& handlers = server.handlers;
    handlers.On(this, &Social::Search, 10 * Handlers::ByHand); // clients look up who is told of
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
    data.PlayerState = !client ? Offline : client->room ? InMatch : InLobby;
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
        for (int64_t id : ids)
            if (const Account* account = server.accounts.Find(id))
                list.push_back(About(*account));
    };
    fill(server.accounts.Fans(client.accountId), friends.Fans);
    fill(server.accounts.Idols(client.accountId), friends.Idols);
    client.Send(friends);
}

void Social::TellState(const Client& client)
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

// As a follower he is told of only to those who follow him too: others would take him for a new one.
void Social::TellProfile(const Account& account)
{
    const C_FriendData data = About(account);
    for (int64_t fan : server.accounts.Fans(account.id)) {
        Client* other = server.Find(fan);
        if (!other)
            continue;
        other->Send(D2C_SyncFriendAdd{{}, 0, data});
        if (server.accounts.Idols(account.id).contains(fan))
            other->Send(D2C_SyncFriendAdd{{}, 1, data});
    }
}

void Social::Search(Client& client, const C2G_SearchPlayerReq& request)
{
    G2C_SearchPlayerAck reply;
    if (const Account* account = server.accounts.Find(request.AccountID))
        reply.SearchResults.push_back(About(*account));
    if (!request.Name.empty())
        for (const Account* account : server.accounts.FindByName(request.Name, MostFound))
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
    else if (server.accounts.Idols(fan).size() >= MostIdols)
        reply.Result = TooManyIdols;
    else if (server.accounts.Fans(idol).size() >= MostFans)
        reply.Result = TooManyFans;
    if (reply.Result || server.accounts.Idols(fan).contains(idol))
        return client.Answer(request, reply);

    server.accounts.Follow(fan, idol, true, [this, fan, idol, request] {
        if (Client* follower = server.Find(fan)) {
            follower->Answer<G2C_MakeFriendAck>(request);
            follower->Send(D2C_SyncFriendAdd{{}, 0, About(*server.accounts.Find(idol))});
        }
        if (Client* followed = server.Find(idol))
            followed->Send(D2C_SyncFriendAdd{{}, 1, About(*server.accounts.Find(fan))});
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
            TellProfile(account);
            if (Client* liked = server.Find(account.id))
                liked->Send(D2C_HandleAddLike{{}, account.likes, from});
        });
}

void Social::QueryRankList(Client& client, const C2G_QueryRankListReq& request)
{
    // Going through all accounts takes a while, so not everybody who asks causes it.
    if (bestSince < 0 || server.now > bestSince + BestLifetime) {
        bestSince = server.now;
        best.RankListDatas.clear();
        for (const Account* account : server.accounts.Best(MostBest))
            best.RankListDatas.push_back({Profiles::About(*account), account->rankScore});
    }
    client.Answer(request, best);
}

void Social::SyncLocation(Client& client, const C2G_SyncLocation& location)
{
    if (!(std::abs(location.Lat) <= 90 && std::abs(location.Lng) <= 180))
        return client.Refuse("is nowhere on earth");
    places[client.accountId] = {location.Lat, location.Lng};
}

void Social::GetNearBy(Client& client, const C2G_GetNearByReq& request)
{
    G2C_GetNearByAck reply;
    if (const auto own = places.find(client.accountId); own != places.end())
        server.ForEach([&](const Client& other) {
            if (const auto his = places.find(other.accountId); &other != &client && his != places.end())
                reply.Nears.push_back(
                    {About(*server.accounts.Find(other.accountId)), Distance(own->second, his->second)});
        });
    std::sort(reply.Nears.begin(), reply.Nears.end(),
              [](const C_NearFriendData& a, const C_NearFriendData& b) { return a.Distance < b.Distance; });
    reply.Nears.resize(std::min(reply.Nears.size(), MostNear));
    client.Answer(request, std::move(reply));
}

void Social::SayToAll(const Client& client, const std::string& words, int64_t key)
{
    const D2C_TalkGet line{
        {}, World, words, About(*server.accounts.Find(client.accountId)), Server::WallClock(), key};
    server.ForEach([&](Client& other) { other.Send(line); });
}

void Social::Keep(int64_t accountId, const D2C_TalkGet& line)
{
    const auto isHis = [accountId](const auto& entry) { return entry.first == accountId; };
    if (!server.accounts.Find(accountId) ||
        std::count_if(unheard.begin(), unheard.end(), isHis) >= MostUnheardOfOne)
        return;
    unheard.emplace_back(accountId, line);
    if (unheard.size() > MostUnheard)
        unheard.pop_front();
}

void Social::TellUnheard(Client& client)
{
    std::erase_if(unheard, [&](const auto& line) {
        if (line.first == client.accountId)
            client.Send(line.second);
        return line.first == client.accountId;
    });
}

void Social::TalkTo(Client& client, const C2G_TalkTo& line)
{
    if (line.Words.size() > LongestLine || !Profiles::IsText(line.Words))
        return client.Refuse("says what can't be said");
    if (line.Type == World)
        return SayToAll(client, line.Words, 0);

    // The sender hears himself, and knows by the number whom he spoke to.
    D2C_TalkGet told{
        {}, line.Type, line.Words, About(*server.accounts.Find(client.accountId)), Server::WallClock(), 0};
    if (line.Type == Private) {
        told.Param = line.TargetAccountID;
        client.Send(told);
        Client* other = server.Find(line.TargetAccountID);
        if (!other)
            Keep(line.TargetAccountID, told);
        else if (other != &client)
            other->Send(told);
    } else if (client.party) {
        for (Client* member : client.party->members)
            member->Send(told);
    }
}
