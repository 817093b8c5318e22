// What can be said to the game when it starts, "--name value". Each copy with a data folder of its own is a
// device, and so a player, of its own.
#pragma once

#include "engine/data/Fields.h"

struct LaunchOptions {
    std::string data;   // the folder for all that is stored; empty: the user's
    std::string device; // who this device is to the server; empty: as its data folder says
    std::string server; // the resource server's address; empty: as the content says
    std::string place;  // where it stands for people nearby, "39.9042,116.4074"; empty: beside all others
    bool tells = false; // what it does, in log lines for developers

    FIELDS(LaunchOptions, data, device, server, place, tells)

    // Puts them into force for this run. Throws what is wrong with them. The login's password comes with the
    // environment, QUILLATROVE_PASSWORD: everybody can see a program's words.
    static void Read(int count, const char* const* words);
};
