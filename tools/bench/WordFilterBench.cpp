// Filtering a chat line of 50 letters must take less than 20 µs, whatever the line contains.
#include "tools/bench/Bench.h"

#include "services/SensitiveCfg.h"
#include "tests/Content.h"

namespace {

void ChatLine(benchmark::State& state, const std::string& piece)
{
    UseGameContent();
    SensitiveCfg::Init();
    std::string line;
    for (int i = 0; i < 10; ++i)
        line += piece; // of five letters
    for (auto _ : state)
        benchmark::DoNotOptimize(SensitiveCfg::SensitiveCheck(line));
}
BENCHMARK_CAPTURE(ChatLine, harmless, "hello")->Name("Word filter, a harmless line (at most 20 us)");
BENCHMARK_CAPTURE(ChatLine, nearly, "臭猪脑臭鼻")
    ->Name("Word filter, a line full of censored words (at most 20 us)");

} // namespace
