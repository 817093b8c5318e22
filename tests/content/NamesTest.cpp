// Checks that class names are unique. If two classes shared a name, the program would still link, but one of
// them would get the other's functions.
#include "engine/data/ContentSources.h"

#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <regex>

namespace {

TEST(TypeNames, AreUniqueInTheGameAndItsServer)
{
    const std::regex opens(R"((class|struct|enum class) (\w+)( final)?( : [^;]*)?( \{.*)?)");
    const std::filesystem::path root = FindContentFolder().parent_path();
    std::map<std::string, std::string> places;
    for (const char* folder : {"src", "server"}) {
        for (auto& file : std::filesystem::recursive_directory_iterator(root / folder)) {
            if (file.path().extension() != ".h" && file.path().extension() != ".cpp")
                continue;
            std::ifstream lines(file.path());
            bool isInNamespace = false; // skipped: local to a file, or in a named namespace
            std::smatch found;
            for (std::string line; std::getline(lines, line);) {
                if (line.starts_with("namespace") || line.starts_with("} // namespace"))
                    isInNamespace = line.starts_with("namespace");
                else if (!isInNamespace && std::regex_match(line, found, opens)) {
                    auto [known, isNew] = places.emplace(found[2], file.path().string());
                    EXPECT_TRUE(isNew) << found[2] << " in " << file.path() << " and " << known->second;
                }
            }
        }
    }
    EXPECT_GT(places.size(), 100u);
}

} // namespace
