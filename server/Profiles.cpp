#include "server/Profiles.h"

#include "engine/data/Letters.h"
#include "server/Server.h"

namespace {
constexpr int MostCharacters = 64;
constexpr int MostHats = 1000; // an upper bound: the server doesn't know which hats exist
} // namespace

Profiles::Profiles(Server& of) : server(of)
{
    server.handlers.On(this, &Profiles::HeartBeat);
    server.handlers.On(this, &Profiles::SwitchHeartBeatState);
    server.handlers.On(this, &Profiles::Rename);
    server.handlers.On(this, &Profiles::ChangeAvatar);
    server.handlers.On(this, &Profiles::ChangeCharacter, 2 * Limits::ByHand); // players browse quickly
}

bool Profiles::IsText(std::string_view text)
{
    while (!text.empty())
        if (const uint32_t letter = NextLetter(text, 0); letter < 0x20 || letter == 0x7f)
            return false;
    return true;
}

C_PlayerData Profiles::About(const Account& account)
{
    return {account.id,   account.name, account.avatar, account.normalMatches, account.rankedMatches,
            account.likes};
}

void Profiles::SendRank(Client& client)
{
    const Account& account = *server.accounts.Find(client.accountId);
    client.Send(G2C_SyncRankData{C_RankData{account.rankScore, account.protectScore, account.protect}});
    client.Send(G2C_SyncBattleData{C_BattleData{account.id, account.credit}});
}

void Profiles::SendProfile(Client& client)
{
    client.Send(G2C_SyncPlayerData{About(*server.accounts.Find(client.accountId)), Server::WallClock()});
}

void Profiles::HeartBeat(Client& client, const C2R_HeartBeat& request)
{
    ++client.heartBeats;
    server.privateMessages.DeleteReceived(client);
    client.Answer<R2C_HeartBeat>(request);
}

void Profiles::SwitchHeartBeatState(Client& client, const C2G_SwitchHeartBeatState& state)
{
    client.isShowingAdvert = state.State == 1;
    client.advertSwitchedAt = server.now;
}

void Profiles::Rename(Client& client, const C2G_Rename& rename)
{
    if (rename.Name.size() > Limits::LongestName || !IsText(rename.Name))
        return client.Refuse("sent a name that is too long or has control characters");
    server.accounts.Change(
        client.accountId, [&](Account& account) { account.name = rename.Name; },
        [this](const Account& account) { server.social.QueueProfile(account); });
}

void Profiles::ChangeAvatar(Client& client, const C2G_ChangeAvatar& change)
{
    if (change.AvatarID < 0 || change.AvatarID > MostCharacters)
        return client.Refuse("chose a profile picture that doesn't exist");
    server.accounts.Change(
        client.accountId, [&](Account& account) { account.avatar = change.AvatarID; },
        [this](const Account& account) { server.social.QueueProfile(account); });
}

void Profiles::ChangeCharacter(Client& client, const C2G_ChangeCharacterID& change)
{
    if (TakeBundle(client, {0, client.bundle.Name, change.CharacterId, change.HeadId}))
        server.parties.SendCharacter(client);
}

bool Profiles::TakeBundle(Client& client, const GamerBundle& bundle)
{
    if (bundle.CharacterId < 0 || bundle.CharacterId >= MostCharacters || bundle.HeadId < 0 ||
        bundle.HeadId > MostHats || bundle.Name.size() > Limits::LongestName || !IsText(bundle.Name)) {
        client.Refuse("sent an invalid fighter, hat or name");
        return false;
    }
    // The account's name, if it has one, replaces the name that the client sent.
    const Account* account = server.accounts.Find(client.accountId);
    client.bundle = bundle;
    client.bundle.AccountID = client.accountId;
    if (!account->name.empty())
        client.bundle.Name = account->name;
    return true;
}
