// Collects the mixer's output for a .wav file, and measures how loud a phone would play it.
#pragma once

#include "tools/listen/Loudness.h"

#include <cstdio>
#include <filesystem>
#include <fstream>

class Recording {
public:
    explicit Recording(std::string called) : name(std::move(called)) {}

    void Add(const std::vector<float>& heard) // samples of the left and right channel in turn
    {
        for (float sample : heard) {
            stereo.push_back(int16_t(std::lround(std::clamp(sample, -1.0f, 1.0f) * 32767.0f)));
            peak = std::max(peak, std::abs(sample));
            if (stereo.size() % 2 == 0)
                loudness.Hear((left + sample) * 0.5f);
            left = sample;
        }
    }

    bool Save(const std::filesystem::path& folder) const
    {
        const uint32_t bytes = uint32_t(stereo.size() * 2), rate = Synth::Rate;
        const uint32_t head[] = {0x46464952, 36 + bytes, 0x45564157,   0x20746d66, 16,   2 << 16 | 1,
                                 rate,       rate * 4,   16 << 16 | 4, 0x61746164, bytes};
        std::ofstream file(folder / (name + ".wav"), std::ios::binary);
        file.write(reinterpret_cast<const char*>(head), sizeof head);
        file.write(reinterpret_cast<const char*>(stereo.data()), bytes);
        if (!file.flush()) {
            std::fprintf(stderr, "Can't write %s\n", (folder / (name + ".wav")).c_str());
            return false;
        }
        fmt::print("{:<40}{:6.1f} s  peak {:4.2f}  phone {:5.1f} dB\n", name,
                   float(stereo.size()) / 2.0f / float(rate), peak,
                   10.0f * std::log10(std::max(loudness.phone, 1e-9f)));
        return true;
    }

private:
    std::string name;
    std::vector<int16_t> stereo;
    Loudness loudness;
    float left = 0.0f, peak = 0.0f;
};
