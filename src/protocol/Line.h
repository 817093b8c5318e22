// One end of a two-way stream of bytes. Whoever derives from it understands them; a Carrier moves them:
// Network's are sockets, a test may make its own.
#pragma once

#include "engine/Common.h"

class Line : public std::enable_shared_from_this<Line> {
public:
    class Carrier {
    public:
        virtual ~Carrier() = default;
        virtual void OnWaiting() = 0; // something waits to leave, for the first time since the last flush
        virtual void Flush() = 0;     // takes from `outgoing` what can leave now
        virtual void Close() = 0;
    };

    Line() = default;
    virtual ~Line() = default;
    Line(const Line&) = delete;
    Line& operator=(const Line&) = delete;

    // Puts bytes behind those that leave at the end of the frame.
    void Write(std::string_view bytes);

    // Lets everything that was written leave now.
    void Flush();

    // Final. Error 0 means that we end it ourselves: then what was written still leaves, if the other side
    // takes it at once.
    void Close(int error = 0);
    // The same once the other side has taken everything.
    void CloseWhenSent();
    bool IsOpen() const { return isOpen; }

    std::string remoteAddress;
    std::string ownHost; // at which who called has reached us

    // What the other side sent, in whatever pieces it came.
    virtual void Receive(std::string_view bytes) = 0;

    std::string outgoing;
    bool isClosing = false; // closes once `outgoing` is empty
    std::shared_ptr<Carrier> carrier;

protected:
    void TellWaiting();
    // Once, whoever ended it.
    virtual void OnClose([[maybe_unused]] int error) {}

private:
    bool isOpen = true;
};

// Without the port.
inline std::string HostOf(const std::string& address)
{
    return address.substr(0, address.rfind(':'));
}
