// The basis of all messages between client and server. MESSAGE(opcode, Type, a, b, c) at the end of a struct
// lists its fields once: encoding, decoding, resetting and logging all use this list.
//
// In an encoded message, the fields are numbered in the order of the list, from 1 or from the struct's
// firstField. A number must never change its meaning, so add new fields at the end. Fields that many messages
// share are in the base structs below, with fixed numbers.
#pragma once

#include "engine/data/Fields.h"

#define MESSAGE(number, Type, ...)                                                                           \
    static constexpr int opcode = number;                                                                    \
    FIELDS(Type __VA_OPT__(, ) __VA_ARGS__)

// An optional struct inside a message. If it wasn't sent, it reads as default values, so that a message
// without it can't crash the reader. Converts to true if it was sent.
template <class T>
class Nested {
public:
    Nested() = default;
    Nested(T record) : value(std::move(record)), isPresent(true) {}

    explicit operator bool() const { return isPresent; }
    const T& operator*() const { return value; }
    const T* operator->() const { return &value; }

    T& Edit()
    {
        isPresent = true;
        return value;
    }

    void clear() { *this = {}; }

private:
    T value{};
    bool isPresent = false;
};

// Lists the fields of a base struct with their fixed numbers.
#define ALSO_CARRIES(...)                                                                                    \
    template <class Self, class Visit>                                                                       \
    static void VisitCarried(Self& self, Visit&& visit)                                                      \
    {                                                                                                        \
        __VA_ARGS__                                                                                          \
    }

// Base of messages that expect a reply, which has the same RpcId.
struct Request {
    int RpcId = 0;
    ALSO_CARRIES(visit(90, "RpcId", self.RpcId);)
};

struct Reply {
    int RpcId = 0, Error = 0;
    std::string Message;
    ALSO_CARRIES(visit(90, "RpcId", self.RpcId); visit(91, "Error", self.Error);
                 visit(92, "Message", self.Message);)
};

// Base of the replies of matchmaking, whose shared fields are numbered differently.
struct MatchReply : Reply {
    int Result = 0;
    ALSO_CARRIES(visit(90, "RpcId", self.RpcId); visit(91, "Error", self.Error);
                 visit(92, "Result", self.Result); visit(93, "Message", self.Message);)
};

// Bases of messages without a reply. These fields are part of the protocol, but neither client nor server
// uses them.
struct RoomMessage {
    int RpcId = 0;
    int64_t ActorId = 0;
    ALSO_CARRIES(visit(90, "RpcId", self.RpcId); visit(94, "ActorId", self.ActorId);)
};
struct ActorPush {
    int64_t ActorId = 0;
    ALSO_CARRIES(visit(94, "ActorId", self.ActorId);)
};
struct FriendPush {
    int RpcId = 0;
    int64_t ActorId = 0;
    ALSO_CARRIES(visit(90, "RpcId", self.RpcId); visit(91, "ActorId", self.ActorId);)
};
struct FriendStatePush {
    int64_t ActorId = 0;
    ALSO_CARRIES(visit(91, "ActorId", self.ActorId);)
};

#undef ALSO_CARRIES
