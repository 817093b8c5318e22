// One end of a line between the game and its server: it makes packets of messages, takes received bytes
// apart, hands each message to whoever derives from it and then wakes who waits for it, before it looks at
// the next.
//
// A packet is its length (2 bytes, little-endian, counting what follows), the opcode (likewise) and the body.
#pragma once

#include "protocol/Line.h"
#include "protocol/messages/MessageKind.h"

#include <map>

class Connection : public Line {
public:
    Connection() { ++openConnections; }
    ~Connection() override { openConnections -= IsOpen(); }

    // Puts a message behind those that leave at the end of the frame.
    template <class Message>
    void Send(const Message& message)
    {
        Put(MessageKind::Of<Message>(), &message);
    }

    // Sends a request. onEnd follows once: with the reply, inside the handling of its packet and good for
    // that long, or with none when it can't be sent, the other side refuses or the connection ends. There is
    // no time limit.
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

    void Receive(std::string_view bytes) override;

    // Whether the log has room for what some stranger did: anybody can do it without end, and would fill the
    // disk.
    static bool MayComplain();

protected:
    // A longer packet ends the line, so that a stranger can't fill the memory with one that he never
    // finishes.
    size_t longestPacket = 65535;

    // Each message that arrives, replies too. It is good until this returns.
    virtual void OnMessage(const MessageKind& kind, const void* message) = 0;
    // A packet that is no message of the game was dropped.
    virtual void OnStrangePacket() {}
    // Whoever still waits for a reply is told.
    void OnClose(int error) override;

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

    bool isHandling = false;
    std::string incoming;
    std::map<int, Waiting> waiting; // by the request's id
};

// Adds the message as a whole packet; one that is too large is refused and logged.
bool Pack(const MessageKind& kind, const void* message, std::string& onto);
