#include "services/SensitiveCfg.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Letters.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"

#include <algorithm>
#include <stdexcept>

namespace ContentSafe::SensitiveWord {

size_t WordsLibrary::ItemTree::IndexOf(char16_t item) const
{
    auto index = std::lower_bound(sorted.begin(), sorted.end(), item,
                                  [](const auto& entry, char16_t wanted) { return entry.first < wanted; });
    return size_t(index - sorted.begin());
}

const WordsLibrary::ItemTree* WordsLibrary::ItemTree::Find(char16_t item) const
{
    const size_t index = IndexOf(item);
    return index < sorted.size() && sorted[index].first == item ? &Child[sorted[index].second] : nullptr;
}

WordsLibrary::ItemTree& WordsLibrary::ItemTree::FindOrAdd(char16_t item)
{
    const size_t index = IndexOf(item);
    if (index < sorted.size() && sorted[index].first == item)
        return Child[sorted[index].second];
    sorted.insert(sorted.begin() + std::ptrdiff_t(index), {item, uint32_t(Child.size())});
    ItemTree& child = Child.emplace_back();
    child.Item = item;
    return child;
}

WordsLibrary::WordsLibrary(std::vector<std::u16string> words) : Words(std::move(words))
{
    auto root = std::make_shared<ItemTree>();
    for (const std::u16string& word : Words) {
        ItemTree* node = root.get();
        for (char16_t item : word)
            node = &node->FindOrAdd(item);
        node->IsEnd = node != root.get();
    }
    Library = std::move(root);
}

ContentCheck::ContentCheck(const WordsLibrary& library) : Library(library.Library)
{
    if (!Library)
        throw std::logic_error("敏感词库未初始化");
}

ContentCheck::ContentCheck(const WordsLibrary& library, std::u16string text) : ContentCheck(library)
{
    Text = std::move(text);
}

const std::u16string& ContentCheck::GivenText() const
{
    if (!Text)
        throw std::logic_error("未设置检测文本");
    return *Text;
}

std::map<size_t, char16_t> ContentCheck::WordsCheck(std::u16string_view text) const
{
    std::map<size_t, char16_t> found;
    const WordsLibrary::ItemTree* const root = Library.get();
    const WordsLibrary::ItemTree* node = root;
    size_t start = 0;   // if an attempt fails, the search continues after this position
    size_t pending = 0; // number of letters that the current attempt has matched
    for (size_t i = 0; i < text.size(); ++i) {
        const WordsLibrary::ItemTree* child = node->Find(text[i]);
        if (!child) {
            pending = 0;
            if (node == root) {
                start = i;
            } else {
                i = start;
                node = root;
                start = i + 1;
            }
            continue;
        }
        ++pending;
        const bool goesOn = i + 1 < text.size() && child->Find(text[i + 1]);
        if (!child->Child.empty() && (!child->IsEnd || goesOn)) {
            node = child;
            continue;
        }
        for (size_t at = i + 1 - pending; at <= i; ++at)
            found.emplace_hint(found.end(), at, text[at]);
        pending = 0;
        node = root;
        start = i + 1;
    }
    return found;
}

std::u16string ContentCheck::SensitiveWordsReplace(char16_t newChar) const
{
    return SensitiveWordsReplace(GivenText(), newChar);
}

std::u16string ContentCheck::SensitiveWordsReplace(std::u16string_view text, char16_t newChar) const
{
    std::u16string masked(text);
    for (const auto& [at, letter] : WordsCheck(text))
        masked[at] = newChar;
    return masked;
}

std::vector<std::u16string> ContentCheck::FindSensitiveWords() const
{
    return FindSensitiveWords(GivenText());
}

std::vector<std::u16string> ContentCheck::FindSensitiveWords(std::u16string_view text) const
{
    std::vector<std::u16string> runs, words;
    size_t next = 0;
    for (const auto& [at, letter] : WordsCheck(text)) {
        if (runs.empty() || at != next)
            runs.emplace_back();
        runs.back() += letter;
        next = at + 1;
    }
    for (std::u16string& run : runs)
        if (std::find(words.begin(), words.end(), run) == words.end())
            words.push_back(std::move(run));
    return words;
}

} // namespace ContentSafe::SensitiveWord

namespace {

struct WordList {
    struct Row {
        std::string words; // separated by commas

        FIELDS(Row, words)
    };
    std::vector<Row> row;

    FIELDS(WordList, row)
};
const ContentKind<WordList> wordLists("wordlist");

} // namespace

void SensitiveCfg::Init()
{
    const Value* entry = Library::Find("wordlist", "SensitiveWords");
    if (!entry)
        return Log::Error("The content entry \"wordlist SensitiveWords\" is missing, so the list of hidden "
                          "words isn't updated");
    WordList list;
    ReadValue(*entry, list);
    SensitiveCfgArray.clear();
    for (const WordList::Row& row : list.row) {
        const std::u16string words = ToUtf16(row.words);
        for (size_t from = 0; from <= words.size();) {
            const size_t comma = std::min(words.find(u',', from), words.size());
            if (comma > from)
                SensitiveCfgArray.push_back(words.substr(from, comma - from));
            from = comma + 1;
        }
    }
    library = std::make_unique<ContentSafe::SensitiveWord::WordsLibrary>(SensitiveCfgArray);
}

std::string SensitiveCfg::SensitiveCheck(std::string_view value)
{
    if (!library)
        return std::string(value);
    const auto found = ContentSafe::SensitiveWord::ContentCheck(*library).WordsCheck(ToUtf16(value));
    if (found.empty())
        return std::string(value);
    std::string masked;
    size_t at = 0;
    while (!value.empty()) {
        const std::string_view from = value;
        const size_t units = NextLetter(value) < 0x10000 ? 1 : 2;
        if (found.contains(at))
            masked.append(units, '*');
        else
            masked += from.substr(0, from.size() - value.size());
        at += units;
    }
    return masked;
}
