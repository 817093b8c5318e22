// Builds the archives that the game loads from the content's sources:
//
//     content_builder SOURCES OUTPUT [CODE]
//
// It also writes "md5.txt", which lists the archives with their digests, and "AssetBundles", which lists for
// each archive the others that it refers to. Errors are printed with file and line, and then nothing is
// written. In CODE, a folder of C++ files, it looks for names of content that doesn't exist, and prints
// warnings.
#include "engine/data/ContentSources.h"
#include "engine/data/Digest.h"
#include "engine/data/StoredFiles.h"
#include "tools/art/SvgDrawer.h"

#include <cstdio>
#include <fstream>
#include <set>

namespace {

// Adds to `found` the archives of all entries that are named by texts in `value`.
void FindReferencedArchives(const Value& value, const std::map<std::string, std::string>& archiveOf,
                            std::set<std::string>& found)
{
    if (value.Is(Value::Kind::Text))
        if (auto archive = archiveOf.find(value.AsText()); archive != archiveOf.end())
            found.insert(archive->second);
    for (const Value& item : value.Items())
        FindReferencedArchives(item, archiveOf, found);
    for (auto& [name, member] : value.Members())
        FindReferencedArchives(member, archiveOf, found);
}

Value Manifest(const std::vector<ContentSources::Entry>& entries)
{
    std::map<std::string, std::string> archiveOf;
    for (const ContentSources::Entry& entry : entries)
        archiveOf[entry.name] = entry.archive;
    std::map<std::string, std::set<std::string>> referenced;
    for (const ContentSources::Entry& entry : entries)
        FindReferencedArchives(entry.content, archiveOf, referenced[entry.archive]);

    Value manifest = Value::Record();
    for (auto& [archive, names] : referenced) {
        Value& list = manifest.Set(archive, Value::List());
        for (const std::string& name : names)
            if (name != archive)
                list.Add(Value(name));
    }
    return manifest;
}

// Returns the kind of entry that a string in the code names; empty for other strings. `before` is the code to
// the left of the string.
std::string_view KindAskedFor(std::string_view before, std::string_view text)
{
    if (text.ends_with('/') || text.ends_with('_'))
        return {}; // only the beginning of a name
    if (text.starts_with("event:/"))
        return "sound";
    if (text.starts_with("snapshot:/"))
        return "snapshot";
    return before.ends_with("Template::Find(") || before.ends_with("TemplateRef(") ? "template" : "";
}

void WarnOfMissing(const std::filesystem::path& code, const std::vector<ContentSources::Entry>& entries)
{
    std::set<std::pair<std::string_view, std::string_view>> known;
    for (const ContentSources::Entry& entry : entries)
        known.emplace(entry.kind, entry.name);
    std::set<std::string> files;
    for (auto& file : std::filesystem::recursive_directory_iterator(code))
        if (file.is_regular_file())
            files.insert(file.path().string());
    for (const std::string& file : files) {
        std::ifstream lines(file);
        std::string line;
        for (int number = 1; std::getline(lines, line); ++number) {
            if (line.find_first_not_of(' ') == line.find("//"))
                continue; // a comment
            std::string_view rest = line;
            for (size_t open; (open = rest.find('"')) != std::string_view::npos;) {
                size_t close = std::min(rest.find('"', open + 1), rest.size() - 1);
                std::string_view text = rest.substr(open + 1, close - open - 1);
                std::string_view kind = KindAskedFor(rest.substr(0, open), text);
                if (!kind.empty() && !known.contains({kind, text}))
                    std::fprintf(
                        stderr, "%s\n",
                        fmt::format("{}:{}: warning: there is no {} {}", file, number, kind, text).c_str());
                rest.remove_prefix(close + 1);
            }
        }
    }
}

bool Write(const std::filesystem::path& file, const std::string& bytes)
{
    std::string problem;
    bool isWritten = StoredFiles::Write(file, bytes, &problem);
    if (!isWritten)
        std::fprintf(stderr, "%s\n", problem.c_str());
    return isWritten;
}

} // namespace

int main(int count, char** words)
{
    if (count != 3 && count != 4) {
        std::fprintf(stderr, "usage: content_builder SOURCES OUTPUT [CODE]\n");
        return 2;
    }
    const std::filesystem::path folder = words[1], output = words[2];
    ContentSources sources;
    sources.ReadFolder(folder);
    std::vector<ContentSources::Entry> entries = sources.Resolve();
    for (ContentSources::Entry& entry : entries) {
        std::string problem;
        if (entry.kind == "sprite" && !BakeSprite(entry.content, folder, problem))
            sources.errors.push_back(
                {entry.place, fmt::format("the picture {} {}", entry.content["file"].AsText(), problem)});
    }
    if (entries.empty() && sources.errors.empty())
        std::fprintf(stderr, "%s: error: the folder contains no content\n", folder.c_str());
    for (const SourceError& error : sources.errors)
        std::fprintf(stderr, "%s: error: %s\n",
                     fmt::format("{}:{}", *error.place.file, error.place.line).c_str(), error.text.c_str());
    if (entries.empty() || !sources.errors.empty())
        return 1;

    if (count == 4)
        WarnOfMissing(words[3], entries);

    bool isWritten = Write(output / "AssetBundles",
                           Archive::Pack({{"manifest", "AssetBundleManifest", Manifest(entries)}}));
    std::map<std::string, std::vector<ContentEntry>> archives;
    for (ContentSources::Entry& entry : entries)
        archives[entry.archive].push_back(std::move(entry));
    std::string list;
    for (auto& [name, packed] : archives) {
        std::string bytes = Archive::Pack(packed);
        isWritten = Write(output / name, bytes) && isWritten;
        list += fmt::format("{}{}:{}", list.empty() ? "" : "#", name, Md5(bytes));
    }
    // Written last, so that the list never names archives that don't exist.
    return isWritten && Write(output / "md5.txt", list) ? 0 : 1;
}
