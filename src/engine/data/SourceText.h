// The line-based format in which people write content. Whoever reads it gets a tree of lines; what a line
// means is the reader's matter. "#" starts a comment, four spaces more make a line part of the one above.
#pragma once

#include "engine/data/Value.h"

#include <map>

// Where a thing stands, for whoever must mend it.
struct SourcePlace {
    const std::string* file = nullptr;
    int line = 0;
};

struct SourceLine {
    SourcePlace place;
    std::string text;
    std::vector<SourceLine> inner;
    // The members whose values somebody gave elsewhere, as a template's parameters.
    std::map<std::string, SourcePlace, std::less<>> given = {};

    SourcePlace PlaceOfValue(std::string_view member) const
    {
        auto found = given.find(member);
        return found == given.end() ? place : found->second;
    }
};

// One line taken apart: `Disc from Projectile speed=12 tags=a,b` has three words and two members.
struct SourceWords {
    std::vector<std::string> words;
    std::vector<std::pair<std::string, std::string>> members;
};

// What is wrong with a source; the first thing found ends the work on its entry.
struct SourceError {
    SourcePlace place;
    std::string text;

    std::string ToText() const { return fmt::format("{}:{}: {}", *place.file, place.line, text); }
};

// Reads a whole file; wrongly indented lines are told to `errors` and left out.
std::vector<SourceLine> ReadSourceLines(const std::string* file, std::string_view text,
                                        std::vector<SourceError>& errors);

// Both throw a SourceError.
SourceWords TakeApart(const SourceLine& line, std::string_view text);
// A number, a word, a "text in quotes", true or false, a list a,b,c, and (a,b) for a list inside a list.
Value SourceValue(SourcePlace place, std::string_view text);

// Adds the line's members and those of its inner lines to a record. A line of members alone belongs to the
// record itself; any other adds a record to the list that its first word names.
void AddSourceMembers(Value& record, const SourceLine& line, std::span<const std::string> words,
                      const SourceWords& from);
void AddInnerLines(Value& record, const SourceLine& line);
