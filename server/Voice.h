// Voice chat, live and in recorded clips. Each party, and each side of a match, has a voice room. Only its
// current members can speak and listen there.
#pragma once

#include "protocol/Limits.h"
#include "protocol/messages/VoiceMessages.h"

#include <map>

class Client;
class Server;

class Voice {
public:
    explicit Voice(Server& server);

    void Leave(const Client& client);
    void Update(); // deletes old clips

private:
    struct RoomName {
        static std::optional<RoomName> Read(std::string_view id);
        bool Admits(const Client& client) const;
        auto operator<=>(const RoomName&) const = default;

        int64_t number = 0; // account of the party's master, or id of the match
        int side = -1;      // side in the match, see Room::IsOnSide; -1: a party
    };
    struct Speaker {
        RoomName room;
        Allowance packets = Limits::Voice;
    };
    struct Clip {
        int64_t owner;
        double until;
        std::string sound;
        bool isWhole = false;
        std::vector<RoomName> rooms; // whose members may download it
    };

    void Enter(Client& client, const C2G_EnterVoiceRoom_Req& request);
    void Pass(Client& client, const C2G_Voice& said);
    void PutClip(Client& client, const C2G_PutVoiceClip_Req& request);
    void GetClip(Client& client, const C2G_GetVoiceClip_Req& request);
    void ShareClip(Client& client, const C2G_VoiceMsg& message);
    int64_t MakeClip(const Client& client);
    Clip* FindClip(const std::string& id);

    Server& server;
    std::map<RoomName, std::vector<Client*>> rooms;
    std::unordered_map<const Client*, Speaker> speakers;
    std::map<int64_t, Clip> clips; // oldest first
    int64_t lastClip = 0;
};
