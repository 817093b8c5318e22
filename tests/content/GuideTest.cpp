// What docs/ shows is true: its content is sound beside the game's own, and its code stands in the sources.
#include "engine/data/ContentSources.h"

#include <gtest/gtest.h>

#include <fstream>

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
    std::string examples; // all else is left out, but for its line ends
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

// A piece of code begins with the name of its file, as a comment.
TEST(Guides, ShowCodeThatIsThere)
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

} // namespace
