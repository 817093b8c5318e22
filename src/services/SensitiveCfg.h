// Hides listed words in names and chat lines: each letter of one becomes a star. The content entry
// `wordlist SensitiveWords` holds them, with commas between.
#pragma once

#include "engine/Common.h"

#include <map>
#include <optional>

namespace ContentSafe::SensitiveWord {

// The words as a tree of UTF-16 units; never changed once built.
class WordsLibrary {
public:
    struct ItemTree {
        char16_t Item = u'R';
        bool IsEnd = false; // a listed word ends here
        std::vector<ItemTree> Child;

        const ItemTree* Find(char16_t item) const;
        ItemTree& FindOrAdd(char16_t item);

    private:
        size_t PlaceOf(char16_t item) const;
        std::vector<std::pair<char16_t, uint32_t>> sorted; // where each child stands
    };

    explicit WordsLibrary(std::vector<std::u16string> words);

    const std::vector<std::u16string> Words;
    std::shared_ptr<const ItemTree> Library;
};

// Finds the words of one library. At the end of a word it goes on to a longer one if the next letter fits,
// and doesn't come back to the shorter one if the longer then breaks off. Throws std::logic_error when
// misused.
class ContentCheck {
public:
    explicit ContentCheck(const WordsLibrary& library);
    ContentCheck(const WordsLibrary& library, std::u16string text);

    // Each letter that belongs to a word, by its position.
    std::map<size_t, char16_t> WordsCheck(std::u16string_view text) const;

    std::u16string SensitiveWordsReplace(char16_t newChar) const;
    std::u16string SensitiveWordsReplace(std::u16string_view text, char16_t newChar) const;

    // Each word once; words that touch come out as one.
    std::vector<std::u16string> FindSensitiveWords() const;
    std::vector<std::u16string> FindSensitiveWords(std::u16string_view text) const;

private:
    const std::u16string& GivenText() const;

    std::optional<std::u16string> Text;
    std::shared_ptr<const WordsLibrary::ItemTree> Library;
};

} // namespace ContentSafe::SensitiveWord

struct SensitiveCfg {
    static inline std::vector<std::u16string> SensitiveCfgArray;
    static inline std::unique_ptr<const ContentSafe::SensitiveWord::WordsLibrary> library;

    // Reads the list. Without one it says so in the log and keeps what it had.
    static void Init();

    // The text with stars; as it was when nothing is listed, or before `Init`.
    static std::string SensitiveCheck(std::string_view value);
};
