// TCP connections, for both client and server. Nothing happens in the background: data arrives only inside
// Poll and PollUntil, on the thread that calls them (the game once a frame, the server all the time).
//
//     Network network;
//     auto gate = std::make_shared<ServerConnection>();
//     network.Connect(gate, "127.0.0.1:7002");
//     gate->Call<G2C_LoginGate>(...);   // sent as soon as the connection is made
//     ... each frame: network.Poll(); play; network.Flush();
//
// A line is kept alive as long as it is open. It closes itself and calls OnClose if it can't connect, if the
// connection breaks, or if invalid data arrives.
#pragma once

#include "protocol/Line.h"

#include <chrono>

class Network {
public:
    struct Limits {
        size_t mostUnsent = 1 << 20; // bytes; a line with more unsent data is closed
        int systemBuffer = 0;        // bytes in the system's send buffer; 0: the system decides
    };
    Network() : Network(Limits()) {}
    explicit Network(Limits limits);
    ~Network(); // closes all lines
    Network(const Network&) = delete;
    Network& operator=(const Network&) = delete;

    // Whether this is an IPv4 address and a port.
    static bool IsAddress(const std::string& address);
    // Whether this is an IPv4 address of this machine or of a private network, with or without a port.
    static bool IsPrivate(const std::string& address);

    // Connects to an IPv4 address and port, "127.0.0.1:7002"; it doesn't look up names. If that fails, even
    // for an invalid address, the line closes later.
    void Connect(const std::shared_ptr<Line>& line, const std::string& address);

    // Accepts connections at this address, and calls makeLine for each. Port 0 means any free port. Returns
    // the port, or 0 after logging why it failed.
    int Listen(const std::string& address, std::function<std::shared_ptr<Line>()> makeLine);

    // Handles everything that has arrived, without waiting.
    void Poll();
    // Handles what arrives until this moment, and sleeps in between. If the moment has passed already, each
    // line is still served about once.
    void PollUntil(std::chrono::steady_clock::time_point moment);
    // Sends everything that was written since the last call.
    void Flush();

private:
    struct Sockets;
    std::unique_ptr<Sockets> sockets;
};
