#include "engine/data/SourceText.h"

#include <charconv>

namespace {

constexpr int DeepestNesting = 64; // of lines and of brackets, since parsing is recursive

// Returns the index of the next character from `ends` that isn't inside quotes or brackets, or
// the text's size.
size_t EndOfPart(SourcePlace place, std::string_view text, size_t from, std::string_view ends)
{
    int depth = 0;
    for (size_t i = from; i < text.size(); ++i) {
        if (text[i] == '"') {
            for (++i; i < text.size() && text[i] != '"'; ++i)
                i += text[i] == '\\';
            if (i >= text.size())
                throw SourceError{place, "a text has no closing quote"};
        } else if (text[i] == '(') {
            if (++depth > DeepestNesting)
                throw SourceError{place, "the brackets are nested too deeply"};
        } else if (text[i] == ')') {
            if (--depth < 0)
                throw SourceError{place, "there is a closing bracket without an opening one"};
        } else if (depth == 0 && ends.find(text[i]) != std::string_view::npos) {
            return i;
        }
    }
    if (depth > 0)
        throw SourceError{place, "a bracket is never closed"};
    return text.size();
}

std::string WithoutQuotes(std::string_view quoted)
{
    std::string text;
    for (size_t i = 1; i + 1 < quoted.size(); ++i) {
        if (quoted[i] == '\\' && i + 2 < quoted.size()) {
            ++i;
            text += quoted[i] == 'n' ? '\n' : quoted[i];
        } else {
            text += quoted[i];
        }
    }
    return text;
}

bool IsQuoted(std::string_view text)
{
    if (text.size() < 2 || text.front() != '"')
        return false;
    size_t i = 1;
    while (i < text.size() && text[i] != '"')
        i += text[i] == '\\' ? 2 : 1;
    return i + 1 == text.size();
}

std::optional<Value> AsNumber(std::string_view text)
{
    // from_chars also takes "inf" and "nan", which are words here.
    std::string_view digits = text.starts_with('-') ? text.substr(1) : text;
    if (digits.empty() || !(digits[0] == '.' || (digits[0] >= '0' && digits[0] <= '9')))
        return std::nullopt;
    const char* end = text.data() + text.size();
    int64_t whole;
    if (auto read = std::from_chars(text.data(), end, whole); read.ec == std::errc() && read.ptr == end)
        return Value(whole);
    double real;
    if (auto read = std::from_chars(text.data(), end, real); read.ec == std::errc() && read.ptr == end)
        return Value(real);
    return std::nullopt;
}

} // namespace

std::vector<SourceLine> ReadSourceLines(const std::string* file, std::string_view text,
                                        std::vector<SourceError>& errors)
{
    SourceLine root;
    std::vector<SourceLine*> open{&root};
    if (text.starts_with("\xEF\xBB\xBF"))
        text.remove_prefix(3);
    for (int number = 1; !text.empty(); ++number) {
        std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        while (!line.empty() && (line.back() == ' ' || line.back() == '\r'))
            line.remove_suffix(1);
        size_t indent = line.find_first_not_of(' ');
        if (indent == std::string_view::npos || line[indent] == '#')
            continue;
        SourcePlace place{file, number};
        if (line.find('\t') != std::string_view::npos) {
            errors.push_back({place, "tabs are not allowed: indent by four spaces"});
            continue;
        }
        if (indent % 4 != 0 || indent / 4 + 1 > open.size()) {
            errors.push_back(
                {place, "the line must be indented by four spaces more than the one it belongs to"});
            continue;
        }
        if (indent / 4 > DeepestNesting) {
            errors.push_back({place, "the line is nested too deeply"});
            continue;
        }
        open.resize(indent / 4 + 1);
        SourceLine& added = open.back()->inner.emplace_back();
        added.place = place;
        added.text = line.substr(indent);
        open.push_back(&added);
    }
    return std::move(root.inner);
}

SourceWords ParseSourceLine(const SourceLine& line, std::string_view text)
{
    SourceWords found;
    size_t at = 0;
    while ((at = text.find_first_not_of(' ', at)) != std::string_view::npos && text[at] != '#') {
        size_t end = EndOfPart(line.place, text, at, " ");
        std::string_view part = text.substr(at, end - at);
        size_t equals = EndOfPart(line.place, part, 0, "=");
        if (equals < part.size()) {
            std::string_view name = part.substr(0, equals);
            if (name.empty() || equals + 1 == part.size())
                throw SourceError{line.place, fmt::format("a name or a value is missing in '{}'", part)};
            std::string member = IsQuoted(name) ? WithoutQuotes(name) : std::string(name);
            for (auto& [known, value] : found.members)
                if (known == member)
                    throw SourceError{line.place, fmt::format("'{}' is given twice", member)};
            found.members.emplace_back(std::move(member), part.substr(equals + 1));
        } else {
            if (!found.members.empty())
                throw SourceError{
                    line.place,
                    fmt::format("'{}' must stand before the values, or be written as name=value", part)};
            found.words.push_back(IsQuoted(part) ? WithoutQuotes(part) : std::string(part));
        }
        at = end;
    }
    return found;
}

Value ParseSourceValue(SourcePlace place, std::string_view text)
{
    if (IsQuoted(text))
        return Value(WithoutQuotes(text));
    if (EndOfPart(place, text, 0, ",") < text.size()) {
        Value list = Value::List();
        for (size_t at = 0; at <= text.size();) {
            size_t end = EndOfPart(place, text, at, ",");
            if (end == at)
                throw SourceError{place, fmt::format("an entry is missing in the list '{}'", text)};
            list.Add(ParseSourceValue(place, text.substr(at, end - at)));
            at = end + 1;
        }
        return list;
    }
    if (text.starts_with('(')) {
        if (text == "()")
            return Value::List();
        Value inner = ParseSourceValue(place, text.substr(1, text.size() - 2));
        return inner.Is(Value::Kind::List) ? inner : Value::List({inner});
    }
    if (text == "true" || text == "false")
        return Value(text == "true");
    if (auto number = AsNumber(text))
        return *number;
    return Value(text);
}

void AddSourceMembers(Value& record, const SourceLine& line, std::span<const std::string> words,
                      const SourceWords& from)
{
    Value* into = &record;
    if (!words.empty()) {
        if (words.size() > 2)
            throw SourceError{line.place,
                              fmt::format("'{}' is one word too many: write name=value", words[2])};
        Value entry = Value::Record();
        if (words.size() == 2)
            entry.Set("name", Value(words[1]));
        Value& list = record.Set(words[0], record.Has(words[0]) ? record[words[0]] : Value::List());
        if (!list.Is(Value::Kind::List))
            throw SourceError{
                line.place, fmt::format("'{}' already has a single value, so it can't be a list", words[0])};
        into = &list.Add(std::move(entry));
    }
    for (auto& [name, text] : from.members) {
        if (into->Has(name))
            throw SourceError{line.place, fmt::format("'{}' is given twice", name)};
        into->Set(name, ParseSourceValue(line.place, text));
    }
    AddInnerLines(*into, line);
}

void AddInnerLines(Value& record, const SourceLine& line)
{
    for (const SourceLine& inner : line.inner) {
        SourceWords words = ParseSourceLine(inner, inner.text);
        AddSourceMembers(record, inner, words.words, words);
    }
}
