// What belongs to a player himself: his name, picture and fighter, and the sign that he is there.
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
    // Whole UTF-8 in one line.
    static bool IsText(std::string_view text);

    // All that a client wants to know after its login, or after a match.
    void SendRank(Client& client);
    void SendProfile(Client& client);

    // Who he plays as from now on; false for a fighter or hat that isn't there, and then he is sent away.
    bool TakeBundle(Client& client, const GamerBundle& bundle);

private:
    void HeartBeat(Client& client, const C2R_HeartBeat& request);
    void SwitchHeartBeatState(Client& client, const C2G_SwitchHeartBeatState& state);
    void Rename(Client& client, const C2G_Rename& rename);
    void ChangeAvatar(Client& client, const C2G_ChangeAvatar& change);
    void ChangeCharacter(Client& client, const C2G_ChangeCharacterID& change);

    Server& server;
};
