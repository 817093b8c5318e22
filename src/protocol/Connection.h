// One end of the connection between game and server. It puts messages into packets and takes received packets
// apart. Each message is passed to OnMessage, then to the caller who waits for it as a reply, and only then
// is the next one read.
//
// A packet is its length (not counting these bytes), the opcode and the body. Length and opcode have 2 bytes
// each, little-endian.
#pragma once

#include "protocol/Line.h"
#include "protocol/messages/MessageKind.h"

class Connection : public Line {
public:
    Connection() { ++openConnections; }
    ~Connection() override { openConnections -= IsOpen(); }

    // Queues a message, which is sent at the end of the frame.
    template <class Message>
    void Send(const Message& message)
    {
        Put(MessageKind::Of<Message>(), &message);
    }

    // Sends a request, without a timeout. onEnd is called once: with the reply, which is only valid during
    // the call, or with null if the request can't be sent, the other side reports an error or the connection
    // closes. If it captures at most 16 bytes of plain values, the request needs no memory of its own.
    template <class Answer, class Ask, class OnEnd = std::function<void(const Answer*)>>
    void Call(Ask request, OnEnd onEnd = {})
    {
        request.RpcId = ++lastRpcId;
        auto end = [onEnd = std::move(onEnd)](const void* reply) {
            if constexpr (std::is_same_v<OnEnd, std::function<void(const Answer*)>>)
                if (!onEnd)
                    return;
            onEnd(static_cast<const Answer*>(reply));
        };
        PutRequest(&request, {request.RpcId, &MessageKind::Of<Ask>(), Answer::opcode, std::move(end)});
    }

    void Receive(std::string_view bytes) override;

    // Whether one more log line about an unknown client may be written now. Without this limit, anybody could
    // fill the disk with them.
    static bool MayLogUnknownClient();

protected:
    // In bytes. A longer packet closes the connection, so that unknown clients can't fill the memory with
    // packets that they never finish.
    size_t longestPacket = 65535;

    // Called for each received message, replies included. The message is only valid during the call.
    virtual void OnMessage(const MessageKind& kind, const void* message) = 0;
    // Called after dropping a packet whose opcode is too high for a message of the game.
    virtual void OnInvalidOpcode() {}
    // Calls onEnd with null for all requests without a reply.
    void OnClose(int error) override;

private:
    struct Waiting {
        int rpcId;
        const MessageKind* request;
        int replyOpcode;
        std::function<void(const void* reply)> onEnd;
    };

    bool Put(const MessageKind& kind, const void* message);
    void PutRequest(const void* request, Waiting call);
    void Handle(int opcode, std::string_view body);
    void Complete(const MessageKind& kind);
    static void End(const Waiting& call, const void* reply);

    static inline int lastRpcId = 0; // shared by all connections
    static inline int openConnections = 0;

    bool isHandling = false;
    std::string incoming;
    std::vector<Waiting> waiting; // in the order in which the requests were sent
};

// Appends the message to `onto` as a complete packet. If it is too large, logs an error and returns false.
bool Pack(const MessageKind& kind, const void* message, std::string& onto);
