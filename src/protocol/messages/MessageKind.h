// Describes a type of message, so that messages can be encoded, decoded and logged by their opcode alone.
#pragma once

#include "protocol/messages/Message.h"

#include <typeinfo>

struct MessageKind {
    int opcode = 0;
    std::string_view name;
    const std::type_info* type = nullptr;

    void (*encode)(const void* message, std::string& onto) = nullptr;
    bool (*decode)(std::string_view body, void* message, std::string* problem) = nullptr;
    std::string (*dump)(const void* message) = nullptr;

    // Received messages of this type are decoded into this object, so that they need no new memory.
    void* received = nullptr;
    const Reply* receivedReply = nullptr; // `received` if it is a reply, else null

    static const std::vector<const MessageKind*>& All();
    static constexpr int LastOpcode = 10000;    // packets with a higher opcode aren't from the game
    static const MessageKind* Find(int opcode); // null if unknown
    template <class Message>
    static const MessageKind& Of(); // if this doesn't link, add the message to the list in its family's .cpp
};

// Returns the message if it is of this type, else null.
template <class Message>
const Message* As(const MessageKind& kind, const void* message)
{
    return kind.opcode == Message::opcode ? static_cast<const Message*>(message) : nullptr;
}

// Appends the message's body to `onto`.
template <class Message>
void Encode(const Message& message, std::string& onto)
{
    MessageKind::Of<Message>().encode(&message, onto);
}

// Returns false if the body is damaged; `into` then has the fields read so far.
template <class Message>
bool Decode(std::string_view body, Message& into)
{
    return MessageKind::Of<Message>().decode(body, &into, nullptr);
}

// Returns the message as a line for the log, without keys and passwords.
template <class Message>
std::string Dump(const Message& message)
{
    return MessageKind::Of<Message>().dump(&message);
}
