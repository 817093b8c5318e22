// Command line options of the game, as "--name value". The server takes each copy of the game with its own
// data folder for another device, and so for another player.
#pragma once

#include "engine/data/Fields.h"

struct LaunchOptions {
    std::string data;   // folder for all stored files; empty: the user's
    std::string device; // identifies this device to the server; empty: stored in the data folder
    // Address of the resource server; empty: the one in the content. If it is a private IPv4 address or a
    // name for one, the game servers are expected there, too, unless the resource server names others in the
    // same network.
    std::string server;
    // Latitude and longitude to send to the server, for the list of players nearby: "39.9042,116.4074". All
    // players without this option are close to each other.
    std::string place;
    bool verbose = false; // prints log messages for developers

    FIELDS(LaunchOptions, data, device, server, place, verbose)

    // Applies the options. Throws if one is invalid. The login password comes from the environment variable
    // QUILLATROVE_PASSWORD, because other users of the computer can see the command line.
    static void Read(int count, const char* const* words);
};
