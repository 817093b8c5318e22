// A kind of message that a client ignores if it is about another client's fighter. The comparison of the
// clients must notice that.
#pragma once

#include "app/MatchRunner.h"
#include "protocol/messages/MessageKind.h"
#include "protocol/PowerupType.h"

struct IgnoredMessage {
    std::string_view name;
    std::string_view symptom; // text that the comparison must report then
    GameMode mode;            // in which the difference shows soon
    int opcode;
    int type = 0;       // BrocastType, if the message is a C2C_Actor_Brocast
    int seedOffset = 0; // added to the seed, to get a match in which the difference shows soon
    PowerupType power = PowerupType::None; // given to all fighters, if the message would be rare without it

    static std::span<const IgnoredMessage> All();
    static const IgnoredMessage& Find(std::string_view name); // throws if there is none

    // Whether the client must ignore this message.
    bool Matches(const MessageKind& kind, const void* message) const;
};
