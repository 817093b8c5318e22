// The game server as a program of its own, for tools and tests that want to measure or kill it.
#pragma once

#include "engine/Common.h"

#include <sys/types.h>

class ServerProgram {
public:
    // `options` are settings and their values, as on its command line. It takes free ports and is there when
    // this returns; throws when it doesn't come up.
    ServerProgram(const std::string& program, std::vector<std::string> options);
    ~ServerProgram() { Kill(); }
    ServerProgram(const ServerProgram&) = delete;
    ServerProgram& operator=(const ServerProgram&) = delete;

    void Kill(); // at once, as when the power fails
    double CpuSeconds() const;

    std::string http; // the documents' address, with a slash at its end
    std::string login, gate;

private:
    pid_t id = 0;
};
