// Makes the MessageKind of each message. Only the .cpp files of the message families include this. Each of
// them lists its messages with DESCRIBE_MESSAGES; if one is missing there, the program doesn't link.
#pragma once

#include "protocol/messages/MessageCodec.h"
#include "protocol/messages/MessageKind.h"

template <class Message>
MessageKind DescribeMessage(std::string_view name)
{
    static_assert(Message::opcode > 0 && Message::opcode <= MessageKind::LastOpcode);
    MessageKind kind;
    kind.opcode = Message::opcode;
    kind.name = name;
    kind.type = &typeid(Message);
    kind.encode = [](const void* message, std::string& onto) {
        MessageCodec::Write(onto, *static_cast<const Message*>(message));
    };
    kind.decode = [](std::string_view body, void* message, std::string* problem) {
        Message& into = *static_cast<Message*>(message);
        MessageCodec::Reset(into);
        try {
            MessageCodec::Read(MessageCodec::Reader(body.data(), body.size()), into);
            return true;
        } catch (const protozero::exception& damage) {
            if (problem)
                *problem = damage.what();
            return false;
        }
    };
    kind.dump = [](const void* message) { return MessageCodec::Dump(*static_cast<const Message*>(message)); };
    static Message received;
    kind.received = &received;
    if constexpr (std::is_base_of_v<Reply, Message>)
        kind.receivedReply = &received;
    return kind;
}

#define DESCRIBE_MESSAGE(Message)                                                                            \
    template <>                                                                                              \
    const MessageKind& MessageKind::Of<Message>()                                                            \
    {                                                                                                        \
        static const MessageKind kind = DescribeMessage<Message>(#Message);                                  \
        return kind;                                                                                         \
    }
#define DESCRIBED_MESSAGE(Message) &MessageKind::Of<Message>(),
#define DESCRIBE_MESSAGES(Family, ...)                                                                       \
    FIELDS_EACH(DESCRIBE_MESSAGE, __VA_ARGS__)                                                               \
    std::vector<const MessageKind*> Family()                                                                 \
    {                                                                                                        \
        return {FIELDS_EACH(DESCRIBED_MESSAGE, __VA_ARGS__)};                                                \
    }
