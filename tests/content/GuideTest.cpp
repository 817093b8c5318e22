// Checks the README and the guides in docs/: their content examples can be built together with the game's
// content, their code examples are in the sources, and the folders include each other only as described.
#include "engine/data/ContentSources.h"

#include <gtest/gtest.h>

#include <fstream>
#include <regex>

namespace {

std::vector<std::string> LinesOf(const std::filesystem::path& file)
{
    std::ifstream in(FindContentFolder().parent_path() / file);
    EXPECT_TRUE(in) << file;
    std::vector<std::string> lines;
    for (std::string line; std::getline(in, line);)
        lines.push_back(line);
    return lines;
}

TEST(Guides, ShowContentThatCanBeBuilt)
{
    std::string examples; // other lines become empty, which keeps the line numbers
    for (const std::string& line : LinesOf("docs/content.md"))
        examples += (line.starts_with("    ") ? line.substr(4) : "") + "\n";
    ContentSources sources;
    sources.ReadFolder(FindContentFolder());
    sources.ReadText("docs/content.md", examples);
    std::vector<ContentSources::Entry> entries = sources.Resolve();
    for (const SourceError& error : sources.errors)
        ADD_FAILURE() << error.ToText();
    EXPECT_TRUE(std::any_of(entries.begin(), entries.end(),
                            [](const auto& entry) { return *entry.place.file == "docs/content.md"; }));
}

// The headers of classes that read content entries show an example. Entries that it refers to needn't exist.
TEST(Guides, HeadersShowEntriesThatCanBeRead)
{
    for (const char* header : {"animation/Clip.h", "audio/Music.h", "audio/Synth.h", "input/InputMapping.h",
                               "render/Effect.h", "render/Material.h", "render/Shape.h"}) {
        const std::string margin = "//     ";
        std::string example;
        for (const std::string& line : LinesOf(std::filesystem::path("src/engine") / header))
            example += (line.starts_with(margin) ? line.substr(margin.size()) : "") + "\n";
        ContentSources sources;
        sources.ReadText(header, example);
        EXPECT_FALSE(sources.Resolve().empty()) << header;
        for (const SourceError& error : sources.errors)
            EXPECT_TRUE(error.text.starts_with("there is no ")) << error.ToText();
    }
}

// Each code example begins with a comment that names its file.
TEST(Guides, ShowCodeThatMatchesTheSources)
{
    std::vector<std::string> lines = LinesOf("docs/style.md");
    auto end = lines.begin();
    int pieces = 0;
    for (auto at = lines.begin(); (at = std::find(end, lines.end(), "```cpp")) != lines.end(); ++pieces) {
        end = std::find(at, lines.end(), "```");
        std::vector<std::string> source = LinesOf(at[1].substr(3));
        EXPECT_NE(std::search(source.begin(), source.end(), at + 2, end), source.end()) << at[2];
    }
    EXPECT_GT(pieces, 0);
}

// The README quotes only what the game shows, such as the names of buttons.
TEST(Guides, QuoteTheGamesTexts)
{
    std::string texts, readme;
    for (const std::string& line : LinesOf("content/texts/english.txt"))
        texts += line + "\n";
    for (const std::string& line : LinesOf("README.md"))
        readme += line + " ";
    const std::regex quoted("\"[^\"]+\"");
    int quotes = 0;
    for (std::sregex_iterator at(readme.begin(), readme.end(), quoted), end; at != end; ++at, ++quotes)
        EXPECT_NE(texts.find("=" + at->str()), texts.npos) << at->str();
    EXPECT_GT(quotes, 0);
}

std::vector<std::string> NamesIn(const std::string& cell)
{
    const std::regex name("`([^`]+)`");
    return {std::sregex_token_iterator(cell.begin(), cell.end(), name, 1), std::sregex_token_iterator()};
}

// A table row names folders and, in the last column, what they may include: all, all but some, or only some.
TEST(Guides, ListWhichFoldersMayIncludeWhich)
{
    const std::regex row(R"(\| (`(?:src|server)/.*`) \|.*\| (.*) \|)");
    const std::string include = "#include \"";
    int includes = 0;
    for (const std::string& line : LinesOf("docs/layout.md")) {
        std::smatch cells;
        if (!std::regex_match(line, cells, row) || cells[2] == "all")
            continue;
        const bool areForbidden = cells[2].str().starts_with("all but");
        const std::vector<std::string> named = NamesIn(cells[2]);
        for (const std::string& folder : NamesIn(cells[1]))
            for (const auto& source :
                 std::filesystem::recursive_directory_iterator(FindContentFolder().parent_path() / folder)) {
                if (source.path().extension() != ".h" && source.path().extension() != ".cpp")
                    continue;
                if (!source.exists()) // the link with which Emacs marks an unsaved file
                    continue;
                for (const std::string& each : LinesOf(source.path())) {
                    if (!each.starts_with(include))
                        continue;
                    const std::string included =
                        each.substr(include.size(), each.rfind('"') - include.size());
                    const bool isOwn =
                        ("src/" + included).starts_with(folder) || included.starts_with(folder);
                    const bool isNamed =
                        std::any_of(named.begin(), named.end(), [&](const std::string& room) {
                            return included == room || included.starts_with(room + "/");
                        });
                    EXPECT_TRUE(isOwn || included == "engine/Common.h" || isNamed != areForbidden)
                        << source.path() << " includes " << included;
                    ++includes;
                }
            }
    }
    EXPECT_GT(includes, 0);
}

} // namespace
