// One kind of message that a client ignores, as far as it is about others' fighters: whoever compares the
// clients has to notice.
#pragma once

#include "app/MatchRunner.h"
#include "protocol/messages/MessageKind.h"
#include "protocol/PowerupType.h"

struct Deafness {
    std::string_view name;
    std::string_view sign; // a word of what the comparison has to say then
    MatchPlan::Mode mode;  // in which it is missed soon
    int opcode;
    int type = 0;                          // of the fighter's action, where the message is one
    int later = 0;                         // added to the seed, for a match in which it is missed soon
    PowerupType power = PowerupType::None; // that all have, or it would seldom be said

    static std::span<const Deafness> All();
    static const Deafness& Find(std::string_view name); // throws when there is none

    bool IsTo(const MessageKind& kind, const void* message) const;
};
