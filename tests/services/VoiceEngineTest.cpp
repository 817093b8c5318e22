#include "services/voice/VoiceEngine.h"
#include "engine/data/StoredFiles.h"
#include "online/LoginHelper.h"
#include "online/ServerConnection.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/messages/VoiceMessages.h"
#include "server/Server.h"
#include "services/voice/VoiceBridge.h"
#include "services/voice/VoiceChatMgr.h"
#include "services/voice/VoiceInput.h"
#include "services/voice/VoiceOutput.h"
#include "tests/services/Speaking.h"
#include "tools/link/Built.h"

#include <gtest/gtest.h>

namespace {

// Another player's client.
class Friend : public Connection {
public:
    VoiceInput input;
    VoiceOutput output;
    G2C_GateTeamInvite invitation;
    G2C_VoiceMsg clip;

protected:
    void OnMessage(const MessageKind& kind, const void* message) override
    {
        if (kind.opcode == G2C_GateTeamInvite::opcode)
            invitation = *static_cast<const G2C_GateTeamInvite*>(message);
        if (kind.opcode == G2C_VoiceMsg::opcode)
            clip = *static_cast<const G2C_VoiceMsg*>(message);
        if (kind.opcode == G2C_Voice::opcode) {
            const auto& voice = *static_cast<const G2C_Voice*>(message);
            output.AddPacket(std::to_string(voice.AccountID), voice.Index, voice.Sound);
        }
    }
};

// Our client and a friend's, connected by a server, all in simulated time.
class VoiceEngineTest : public testing::Test {
protected:
    VoiceEngineTest() : server(ServerSettings())
    {
        LoginHelper::gate = std::make_shared<ServerConnection>();
        me = Login(LoginHelper::gate, "me");
        other = std::make_shared<Friend>();
        other->input.CollectPackets(true);
        otherId = Login(other, "friend");

        auto ownMicrophone = std::make_unique<FakeDevice>(), ownSpeaker = std::make_unique<FakeDevice>();
        microphone = ownMicrophone.get();
        speaker = ownSpeaker.get();
        engine.SetDevices(std::move(ownMicrophone), std::move(ownSpeaker));
        engine.onEntered = [this](bool isEntered) { events += isEntered ? "entered " : "outside "; };
        engine.onSpeaking = [this](const std::string& userId, bool isSpeaking) {
            events += userId == otherId ? (isSpeaking ? "speaks " : "stops ") : "who? ";
        };
    }
    ~VoiceEngineTest() override { LoginHelper::Dispose(); }

    // Brings both players into one party and into its voice room.
    void EnterOneRoom()
    {
        LoginHelper::gate->Send(C2G_GateTeamInviteOther{std::stoll(otherId), int(MatchmakingType::Ranked)});
        PassMessages();
        const G2C_GateTeamInvite& invitation = other->invitation;
        other->Call<G2C_JoinTeamAck>(C2G_JoinTeamReq{{}, invitation.GateTeamActorID, invitation.Key});
        PassMessages();
        other->Call<G2C_EnterVoiceRoom_Ack>(C2G_EnterVoiceRoom_Req{{}, me});
        engine.EnterRoom(me);
        Run(0.1);
        ASSERT_EQ(std::exchange(events, ""), "entered ");
    }

    // Runs the clients and the server, while this client's player says `mine` and the other one `others`.
    void Run(double seconds, const Sound& mine = {}, const Sound& others = {})
    {
        constexpr int TicksPerSecond = 300, PerSound = 6, PerFrame = 5;
        heardHere.clear();
        heardThere.clear();
        for (int tick = 0; tick < int(seconds * TicksPerSecond); ++tick) {
            if (tick % PerSound == 0)
                PassSound(mine, others);
            if (tick % PerFrame == 0) {
                for (const VoiceInput::Packet& packet : other->input.TakePackets())
                    other->Send(C2G_Voice{packet.index, packet.sound});
                world.Frame(1.0 / 60.0);
                server.Update(server.now + 1.0 / 60.0);
                PassMessages();
            }
        }
    }

    World world;
    Server server;
    VoiceEngine& engine = world.Get<VoiceEngine>();
    FakeDevice *microphone, *speaker;
    std::shared_ptr<Friend> other;
    std::string me, otherId, events;
    Sound heardHere, heardThere;

private:
    static Settings ServerSettings()
    {
        Settings settings;
        settings.data = StoredFiles::Folder() / "server";
        settings.clientConfig = Built::ClientConfig;
        return settings;
    }

    // Returns the account's id.
    std::string Login(const std::shared_ptr<Connection>& client, const char* device)
    {
        lines.push_back({client, server.OpenGate()});
        std::string account;
        server.accounts.Open(device, [&](const Account& known) {
            account = std::to_string(known.id);
            client->Call<G2C_LoginGate>(C2G_LoginGate{{}, server.MakeKey(known.id)});
        });
        server.store.Finish();
        PassMessages();
        return account;
    }

    void PassMessages()
    {
        for (int way = 0; way < 4; ++way)
            for (auto& [client, gate] : lines)
                for (auto [from, to] : {std::pair(client, gate), std::pair(gate, client)})
                    if (const std::string bytes = std::exchange(from->outgoing, {}); to->IsOpen())
                        to->Receive(bytes);
    }

    std::vector<std::pair<std::shared_ptr<Line>, std::shared_ptr<Line>>>
        lines; // the client's and the server's end of each connection

    void PassSound(const Sound& mine, const Sound& others)
    {
        VoiceFrame sound;
        const size_t at = heardThere.size();
        auto take = [&](const Sound& from) {
            sound.fill(0);
            if (at < from.size())
                std::copy_n(from.begin() + long(at), std::min(sound.size(), from.size() - at), sound.begin());
        };
        take(mine);
        if (microphone && microphone->isOn)
            microphone->process(sound);
        take(others);
        other->input.AddSound(sound);
        sound.fill(0);
        if (speaker && speaker->isOn)
            speaker->process(sound);
        heardHere.insert(heardHere.end(), sound.begin(), sound.end());
        other->output.Fill(sound);
        heardThere.insert(heardThere.end(), sound.begin(), sound.end());
    }
};

} // namespace

TEST_F(VoiceEngineTest, PlayersHearEachOther)
{
    EnterOneRoom();
    EXPECT_FALSE(microphone->isOn || speaker->isOn) << "both devices must be off at first";
    engine.EnableMic(true);
    engine.EnableSpeaker(true);
    const Sound mine = Speak(3, 0), others = Speak(3, 1);
    Run(3.5, mine, others);
    const Likeness there = Compare(mine, heardThere), here = Compare(others, heardHere);
    EXPECT_GT(there.likeness, 0.9f);
    EXPECT_GT(here.likeness, 0.9f);
    EXPECT_LT(there.delay, 100.0f)
        << "the delay must be short, since the connection and the devices add theirs";
    EXPECT_LT(here.delay, 100.0f);
    EXPECT_LT(Compare(mine, heardHere).likeness, 0.3f) << "players must not hear themselves";
}

TEST_F(VoiceEngineTest, SwitchesAndBlocksTakeEffectAtOnce)
{
    EnterOneRoom();
    engine.EnableMic(true);
    engine.EnableSpeaker(true);
    const Sound speech = Speak(1);
    auto isHeardThere = [&] {
        Run(0.2); // lets earlier speech fade out
        Run(1, speech);
        return IsLoud(heardThere);
    };
    auto isHeardHere = [&] {
        Run(1, {}, speech);
        return IsLoud(heardHere);
    };
    EXPECT_TRUE(isHeardThere() && isHeardHere());
    Run(0.2, speech);
    EXPECT_GT(engine.GetMicLevel(), 30);

    engine.EnableMic(false);
    EXPECT_FALSE(microphone->isOn);
    EXPECT_FALSE(isHeardThere());
    EXPECT_EQ(engine.GetMicLevel(), 0);
    engine.Block(otherId);
    EXPECT_FALSE(isHeardHere());
    engine.Unblock(otherId);
    EXPECT_TRUE(isHeardHere());
    engine.EnableSpeaker(false);
    EXPECT_FALSE(speaker->isOn);
    engine.EnableSpeaker(true);
    engine.EnableMic(true);
    EXPECT_TRUE(isHeardThere() && isHeardHere());

    engine.Suspend(true);
    EXPECT_FALSE(microphone->isOn || speaker->isOn);
    engine.Suspend(false);
    EXPECT_TRUE(microphone->isOn && speaker->isOn);
    engine.ExitRoom();
    EXPECT_FALSE(microphone->isOn || speaker->isOn || engine.IsRoomEntered());
    EXPECT_FALSE(isHeardThere() || isHeardHere());
}

TEST_F(VoiceEngineTest, ReportsWhoSpeaks)
{
    EnterOneRoom();
    engine.EnableSpeaker(true);
    Run(1);
    EXPECT_EQ(events, "") << "silence must not count as speech";
    Run(0.5, {}, Speak(0.5, 1));
    EXPECT_EQ(events, "speaks ");
    Run(1);
    EXPECT_EQ(events, "speaks stops ");
    Run(0.5, {}, Speak(0.5, 1));
    engine.EnableSpeaker(false);
    Run(0.1);
    EXPECT_EQ(events, "speaks stops speaks stops ");
}

TEST_F(VoiceEngineTest, ReportsRefusedRoomsAndLostConnections)
{
    engine.EnterRoom("99");
    EXPECT_EQ(events, "") << "the callback must not run within the call";
    Run(0.1);
    EXPECT_EQ(std::exchange(events, ""), "outside ");
    EnterOneRoom();
    LoginHelper::gate->Close();
    Run(0.1);
    EXPECT_EQ(std::exchange(events, ""), "outside ");
    EXPECT_FALSE(engine.IsRoomEntered());
    LoginHelper::Dispose();
    engine.EnterRoom("1");
    EXPECT_EQ(events, "");
    Run(0.1);
    EXPECT_EQ(events, "outside ");
}

TEST_F(VoiceEngineTest, ClipsAreRecordedSentAndPlayed)
{
    EnterOneRoom();
    std::string results, file, fileId;
    auto note = [&](bool isDone, const std::string& path, const std::string& id) {
        results += isDone ? "done " : "failed ";
        file = path;
        fileId = id;
    };
    const std::string recorded = StoredFiles::Folder() / "1.clip", fetched = StoredFiles::Folder() / "2.clip";
    const Sound speech = Speak(3);
    EXPECT_TRUE(engine.StartRecording(recorded, note));
    EXPECT_FALSE(engine.StartRecording(recorded, note)) << "only one recording can run at a time";
    Run(3, speech);
    EXPECT_FALSE(IsLoud(heardThere)) << "a recording must not be sent live";
    engine.StopRecording();
    EXPECT_FALSE(microphone->isOn);
    EXPECT_EQ(results, "") << "the callback must not run within the call";
    Run(0.1);
    EXPECT_EQ(std::exchange(results, ""), "done ");

    engine.Upload(file, note);
    Run(0.2);
    EXPECT_EQ(std::exchange(results, ""), "done ");
    engine.Download(fileId, fetched, note);
    Run(0.2);
    EXPECT_EQ(std::exchange(results, ""), "failed ")
        << "a clip must not be available before it is sent to a room";
    LoginHelper::gate->Send(C2G_VoiceMsg{me, fileId});
    Run(0.1);
    EXPECT_EQ(other->clip.FileId, fileId);
    engine.Download(fileId, fetched, note);
    Run(0.2);
    EXPECT_EQ(std::exchange(results, ""), "done ");

    engine.Play(fetched, note);
    Run(0.1);
    EXPECT_EQ(std::exchange(results, ""), "failed ") << "a clip must not be played while the speaker is off";
    engine.EnableSpeaker(true);
    engine.Play(fetched, note);
    Run(3.2);
    EXPECT_EQ(std::exchange(results, ""), "done ");
    EXPECT_GT(Compare(speech, heardHere).likeness, 0.9f);

    engine.Play(fetched, note);
    engine.EnableSpeaker(false);
    Run(0.1);
    EXPECT_EQ(std::exchange(results, ""), "failed ");
}

TEST_F(VoiceEngineTest, FailedClipOperationsAreReported)
{
    int failures = 0;
    auto count = [&](bool isDone, const std::string&, const std::string&) { failures += !isDone; };
    const std::string file = StoredFiles::Folder() / "damaged.clip";
    StoredFiles::Write(file, "no clip");
    engine.EnableSpeaker(true);
    engine.Play(file, count);
    engine.Play("/nowhere/1.clip", count);
    engine.Upload("/nowhere/1.clip", count);
    engine.StartRecording("/nowhere/1.clip", count);
    Run(0.5);
    engine.StopRecording();
    Run(0.1);
    EXPECT_EQ(std::exchange(failures, 0), 4);

    // Devices that the system lists, but can't open.
    microphone->hasFailed = speaker->hasFailed = true;
    StoredFiles::Write(file, VoiceClip::Signature);
    EXPECT_TRUE(engine.StartRecording(file, count));
    engine.Play(file, count);
    world.Frame(0.1);
    world.Frame(0.1);
    EXPECT_EQ(std::exchange(failures, 0), 2);

    engine.Upload(file, count);
    engine.Download("1", file, count);
    LoginHelper::Dispose(); // before the replies arrive
    engine.Upload(file, count);
    engine.Download("1", file, count);
    Run(0.1);
    EXPECT_EQ(failures, 4);
}

TEST_F(VoiceEngineTest, DoesNothingWithoutDevices)
{
    engine.SetDevices(nullptr, nullptr);
    microphone = speaker = nullptr;
    engine.EnableMic(true);
    engine.EnableSpeaker(true);
    EnterOneRoom();
    EXPECT_FALSE(engine.StartRecording("1.clip", {}));
    engine.Play("1.clip", {});
    other->Send(C2G_Voice{1, "?"});
    Run(0.1);
    EXPECT_EQ(engine.GetMicLevel(), 0);
    EXPECT_EQ(events, "");
}

TEST_F(VoiceEngineTest, IsAvailableThroughThePhonesBridge)
{
    EnterOneRoom();
    VoiceBridge::Register(world);
    PhoneClass& bridge = *world.Get<Phone>().FindClass("com.qorvane.voice.VoiceChatBridge");
    auto& listener = GameObject::Create("VoiceChatMgr").Add<VoiceChatMgr>();
    std::string heard;
    for (const char* message : {"OnHasAudio", "OnNoAudio"})
        world.Get<Phone>().Receive(listener, message, [&heard, message](const std::string& userId) {
            heard += message + (" " + userId) + "\n";
        });

    bridge.CallStatic("init", {PhoneActivity(), "0", "url"});
    bridge.CallStatic("enterRoom", {me, me});
    bridge.CallStatic("enableMic", {true});
    bridge.CallStatic("enableSpeaker", {true});
    EXPECT_EQ(bridge.CallStatic("isRoomEntered"), PhoneValue(false));
    Run(0.1);
    EXPECT_EQ(bridge.CallStatic("isRoomEntered"), PhoneValue(true));
    const Sound speech = Speak(1);
    Run(0.9, speech, speech);
    EXPECT_GT(std::get<int>(bridge.CallStatic("getMicLevel")), 0);
    EXPECT_TRUE(IsLoud(heardThere));
    bridge.CallStatic("mute", {true});
    EXPECT_FALSE(microphone->isOn);
    bridge.CallStatic("addAudioBlackList", {otherId});
    Run(1, {}, speech);
    EXPECT_FALSE(IsLoud(heardHere));
    EXPECT_EQ(heard, "OnHasAudio " + otherId + "\nOnNoAudio " + otherId + "\n");
    bridge.CallStatic("removeAudioBlackList", {otherId});
    Run(1, {}, speech);
    EXPECT_TRUE(IsLoud(heardHere));
    bridge.CallStatic("stop");
    EXPECT_FALSE(speaker->isOn);
    bridge.CallStatic("start");
    EXPECT_TRUE(speaker->isOn);
    bridge.CallStatic("exitRoom");
    EXPECT_FALSE(speaker->isOn);
    EXPECT_THROW(bridge.CallStatic("enterRoom", {true}), std::exception);
}
