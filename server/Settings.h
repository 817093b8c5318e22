// All that can be set about a server: on its command line as "--name value", or in "settings.json" in its
// data folder, of which the command line wins. Times are in seconds.
#pragma once

#include "engine/data/Fields.h"

struct Settings {
    std::string data = "server-data";  // the folder of the accounts
    std::string address = "127.0.0.1"; // where it listens; players are told the one at which they reached it
    std::string publicLogin, publicGate; // "address:port" to tell them, if a router stands between
    int httpPort = 7400, loginPort = 7401, gatePort = 7402; // 0: any free one
    bool endsWithParent = false; // with the program that started it, once nobody is connected
    std::string clientConfig = "content/server/ClientDynamicConfig.json";

    std::string password; // what every client sends; empty: none is asked for, which works at home
    float clientVersion = 2.23f;
    int userIdOffset = 0; // a player's number in matches, less that of his account
    int seed = 0;         // 0: another one each time

    // Connections.
    float loginLimit = 10.0f;   // to say who one is
    float silenceLimit = 15.0f; // without any message
    float advertLimit = 300.0f; // the same while an advert is shown
    int mostGuests = 10000;     // who haven't said yet who they are

    // The way into a match.
    int roomSize = 6;
    float matchWait = 8.0f; // for more players, before bots take the places
    float loneWait = 1.0f;  // the same while nobody is there who could come
    int botDifficulty = -1; // 0 to 3; -1: mixed
    float modeVoteTime = 10.0f;
    float teamSelectTime = 8.0f;
    float pauseAfterChoice = 1.0f; // once all have chosen
    int killGoal = 16, teamGoal = 14, goldenGoal = 3;

    // Rounds.
    int maps = 11; // the fewest that a mode has; a test compares it with the content
    float loadLimit = 30.0f;
    float pauseAfterLoading = 0.2f;
    float playLimit = 15.0f;   // from the round's start until a player is in it
    float lateLimit = 6.0f;    // to load or to be in it, once half of them are
    float hostPatience = 4.0f; // without a word from a player, then others judge him and play his bots
    float stateInterval = 0.05f;
    float pauseAfterDecision = 0.3f;
    float scoreTime = 5.2f, scoreTimePerPoint = 0.25f; // clients need all but two seconds to show them
    float powerTime = 10.0f;
    float matchEndTime = 8.0f;
    float farewellTime = 2.0f; // from the last blow, for what clients still tell
    float goldenTime = 12.0f;  // to hold the disc for
    // Golden rounds, whose arena doesn't shrink, may last as long as they like until the limit. In others
    // nobody stands by then whose client is honest.
    float finalActionAfter = 180.0f, roundLimit = 240.0f;
    int powerupsFromRound = 5;
    float powerupInterval = 16.0f; // shared by the fighters that stand
    int mostPowerups = 2;

    FIELDS(Settings, data, address, publicLogin, publicGate, httpPort, loginPort, gatePort, endsWithParent,
           clientConfig, password, clientVersion, userIdOffset, seed, loginLimit, silenceLimit, advertLimit,
           mostGuests, roomSize, matchWait, loneWait, botDifficulty, modeVoteTime, teamSelectTime,
           pauseAfterChoice, killGoal, teamGoal, goldenGoal, maps, loadLimit, pauseAfterLoading, playLimit,
           lateLimit, hostPatience, stateInterval, pauseAfterDecision, scoreTime, scoreTimePerPoint,
           powerTime, matchEndTime, farewellTime, goldenTime, finalActionAfter, roundLimit, powerupsFromRound,
           powerupInterval, mostPowerups)

    // Of this machine, or of a network at home or in a firm.
    static bool IsHome(const std::string& host);

    // Throws what is wrong with them.
    static Settings Read(std::span<const char* const> words);
};
