// Serves the two JSON documents that a client downloads over HTTP when it starts: the address of the login
// server, and the client configuration, which operators can tune.
#pragma once

#include "engine/data/Fields.h"
#include "protocol/Line.h"

class Documents {
public:
    // Takes the path of the client configuration. Throws if the file can't be read or isn't JSON.
    explicit Documents(const std::string& clientConfig);

    // Makes a connection that serves one request. The caller must close it if the request takes too long.
    using LoginAddress = std::function<std::string(const Line& visitor)>;
    std::shared_ptr<Line> MakeLine(LoginAddress loginAddress) const;

    // Returns the complete HTTP response to a request's first line.
    std::string Answer(std::string_view request, const std::string& loginAddress) const;

    // Values of the client configuration that also apply to the server.
    bool isOpenPowerSelect = true; // team matches offer powerup cards
    int ShowPowerUpCardTime = 3;   // rounds from one card to the next; 0: never
    int MaxInviteFriend = 2;       // guests for whom the lobby has a place
    int ProtectScore = 30;         // protection points that prevent one loss of rank points

    FIELDS(Documents, isOpenPowerSelect, ShowPowerUpCardTime, MaxInviteFriend, ProtectScore)

private:
    std::string config;
};
