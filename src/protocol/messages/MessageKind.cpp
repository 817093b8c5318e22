#include "protocol/messages/MessageKind.h"

// The families of messages, each defined in the .cpp file with its name.
std::vector<const MessageKind*> AccountMessages();
std::vector<const MessageKind*> CustomRoomMessages();
std::vector<const MessageKind*> MatchMessages();
std::vector<const MessageKind*> PlayMessages();
std::vector<const MessageKind*> SocialMessages();
std::vector<const MessageKind*> VoiceMessages();

const std::vector<const MessageKind*>& MessageKind::All()
{
    static const std::vector<const MessageKind*> kinds = [] {
        std::vector<const MessageKind*> all;
        for (auto family : {AccountMessages, CustomRoomMessages, MatchMessages, PlayMessages, SocialMessages,
                            VoiceMessages})
            for (const MessageKind* kind : family())
                all.push_back(kind);
        return all;
    }();
    return kinds;
}

const MessageKind* MessageKind::Find(int opcode)
{
    static const std::vector<const MessageKind*> kinds = [] {
        std::vector<const MessageKind*> byOpcode(size_t(LastOpcode) + 1);
        for (const MessageKind* kind : All())
            byOpcode[size_t(kind->opcode)] = kind;
        return byOpcode;
    }();
    return opcode >= 0 && opcode <= LastOpcode ? kinds[size_t(opcode)] : nullptr;
}
