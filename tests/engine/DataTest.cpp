#include "engine/data/Fields.h"
#include "engine/data/Log.h"
#include "engine/data/Random.h"
#include "engine/data/StoredFiles.h"

#include <clocale>
#include <gmock/gmock.h>
#include <thread>

namespace {

enum class Mood { Calm, Angry };
ENUM_NAMES(Mood, Calm, Angry)

struct Pepper {
    int heat = 3;
    float size = 0.1f;
    Mood mood = Mood::Calm;
    std::string name = "Päprika";
    std::vector<int> seeds{1, 2};

    FIELDS(Pepper, heat, size, mood, name, seeds)
};

TEST(Fields, AreWrittenInOrderAndKeepDefaultsForInvalidValues)
{
    Pepper pepper;
    EXPECT_EQ(WriteFields(pepper).ToJson(),
              R"({"heat":3,"size":0.1,"mood":0,"name":"P\u00e4prika","seeds":[1,2]})");
    ReadFields(*Value::FromJson(R"({"later":{},"mood":"Angry","heat":"much","size":2,"seeds":[]})"), pepper);
    EXPECT_EQ(pepper.mood, Mood::Angry);
    EXPECT_EQ(pepper.heat, 3);
    EXPECT_EQ(pepper.size, 2.0f);
    EXPECT_TRUE(pepper.seeds.empty());
    EXPECT_EQ(FieldAsFloat(pepper, "heat"), 3.0f);
    EXPECT_EQ(FieldAsFloat(pepper, "name"), std::nullopt);
    ReadFields(*Value::FromJson(R"({"heat":1e300})"), pepper);
    EXPECT_EQ(pepper.heat, 3);
}

TEST(Value, KeepsIntegersOfAnySize)
{
    const char* numbers = "[18446744073709549568,-9223372036854775808,0,-7]";
    EXPECT_EQ(Value::FromJson(numbers)->ToJson(), numbers);
}

// While SDL opens the display, it sets the user's locale for all threads. It may have a decimal comma.
TEST(Value, ReadsNumbersWhileAnotherThreadSetsTheLocale)
{
    const StoredFiles::TemporaryFolder folder;
    constexpr const char* german = "de_TEST"; // "german" is an alias for a locale that may be missing
    const std::string path = folder.path / german;
    if (std::system(fmt::format("localedef -i de_DE -f ISO-8859-1 '{}'", path).c_str()) != 0)
        GTEST_SKIP() << "The package \"locales\" is missing";
    setenv("LOCPATH", folder.path.c_str(), 1);
    ASSERT_TRUE(std::setlocale(LC_ALL, german));
    const std::string numbers = Value::List(std::vector<Value>(1000, Value(0.5))).ToJson();
    std::jthread other([](std::stop_token isOver) {
        while (!isOver.stop_requested()) {
            std::setlocale(LC_ALL, german);
            std::setlocale(LC_ALL, "C");
        }
    });
    for (int i = 0; i < 500; ++i)
        EXPECT_EQ(Value::FromJson(numbers)->ToJson(), numbers);
}

TEST(Value, ALaterDuplicateKeyReplacesTheValueButNotItsPosition)
{
    EXPECT_EQ(Value::FromJson(R"({"b":1,"a":2,"b":[3],"c":4,"a":5,"b":6})")->ToJson(),
              R"({"b":6,"a":5,"c":4})");
}

TEST(Value, RefusesWhatIsNestedTooDeeply)
{
    const std::string open(100'000, '['), closed(100'000, ']');
    std::string problem;
    EXPECT_FALSE(Value::FromJson(open + closed, &problem));
    EXPECT_EQ(problem, "nested too deeply");
}

TEST(Value, MembersOfATemporaryStayValid)
{
    int sum = 0;
    for (const Value& number : Value::FromJson(R"({"a": [1, 2]})").value()["a"].Items())
        sum += number.AsInt();
    EXPECT_EQ(sum, 3);
    static_assert(!std::is_reference_v<decltype(Value()["a"])>);
    static_assert(!std::is_reference_v<decltype(Value().Items())>);
}

TEST(Log, FillsPlaceholdersAndKeepsInvalidFormatStrings)
{
    Log::Capture log;
    Log::Error("Unlocked {0} for {1}, {0}", "Crown", 7);
    Log::Info("100 % {of", 1);
    EXPECT_TRUE(log.Contains("Unlocked Crown for 7, Crown"));
    EXPECT_TRUE(log.Contains("100 % {of"));
    EXPECT_EQ(log.Count(Log::Level::Error), 1);
}

// All clients of a room must draw the same numbers, on every platform.
TEST(Random, DrawsAreTheSameOnAllPlatforms)
{
    Random random(-1);
    EXPECT_THAT((std::array{random.Next(), random.Next()}), testing::ElementsAre(1690806306u, 1175666736u));
    random.Seed(42);
    EXPECT_THAT((std::array{random.Range(0, 100), random.Range(-5, 5), random.Range(7, 7)}),
                testing::ElementsAre(76, -1, 7));
    EXPECT_EQ(random.Range(0.0f, 2.0f), 0x1.10854cp-1f);

    Random same = random;
    Vec2 way = same.OnCircle();
    EXPECT_EQ(random.InCircle(), way * std::sqrt(same.Unit()));
}

TEST(Random, RangesExcludeTheirEndAndUseOneDrawEach)
{
    Random random(5), other(5);
    std::array<int, 6> counts{};
    for (int i = 0; i < 60000; ++i) {
        int drawn = random.Range(-3, 3);
        ASSERT_TRUE(drawn >= -3 && drawn < 3);
        ++counts[size_t(drawn + 3)];
        other.Next();
    }
    for (int count : counts)
        EXPECT_NEAR(count, 10000, 400);
    EXPECT_EQ(random.Next(), other.Next());
    for (int i = 0; i < 10000; ++i)
        ASSERT_LT(random.Range(1.0f, 1.0000001f), 1.0000001f);
    EXPECT_EQ(random.Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::min() + 1),
              std::numeric_limits<int>::min());
}

} // namespace
