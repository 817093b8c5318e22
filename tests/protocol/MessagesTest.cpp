#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/MessageKind.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/messages/SocialMessages.h"

#include "engine/data/Random.h"
#include "tests/protocol/ProtocolTable.h"

#include <gtest/gtest.h>
#include <map>
#include <protozero/pbf_writer.hpp>
#include <sstream>

namespace {

struct Field {
    uint32_t number;
    std::string name, type;
    bool isRepeated;
};
struct Row {
    int opcode;
    std::string name;
    std::vector<Field> fields;
};

const std::map<std::string, Row>& Protocol()
{
    static const std::map<std::string, Row> rows = [] {
        std::map<std::string, Row> read;
        std::istringstream lines{std::string(protocol)};
        for (std::string line; std::getline(lines, line);) {
            if (line.empty())
                continue;
            std::istringstream parts(line);
            std::string part;
            std::getline(parts, part, ';');
            Row row;
            std::istringstream(part) >> row.opcode >> row.name;
            while (std::getline(parts, part, ';')) {
                Field field{};
                std::istringstream words(part);
                words >> field.number >> field.name >> field.type;
                field.isRepeated = field.type == "repeated";
                if (field.isRepeated)
                    words >> field.type;
                row.fields.push_back(field);
            }
            read[row.name] = row;
        }
        return read;
    }();
    return rows;
}

const Row& RowOf(const MessageKind& kind)
{
    return Protocol().at(std::string(kind.name));
}

// Returns a valid message body with a value in every field, encoded without our message classes.
std::string Sample(const Row& row, Random& random)
{
    std::string body;
    protozero::pbf_writer out(body);
    auto whole = [&] { return int32_t(random.Next() | 1); };
    for (const Field& field : row.fields) {
        if (field.type == "int32" && field.isRepeated) {
            std::vector<int32_t> list{whole(), 0, whole()};
            out.add_packed_int32(field.number, list.begin(), list.end());
        } else if (field.type == "int64" && field.isRepeated) {
            std::vector<int64_t> list{whole(), 0, int64_t(whole()) << 31};
            out.add_packed_int64(field.number, list.begin(), list.end());
        } else if (field.type == "float" && field.isRepeated) {
            std::vector<float> list{0.5f, 0.0f, float(whole())};
            out.add_packed_float(field.number, list.begin(), list.end());
        } else if (field.type == "int32") {
            out.add_int32(field.number, whole());
        } else if (field.type == "int64") {
            out.add_int64(field.number, int64_t(whole()) << 31);
        } else if (field.type == "float") {
            out.add_float(field.number, 0.25f);
        } else if (field.type == "double") {
            out.add_double(field.number, 0.1);
        } else if (field.type == "string") {
            out.add_string(field.number, "斗士 \"7\"");
        } else {
            for (int i = 0; i < (field.isRepeated ? 3 : 1); ++i)
                out.add_message(field.number, Sample(Protocol().at(field.type), random));
        }
    }
    return body;
}

// Decodes a body and encodes the message again. Returns nothing if the body is refused.
std::optional<std::string> RoundTrip(const MessageKind& kind, std::string_view body)
{
    std::string problem;
    if (!kind.decode(body, kind.received, &problem)) {
        EXPECT_FALSE(problem.empty());
        return std::nullopt;
    }
    std::string again;
    kind.encode(kind.received, again);
    return again;
}

std::string Bytes(std::initializer_list<int> values)
{
    std::string bytes;
    for (int value : values)
        bytes += char(value);
    return bytes;
}

template <class Message>
std::string BodyOf(const Message& message)
{
    std::string body;
    Encode(message, body);
    return body;
}

} // namespace

TEST(Messages, EachKindMatchesTheProtocolTable)
{
    for (auto& [name, row] : Protocol()) {
        const MessageKind* kind = MessageKind::Find(row.opcode);
        EXPECT_EQ(kind ? kind->name : "nothing", name) << "has opcode " << row.opcode;
    }
    for (int none : {-1, MessageKind::LastOpcode + 1})
        EXPECT_FALSE(MessageKind::Find(none)) << none;
    Random random(7);
    for (const MessageKind* kind : MessageKind::All()) {
        EXPECT_EQ(MessageKind::Find(kind->opcode)->name, kind->name) << "both have opcode " << kind->opcode;
        ASSERT_TRUE(Protocol().contains(std::string(kind->name)))
            << kind->name << " lacks its row in ProtocolTable.h";
        const Row& row = RowOf(*kind);
        const std::string body = Sample(row, random);
        EXPECT_EQ(RoundTrip(*kind, body), body) << kind->name;
        std::string dump = kind->dump(kind->received);
        for (const Field& field : row.fields)
            EXPECT_NE(dump.find(field.name + ": "), std::string::npos) << kind->name << " " << field.name;

        EXPECT_EQ(RoundTrip(*kind, ""), "") << kind->name << ": values of the previous message are left";
    }
}

TEST(Messages, UnknownFieldsAreSkipped)
{
    std::string unknown;
    protozero::pbf_writer out(unknown);
    out.add_int32(77, -1);
    out.add_fixed64(78, 1);
    out.add_string(79, "from a newer server");
    out.add_float(80, 1.0f);

    Random random(8);
    for (const MessageKind* kind : MessageKind::All()) {
        std::string body = Sample(RowOf(*kind), random);
        EXPECT_EQ(RoundTrip(*kind, unknown + body + unknown), body) << kind->name;
    }
}

TEST(Messages, DamagedBodiesAreRefusedOrReadConsistently)
{
    Random random(9);
    int refused = 0;
    auto check = [&](const MessageKind& kind, std::string_view body) {
        std::optional<std::string> once = RoundTrip(kind, body);
        if (!once)
            ++refused;
        else
            EXPECT_EQ(RoundTrip(kind, *once), once) << kind.name;
    };
    for (const MessageKind* kind : MessageKind::All()) {
        const std::string body = Sample(RowOf(*kind), random);
        for (size_t length = 0; length < body.size(); ++length)
            check(*kind, std::string_view(body).substr(0, length));
        for (int i = 0; i < 300; ++i) {
            std::string noise(size_t(random.Range(0, 60)), 0);
            for (char& byte : noise)
                byte = char(random.Next());
            check(*kind, noise);

            std::string scratched = body;
            for (int hits = random.Range(1, 4); hits > 0 && !scratched.empty(); --hits)
                scratched[size_t(random.Range(0, int(scratched.size())))] = char(random.Next());
            check(*kind, scratched);
        }
    }
    EXPECT_GT(refused, 1000);
}

// Bytes that the server is known to send or to understand.
TEST(Messages, HaveTheExpectedBytes)
{
    C2R_HeartBeat beat;
    beat.RpcId = 1;
    EXPECT_EQ(BodyOf(beat), Bytes({0xd0, 0x05, 0x01}));
    EXPECT_EQ(BodyOf(C2MP_Actor_SelectMode_Ntt{{}, 1}), Bytes({0x08, 0x01}));
    EXPECT_EQ(BodyOf(C2MP_Actor_SelectMode_Ntt{{}, 0}), "");
    EXPECT_EQ(BodyOf(MP2C_Actor_SyncModeVote_Ntt{{}, {2, 0, 1}}), Bytes({0x0a, 0x03, 0x02, 0x00, 0x01}));

    // Matchmaking replies have their result in the field that holds the error text in others.
    G2C_MatchResult result;
    ASSERT_TRUE(Decode(
        Bytes({0xd0, 0x05, 0x05, 0xe0, 0x05, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0x01}),
        result));
    EXPECT_EQ(result.RpcId, 5);
    EXPECT_EQ(result.Result, -1);
    EXPECT_EQ(result.Message, "");

    // A list from another encoder, which doesn't pack it.
    MP2C_Actor_SyncModeVote_Ntt votes;
    ASSERT_TRUE(Decode(Bytes({0x08, 0x02, 0x08, 0x00, 0x08, 0x01}), votes));
    EXPECT_EQ(votes.VoteData, std::vector({2, 0, 1}));
}

TEST(Messages, ARecordThatWasNotSentReadsAsDefaults)
{
    MP2C_Actor_MapChange_Ntt change;
    ASSERT_TRUE(Decode("", change));
    EXPECT_FALSE(change.MapInfo);
    EXPECT_EQ(change.MapInfo->MapId, 0);

    // A record with nothing but default values still counts as present.
    C2MP_Actor_SyncPR_Ntt standing{{}, 3, GamerData()};
    C2MP_Actor_SyncPR_Ntt read;
    ASSERT_TRUE(Decode(BodyOf(standing), read));
    EXPECT_TRUE(read.Data);
    MP2C_Actor_SyncBattleInfo scores{{}, std::vector<BattleInfo>(3)}, readScores;
    ASSERT_TRUE(Decode(BodyOf(scores), readScores));
    EXPECT_EQ(readScores.BattleInfos.size(), 3u);
}

TEST(Messages, SecretsAreNotLogged)
{
    R2C_Login login;
    login.Address = "10.0.0.1:2000";
    login.Key = 123456789;
    C2R_Login ask;
    ask.Password = "246810";
    EXPECT_NE(Dump(login).find("10.0.0.1"), std::string::npos);
    EXPECT_EQ(Dump(login).find("123456789"), std::string::npos);
    EXPECT_EQ(Dump(ask).find("246810"), std::string::npos);
}
