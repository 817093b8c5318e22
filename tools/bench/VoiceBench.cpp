// Measures the voice chat: the cost of talking, and of hearing the five others of a full room at once; and
// the delay from the microphone through the real server to another client, which sends the voice back, and to
// the speaker.
#include "tools/bench/Bench.h"

#include "engine/data/StoredFiles.h"
#include "online/LoginHelper.h"
#include "online/ServerConnection.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/messages/VoiceMessages.h"
#include "protocol/Network.h"
#include "services/voice/SystemVoiceDevice.h"
#include "services/voice/VoiceEngine.h"
#include "services/voice/VoiceInput.h"
#include "services/voice/VoiceOutput.h"
#include "tests/services/Speaking.h"
#include "tools/link/Built.h"
#include "tools/link/ServerProgram.h"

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
        input.CollectPackets(true);
        VoiceFrame sound;
        for (size_t at = 0; at + sound.size() <= speech.size(); at += sound.size()) {
            const std::clock_t begin = std::clock();
            std::copy_n(speech.begin() + long(at), sound.size(), sound.begin());
            input.AddSound(sound);
            const std::vector<VoiceInput::Packet> packets = input.TakePackets();
            const std::clock_t middle = std::clock();
            for (const VoiceInput::Packet& packet : packets) {
                for (int i = 0; i < Others; ++i)
                    output.AddPacket(std::to_string(i), packet.index, packet.sound);
                bytes += double(packet.sound.size());
            }
            output.Fill(sound);
            talking += middle - begin;
            hearing += std::clock() - middle;
        }
        spoken += Seconds;
    }
    state.counters["% of a core to talk (at most 3)"] = double(talking) / CLOCKS_PER_SEC / spoken * 100.0;
    state.counters["% to hear five"] = double(hearing) / CLOCKS_PER_SEC / spoken * 100.0;
    state.counters["kbit/s"] = bytes * 8.0 / 1000.0 / spoken;
}
BENCHMARK(Talking)->Name("voice chat of a full room")->Iterations(3)->Unit(benchmark::kMillisecond);

double Now()
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

// The sound that passed through a device, and when.
struct Passed {
    std::vector<double> times; // of each frame, in ms
    Sound sound;
};

class NotedDevice : public SystemVoiceDevice {
public:
    NotedDevice(Kind kind, Passed& into) : SystemVoiceDevice(kind), passed(into) {}
    void Switch(bool isOn) override
    {
        if (passed.times.empty() && isOn)
            process = [this, passOn = process](VoiceFrame& frame) {
                passed.times.push_back(Now());
                passOn(frame);
                passed.sound.insert(passed.sound.end(), frame.begin(), frame.end());
            };
        SystemVoiceDevice::Switch(isOn);
    }

private:
    Passed& passed;
};

// Returns the delay of each syllable, in ms, and how similar it is to the original.
std::vector<Likeness> Measure(const Passed& spoken, const Passed& heard)
{
    constexpr size_t Syllable = VoiceFramesPerSecond / 3, Size = VoiceFrame().size();
    std::vector<Likeness> all;
    for (size_t i = 0; i + Syllable <= spoken.times.size(); i += Syllable) {
        const Sound said(spoken.sound.begin() + long(i * Size),
                         spoken.sound.begin() + long((i + Syllable) * Size));
        const double begun = spoken.times[i] - 1000.0 / VoiceFramesPerSecond;
        const auto later = std::lower_bound(heard.times.begin(), heard.times.end(), begun);
        const auto from = later - heard.times.begin();
        if (!IsLoud(said) || heard.times.size() - size_t(from) < 2 * Syllable)
            continue;
        all.push_back(Compare(said, Sound(heard.sound.begin() + from * long(Size), heard.sound.end())));
        all.back().delay += float(*later - begun);
    }
    return all;
}

// A client that accepts every invitation and sends back all voice that it receives.
class Echo : public Connection {
protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        if (kind.opcode == G2C_GateTeamInvite::opcode) {
            const auto& call = *static_cast<const G2C_GateTeamInvite*>(message);
            Call<G2C_JoinTeamAck>(C2G_JoinTeamReq{{}, call.GateTeamActorID, call.Key});
            Call<G2C_EnterVoiceRoom_Ack>(C2G_EnterVoiceRoom_Req{{}, std::to_string(call.SenderAccountID)});
        }
        if (kind.opcode == G2C_Voice::opcode) {
            const auto& voice = *static_cast<const G2C_Voice*>(message);
            Send(C2G_Voice{voice.Index, voice.Sound});
        }
    }
};

class VoiceLine {
public:
    VoiceLine()
        : server(Built::Server, {"--data", stored.folder / "server", "--clientConfig", Built::ClientConfig})
    {}
    ~VoiceLine() { LoginHelper::Dispose(); }

    // Returns the id of the account.
    int64_t Login(const std::shared_ptr<Connection>& client, const char* device)
    {
        int64_t account = 0;
        auto login = std::make_shared<ServerConnection>();
        network.Connect(login, server.login);
        login->Call<R2C_Login>(C2R_Login{{}, 2.23f, device, ""}, [&](const R2C_Login* reply) {
            network.Connect(client, server.gate);
            client->Call<G2C_LoginGate>(C2G_LoginGate{{}, reply->Key},
                                        [&](const G2C_LoginGate* entered) { account = entered->UserId; });
        });
        while (!account)
            Frame();
        return account;
    }
    void RunFor(double ms)
    {
        for (const double end = Now() + ms; Now() < end;)
            Frame();
    }
    void Frame()
    {
        network.PollUntil(std::chrono::steady_clock::now() + std::chrono::microseconds(16667));
        world.Frame(1.0 / 60.0);
        network.Flush();
    }

    StoredFiles::TemporaryStorage stored;
    ServerProgram server;
    Network network;
    World world;
};

void RoundTrip(benchmark::State& state)
{
    VoiceLine line;
    const Sound said = Speak(8);
    const std::string file = line.stored.folder / "said.raw";
    StoredFiles::Write(file, {reinterpret_cast<const char*>(said.data()), said.size() * sizeof(said[0])});
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILEIN", file.c_str(), 1);
    setenv("SDL_DISKAUDIOFILE", "/dev/null", 1);

    for (auto _ : state) {
        LoginHelper::gate = std::make_shared<ServerConnection>();
        const int64_t me = line.Login(LoginHelper::gate, "me");
        LoginHelper::gate->Send(C2G_GateTeamInviteOther{line.Login(std::make_shared<Echo>(), "echo"),
                                                        int(MatchmakingType::Normal)});
        line.RunFor(200); // until the echo client has joined

        Passed spoken, heard;
        VoiceEngine& engine = line.world.Get<VoiceEngine>();
        using Kind = SystemVoiceDevice::Kind;
        engine.SetDevices(std::make_unique<NotedDevice>(Kind::Microphone, spoken),
                          std::make_unique<NotedDevice>(Kind::Speaker, heard));
        engine.EnterRoom(std::to_string(me));
        engine.EnableMic(true);
        engine.EnableSpeaker(true);
        line.RunFor(6000);
        engine.SetDevices(nullptr, nullptr);

        double longest = 0.0, likeness = 0.0;
        const std::vector<Likeness> syllables = Measure(spoken, heard);
        for (const Likeness& syllable : syllables) {
            longest = std::max(longest, double(syllable.delay));
            likeness += double(syllable.likeness) / double(syllables.size());
        }
        state.counters["longest delay, ms"] = longest;
        state.counters["similarity to the original"] = likeness;
    }
}
BENCHMARK(RoundTrip)
    ->Name("voice to another client and back, at most 200 ms")
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

} // namespace
