// An archive is a file of compiled content, which the content builder makes. While it is open, its entries
// are in use: templates can be copied, and all others are in the Library.
//
// The file is a zip archive with a single JSON text, whose checksum reveals damage before anything is used.
#pragma once

#include "engine/data/Value.h"

class Template;

struct ContentEntry {
    std::string kind, name;
    Value content;
};

class Archive {
public:
    // Returns the open archive of that name, or null.
    static Archive* Find(std::string_view name);
    static std::vector<std::string> OpenNames();

    // Whether this is a safe name for an archive file. Names may come from downloaded lists, and files of
    // these names are written and deleted in the folder with the player's own files. So they must stay inside
    // that folder, and must differ from the names of the player's files.
    static bool IsName(std::string_view file);

    // Opens an archive and adds its entries. If one of that name is open, equally named entries are replaced.
    static Archive& Open(std::string_view name, std::vector<ContentEntry> entries);
    // Closes an archive. Its entries stay in use unless `dropEntries` is set.
    static void Close(std::string_view name, bool dropEntries);

    // These convert entries to the bytes of an archive file and back. Unpack has no side effects, so it can
    // run on another thread. If the bytes can't be read, it returns nothing and sets `problem`.
    static std::string Pack(const std::vector<ContentEntry>& entries);
    static std::optional<std::vector<ContentEntry>> Unpack(std::string_view bytes, std::string& problem);

    const Template* LoadTemplate(std::string_view name) const; // null if this archive doesn't have it

private:
    std::vector<std::pair<std::string, std::string>> names; // kind and name
};
