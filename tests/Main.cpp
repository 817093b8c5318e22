// Runs the tests. Each one stores its files in a new temporary folder, never in the user's.
#include "engine/data/StoredFiles.h"

#include <gtest/gtest.h>

#ifdef __SANITIZE_ADDRESS__
// Suppresses the memory leaks of the graphics driver. Libraries are never unloaded, so that the leak checker
// can still name the one that a leak belongs to.
extern "C" int dlclose(void*)
{
    return 0;
}
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:_dri.so\nleak:libgallium\nleak:libLLVM\nleak:libEGL\nleak:libGLX\n";
}
#endif

namespace {

struct OwnFolder : testing::EmptyTestEventListener {
    void OnTestProgramStart(const testing::UnitTest&) override { stored.emplace(); }
    void OnTestStart(const testing::TestInfo&) override { stored.emplace(); }
    void OnTestProgramEnd(const testing::UnitTest&) override { stored.reset(); }

    std::optional<StoredFiles::TemporaryStorage> stored;
};

} // namespace

int main(int count, char** words)
{
    testing::InitGoogleTest(&count, words);
    testing::UnitTest::GetInstance()->listeners().Append(new OwnFolder);
    return RUN_ALL_TESTS();
}
