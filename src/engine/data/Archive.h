// An archive is one file of finished content, as the builder packs it. While it is open its entries are in
// use: templates can be copied, and the Library knows the rest.
//
// Inside it is a zip file with a single JSON text; its check sum tells damage before anything is used.
#pragma once

#include "engine/data/Value.h"

class Template;

struct ContentEntry {
    std::string kind, name;
    Value content;
};

class Archive {
public:
    // The open archive of that name; none when it isn't open.
    static Archive* Find(std::string_view name);
    static std::vector<std::string> OpenNames();

    // Whether an archive's file may be called so. Names come from lists that may come from elsewhere, and
    // files of these names are written and deleted beside the player's own: they must stay inside the folder
    // and leave his records alone.
    static bool IsName(std::string_view file);

    // Puts the entries into use; an open archive of that name is replaced.
    static Archive& Open(std::string_view name, std::vector<ContentEntry> entries);
    // Forgets it; with `dropEntries` nothing that it brought can be used any more.
    static void Close(std::string_view name, bool dropEntries);

    // The archive's bytes, and back. Reading touches nothing else, so that another thread may do it; what
    // can't be read answers with nothing and says why.
    static std::string Pack(const std::vector<ContentEntry>& entries);
    static std::optional<std::vector<ContentEntry>> Unpack(std::string_view bytes, std::string& problem);

    const Template* LoadTemplate(std::string_view name) const; // none when this archive has no such one

private:
    std::vector<std::pair<std::string, std::string>> names; // kind and name
};
