// Every test program stores its files in a folder of its own, never in the player's.
#include "engine/data/StoredFiles.h"

#include <gtest/gtest.h>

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
    StoredFiles::ForThisRun stored;
    return RUN_ALL_TESTS();
}
