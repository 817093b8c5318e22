// Calls the method that handles a message, and limits how often a client may send it.
#pragma once

#include "server/Client.h"

class Handlers {
public:
    static constexpr int Unlimited = std::numeric_limits<int>::max();

    template <class Message, class Owner>
    void On(Owner* owner, void (Owner::*method)(Client&, const Message&), int mostInASecond = Limits::ByHand)
    {
        auto answer = [owner, method](Client& client, const void* message) {
            (owner->*method)(client, *static_cast<const Message*>(message));
        };
        byOpcode[Message::opcode] = {answer, mostInASecond};
    }
    // Returns false if no method handles the message. A message that comes too often is dropped.
    bool Handle(Client& client, const MessageKind& kind, const void* message, double now) const
    {
        auto found = byOpcode.find(kind.opcode);
        if (found == byOpcode.end())
            return false;
        const Handler& handler = found->second;
        const int most = handler.mostInASecond;
        if (most == Unlimited || client.kinds.try_emplace(kind.opcode, most, Limits::HeldUpSeconds * most)
                                     .first->second.Take(1, now))
            handler.answer(client, message);
        return true;
    }

private:
    struct Handler {
        std::function<void(Client&, const void*)> answer;
        int mostInASecond;
    };
    std::unordered_map<int, Handler> byOpcode;
};
