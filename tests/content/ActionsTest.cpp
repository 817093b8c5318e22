// Checks that the content defines all input actions that the code asks for. An undefined one would silently
// do nothing.
#include "engine/data/ContentSources.h"

#include <gtest/gtest.h>

#include <fstream>
#include <regex>
#include <set>

TEST(Actions, UsedByTheCodeAreDefinedInTheContent)
{
    ContentSources sources;
    sources.ReadFolder(FindContentFolder());
    std::set<std::string> known;
    for (const auto& entry : sources.Resolve())
        if (entry.kind == "action")
            known.insert(entry.name);

    const std::regex asks(R"re((?:GetAxis|GetButton\w*|GetShortPress|WasPressed)\(\s*"([^"]+)")re");
    size_t asked = 0;
    for (const auto& file :
         std::filesystem::recursive_directory_iterator(FindContentFolder().parent_path() / "src")) {
        if (file.path().extension() != ".cpp")
            continue;
        std::ifstream in(file.path());
        const std::string text{std::istreambuf_iterator<char>(in), {}};
        for (std::sregex_iterator at(text.begin(), text.end(), asks), end; at != end; ++at, ++asked)
            EXPECT_TRUE(known.contains((*at)[1])) << (*at)[1] << " in " << file.path().filename();
    }
    EXPECT_GT(asked, 10u);
}
