// The server's settings. Each can be set on the command line as "--name value" or in "settings.json" in the
// data folder; the command line wins. Times are in seconds.
#pragma once

#include "engine/data/Fields.h"

struct Settings {
    std::string data = "server-data";  // folder of the accounts and of settings.json
    std::string address = "127.0.0.1"; // IPv4 address to listen on
    // "address:port" to send to clients. Needed behind a router; empty: the address they connected to.
    // Clients started with a private address only use the port, so the router shouldn't change it.
    std::string publicLogin, publicGate;
    int httpPort = 7400, loginPort = 7401, gatePort = 7402; // 0: any free port
    int endsWithParent = 0; // id of the process to end with, once no player is logged in; 0: none
    std::string clientConfig = "content/server/ClientDynamicConfig.json";

    // Shared by all clients. May be empty only if all addresses above are private; then clients need none.
    std::string password;
    float clientVersion = 2.23f;
    int userIdOffset = 0; // user id in matches minus account id
    int seed = 0;         // of all random choices; 0: a new one each time

    // Connections.
    float loginLimit = 10.0f;   // from connecting to logging in
    float silenceLimit = 15.0f; // without a message, until a client is disconnected
    float advertLimit = 300.0f; // without a message while an advert is shown
    int mostGuests = 10000;     // connections that haven't logged in yet

    // Matchmaking.
    int roomSize = 6;
    float matchWait = 8.0f; // to wait for more players, before bots fill the room
    float loneWait = 1.0f;  // to wait instead if all others are in a match or already waiting
    int botDifficulty = -1; // 0 to 3; -1: random for each bot
    float modeVoteTime = 10.0f;
    float teamSelectTime = 8.0f;
    float pauseAfterChoice = 1.0f; // from the last choice to the next phase
    int killGoal = 16, teamGoal = 14, goldenGoal = 3;

    // Rounds.
    int maps = 11; // fewest maps of any mode; a test compares it with the content
    float loadLimit = 30.0f;
    float pauseAfterLoading = 0.2f;
    float playLimit = 15.0f; // how long a started round waits for players to enter it
    float lateLimit = 6.0f;  // for the rest to load or to enter, once half of the players have
    // Silence after which other clients may report a player's death, and take over the player's bots.
    float hostPatience = 4.0f;
    float stateInterval = 0.05f;
    float pauseAfterDecision = 0.3f;
    float scoreTime = 5.2f, scoreTimePerPoint = 0.25f; // clients show the scores for 2 s less
    float powerTime = 10.0f;
    float matchEndTime = 8.0f;
    float farewellTime = 2.0f; // for late reports after a match
    float goldenTime = 12.0f;  // how long a fighter must hold the golden disc
    // The arena shrinks after `finalActionAfter`, except in golden rounds, and every round ends at
    // `roundLimit`. With honest clients, only golden rounds get that far.
    float finalActionAfter = 180.0f, roundLimit = 240.0f;
    int powerupsFromRound = 5;
    float powerupInterval = 16.0f; // divided by the number of fighters, at most 5
    int mostPowerups = 2;

    FIELDS(Settings, data, address, publicLogin, publicGate, httpPort, loginPort, gatePort, endsWithParent,
           clientConfig, password, clientVersion, userIdOffset, seed, loginLimit, silenceLimit, advertLimit,
           mostGuests, roomSize, matchWait, loneWait, botDifficulty, modeVoteTime, teamSelectTime,
           pauseAfterChoice, killGoal, teamGoal, goldenGoal, maps, loadLimit, pauseAfterLoading, playLimit,
           lateLimit, hostPatience, stateInterval, pauseAfterDecision, scoreTime, scoreTimePerPoint,
           powerTime, matchEndTime, farewellTime, goldenTime, finalActionAfter, roundLimit, powerupsFromRound,
           powerupInterval, mostPowerups)

    // Reads the command line (without the program's name) and the file. Throws if a value is invalid.
    static Settings Read(std::span<const char* const> words);
};
