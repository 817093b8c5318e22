// A client that runs as a process of its own. The tool tells it which frames to play, and passes its messages
// to the server and back.
#pragma once

#include "engine/data/Random.h"
#include "protocol/Line.h"
#include "tools/online/OnlineOptions.h"
#include "tools/online/SharedMemory.h"

#include <deque>
#include <sys/types.h>

// The data under way in one direction between a client and the server. It arrives in order, each piece after
// a random delay.
class DelayedStream {
public:
    void Send(std::string_view bytes, double now, const OnlineOptions& options, Random& random);
    // Returns the data that has arrived since the last call.
    std::string Receive(double now);

    size_t total = 0; // bytes sent so far

private:
    std::deque<std::pair<double, std::string>> pieces; // with the time when each arrives
    double lastArrival = 0.0;
};

class RemoteClient {
public:
    // Starts the process.
    explicit RemoteClient(const ClientPlan& plan);
    ~RemoteClient(); // ends the process
    RemoteClient(const RemoteClient&) = delete;
    RemoteClient& operator=(const RemoteClient&) = delete;

    // Lets the client play a frame at each of these times, with the data that has arrived for it until then.
    // A slow client only plays those that are due.
    void Play(std::span<const double> times);
    // Waits until the frames are played. Throws if that takes two minutes.
    void Wait();

    SharedMemory* memory = nullptr;
    std::shared_ptr<Line> gate; // the server's end of the connection
    DelayedStream toServer, toClient;
    double framesPerSecond = 60.0; // no more than the tool's 60

private:
    pid_t process = 0;
    double lastFrame = 0.0;
    int lastNumber = 0; // number of the last frame that was due
};
