// A server that sends every message of the protocol with random and extreme values in its fields. The game
// must survive all of them.
#include "app/MatchRunner.h"
#include "engine/data/Log.h"
#include "engine/data/Random.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/ServerConnection.h"
#include "tests/Content.h"
#include "ui/framework/UIManager.h"

#include <gtest/gtest.h>

namespace {

void PutNumber(std::string& onto, uint64_t number)
{
    for (; number > 127; number >>= 7)
        onto += char(number | 128);
    onto += char(number);
}

// Returns encoded values for one field, whatever its type: numbers, floats, texts, lists and records.
std::vector<std::string> WildFields(int field)
{
    std::vector<std::string> fields;
    for (int64_t number : {int64_t(-1), int64_t(1), int64_t(3), int64_t(1000), int64_t(INT32_MAX)}) {
        PutNumber(fields.emplace_back(), uint64_t(field) << 3);
        PutNumber(fields.back(), uint64_t(number));
    }
    PutNumber(fields.emplace_back(), uint64_t(field) << 3 | 5);
    fields.back() += std::string("\0\0\xc0\x7f", 4); // NaN
    std::string record;
    for (int inner = 1; inner < 8; ++inner) {
        PutNumber(record, uint64_t(inner) << 3);
        PutNumber(record, uint64_t(-7));
    }
    for (const std::string& content :
         {std::string("<color=#"), std::string(5000, 'x'), std::string(), record}) {
        PutNumber(fields.emplace_back(), uint64_t(field) << 3 | 2);
        PutNumber(fields.back(), content.size());
        fields.back() += content;
    }
    return fields;
}

// Returns those of these values that this kind of message can decode, each on its own.
std::vector<std::string> FieldsOf(const MessageKind& kind)
{
    std::vector<std::string> taken;
    for (int field = 1; field < 13; ++field)
        for (std::string& content : WildFields(field))
            if (kind.decode(content, kind.received, nullptr))
                taken.push_back(std::move(content));
    return taken;
}

} // namespace

TEST(WildServer, DoesNotCrashTheLobbyOrAMatch)
{
    UseGameContent();
    Log::Capture log;
    for (bool inMatch : {false, true}) {
        MatchRunner game;
        PlayerManager::Instance().Listen();
        if (inMatch)
            game.Begin(MatchPlan());
        ServerConfig::ins.mRemoteMode = !inMatch;
        auto connection = std::make_shared<ServerConnection>();
        Random random(5);
        for (int round = 0; round < 10; ++round)
            for (const MessageKind* kind : MessageKind::All()) {
                std::string packet(2, '\0');
                packet += char(kind->opcode & 255);
                packet += char(kind->opcode >> 8);
                for (const std::string& field : FieldsOf(*kind))
                    if (random.Range(0, 4) == 0)
                        packet += field;
                packet[0] = char((packet.size() - 2) & 255);
                packet[1] = char((packet.size() - 2) >> 8);
                if (packet.size() > 65000)
                    continue;
                connection->Receive(packet);
                ASSERT_TRUE(connection->IsOpen()) << kind->name;
                game.Frame();
            }
        ServerConfig::ins = {};
        PlayerManager::Instance().LeaveRoom();
        PlayerManager::Instance().ClearPlayer();
    }
}
