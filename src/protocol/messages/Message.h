// The records that travel between client and server. MESSAGE(opcode, Type, a, b, c) at the end of a record
// names its fields once: encoding, decoding, resetting and dumping all follow that list.
//
// On the wire the fields are numbered in the order of the list, from 1 or the record's firstField, and a
// number never changes its meaning: add new fields at the end. What most messages of a family carry beside
// them stands in the bases below, with numbers of its own.
#pragma once

#include "engine/data/Fields.h"

#define MESSAGE(number, Type, ...)                                                                           \
    static constexpr int opcode = number;                                                                    \
    FIELDS(Type __VA_OPT__(, ) __VA_ARGS__)

// A record inside a message. One that was not sent reads as all defaults, so nobody can be made to read what
// isn't there; ask it like a pointer whether it came.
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

#define ALSO_CARRIES(...)                                                                                    \
    template <class Self, class Visit>                                                                       \
    static void VisitCarried(Self& self, Visit&& visit)                                                      \
    {                                                                                                        \
        __VA_ARGS__                                                                                          \
    }

// Asks for a reply, which comes back with the same id.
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

// Matchmaking answers in an order of its own.
struct MatchReply : Reply {
    int Result = 0;
    ALSO_CARRIES(visit(90, "RpcId", self.RpcId); visit(91, "Error", self.Error);
                 visit(92, "Result", self.Result); visit(93, "Message", self.Message);)
};

// The server's own routing; the client leaves all of it at 0.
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
