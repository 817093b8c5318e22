#include "engine/data/Archive.h"

#include "engine/data/ContentSources.h"
#include "engine/object/Template.h"

#include <filesystem>
#include <map>
#include <zip.h>

namespace {

constexpr const char* ContentName = "content.json";
constexpr zip_uint64_t LargestContent = 512u << 20;

std::map<std::string, Archive, std::less<>>& OpenArchives()
{
    static std::map<std::string, Archive, std::less<>> archives;
    return archives;
}

struct ZipError {
    zip_error_t error;
    ZipError() { zip_error_init(&error); }
    ~ZipError() { zip_error_fini(&error); }
};

std::optional<std::string> ReadContent(zip_t* zip, std::string& problem)
{
    zip_stat_t about;
    zip_stat_init(&about);
    if (zip_stat(zip, ContentName, 0, &about) != 0 || about.size > LargestContent) {
        problem = "the file isn't a content archive";
        return std::nullopt;
    }
    std::string text(about.size, '\0');
    zip_file_t* file = zip_fopen(zip, ContentName, 0);
    bool isRead = file && zip_fread(file, text.data(), text.size()) == zip_int64_t(text.size());
    // libzip compares the checksum only when a read reaches past the end.
    char end;
    isRead = isRead && zip_fread(file, &end, 1) == 0;
    if (!isRead)
        problem = "the file is damaged"; // libzip often reports no error here
    if (file)
        zip_fclose(file);
    return isRead ? std::optional(std::move(text)) : std::nullopt;
}

} // namespace

Archive* Archive::Find(std::string_view name)
{
    auto found = OpenArchives().find(name);
    return found == OpenArchives().end() ? nullptr : &found->second;
}

std::vector<std::string> Archive::OpenNames()
{
    std::vector<std::string> names;
    for (auto& [name, archive] : OpenArchives())
        names.push_back(name);
    return names;
}

bool Archive::IsName(std::string_view file)
{
    if (!file.ends_with(".bundle") || file.front() == '/' || file.find('\\') != std::string_view::npos)
        return false;
    for (const std::filesystem::path& part : std::filesystem::path(file))
        if (part.empty() || part == "..")
            return false;
    return std::none_of(file.begin(), file.end(), [](char c) { return static_cast<unsigned char>(c) < ' '; });
}

Archive& Archive::Open(std::string_view name, std::vector<ContentEntry> entries)
{
    Archive& archive = OpenArchives()[std::string(name)];
    archive.names.clear();
    for (ContentEntry& entry : entries) {
        archive.names.emplace_back(entry.kind, entry.name);
        UseContent(entry.kind, entry.name, std::move(entry.content));
    }
    return archive;
}

void Archive::Close(std::string_view name, bool dropEntries)
{
    auto found = OpenArchives().find(name);
    if (found == OpenArchives().end())
        return;
    if (dropEntries)
        for (auto& [kind, entry] : found->second.names)
            DropContent(kind, entry);
    OpenArchives().erase(found);
}

const Template* Archive::LoadTemplate(std::string_view name) const
{
    for (auto& [kind, entry] : names)
        if (kind == "template" && entry == name)
            return Template::Find(name);
    return nullptr;
}

std::string Archive::Pack(const std::vector<ContentEntry>& entries)
{
    Value list = Value::List();
    for (const ContentEntry& entry : entries)
        list.Add(Value::List({Value(entry.kind), Value(entry.name), entry.content}));
    std::string text = list.ToJson();

    ZipError error;
    zip_source_t* bytes = zip_source_buffer_create(nullptr, 0, 0, &error.error);
    zip_source_keep(bytes);
    zip_t* zip = zip_open_from_source(bytes, ZIP_TRUNCATE, &error.error);
    zip_int64_t index =
        zip_file_add(zip, ContentName, zip_source_buffer(zip, text.data(), text.size(), 0), ZIP_FL_OVERWRITE);
    // A fixed date, so that equal content gives equal bytes and an equal digest.
    zip_file_set_dostime(zip, zip_uint64_t(index), 0, 0x21, 0);
    zip_close(zip);

    zip_stat_t about;
    zip_stat_init(&about);
    zip_source_stat(bytes, &about);
    std::string packed(about.size, '\0');
    zip_source_open(bytes);
    zip_source_read(bytes, packed.data(), packed.size());
    zip_source_close(bytes);
    zip_source_free(bytes);
    return packed;
}

std::optional<std::vector<ContentEntry>> Archive::Unpack(std::string_view bytes, std::string& problem)
{
    ZipError error;
    // libzip takes empty input for a valid archive without files.
    zip_source_t* source =
        bytes.empty() ? nullptr : zip_source_buffer_create(bytes.data(), bytes.size(), 0, &error.error);
    zip_t* zip = source ? zip_open_from_source(source, ZIP_RDONLY, &error.error) : nullptr;
    if (!zip) {
        problem = bytes.empty() ? "the file is empty" : zip_error_strerror(&error.error);
        if (source)
            zip_source_free(source);
        return std::nullopt;
    }
    std::optional<std::string> text = ReadContent(zip, problem);
    zip_discard(zip);
    std::optional<Value> content = text ? Value::FromJson(*text, &problem) : std::nullopt;
    if (content && !content->Is(Value::Kind::List)) {
        problem = "the file contains no entries";
        content.reset();
    }
    if (!content)
        return std::nullopt;

    std::vector<ContentEntry> entries;
    for (Value& entry : content->Items()) {
        if (entry.Items().size() != 3) {
            problem = "an entry is incomplete";
            return std::nullopt;
        }
        entries.push_back({entry[0].AsText(), entry[1].AsText(), std::move(entry.Items()[2])});
    }
    return entries;
}
