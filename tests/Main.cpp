// Every test program stores its files in a folder of its own, never in the player's.
#include "engine/data/StoredFiles.h"

#include <gtest/gtest.h>
#include <unistd.h>

#ifdef __SANITIZE_ADDRESS__
// The picture's driver keeps a little for itself. Never unloaded, its leaks still bear its name.
extern "C" int dlclose(void*)
{
    return 0;
}
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:_dri.so\nleak:libgallium\nleak:libLLVM\nleak:libEGL\nleak:libGLX\n";
}
#endif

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
