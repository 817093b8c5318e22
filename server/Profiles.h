// Players' own data (name, avatar, fighter and hat), and the heartbeats of their clients.
#pragma once

#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"

struct Account;
class Client;
class Server;

class Profiles {
public:
    explicit Profiles(Server& server);

    static C_PlayerData About(const Account& account);
    // Whether the text is valid UTF-8 without control characters.
    static bool IsText(std::string_view text);

    // Sent after the login and after each match.
    void SendRank(Client& client);
    void SendProfile(Client& client);

    // Sets the player's name, fighter and hat. If they are invalid, disconnects the client and returns false.
    bool TakeBundle(Client& client, const GamerBundle& bundle);

private:
    void HeartBeat(Client& client, const C2R_HeartBeat& request);
    void SwitchHeartBeatState(Client& client, const C2G_SwitchHeartBeatState& state);
    void Rename(Client& client, const C2G_Rename& rename);
    void ChangeAvatar(Client& client, const C2G_ChangeAvatar& change);
    void ChangeCharacter(Client& client, const C2G_ChangeCharacterID& change);

    Server& server;
};
