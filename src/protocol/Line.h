// One end of a two-way stream of bytes. Derived classes interpret the bytes, and a Carrier transports them: a
// socket (see Network), or one that a test makes.
#pragma once

#include "engine/Common.h"

class Line : public std::enable_shared_from_this<Line> {
public:
    class Carrier {
    public:
        virtual ~Carrier() = default;
        virtual void OnWrite() = 0; // called after each write to `outgoing`
        virtual void Flush() = 0;   // sends as much of `outgoing` as possible without waiting
        virtual void Close() = 0;
    };

    Line() = default;
    virtual ~Line() = default;
    Line(const Line&) = delete;
    Line& operator=(const Line&) = delete;

    // Queues bytes, which are sent at the end of the frame.
    void Write(std::string_view bytes);

    // Sends all queued bytes now.
    void Flush();

    // Closes the line for good. Error 0 means that it is closed on purpose: then queued bytes are still sent,
    // as far as that is possible at once.
    void Close(int error = 0);
    // Closes the line once all queued bytes are sent.
    void CloseWhenSent();
    bool IsOpen() const { return isOpen; }

    std::string remoteAddress;
    std::string ownHost; // our address to which the other side has connected

    // Called with received bytes, which may end anywhere in a message.
    virtual void Receive(std::string_view bytes) = 0;

    std::string outgoing;
    bool isClosing = false; // closes once `outgoing` is empty
    std::shared_ptr<Carrier> carrier;

protected:
    void NotifyCarrier();
    // Called once, whichever side has closed the line.
    virtual void OnClose([[maybe_unused]] int error) {}

private:
    bool isOpen = true;
};

// Returns the host of "host:port".
inline std::string HostOf(const std::string& address)
{
    return address.substr(0, address.rfind(':'));
}
