#include "online/ChatTexts.h"

#include "engine/data/Letters.h"
#include "engine/ui/Font.h"
#include "online/ChatData.h"
#include "online/SocialTexts.h"

#include <charconv>

namespace {

constexpr int MaxRecruitLength = 200; // characters in a recruit message, with its tags
constexpr int PreviewBytes = 24;      // Chinese characters have more bytes than Latin ones, and are wider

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

std::string ChatTexts::CodesToEmoji(std::string_view text)
{
    std::string drawn;
    while (!text.empty()) {
        const size_t length = CodeLength(text);
        int number = emojiCount;
        if (length > 0)
            std::from_chars(text.data() + 1, text.data() + length - 1, number);
        if (number < emojiCount)
            drawn.append(EmojiStart) += char(0x80 + number);
        else
            drawn += text.front();
        text.remove_prefix(number < emojiCount ? length : 1);
    }
    return drawn;
}

std::string ChatTexts::EmojiToCodes(std::string_view drawn)
{
    std::string text;
    while (!drawn.empty()) {
        const std::string_view from = drawn;
        const uint32_t letter = NextLetter(drawn);
        text += IsEmoji(letter) ? fmt::format("[{}]", letter - FirstEmoji)
                                : std::string(from.substr(0, from.size() - drawn.size()));
    }
    return text;
}

std::string ChatTexts::MessageText(const ChatData& message)
{
    const bool isRecruit = message.typeId == 0 && message.param != 0; // written by the game itself, with tags
    return isRecruit ? message.msg
                     : CodesToEmoji(SocialTexts::Cleaned(message.msg, ChatTexts::MaxMessageLength));
}

std::string ChatTexts::Preview(const ChatData& message)
{
    const std::string text = WithoutTags(SocialTexts::Cleaned(message.msg, MaxRecruitLength));
    std::string_view rest = text;
    for (size_t bytes = 0; !rest.empty() && bytes <= PreviewBytes;) {
        const size_t before = rest.size();
        if (const size_t code = CodeLength(rest)) {
            rest.remove_prefix(code);
            bytes += code - 1;
        } else {
            NextLetter(rest);
            bytes += before - rest.size();
        }
    }
    std::string begin = CodesToEmoji(std::string_view(text).substr(0, text.size() - rest.size()));
    for (size_t at = 0; (at = begin.find('<', at)) != std::string::npos;)
        begin.replace(at, 1, "＜");
    // U+2068 gives the message a direction of its own: a Hebrew one doesn't mix with the sender's name.
    return SocialTexts::Red(SocialTexts::NameForTaggedText(message.friendData.Name) + "：") + "\u2068" +
           begin + (rest.empty() ? "" : "...");
}
