// Checks that no program has two classes with the same name. The linker would keep only one version of each
// function for both, and neither it nor the compiler would warn.
#include "engine/data/ContentSources.h"

#include <gtest/gtest.h>

#include <fmt/ranges.h>
#include <fstream>
#include <map>

namespace {

using Places = std::map<std::string, std::vector<std::string>>; // the files that define each class

// Returns the name of the class that the line defines or declares, such as
// `class [[nodiscard]] Sequence {`, `struct Device::Parts {` or `class Player : public Actor {`.
std::string ClassIn(std::string_view line)
{
    line.remove_prefix(line.find(' ') + 1);
    if (line.starts_with("[["))
        line.remove_prefix(line.find("]] ") + 3);
    return std::string(line.substr(0, line.find_first_of(" ;{")));
}

// Relies on the formatter: the content of a namespace isn't indented, and a comment at its end names it.
void Read(const std::filesystem::path& file, const std::string& name, Places& places)
{
    std::vector<std::string> inside;
    std::ifstream lines(file);
    for (std::string line, before; std::getline(lines, line); before = line) {
        if (line.starts_with("namespace ") && line.ends_with('{')) {
            inside.push_back(line.substr(10, line.size() - 11));
        } else if (line.starts_with('}') && line.find("// namespace") != std::string::npos) {
            inside.pop_back();
        } else if (line.starts_with("class ") || line.starts_with("struct ")) {
            const std::string type = ClassIn(line);
            const bool isDefined = !line.ends_with(';') || line.find('{') != std::string::npos;
            const bool isHidden = std::find(inside.begin(), inside.end(), "") != inside.end();
            if (isDefined && !isHidden && type.find('<') == std::string::npos)
                places[fmt::format("{}::{}", fmt::join(inside, "::"), type)].push_back(name);
        }
    }
}

Places Read(const std::vector<std::string>& folders)
{
    const std::filesystem::path root = FindContentFolder().parent_path();
    Places places;
    for (const std::string& folder : folders)
        for (auto& entry : std::filesystem::recursive_directory_iterator(root / folder))
            if (const auto kind = entry.path().extension(); kind == ".h" || kind == ".cpp")
                Read(entry.path(), entry.path().lexically_relative(root).generic_string(), places);
    return places;
}

TEST(Classes, HaveUniqueNamesInEachProgram)
{
    const Places game = Read({"src", "server"}), server = Read({"server", "src/engine/data", "src/protocol"});
    EXPECT_GT(game.size(), 500u);
    const auto check = [](const Places& program) {
        for (auto& [type, files] : program)
            EXPECT_EQ(files.size(), 1u)
                << fmt::format("{} is defined in {}", type, fmt::join(files, " and "));
    };
    check(game);
    for (const std::string above : {"tests", "tools"})
        for (auto& entry : std::filesystem::directory_iterator(FindContentFolder().parent_path() / above)) {
            if (!entry.is_directory())
                continue;
            const std::string folder = above + "/" + entry.path().filename().string();
            const bool isWithoutGame = folder == "tests/server" || folder == "tests/protocol";
            Places program = Read({folder});
            for (auto& [type, files] : program) {
                const Places& others = isWithoutGame ? server : game;
                if (auto known = others.find(type); known != others.end())
                    files.insert(files.end(), known->second.begin(), known->second.end());
            }
            check(program);
        }
}

} // namespace
