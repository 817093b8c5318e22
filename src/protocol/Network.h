// The sockets of a program, for both ends of a line. Everything happens inside Poll and PollUntil, on the
// thread that calls them: once a frame in the game, all the time in the server.
//
//     Network network;
//     auto gate = std::make_shared<ServerConnection>();
//     network.Connect(gate, "127.0.0.1:7002");
//     gate->Call<G2C_LoginGate>(...);   // leaves as soon as the line is up
//     ... each frame: network.Poll(); play; network.Flush();
//
// A line lives as long as it is open or somebody keeps it. One that can't be made, that breaks or that brings
// nonsense closes itself, which whoever derives from it hears in OnClose.
#pragma once

#include "protocol/Line.h"

#include <chrono>

class Network {
public:
    struct Limits {
        size_t mostUnsent = 1 << 20; // a line on which more waits to leave is closed
        int systemBuffer = 0; // what the system may keep for a slow receiver; 0 leaves it to the system
    };
    Network() : Network(Limits()) {}
    explicit Network(Limits limits);
    ~Network(); // ends all that is open
    Network(const Network&) = delete;
    Network& operator=(const Network&) = delete;

    // To numbers and a port, "127.0.0.1:7002"; no names are looked up. A failure arrives later as a close, a
    // wrong address too.
    void Connect(const std::shared_ptr<Line>& line, const std::string& address);

    // Makes a line for each who connects to this address, with port 0 at any free one. Answers the port, or
    // 0 and logs why it can't.
    int Listen(const std::string& address, std::function<std::shared_ptr<Line>()> makeLine);

    // Handles what has arrived.
    void Poll();
    // The same until this moment; sleeps when there is nothing to do. Who comes too late for it still hears
    // each line about once.
    void PollUntil(std::chrono::steady_clock::time_point moment);
    // Lets everything leave that was written since the last time.
    void Flush();

private:
    struct Sockets;
    std::unique_ptr<Sockets> sockets;
};
