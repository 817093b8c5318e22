#include "engine/ui/TextLayout.h"

#include <gtest/gtest.h>

namespace {

struct TextTest : testing::Test {
    World world;
    Text& text = GameObject::Create("Text").Add<Text>();

    // Returns the text of each line, with '#' for each letter that isn't ASCII.
    std::vector<std::string> Lines(std::string_view words, float width)
    {
        text.text = words;
        TextLayout layout = TextLayout::Of(text, width);
        std::vector<std::string> lines(layout.widths.size());
        for (const TextLayout::Letter& letter : layout.letters)
            lines[size_t(letter.line)] += letter.code < 128 ? char(letter.code) : '#';
        return lines;
    }
};

} // namespace

TEST_F(TextTest, BreaksBetweenWordsAndAnywhereInChinese)
{
    text.fontSize = 10.0f;
    EXPECT_EQ(Lines("throw and catch", 60.0f), (std::vector<std::string>{"throw and ", "catch"}));
    EXPECT_EQ(Lines("扔出飞盘接住", 31.0f), (std::vector<std::string>{"###", "###"}));
    EXPECT_EQ(Lines("扔出飞，接", 31.0f),
              (std::vector<std::string>{"##", "###"})); // no line begins with a comma
    EXPECT_EQ(Lines("one\ntwo", 0.0f), (std::vector<std::string>{"one", "two"}));
    EXPECT_EQ(Lines("unbreakable", 20.0f).size() > 2, true);
}

// Compares the letters as they stand on the screen, from left to right.
TEST_F(TextTest, HebrewAndArabicRunFromRightToLeft)
{
    const auto seen = [&](std::string_view words) {
        text.text = words;
        PoolVector<TextLayout::Letter> letters = TextLayout::Of(text, 0.0f).letters;
        std::ranges::stable_sort(letters, {},
                                 [](const TextLayout::Letter& letter) { return letter.place.x; });
        std::u32string line;
        for (const TextLayout::Letter& letter : letters)
            line += char32_t(letter.code);
        return line;
    };
    text.readsTags = false; // as in all texts that players write
    EXPECT_EQ(seen("שלום"), U"םולש");
    EXPECT_EQ(seen("שלום 12 Ann"), U"Ann 12 םולש");
    EXPECT_EQ(seen("Ann: שלום"), U"Ann: םולש");
    EXPECT_EQ(seen("بيت"), U"\ufe96\ufef4\ufe91"); // the joined forms of the letters
    EXPECT_EQ(seen("Bread 12"), U"Bread 12");
    text.readsTags = true; // the game's own sentences, which may begin with a name
    EXPECT_EQ(seen("<color=#c2212f>שרה</color> likes you"), U"הרש likes you");
    EXPECT_EQ(seen("שרה: שלום..."), U"...םולש :הרש");
    EXPECT_EQ(seen("שרה: \u2068שלום gg"), U"הרש: \u2068gg םולש"); // a message in the chat's preview
}

TEST_F(TextTest, ArabicKeepsItsLineInABoxOfItsWidth)
{
    text.text = "هل تلعبون معي الآن";
    EXPECT_EQ(TextLayout::Of(text, text.PreferredWidth()).widths.size(), 1u);
    EXPECT_GT(TextLayout::Of(text, text.PreferredWidth() * 0.6f).widths.size(), 1u);
}

TEST_F(TextTest, LettersThatAreBlankInTheFirstFontAreDrawn)
{
    for (const char32_t letter : std::u32string_view(U"ǎǐ℃ⅤⅩ"))
        EXPECT_TRUE(std::ranges::any_of(Font::Named("Body").Draw(letter, 40.0f, 0.0f).pixels,
                                        [](uint32_t pixel) { return pixel != 0; }))
            << int(letter);
}

TEST_F(TextTest, TagsCanBeShownAsPlainText)
{
    EXPECT_EQ(Lines("<color=#ff0000>red</color>", 0.0f)[0], "red");
    float plain = text.PreferredWidth();
    EXPECT_EQ(Lines("a <3 b", 0.0f)[0], "a <3 b");
    text.readsTags = false;
    EXPECT_EQ(Lines("<size=90>me", 0.0f)[0], "<size=90>me");
    text.text = "red";
    EXPECT_FLOAT_EQ(text.PreferredWidth(), plain);
}

TEST_F(TextTest, ALongNameEndsInDotsBeforeItsLettersGetTooSmall)
{
    UIRect& rect = text.Rect();
    rect.size = {100.0f, 40.0f};
    text.fontSize = 20.0f;
    text.shrinksToFit = true;
    auto shown = [&](std::string_view name) {
        text.text = name;
        std::string letters;
        for (const TextLayout::Letter& letter : text.GetLayout().letters) {
            EXPECT_GE(letter.size, text.smallest);
            letters += letter.code < 128 ? char(letter.code) : letter.code == 0x2026 ? '.' : '#';
        }
        EXPECT_LE(text.GetLayout().size.x, 101.0f);
        EXPECT_LE(text.GetLayout().size.y, 41.0f);
        return letters;
    };
    const char* name = "食物王国食物王国食物王国食物王国";
    EXPECT_EQ(shown(name), std::string(16, '#'));
    text.smallest = 15.0f;
    EXPECT_EQ(shown(name), "###########.");
    EXPECT_EQ(shown("Maximiliane the First of Quillatrove"), "Maximiliane the First of Q...");
    EXPECT_EQ(shown("Ann"), "Ann");
    EXPECT_EQ(shown("……食！……"), "..##.."); // the name's own dots stay
}
