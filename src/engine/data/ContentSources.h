// Reads the sources that designers write (docs/content.md tells how) and makes of them what the game uses:
// templates, the table of layers, and the entries of the Library. The builder and the tests share it.
#pragma once

#include "engine/data/Archive.h"
#include "engine/data/SourceText.h"

#include <deque>
#include <filesystem>
#include <map>
#include <set>

class ContentRecord;

class ContentSources {
public:
    struct Entry : ContentEntry {
        SourcePlace place;
        std::string archive; // that it is packed into
    };

    // All .txt files in the folder and below; a name in two places is an error.
    void ReadFolder(const std::filesystem::path& folder);
    void ReadText(std::string_view fileName, std::string_view text);

    // Everything read so far, complete with what it takes from its bases. What can't be made is told in
    // `errors` and left out.
    std::vector<Entry> Resolve();

    std::vector<SourceError> errors;

private:
    friend class TemplateMaker;
    using Members = std::vector<std::pair<std::string, std::string>>;

    struct Declaration {
        std::string kind, name, base;
        Members parameters;
        SourceWords head;
        SourceLine line;
    };

    void Tell(SourcePlace place, std::string text);
    // Tells of entries of that kind that a value names and nobody has written.
    void CheckNames(SourcePlace place, std::string_view kind, const Value& value);
    // All that is wrong in the members of a line and of those below it. `record` is what they are read into;
    // none: they may say anything.
    void CheckLine(const SourceLine& line, const SourceWords& words, const ContentRecord* record,
                   std::string_view recordName);

    void CheckTerms(const Declaration& language);         // all languages have the same
    void CheckNumbers(const std::vector<Entry>& entries); // those that identify an entry among its kind

    void Declare(SourceLine line);
    // Tells which archive each of its folders goes into.
    void FillArchive(const Declaration& declaration, const Value& content,
                     std::map<std::string, std::string>& archives);
    const Declaration* Find(std::string_view kind, std::string_view name) const;
    Value ContentOf(const Declaration& declaration, int depth) const;

    std::deque<std::string> files;
    std::deque<Declaration> declarations; // in the order in which they stand
    std::map<std::pair<std::string, std::string>, const Declaration*, std::less<>> byName;
    std::map<std::string, std::set<std::string, std::less<>>> terms; // that each language has
};

// Puts one finished entry into use, or takes it out again.
void UseContent(std::string_view kind, std::string_view name, Value content);
void DropContent(std::string_view kind, std::string_view name);

// The sources' folder: "content" beside or above the program or the working folder.
std::filesystem::path FindContentFolder();

// Opens all archives straight from their sources; logs what is wrong, with file and line, and answers whether
// all was right.
bool LoadContentSources(const std::filesystem::path& folder = FindContentFolder());
