// What it costs to talk, and to hear the five others of a full room talk at once.
#include "tools/bench/Bench.h"

#include "services/voice/VoiceInput.h"
#include "services/voice/VoiceOutput.h"
#include "tests/services/Speaking.h"

#include <ctime>

namespace {

void Talking(benchmark::State& state)
{
    constexpr int Others = 5;
    constexpr double Seconds = 10.0;
    const Sound speech = Speak(Seconds);
    std::clock_t talking = 0, hearing = 0;
    double bytes = 0.0, spoken = 0.0;
    for (auto _ : state) {
        VoiceInput input;
        VoiceOutput output;
        input.Talk(true);
        VoiceFrame sound;
        for (size_t at = 0; at + sound.size() <= speech.size(); at += sound.size()) {
            const std::clock_t begin = std::clock();
            std::copy_n(speech.begin() + long(at), sound.size(), sound.begin());
            input.Hear(sound);
            const std::vector<VoiceInput::Packet> packets = input.TakePackets();
            const std::clock_t middle = std::clock();
            for (const VoiceInput::Packet& packet : packets) {
                for (int i = 0; i < Others; ++i)
                    output.Hear(std::to_string(i), packet.index, packet.sound);
                bytes += double(packet.sound.size());
            }
            output.Fill(sound);
            talking += middle - begin;
            hearing += std::clock() - middle;
        }
        spoken += Seconds;
    }
    state.counters["% of a core to talk (most 3)"] = double(talking) / CLOCKS_PER_SEC / spoken * 100.0;
    state.counters["% to hear five"] = double(hearing) / CLOCKS_PER_SEC / spoken * 100.0;
    state.counters["kbit/s"] = bytes * 8.0 / 1000.0 / spoken;
}
BENCHMARK(Talking)->Name("voices of a full room")->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace
