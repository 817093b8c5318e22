// One connection to a server of the game, without the socket: it makes packets of messages, takes received
// bytes apart, tells each message to those who listen and then wakes whoever waits for it, before it looks at
// the next.
//
// A packet is its length (2 bytes, little-endian, counting what follows), the opcode (likewise) and the body.
// Whoever derives from this moves the bytes.
#pragma once

#include "protocol/messages/MessageKind.h"

#include <map>

class ServerConnection : public std::enable_shared_from_this<ServerConnection> {
public:
    explicit ServerConnection(std::string address) : remoteAddress(std::move(address)) { ++openConnections; }
    virtual ~ServerConnection() { openConnections -= isOpen; }

    // Puts a message behind those that leave at the end of the frame.
    template <class Message>
    void Send(const Message& message)
    {
        Put(MessageKind::Of<Message>(), &message);
    }

    // Sends a request. onEnd follows once: with the reply, inside the handling of its packet and good for
    // that long, or with none when it can't be sent, the server refuses or the connection ends. There is no
    // time limit.
    template <class Answer, class Ask>
    void Call(Ask request, std::function<void(const Answer*)> onEnd = {})
    {
        request.RpcId = ++lastRpcId;
        auto end = [onEnd = std::move(onEnd)](const void* reply) {
            if (onEnd)
                onEnd(static_cast<const Answer*>(reply));
        };
        PutRequest(request.RpcId, &request, {&MessageKind::Of<Ask>(), Answer::opcode, std::move(end)});
    }

    // Lets everything that was sent leave now.
    virtual void Flush() = 0;

    // Final. Whoever still waits for a reply is told; error 0 means that we end it ourselves.
    void Close(int error = 0);
    bool IsOpen() const { return isOpen; }

protected:
    // What the other side sent, in whatever pieces it came.
    void Receive(std::string_view bytes);

    std::string outgoing; // whole packets; who moves them takes them out

private:
    struct Waiting {
        const MessageKind* request;
        int replyOpcode;
        std::function<void(const void* reply)> onEnd;
    };

    bool Put(const MessageKind& kind, const void* message);
    void PutRequest(int rpcId, const void* request, Waiting call);
    void Handle(int opcode, std::string_view body);
    void Complete(const MessageKind& kind);
    static void End(const Waiting& call, const void* reply);

    static inline int lastRpcId = 0; // of all connections
    static inline int openConnections = 0;

    const std::string remoteAddress;
    bool isOpen = true;
    bool isHandling = false;
    std::string incoming;
    std::map<int, Waiting> waiting; // by the request's id
};
