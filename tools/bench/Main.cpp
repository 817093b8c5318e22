#include "tools/bench/Bench.h"

#include "engine/data/Log.h"

int main(int count, char** words)
{
    Log::SetMinimumLevel(Log::Level::Error);
    benchmark::Initialize(&count, words);
    if (benchmark::ReportUnrecognizedArguments(count, words))
        return 2;
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
