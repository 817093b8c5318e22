#include "protocol/messages/MessageKind.h"

// The families, each described in the .cpp of its name.
std::vector<const MessageKind*> AccountMessages();
std::vector<const MessageKind*> CustomRoomMessages();
std::vector<const MessageKind*> MatchMessages();
std::vector<const MessageKind*> PlayMessages();
std::vector<const MessageKind*> SocialMessages();
std::vector<const MessageKind*> VoiceMessages();

const MessageKind* MessageKind::Find(int opcode)
{
    static const std::vector<const MessageKind*> kinds = [] {
        std::vector<const MessageKind*> byOpcode;
        for (auto family : {AccountMessages, CustomRoomMessages, MatchMessages, PlayMessages, SocialMessages,
                            VoiceMessages})
            for (const MessageKind* kind : family()) {
                byOpcode.resize(std::max(byOpcode.size(), size_t(kind->opcode) + 1));
                byOpcode[size_t(kind->opcode)] = kind;
            }
        return byOpcode;
    }();
    return opcode >= 0 && size_t(opcode) < kinds.size() ? kinds[size_t(opcode)] : nullptr;
}
