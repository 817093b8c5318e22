// The catalogue of messages: what can be done with one whose type is only known by its opcode, and the way to
// turn any of them into bytes and back.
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

    // Where received messages of this kind are decoded, one after another, so that they cost no new memory.
    void* received = nullptr;
    const Reply* receivedReply = nullptr; // the same, when it is one

    static const std::vector<const MessageKind*>& All();
    static constexpr int LastOpcode = 10000;    // what lies above is no message of the game
    static const MessageKind* Find(int opcode); // none when we don't know it
    template <class Message>
    static const MessageKind& Of(); // doesn't link? Then the message lacks its name in its family's .cpp
};

// The message's body, added to what is there.
template <class Message>
void Encode(const Message& message, std::string& onto)
{
    MessageKind::Of<Message>().encode(&message, onto);
}

// False for a damaged body, and `problem` says what is wrong; the message then holds what was read so far.
template <class Message>
bool Decode(std::string_view body, Message& into, std::string* problem = nullptr)
{
    return MessageKind::Of<Message>().decode(body, &into, problem);
}

// One line for a log, without keys and passwords.
template <class Message>
std::string Dump(const Message& message)
{
    return MessageKind::Of<Message>().dump(&message);
}
