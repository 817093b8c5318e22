#include "services/voice/VoiceOutput.h"
#include "services/voice/VoiceInput.h"
#include "tests/services/Speaking.h"

#include <gtest/gtest.h>

namespace {

// Sends speech over a simulated connection, and returns what is heard at its end. `delay` returns a packet's
// delay in ms; packets never overtake each other. `pace` is the speed of the receiver's clock, relative to
// the sender's.
Sound Transmit(const Sound& said, const std::function<double(double sent)>& delay, double pace = 1.0)
{
    VoiceInput input;
    VoiceOutput output;
    input.CollectPackets(true);
    std::deque<std::pair<double, VoiceInput::Packet>> line;
    Sound heard;
    VoiceFrame sound;
    double arrival = 0.0;
    for (double now = 0.0, nextPlayed = 0.0; now < double(said.size()) * 1000.0 / VoiceRate; ++now) {
        const size_t at = size_t(now) * VoiceRate / 1000;
        if (int(now) % 20 == 0 && at + sound.size() <= said.size()) {
            std::copy_n(said.begin() + long(at), sound.size(), sound.begin());
            input.AddSound(sound);
            for (VoiceInput::Packet& packet : input.TakePackets()) {
                arrival = std::max(arrival, now + delay(now));
                line.emplace_back(arrival, std::move(packet));
            }
        }
        for (; !line.empty() && line.front().first <= now; line.pop_front())
            output.AddPacket("7", line.front().second.index, line.front().second.sound);
        for (; nextPlayed <= now; nextPlayed += 20.0 / pace) {
            output.Fill(sound);
            heard.insert(heard.end(), sound.begin(), sound.end());
        }
    }
    return heard;
}

// Compares each syllable on its own, since the pauses between them may change a little.
void ExpectSyllables(const Sound& said, const Sound& heard, double from, double pace = 1.0)
{
    constexpr double Syllable = 1.0 / 3.0, Next = 2.0 / 3.0;
    auto part = [](const Sound& sound, double begin, double end) {
        return Sound(sound.begin() + long(begin * VoiceRate), sound.begin() + long(end * VoiceRate));
    };
    for (; from + Next < double(said.size()) / VoiceRate; from += Next) {
        const Likeness syllable =
            Compare(part(said, from, from + Syllable), part(heard, from * pace, (from + Next) * pace));
        EXPECT_GT(syllable.likeness, 0.95f) << from;
        EXPECT_LT(syllable.delay, 120.0f) << from;
    }
}

} // namespace

TEST(VoiceOutput, PlaysSmoothlyDespiteJitter)
{
    const Sound said = Speak(6);
    auto uneven = [](double sent) { return int(sent) / 100 % 2 ? 50.0 : 10.0; };
    ExpectSyllables(said, Transmit(said, uneven), 0);
}

TEST(VoiceOutput, RecoversFromAnInterruption)
{
    const Sound said = Speak(4);
    auto interrupted = [](double sent) { return sent > 700 && sent < 900 ? 900 - sent : 10.0; };
    ExpectSyllables(said, Transmit(said, interrupted), 2);
}

TEST(VoiceOutput, ToleratesDifferentClockSpeeds)
{
    const Sound said = Speak(12);
    for (double pace : {0.98, 1.02})
        ExpectSyllables(said, Transmit(said, [](double) { return 10.0; }, pace), 2, pace);
}

// A forged clip of empty packets is small, but would delay all later clips for most of an hour.
TEST(VoiceClips, AreCutAtTheLongestLengthThatCanBeRecorded)
{
    VoiceClip forged;
    for (size_t i = 0; i < 10 * VoiceClip::MaxPackets; ++i)
        forged.Add("");
    VoiceOutput output;
    output.Play(std::move(forged));
    VoiceFrame sound;
    for (size_t i = 0; i <= VoiceClip::MaxPackets; ++i)
        output.Fill(sound);
    EXPECT_FALSE(output.IsPlaying());
}
