#include "online/ChatTexts.h"

#include "engine/data/Letters.h"
#include "engine/ui/Font.h"
#include "online/ChatData.h"
#include "online/SocialTexts.h"

#include <charconv>

namespace {

constexpr int LongestRecruit = 200; // characters in a recruit message, with its tags
constexpr int TickerWeight = 24;    // in bytes: Chinese characters have more, and are wider

// Length of the emoji code, such as "[12]", at the start of the text. 0 if there is none.
size_t CodeLength(std::string_view text)
{
    if (!text.starts_with('['))
        return 0;
    const size_t end = text.find_first_not_of("0123456789", 1);
    return end != std::string_view::npos && end > 1 && text[end] == ']' ? end + 1 : 0;
}

std::string WithoutTags(std::string text)
{
    for (size_t from = text.find('<'); from != std::string::npos; from = text.find('<', from)) {
        const size_t end = text.find('>', from + 2);
        if (end == std::string::npos)
            break;
        text.erase(from, end + 1 - from);
    }
    return text;
}

constexpr std::string_view EmojiStart = "\xee\x80"; // first two of the three bytes of an emoji in UTF-8

} // namespace

std::string ChatTexts::Drawn(std::string_view words)
{
    std::string drawn;
    while (!words.empty()) {
        const size_t length = CodeLength(words);
        int number = emojiCount;
        if (length > 0)
            std::from_chars(words.data() + 1, words.data() + length - 1, number);
        if (number < emojiCount)
            drawn.append(EmojiStart) += char(0x80 + number);
        else
            drawn += words.front();
        words.remove_prefix(number < emojiCount ? length : 1);
    }
    return drawn;
}

std::string ChatTexts::Sent(std::string_view drawn)
{
    std::string words;
    while (!drawn.empty()) {
        const std::string_view from = drawn;
        const uint32_t letter = NextLetter(drawn);
        words += IsEmoji(letter) ? fmt::format("[{}]", letter - FirstEmoji)
                                 : std::string(from.substr(0, from.size() - drawn.size()));
    }
    return words;
}

std::string ChatTexts::Line(const ChatData& line)
{
    const bool isRecruit = line.typeId == 0 && line.param != 0; // written by the game itself, with tags
    return isRecruit ? line.msg : Drawn(SocialTexts::Words(line.msg, ChatTexts::LongestLine));
}

std::string ChatTexts::Ticker(const ChatData& line)
{
    const std::string words = WithoutTags(SocialTexts::Words(line.msg, LongestRecruit));
    std::string_view rest = words;
    for (size_t weight = 0; !rest.empty() && weight <= TickerWeight;) {
        const size_t before = rest.size();
        if (const size_t code = CodeLength(rest)) {
            rest.remove_prefix(code);
            weight += code - 1;
        } else {
            NextLetter(rest);
            weight += before - rest.size();
        }
    }
    std::string begin = Drawn(std::string_view(words).substr(0, words.size() - rest.size()));
    for (size_t at = 0; (at = begin.find('<', at)) != std::string::npos;)
        begin.replace(at, 1, "＜");
    return SocialTexts::Red(SocialTexts::Literal(line.friendData.Name) + "：") + begin +
           (rest.empty() ? "" : "...");
}
