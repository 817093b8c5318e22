#include "tools/bench/Bench.h"

#include "engine/data/Log.h"

int main(int count, char** words)
{
    Log::SetMinimumLevel(Log::Level::Error);
    benchmark::Initialize(&count, words);
    if (benchmark::ReportUnrecognizedArguments(count, words))
        return 2;
    const size_t chosen = benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    return chosen > 0 ? 0 : 2; // 0: the filter matches none, which the library has reported
}
