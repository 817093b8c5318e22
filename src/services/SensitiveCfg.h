// Hides listed words in names and chat messages by replacing each of their letters with a star. The words are
// in the content entry `wordlist SensitiveWords`, separated by commas.
#pragma once

#include "engine/Common.h"

#include <map>
#include <optional>

namespace ContentSafe::SensitiveWord {

// The listed words as a tree of UTF-16 code units. It never changes after it was built.
class WordsLibrary {
public:
    struct ItemTree {
        char16_t Item = u'R';
        bool IsEnd = false; // a listed word ends here
        std::vector<ItemTree> Child;

        const ItemTree* Find(char16_t item) const;
        ItemTree& FindOrAdd(char16_t item);

    private:
        size_t IndexOf(char16_t item) const;
        std::vector<std::pair<char16_t, uint32_t>> sorted; // letter and index of each child
    };

    explicit WordsLibrary(std::vector<std::u16string> words);

    const std::vector<std::u16string> Words;
    std::shared_ptr<const ItemTree> Library;
};

// Finds the words of a library in a text. At the end of a word it continues if the next letter fits a longer
// word. If the longer word then doesn't match, the shorter one isn't found either. Throws std::logic_error if
// the library or the text is missing.
class ContentCheck {
public:
    explicit ContentCheck(const WordsLibrary& library);
    ContentCheck(const WordsLibrary& library, std::u16string text);

    // Returns each letter that belongs to a listed word, by its position in the text.
    std::map<size_t, char16_t> WordsCheck(std::u16string_view text) const;

    std::u16string SensitiveWordsReplace(char16_t newChar) const;
    std::u16string SensitiveWordsReplace(std::u16string_view text, char16_t newChar) const;

    // Returns each word only once. Words without anything between them are returned as one.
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

    // Reads the list. If there is none, logs an error and keeps the previous list.
    static void Init();

    // Returns the text with stars for the listed words. Returns it unchanged before Init.
    static std::string SensitiveCheck(std::string_view value);
};
