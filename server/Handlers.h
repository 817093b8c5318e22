// Who answers which message.
#pragma once

#include "server/Client.h"

class Handlers {
public:
    template <class Message, class Owner>
    void On(Owner* owner, void (Owner::*method)(Client&, const Message&))
    {
        byOpcode[Message::opcode] = [owner, method](Client& client, const void* message) {
            (owner->*method)(client, *static_cast<const Message*>(message));
        };
    }
    // False for what nobody answers.
    bool Handle(Client& client, const MessageKind& kind, const void* message) const
    {
        auto found = byOpcode.find(kind.opcode);
        if (found == byOpcode.end())
            return false;
        found->second(client, message);
        return true;
    }

private:
    std::unordered_map<int, std::function<void(Client&, const void*)>> byOpcode;
};
