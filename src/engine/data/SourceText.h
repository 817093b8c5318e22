// Parses the line-based format of content sources into a tree of lines. What a line means is up to the
// caller. "#" starts a comment. A line that is indented by four more spaces belongs to the one above.
#pragma once

#include "engine/data/Value.h"

#include <map>

// A place in the sources, for error messages.
struct SourcePlace {
    const std::string* file = nullptr;
    int line = 0;
};

struct SourceLine {
    SourcePlace place;
    std::string text;
    std::vector<SourceLine> inner;
    // Places of member values that were given elsewhere, such as parameters of a template.
    std::map<std::string, SourcePlace, std::less<>> given = {};

    SourcePlace PlaceOfValue(std::string_view member) const
    {
        auto found = given.find(member);
        return found == given.end() ? place : found->second;
    }
};

// A parsed line: `Disc from Projectile speed=12 tags=a,b` has three words and two members.
struct SourceWords {
    std::vector<std::string> words;
    std::vector<std::pair<std::string, std::string>> members;
};

// An error in the sources. When thrown, it ends the work on its entry.
struct SourceError {
    SourcePlace place;
    std::string text;

    std::string ToText() const { return fmt::format("{}:{}: {}", *place.file, place.line, text); }
};

// Parses a whole file. Wrongly indented lines are reported in `errors` and left out.
std::vector<SourceLine> ReadSourceLines(const std::string* file, std::string_view text,
                                        std::vector<SourceError>& errors);

// ParseSourceLine parses a line, ParseSourceValue a single value. Both throw a SourceError if the text is
// invalid.
SourceWords ParseSourceLine(const SourceLine& line, std::string_view text);
// A value is a number, a word, a "text in quotes", true or false, a list a,b,c, or (a,b) for a
// list inside a list.
Value ParseSourceValue(SourcePlace place, std::string_view text);

// Adds the members of a line and its inner lines to a record. A line without words sets members of the record
// itself. Any other line adds a record to the list that its first word names.
void AddSourceMembers(Value& record, const SourceLine& line, std::span<const std::string> words,
                      const SourceWords& from);
void AddInnerLines(Value& record, const SourceLine& line);
