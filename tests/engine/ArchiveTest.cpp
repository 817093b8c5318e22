#include "engine/data/ContentSources.h"
#include "engine/data/Random.h"

#include <gtest/gtest.h>

namespace {

TEST(Archive, DamageIsDetectedAndReported)
{
    const std::vector<ContentEntry> entries{
        {"sound", "bell", *Value::FromJson(R"({"volume":0.5,"notes":"c d e"})")},
        {"template", "Lamp", Value::Record()}};
    const std::string archive = Archive::Pack(entries);
    std::string problem;
    auto read = Archive::Unpack(archive, problem);
    ASSERT_TRUE(read) << problem;
    EXPECT_EQ((*read)[0].content.ToJson(), entries[0].content.ToJson());
    EXPECT_EQ((*read)[1].name, "Lamp");

    for (size_t length = 0; length < archive.size(); ++length) {
        problem.clear();
        EXPECT_FALSE(Archive::Unpack(std::string_view(archive).substr(0, length), problem)) << length;
        EXPECT_FALSE(problem.empty()) << length;
    }
    for (size_t i = 0; i < archive.size() * 8; ++i) {
        std::string damaged = archive;
        damaged[i / 8] = char(damaged[i / 8] ^ (1 << i % 8));
        problem.clear();
        // Bits that don't belong to the content, such as a date, may change unnoticed.
        if (auto unpacked = Archive::Unpack(damaged, problem)) {
            EXPECT_EQ((*unpacked)[0].content.ToJson(), entries[0].content.ToJson()) << "bit " << i;
        } else {
            EXPECT_TRUE(!problem.empty() && problem != "No error") << "bit " << i;
        }
    }
}

TEST(Archive, NamesCantLeaveTheFolderOrReplaceOtherFiles)
{
    for (const char* name : {"a.bundle", "deep/er/a.bundle", "masterbank.bundle"})
        EXPECT_TRUE(Archive::IsName(name)) << name;
    for (const char* name : {"", "save.data", "/a.bundle", "../a.bundle", "b/../../a.bundle", "..\\a.bundle",
                             "a.bundle/", "a.bundle/..", "a\n.bundle"})
        EXPECT_FALSE(Archive::IsName(name)) << name;

    ContentSources sources;
    sources.ReadText("a.txt", "archive ../save.data folders=x\n");
    sources.Resolve();
    EXPECT_EQ(sources.errors.size(), 1u);
}

TEST(ContentSources, DontCrashOnInvalidText)
{
    const std::string valid = "template Post(size=2 label=\"a post\") from Pole height=$size\n"
                              "    tag Switch\n"
                              "    Lamp off path=(0,0),($size,1) text=$label # a comment\n"
                              "        word name a=1\n"
                              "    - Foot at=0,1\n"
                              "    + Post size=3 name=Head\n"
                              "template Pole(height=1)\n"
                              "    scale $height\n"
                              "archive a.bundle folders=x,y\n";
    constexpr std::string_view characters = " \n\t\"\\()=,$#+-/.0a\xff";
    Random random(7);
    for (int i = 0; i < 20000; ++i) {
        std::string text = valid;
        for (int changes = random.Range(1, 6); changes > 0; --changes) {
            size_t at = size_t(random.Range(0, int(text.size())));
            if (random.Range(0, 2))
                text[at] = characters[size_t(random.Range(0, int(characters.size())))];
            else
                text.erase(at, size_t(random.Range(1, 20)));
        }
        ContentSources sources;
        sources.ReadText("a.txt", text);
        sources.Resolve();
    }
}

} // namespace
