// Runs the game server as a process of its own, for tools and tests that measure or kill it.
#pragma once

#include "engine/Common.h"

#include <sys/types.h>

class ServerProgram {
public:
    // Starts the server on free ports and waits until it is ready. Throws if it doesn't start. `options` are
    // arguments for its command line; its log is appended to the file `log`.
    ServerProgram(const std::string& program, std::vector<std::string> options,
                  const std::string& log = "/dev/null");
    ~ServerProgram() { Kill(); }
    ServerProgram(const ServerProgram&) = delete;
    ServerProgram& operator=(const ServerProgram&) = delete;

    void Kill();                   // kills the process at once, like a crash
    double Stop();                 // asks it to end, as an operator does; returns how many seconds that took
    void LimitFiles(size_t bytes); // none of its files can grow beyond this, as if the disk were full
    double CpuSeconds() const;

    std::string http; // URL with a slash at its end
    std::string login, gate;

private:
    pid_t id = 0;
};
