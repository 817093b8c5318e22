#include "engine/data/ContentSources.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/data/TemplateMaker.h"
#include "engine/object/Template.h"

#include <fstream>

namespace {

struct LayerEntry {
    std::vector<EntryName<"layer">> meets;

    FIELDS(LayerEntry, meets)
};
const ContentKind<LayerEntry> layers("layer");

struct ArchiveEntry {
    std::vector<std::string> folders;

    FIELDS(ArchiveEntry, folders)
};
const ContentKind<ArchiveEntry> archivesOfFolders("archive");

// Returns "levels" for "content/levels/bridge.txt".
std::string TopFolder(const std::string& file)
{
    size_t first = file.find('/'), second = file.find('/', first + 1);
    return second == std::string::npos ? std::string() : file.substr(first + 1, second - first - 1);
}

} // namespace

void ContentSources::ReadFolder(const std::filesystem::path& folder)
{
    std::set<std::filesystem::path> sources;
    std::error_code problem;
    // Hidden files belong to editors. Emacs marks each unsaved file with a link that can't be read.
    for (std::filesystem::recursive_directory_iterator entry(folder, problem), end; entry != end;
         entry.increment(problem))
        if (entry->path().extension() == ".txt" && !entry->path().filename().native().starts_with('.'))
            sources.insert(entry->path());
    if (sources.empty()) {
        errors.push_back({{&files.emplace_back(folder.generic_string()), 0}, "there are no content sources"});
        return;
    }
    for (const std::filesystem::path& source : sources) {
        std::ifstream file(source, std::ios::binary);
        std::string text{std::istreambuf_iterator<char>(file), {}};
        std::string name = source.lexically_relative(folder.parent_path()).generic_string();
        if (file)
            ReadText(name, text);
        else
            errors.push_back({{&files.emplace_back(name), 0}, "the file can't be read"});
    }
}

void ContentSources::ReadText(std::string_view fileName, std::string_view text)
{
    const std::string* file = &files.emplace_back(fileName);
    for (SourceLine& line : ReadSourceLines(file, text, errors)) {
        try {
            Declare(std::move(line));
        } catch (const SourceError& error) {
            errors.push_back(error);
        }
    }
}

void ContentSources::Declare(SourceLine line)
{
    Declaration made;
    made.line = std::move(line);
    SourcePlace place = made.line.place;
    made.head = ParseSourceLine(made.line, made.line.text);
    auto& words = made.head.words;
    if (words.size() < 2)
        throw SourceError{place, "an entry must begin with its kind and its name"};
    made.kind = words[0];
    made.name = words[1];
    if (size_t bracket = made.name.find('('); bracket != std::string::npos && made.kind == "template") {
        if (!made.name.ends_with(')'))
            throw SourceError{place, "nothing may follow the bracket with the parameters"};
        std::string inside = made.name.substr(bracket + 1, made.name.size() - bracket - 2);
        made.parameters = ParseSourceLine(made.line, inside).members;
        made.name.resize(bracket);
    }
    if (words.size() == 4 && words[2] == "from")
        made.base = words[3];
    else if (words.size() > 2)
        throw SourceError{place,
                          fmt::format("'{}' is not understood: write 'from BASE' or name=value", words[2])};

    if (const Declaration* other = Find(made.kind, made.name))
        throw SourceError{place, fmt::format("{} {} is already defined in {}:{}", made.kind, made.name,
                                             *other->line.place.file, other->line.place.line)};
    const Declaration& kept = declarations.emplace_back(std::move(made));
    byName[{kept.kind, kept.name}] = &kept;
}

const ContentSources::Declaration* ContentSources::Find(std::string_view kind, std::string_view name) const
{
    auto found = byName.find(std::pair(std::string(kind), std::string(name)));
    return found == byName.end() ? nullptr : found->second;
}

void ContentSources::Report(SourcePlace place, std::string text)
{
    // An error in a base is found again in each template that is derived from it.
    for (const SourceError& known : errors)
        if (known.place.file == place.file && known.place.line == place.line && known.text == text)
            return;
    errors.push_back({place, std::move(text)});
}

void ContentSources::CheckNames(SourcePlace place, std::string_view kind, const Value& value)
{
    for (const Value& item : value.Items())
        CheckNames(place, kind, item);
    std::string name = value.AsText();
    if (name.empty() || kind == "part") // the parts of a template are checked with it
        return;
    if (kind == "term") {
        for (auto& [language, known] : terms)
            if (!known.contains(name))
                Report(place, fmt::format("{} has no text for {}", language, name));
        return;
    }
    // The names of sounds and levels are recognised by their prefix, in any field.
    constexpr std::string_view levels = "levels/";
    const bool isLevel = name.starts_with(levels);
    if (name.starts_with("event:/")) {
        kind = "sound";
    } else if (name.starts_with("snapshot:/")) {
        kind = "snapshot";
    } else if (isLevel) {
        kind = "template";
        name.erase(0, levels.size());
        std::transform(name.begin(), name.end(), name.begin(),
                       [](unsigned char c) { return std::tolower(c); });
    }
    const bool isInUse = kind == "template" ? bool(Template::Find(name)) : bool(Library::Find(kind, name));
    if (!kind.empty() && !isInUse && !Find(kind, name))
        Report(place, fmt::format("there is no {} {}", isLevel ? "level" : kind, name));
}

void ContentSources::CheckLine(const SourceLine& line, const SourceWords& words, const ContentRecord* record,
                               std::string_view recordName)
{
    for (auto& [member, text] : words.members) {
        const Value value = ParseSourceValue(line.place, text);
        const SourcePlace place = line.PlaceOfValue(member);
        const ContentRecord::Field* field = record ? record->Find(member) : nullptr;
        CheckNames(place, field ? field->names : "", value);
        if (record && !field)
            Report(line.place, fmt::format("{} has no field {}", recordName, member));
        else if (field && !field->takes(value))
            Report(place, fmt::format("{} can't take {} for {}", recordName, value.ToJson(), member));
    }
    for (const SourceLine& inner : line.inner) {
        const SourceWords own = ParseSourceLine(inner, inner.text);
        if (own.words.empty()) {
            CheckLine(inner, own, record, recordName);
            continue;
        }
        const std::string& list = own.words[0];
        const ContentRecord::Field* field = record ? record->Find(list) : nullptr;
        if (record && (!field || !field->inner)) {
            Report(inner.place, fmt::format("{} has no list {}", recordName, list));
            continue;
        }
        const ContentRecord::Field* name = field ? field->inner().Find("name") : nullptr;
        if (own.words.size() == 2 && name)
            CheckNames(inner.place, name->names, Value(own.words[1]));
        CheckLine(inner, own, field ? &field->inner() : nullptr, list);
    }
}

Value ContentSources::ContentOf(const Declaration& declaration, int depth) const
{
    constexpr int DeepestBase = 32;
    SourcePlace place = declaration.line.place;
    Value content = Value::Record();
    if (!declaration.base.empty()) {
        const Declaration* base = Find(declaration.kind, declaration.base);
        if (!base)
            throw SourceError{place, fmt::format("there is no {} {}", declaration.kind, declaration.base)};
        if (depth > DeepestBase)
            throw SourceError{place, fmt::format("{} is a base of itself", declaration.name)};
        content = ContentOf(*base, depth + 1);
    }
    // The entry's own fields replace those of its base. Lists are replaced as a whole.
    Value own = Value::Record();
    AddSourceMembers(own, declaration.line, {}, declaration.head);
    for (auto& [name, value] : own.Members())
        content.Set(name, std::move(value));
    return content;
}

void ContentSources::FillArchive(const Declaration& declaration, const Value& content,
                                 std::map<std::string, std::string>& archives)
{
    const SourcePlace place = declaration.line.place;
    if (!Archive::IsName(declaration.name))
        throw SourceError{
            place, fmt::format("'{}' is not a valid archive name, such as levels.bundle", declaration.name)};
    ArchiveEntry entry;
    ReadValue(content, entry);
    for (const std::string& folder : entry.folders) {
        if (std::none_of(files.begin(), files.end(),
                         [&](const std::string& file) { return TopFolder(file) == folder; }))
            Report(place, fmt::format("there is no folder {}", folder));
        auto [at, isFirst] = archives.try_emplace(folder, declaration.name);
        if (!isFirst)
            Report(place, fmt::format("the folder {} already belongs to the archive {}", folder, at->second));
    }
}

void ContentSources::CheckTerms(const Declaration& language)
{
    for (const SourceLine& line : language.line.inner)
        for (auto& [term, text] : ParseSourceLine(line, line.text).members)
            for (auto& [other, known] : terms)
                if (!known.contains(term))
                    Report(line.place, fmt::format("{} has no text for {}", other, term));
}

void ContentSources::CheckNumbers(const std::vector<Entry>& entries)
{
    std::map<std::pair<std::string_view, int64_t>, const Entry*> owners;
    for (const Entry& entry : entries)
        if (const Value& number = entry.content["number"]; entry.kind != "template" && !number.IsNone())
            if (auto [at, isFirst] = owners.try_emplace({entry.kind, number.AsInt()}, &entry); !isFirst)
                Report(entry.place, fmt::format("{} {} has the same number as {}: {}", entry.kind, entry.name,
                                                at->second->name, number.AsInt()));
}

std::vector<ContentSources::Entry> ContentSources::Resolve()
{
    for (const Declaration& declaration : declarations) {
        if (declaration.kind != "language")
            continue;
        try {
            auto& known = terms[declaration.name];
            const Value texts = ContentOf(declaration, 0);
            for (auto& [term, text] : texts.Members())
                known.insert(term);
        } catch (const SourceError&) {
            terms.erase(declaration.name); // reported below
        }
    }
    std::vector<Entry> entries;
    std::map<std::string, std::string> archives; // archive names by folder
    TemplateMaker templates(*this);
    for (const Declaration& declaration : declarations) {
        try {
            Value content =
                declaration.kind == "template" ? templates.Make(declaration) : ContentOf(declaration, 0);
            if (declaration.kind != "template") {
                const ContentRecord* record = ContentRecord::ForKind(declaration.kind);
                if (!record)
                    throw SourceError{declaration.line.place,
                                      fmt::format("there is no kind of entry named {}", declaration.kind)};
                CheckLine(declaration.line, declaration.head, record, declaration.kind);
            }
            if (declaration.kind == "language")
                CheckTerms(declaration);
            if (declaration.kind == "archive") {
                FillArchive(declaration, content, archives);
                continue;
            }
            Entry& entry = entries.emplace_back();
            entry.kind = declaration.kind;
            entry.name = declaration.name;
            entry.content = std::move(content);
            entry.place = declaration.line.place;
        } catch (const SourceError& error) {
            errors.push_back(error);
        }
    }
    CheckNumbers(entries);
    for (Entry& entry : entries) {
        auto found = archives.find(TopFolder(*entry.place.file));
        entry.archive = found == archives.end() ? "common.bundle" : found->second;
    }
    return entries;
}

void UseContent(std::string_view kind, std::string_view name, Value content)
{
    if (kind == "template") {
        Template::Add(name, std::move(content));
        return;
    }
    if (kind == "layer") {
        LayerMask meets;
        ReadValue(content["meets"], meets);
        for (int i = 0; i < 32; ++i)
            if (meets.bits >> i & 1u)
                LayerMatrix::Meet(Layer(name), Layer::At(i));
    }
    Library::Add(kind, name, std::move(content));
}

void DropContent(std::string_view kind, std::string_view name)
{
    if (kind == "template")
        Template::Remove(name);
    else
        Library::Remove(kind, name);
}

std::filesystem::path FindContentFolder()
{
    std::error_code problem;
    std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", problem);
    for (std::filesystem::path start : {std::filesystem::current_path(problem), program.parent_path()})
        for (std::filesystem::path above = start; !above.empty(); above = above.parent_path()) {
            if (std::filesystem::exists(above / "content/layers.txt", problem))
                return above / "content";
            if (above == above.root_path())
                break;
        }
    return "content";
}

bool LoadContentSources()
{
    ContentSources sources;
    sources.ReadFolder(FindContentFolder());
    std::map<std::string, std::vector<ContentEntry>> archives;
    for (ContentSources::Entry& entry : sources.Resolve())
        archives[entry.archive].push_back(std::move(entry));
    for (auto& [name, entries] : archives)
        Archive::Open(name, std::move(entries));
    for (const SourceError& error : sources.errors)
        Log::Error("{0}", error.ToText());
    return sources.errors.empty();
}
