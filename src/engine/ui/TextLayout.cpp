#include "engine/ui/TextLayout.h"

#include "engine/data/Letters.h"

#include <fribidi/fribidi.h>

namespace {

struct Style {
    PoolVector<Color> colours;
    PoolVector<float> sizes;
    int bold = 0;
};

// Removes a tag from the front of the text and applies it. Returns false if it isn't a known tag.
bool ReadTag(std::string_view& text, Style& style)
{
    size_t end = text.find('>');
    if (end == std::string_view::npos)
        return false;
    std::string_view tag = text.substr(1, end - 1);
    if (tag.starts_with("color=")) {
        std::string_view name = tag.substr(6);
        Color colour;
        if (!ReadValue(Value(name), colour))
            return false;
        style.colours.push_back(colour);
    } else if (tag.starts_with("size=")) {
        float size = float(std::atof(std::string(tag.substr(5)).c_str()));
        style.sizes.push_back(std::clamp(size, 1.0f, 500.0f));
    } else if (tag == "/color" && !style.colours.empty()) {
        style.colours.pop_back();
    } else if (tag == "/size" && !style.sizes.empty()) {
        style.sizes.pop_back();
    } else if (tag == "b" || tag == "/b") {
        style.bold += tag == "b" ? 1 : -1;
    } else {
        return false;
    }
    text.remove_prefix(end + 1);
    return true;
}

bool IsWide(uint32_t letter)
{
    return letter >= 0x2e80;
}

// Whether it is a Chinese letter or punctuation mark. Also true for Japanese and Korean, but not for emoji.
bool IsChinese(uint32_t letter)
{
    return (letter >= 0x2e80 && letter < 0xd800) || (letter >= 0xff00 && letter < 0xfff0);
}

// The ellipsis character is at half height, which is right for Chinese. After other letters, this replaces it
// by three dots on the baseline.
std::string WithBaselineDots(std::string_view words)
{
    constexpr uint32_t Sign = U'…';
    // The last letter so far that isn't an ellipsis. Before there is one, the first such letter of the text.
    uint32_t neighbour = Sign;
    for (std::string_view rest = words; neighbour == Sign && !rest.empty();)
        neighbour = NextLetter(rest);
    std::string changed;
    while (!words.empty()) {
        const std::string_view from = words;
        const uint32_t code = NextLetter(words);
        if (code != Sign)
            neighbour = code;
        changed += code == Sign && !IsChinese(neighbour) ? "..." : from.substr(0, from.size() - words.size());
    }
    return changed;
}

bool MustNotStartLine(uint32_t letter)
{
    static constexpr std::u32string_view Closing = U"，。、！？：；）】》」』”’…,.!?:;)";
    return Closing.find(char32_t(letter)) != std::u32string_view::npos;
}

// Whether the letter belongs to a script that is read from right to left, such as Hebrew or Arabic.
bool IsRightToLeft(uint32_t letter)
{
    return (letter >= 0x590 && letter < 0x900) || (letter >= 0xfb1d && letter < 0xfe00) ||
           (letter >= 0xfe70 && letter < 0xfeff);
}

// Puts the letters of a line into visual order if it contains right-to-left text (bidirectional algorithm),
// and joins Arabic letters. The game's own sentences are read from left to right, even if one begins with the
// Hebrew name of a player.
void ArrangeBidirectional(std::span<TextLayout::Letter> line, Font& font, bool isOwnText)
{
    while (!line.empty() && line.back().code == ' ')
        line = line.first(line.size() - 1);
    if (std::ranges::none_of(line, IsRightToLeft, &TextLayout::Letter::code))
        return;
    std::vector<FriBidiChar> read, seen(line.size() + 1); // one more for a terminator
    for (const TextLayout::Letter& letter : line)
        read.push_back(letter.code);
    std::vector<FriBidiStrIndex> order(line.size());
    const bool isSentence = isOwnText && std::ranges::any_of(read, [](FriBidiChar letter) {
                                return fribidi_get_bidi_type(letter) == FRIBIDI_TYPE_LTR;
                            });
    FriBidiParType way = isSentence ? FRIBIDI_PAR_LTR : FRIBIDI_PAR_ON; // ON: direction of its first letter
    if (!fribidi_log2vis(read.data(), FriBidiStrIndex(read.size()), &way, seen.data(), nullptr, order.data(),
                         nullptr))
        return;
    float x = 0.0f;
    for (size_t i = 0; i < order.size(); ++i) {
        TextLayout::Letter& letter = line[size_t(order[i])];
        const bool isJoined = seen[i] == FRIBIDI_CHAR_FILL; // merged with its neighbour: nothing is drawn
        letter.code = isJoined ? ' ' : seen[i];
        letter.place.x = x;
        x += isJoined ? 0.0f : font.Advance(letter.code) * letter.size;
    }
}

} // namespace

TextLayout TextLayout::Of(const Text& text, float width, float scale, std::optional<std::string_view> words)
{
    TextLayout layout;
    Font& font = Font::Named(text.font);
    Style style;
    float x = 0.0f, y = 0.0f, tallest = 0.0f;
    size_t lineStart = 0, wordStart = 0;

    auto endLine = [&](size_t end) {
        // All letters of a line share one baseline, which depends on the tallest.
        float height = tallest > 0.0f ? tallest : text.fontSize * scale;
        float base =
            y + height * (text.lineHeight - font.Ascent() - font.Descent()) * 0.5f + height * font.Ascent();
        ArrangeBidirectional(std::span(layout.letters).subspan(lineStart, end - lineStart), font,
                             text.readsTags);
        float widest = 0.0f;
        for (size_t i = lineStart; i < end; ++i) {
            Letter& letter = layout.letters[i];
            letter.place.y = base;
            letter.line = int(layout.widths.size());
            if (letter.code != ' ')
                widest = std::max(widest, letter.place.x + font.Advance(letter.code) * letter.size);
        }
        layout.widths.push_back(widest);
        layout.size.x = std::max(layout.size.x, widest);
        y += height * text.lineHeight;
        lineStart = wordStart = end;
        tallest = 0.0f;
    };

    std::string_view rest = words.value_or(text.text);
    std::string dotted;
    if (rest.find("…") != std::string_view::npos)
        rest = dotted = WithBaselineDots(rest);
    while (!rest.empty()) {
        if (text.readsTags && rest.front() == '<' && ReadTag(rest, style))
            continue;
        uint32_t code = NextLetter(rest);
        if (code == '\n') {
            endLine(layout.letters.size());
            x = 0.0f;
            continue;
        }
        if (code < 32)
            continue;
        float size = (style.sizes.empty() ? text.fontSize : style.sizes.back()) * scale;
        float advance = font.Advance(code) * size;
        uint32_t last = layout.letters.size() > lineStart ? layout.letters.back().code : 0;
        if (last && !MustNotStartLine(code) && (last == ' ' || IsWide(last) || IsWide(code)))
            wordStart = layout.letters.size();
        if (width > 0.0f && x + advance > width * 1.001f && code != ' ' &&
            layout.letters.size() > lineStart) {
            // The word moves to the next line, or is broken if it fills this one alone.
            size_t from = wordStart > lineStart ? wordStart : layout.letters.size();
            float start = from < layout.letters.size() ? layout.letters[from].place.x : x;
            endLine(from);
            for (size_t i = from; i < layout.letters.size(); ++i) {
                layout.letters[i].place.x -= start;
                tallest = std::max(tallest, layout.letters[i].size);
            }
            x -= start;
        }
        bool isColoured = !style.colours.empty();
        layout.letters.push_back({code,
                                  {x, 0.0f},
                                  size,
                                  style.bold > 0,
                                  isColoured,
                                  isColoured ? style.colours.back() : Color(),
                                  0});
        x += advance;
        tallest = std::max(tallest, size);
    }
    if (layout.letters.size() > lineStart || layout.widths.empty())
        endLine(layout.letters.size());
    layout.size.y = y;
    // Arabic letters are narrower when they are joined, so the text may fit without additional lines.
    if (width > 0.0f && layout.widths.size() > 1 &&
        std::ranges::any_of(layout.letters, IsRightToLeft, &Letter::code)) {
        TextLayout joined = Of(text, 0.0f, scale, words);
        if (joined.size.x <= width * 1.001f)
            return joined;
    }
    return layout;
}

float Text::PreferredWidth() const
{
    return TextLayout::Of(*this, 0.0f).size.x;
}

float Text::PreferredHeight() const
{
    return TextLayout::Of(*this, wraps ? Rect().Size().x : 0.0f).size.y;
}

const TextLayout& Text::GetLayout() const
{
    Vec2 room = Rect().Size();
    const LayoutInputs& was = cachedFor;
    if (cachedLayout && was.text == text && was.font == font && was.room == room && was.size == fontSize &&
        was.smallest == smallest && was.lineHeight == lineHeight && was.wraps == wraps &&
        was.shrinks == shrinksToFit && was.readsTags == readsTags)
        return *cachedLayout;
    auto fits = [&](const TextLayout& layout) {
        return layout.size.x <= room.x * 1.01f && layout.size.y <= room.y * 1.01f;
    };
    float width = wraps ? room.x : 0.0f;
    TextLayout layout = TextLayout::Of(*this, width);
    const float least = std::max(smallest / fontSize, 0.3f);
    float scale = 1.0f;
    while (shrinksToFit && !fits(layout) && scale > least) {
        scale = std::max(scale * 0.92f, least);
        layout = TextLayout::Of(*this, width, scale);
    }
    for (std::string begin = text; smallest > 0.0f && !fits(layout) && !begin.empty();) {
        size_t last = begin.size() - 1;
        while (last > 0 && (begin[last] & 0xc0) == 0x80)
            --last; // continuation byte of a character
        if (size_t tag = begin.rfind('<'); readsTags && begin[last] == '>' && tag != std::string::npos)
            last = tag;
        begin.resize(last);
        layout = TextLayout::Of(*this, width, scale, begin + "…");
    }
    cachedLayout = std::allocate_shared<TextLayout>(PoolAllocator<TextLayout>(), std::move(layout));
    cachedFor = {text, font, room, fontSize, smallest, lineHeight, wraps, shrinksToFit, readsTags};
    return *cachedLayout;
}
