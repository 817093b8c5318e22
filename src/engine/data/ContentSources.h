// Compiles the content sources that designers write (see docs/content.md) into what the game uses: templates,
// the table of layers, and the entries of the Library. Used by the content builder, other tools and tests.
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
        std::string archive; // file name of the archive that it belongs to
    };

    // Reads all .txt files in the folder and its subfolders. Two entries of one kind with the
    // same name are an error.
    void ReadFolder(const std::filesystem::path& folder);
    void ReadText(std::string_view fileName, std::string_view text);

    // Returns all entries read so far, including what they inherit from their bases. Entries that can't be
    // compiled are reported in `errors` and left out.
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

    void Report(SourcePlace place, std::string text);
    // Reports names in the value for which there is no entry of this kind.
    void CheckNames(SourcePlace place, std::string_view kind, const Value& value);
    // Reports all errors in the members of a line and of its inner lines. `record` describes what they are
    // read into; null: anything is allowed.
    void CheckLine(const SourceLine& line, const SourceWords& words, const ContentRecord* record,
                   std::string_view recordName);

    void CheckTerms(const Declaration& language);         // must be the same in all languages
    void CheckNumbers(const std::vector<Entry>& entries); // `number` must be unique within a kind

    void Declare(SourceLine line);
    // Reads an archive's entry, and records which folders of the sources go into it.
    void FillArchive(const Declaration& declaration, const Value& content,
                     std::map<std::string, std::string>& archives);
    const Declaration* Find(std::string_view kind, std::string_view name) const;
    Value ContentOf(const Declaration& declaration, int depth) const;

    std::deque<std::string> files;
    std::deque<Declaration> declarations; // in the order of the sources
    std::map<std::pair<std::string, std::string>, const Declaration*, std::less<>> byName;
    std::map<std::string, std::set<std::string, std::less<>>> terms; // by language
};

// UseContent adds a compiled entry to the templates or the Library, DropContent removes it.
void UseContent(std::string_view kind, std::string_view name, Value content);
void DropContent(std::string_view kind, std::string_view name);

// Returns the folder of the content sources: the first one named "content" in the working folder or above it,
// or else in the program's folder or above it.
std::filesystem::path FindContentFolder();

// Compiles all sources and opens the resulting archives, without writing files. Logs errors with file and
// line, and returns whether there were none.
bool LoadContentSources();
