// Every test program stores its files in a folder of its own, never in the player's.
#include "engine/data/StoredFiles.h"

#include <gtest/gtest.h>
#include <unistd.h>

int main(int count, char** words)
{
    testing::InitGoogleTest(&count, words);
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / fmt::format("quillatrove_tests_{}", getpid());
    StoredFiles::SetFolder(folder);
    int result = RUN_ALL_TESTS();
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    return result;
}
