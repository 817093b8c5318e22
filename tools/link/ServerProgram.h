// The game server as a program of its own, for tools and tests that want to measure or kill it.
#pragma once

#include "engine/Common.h"

#include <sys/types.h>

class ServerProgram {
public:
    // `options` are settings and their values, as on its command line. It takes free ports and is there when
    // this returns; throws when it doesn't come up. What it logs goes into a file.
    ServerProgram(const std::string& program, std::vector<std::string> options,
                  const std::string& log = "/dev/null");
    ~ServerProgram() { Kill(); }
    ServerProgram(const ServerProgram&) = delete;
    ServerProgram& operator=(const ServerProgram&) = delete;

    void Kill();                   // at once, as when the power fails
    double Stop();                 // as the operator does; answers how many seconds it took to end
    void LimitFiles(size_t bytes); // as a full disk does: no file of its own grows beyond that
    double CpuSeconds() const;

    std::string http; // the documents' address, with a slash at its end
    std::string login, gate;

private:
    pid_t id = 0;
};
