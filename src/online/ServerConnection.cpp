#include "online/ServerConnection.h"

#include "online/MsgListener.h"

namespace {

// Finds the event by the message's name. None: nobody listens to this message.
ListenerType ListenerOf(const MessageKind& kind)
{
    static std::unordered_map<int, ListenerType> byOpcode;
    auto [entry, isNew] = byOpcode.try_emplace(kind.opcode, ListenerType::None);
    if (isNew)
        for (auto& [name, number] : NamesOf(ListenerType::None))
            if (name == kind.name)
                entry->second = ListenerType(number);
    return entry->second;
}

} // namespace

void ServerConnection::OnMessage(const MessageKind& kind, const void* message)
{
    if (const ListenerType listener = ListenerOf(kind); listener != ListenerType::None)
        MsgListener::SendMessage(listener, *kind.type, message);
}
