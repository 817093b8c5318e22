#include "services/SensitiveCfg.h"
#include "engine/data/Library.h"
#include "online/RandomNames.h"
#include "tests/Content.h"

#include <gtest/gtest.h>

namespace {

class SensitiveWords : public testing::Test {
protected:
    static void List(const std::string& words)
    {
        Value row = Value::Record(), list = Value::Record(), rows = Value::List();
        row.Set("words", words);
        rows.Add(row);
        list.Set("row", rows);
        Library::Add("wordlist", "SensitiveWords", list);
        SensitiveCfg::Init();
    }
    void SetUp() override
    {
        UseGameContent();
        own = *Library::Find("wordlist", "SensitiveWords");
    }
    void TearDown() override
    {
        Library::Add("wordlist", "SensitiveWords", own);
        SensitiveCfg::library.reset();
    }

    Value own;
};

TEST_F(SensitiveWords, AreReplacedByStars)
{
    const struct {
        std::string words, text, shown;
    } cases[] = {
        {"ab,abcd", "abx", "**x"},
        {"ab,abcd", "abcx", "abcx"}, // follows the longer word, and doesn't go back to the shorter one
        {"ab,abcd", "abc", "abc"},
        {"ab,abcd", "abcd", "****"},
        {"abcd,ab", "abx", "**x"},
        {"bc", "abc", "a**"},
        {"ab,bc", "abc", "**c"},
        {"aa", "aaa", "**a"},
        {"abc", "aabc", "a***"},
        {"abc,b", "abd", "a*d"},
        {"Ab", "ab", "ab"},
        {"x, y", "y x y", "y ***"},
        {",,b,", "abc", "a*c"},
        {"ab", "", ""},
        {"笨猪", "你是笨猪吗", "你是**吗"},
        {"🐷", "a🐷é🐸", "a**é🐸"},
    };
    for (const auto& [words, text, shown] : cases) {
        List(words);
        EXPECT_EQ(SensitiveCfg::SensitiveCheck(text), shown) << words << " in " << text;
    }
}

TEST_F(SensitiveWords, AreListedOnceAndAdjacentOnesAsOne)
{
    using namespace ContentSafe::SensitiveWord;
    const WordsLibrary library({u"ab", u"cd"});
    EXPECT_EQ(ContentCheck(library, u"abcd ab ab").FindSensitiveWords(),
              (std::vector<std::u16string>{u"abcd", u"ab"}));
    EXPECT_THROW(ContentCheck(library).FindSensitiveWords(), std::logic_error);
}

TEST_F(SensitiveWords, DoNotOccurInRandomNames)
{
    SensitiveCfg::Init();
    EXPECT_GE(SensitiveCfg::SensitiveCfgArray.size(), 5000u);
    EXPECT_EQ(SensitiveCfg::SensitiveCheck("you moron"), "you *****");
    for (int i = 0; i < 5000; ++i) {
        const std::string name = RandomNames::GetRandomName();
        ASSERT_EQ(SensitiveCfg::SensitiveCheck(name), name);
    }
}

} // namespace
