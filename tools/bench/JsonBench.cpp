// Reading a record with 100,000 members must not take much longer than reading a thousand with a hundred
// each.
#include "tools/bench/Bench.h"

#include "engine/data/Value.h"

#include <ctime>

namespace {

std::string Records(int count, int members)
{
    std::string json = "[";
    for (int i = 0; i < count; ++i) {
        json += i ? ",{" : "{";
        for (int j = 0; j < members; ++j)
            json += fmt::format("{}\"member {}\":{}", j ? "," : "", j, i);
        json += "}";
    }
    return json + "]";
}

double SecondsToRead(const std::string& json)
{
    std::clock_t before = std::clock();
    benchmark::DoNotOptimize(Value::FromJson(json));
    return double(std::clock() - before) / CLOCKS_PER_SEC;
}

void WideRecord(benchmark::State& state)
{
    const std::string wide = Records(1, 100000), narrow = Records(1000, 100);
    double wideSeconds = 0.0, narrowSeconds = 0.0;
    for (auto _ : state) {
        wideSeconds += SecondsToRead(wide);
        narrowSeconds += SecondsToRead(narrow);
    }
    state.counters["time compared to small records (at most 10)"] = wideSeconds / narrowSeconds;
}
BENCHMARK(WideRecord)
    ->Name("JSON: one record of 100,000 members, and 1,000 of 100")
    ->Unit(benchmark::kMillisecond);

} // namespace
