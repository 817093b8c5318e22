#include "core/GameManager.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "fighters/Player.h"
#include "online/ConfigDyncmicClient.h"
#include "online/MsgListener.h"
#include "online/UserInfo.h"
#include "protocol/messages/VoiceMessages.h"
#include "services/voice/VoiceChatController.h"
#include "services/voice/VoiceChatMgr.h"
#include "services/voice/VoiceSdkHost.h"
#include "tests/core/MatchFixture.h"

#include <fstream>

namespace {

std::string OnOff(bool isOn)
{
    return isOn ? " on" : " off";
}

// A vendor's SDK that records its calls, and answers when the test says so.
struct ScriptedSdk : VoiceSdk {
    explicit ScriptedSdk(std::string& log) : calls(log) {}
    void AddCall(const std::string& line) { calls += line + "\n"; }

    void Start(const std::string&, const std::string&) override {}
    void Poll() override {}
    int Init(const std::string& appId, const std::string& userId) override
    {
        AddCall("init " + appId + " " + userId);
        return initCode;
    }
    int Uninit() override { return 0; }
    std::string MakePermit(int64_t appId, const std::string& roomId, const std::string& userId,
                           const std::string& key) override
    {
        return fmt::format("[{} {} {} {}]", appId, roomId, userId, key);
    }
    void EnterRoom(const std::string& roomId, const std::string& permit) override
    {
        AddCall("enter " + roomId + " " + permit);
    }
    int ExitRoom() override
    {
        AddCall("exit");
        isIn = false;
        return 0;
    }
    bool IsRoomEntered() const override { return isIn; }
    int MicPermission() const override { return 0; }
    void EnableMic(bool isEnabled) override { AddCall("mic" + OnOff(isEnabled)); }
    void EnableSpeaker(bool isEnabled) override { AddCall("speaker" + OnOff(isEnabled)); }
    int MicLevel() const override { return 40; }
    void Block(const std::string& userId) override { AddCall("block " + userId); }
    void Unblock(const std::string& userId) override { AddCall("unblock " + userId); }
    void AllowClips(const std::string& permit) override { AddCall("clips " + permit); }
    int StartRecording(const std::string& path) override
    {
        AddCall("record " + NameOf(path));
        recordingPath = path;
        return hasMicrophone ? 0 : 1;
    }
    void StopRecording() override { AddCall("stop"); }
    int ClipMicLevel() const override { return 60; }
    void Upload(const std::string& path) override { AddCall("upload " + NameOf(path)); }
    void Download(const std::string& fileId, const std::string& path) override
    {
        AddCall("download " + fileId + " " + NameOf(path));
        downloadPath = path;
    }
    void Play(const std::string& path, int) override
    {
        AddCall("play " + NameOf(path));
        playedPath = path;
    }
    void StopPlaying() override {}

    static std::string NameOf(const std::string& path) { return std::filesystem::path(path).filename(); }
    void Entered(int code = 0)
    {
        isIn = code == 0;
        entered.Raise(code, "");
    }

    std::string& calls;
    std::string recordingPath, downloadPath, playedPath;
    bool isIn = false, hasMicrophone = true;
    int initCode = 0;
};

class VoiceRooms : public testing::Test {
protected:
    VoiceRooms() { ConfigDyncmicClient::ins.ChatType = 1; }
    ~VoiceRooms() override
    {
        ConfigDyncmicClient::ins = {};
        VoiceChatController::Close();
        VoiceChatController::enableMicrophone = VoiceChatController::enableSpeaker = true;
    }

    void AddEngine()
    {
        PhoneClass& bridge = world.Get<Phone>().Register("com.qorvane.voice.VoiceChatBridge");
        for (const char* method :
             {"init", "enterRoom", "exitRoom", "enableMic", "enableSpeaker", "mute", "start", "stop"})
            bridge.methods[method] = [this, method](auto& arguments) {
                calls += method;
                for (const PhoneValue& argument : arguments)
                    if (auto* text = std::get_if<std::string>(&argument))
                        calls += " " + *text;
                    else if (auto* flag = std::get_if<bool>(&argument))
                        calls += OnOff(*flag);
                calls += "\n";
                return PhoneValue();
            };
        GameObject::Create("VoiceChatMgr").Add<VoiceChatMgr>();
        world.Run(0.1);
        calls.clear();
    }
    ScriptedSdk& AddSdk(int type = 1)
    {
        ConfigDyncmicClient::ins.ChatSdk = 1;
        ConfigDyncmicClient::ins.ChatType = type;
        auto made = std::make_unique<ScriptedSdk>(calls);
        ScriptedSdk& sdk = *made;
        VoiceSdkHost::sdk = std::move(made);
        GameObject::Create("VoiceSdkHost")
            .Add<VoiceSdkHost>()
            .InitSDK(R"({"VoiceSdkHost": {"SetAPPID": "1400000001", "SetAuthKey": "secret"}})");
        return sdk;
    }
    std::string TakeCalls(double seconds = 0.1)
    {
        world.Run(seconds);
        return std::exchange(calls, {});
    }

    StoredFiles::TemporaryStorage stored;
    std::string calls;
    // Declared before the world, so that it removes the SDK after the world's objects have stopped using it.
    struct SdkReset {
        ~SdkReset() { VoiceSdkHost::sdk = nullptr; }
    } sdkReset;
    World world;
    Log::Capture log;
};

} // namespace

TEST_F(VoiceRooms, TheOldOneIsLeftBeforeTheNewOneIsEntered)
{
    AddEngine();
    VoiceChatController::Open("party", "7");
    EXPECT_EQ(TakeCalls(), "enterRoom party 7\nenableMic on\nenableSpeaker on\n");
    EXPECT_EQ(TakeCalls(0.5), "enableMic on\nenableSpeaker on\n")
        << "the switches must be sent again once the room is surely entered";
    const VoiceChatController& match = VoiceChatController::Open("match", "7");
    EXPECT_EQ(TakeCalls(), "exitRoom\nenterRoom match 7\nenableMic on\nenableSpeaker on\n");
    EXPECT_EQ(VoiceChatController::ins, &match);
    VoiceChatController::Close();
    EXPECT_EQ(TakeCalls(), "exitRoom\n");
}

TEST_F(VoiceRooms, MicrophoneSwitchedOffStaysOffInTheNextRoom)
{
    AddEngine();
    VoiceChatController::EnableMic(false);
    EXPECT_EQ(calls, "") << "without a room, the engine must not be called";
    VoiceChatController::enableMicrophone = true; // as after a restart
    VoiceChatController::Open("party", "7");
    EXPECT_EQ(TakeCalls(), "enterRoom party 7\nenableMic off\nenableSpeaker on\n");
    VoiceChatController::EnableMic(true);
    EXPECT_EQ(calls, "enableMic on\n");
    StoredSettings::SetInt("enableSpeaker", 2);
    VoiceChatController::LoadSwitches();
    EXPECT_FALSE(VoiceChatController::enableSpeaker);
}

TEST_F(VoiceRooms, AreEnteredOnlyIfConfiguredButAlwaysLeft)
{
    AddEngine();
    ConfigDyncmicClient::ins.ChatType = 0;
    VoiceChatController::Open("party", "7");
    EXPECT_EQ(TakeCalls(0.5), "enableMic on\nenableSpeaker on\n");
    ConfigDyncmicClient::ins.ChatType = 1;
    EXPECT_EQ(TakeCalls(0.5), "enterRoom party 7\nenableMic on\nenableSpeaker on\n");
    ConfigDyncmicClient::ins.ChatType = 0;
    VoiceChatController::Close();
    EXPECT_EQ(TakeCalls(), "exitRoom\n");
}

TEST_F(VoiceRooms, AreSilentWithoutAnEngine)
{
    GameObject::Create("VoiceChatMgr").Add<VoiceChatMgr>();
    GameObject::Create("VoiceSdkHost").Add<VoiceSdkHost>();
    for (int type : {1, 2})
        for (int sdk : {0, 1, 2}) {
            ConfigDyncmicClient::ins.ChatType = type;
            ConfigDyncmicClient::ins.ChatSdk = sdk;
            const VoiceChatController& party = VoiceChatController::Open("party", "7");
            world.Run(0.5);
            VoiceChatController::EnableSpeaker(false);
            EXPECT_FALSE(party.IsRoomEntered());
            EXPECT_EQ(party.GetMicLevel() + party.GetPttMicLevel(), 0);
            VoiceChatController::Close();
            world.Run(0.1);
        }
    EXPECT_TRUE(log.Contains("[VoiceChatMgr] init sdk fail: "));
    EXPECT_FALSE(log.Contains("ParseDataError"));
}

// The permission is requested only while it isn't granted. The engine doesn't wait for the user's answer.
TEST_F(VoiceRooms, RequestTheMicrophonePermissionIfItIsMissing)
{
    std::vector<std::string> asked;
    int permission = -1;
    PhoneClass& app = world.Get<Phone>().activity;
    app.methods["checkSelfPermission"] = [&](auto&) { return PhoneValue(permission); };
    app.methods["requestPermissions"] = [&](auto& arguments) {
        asked = std::get<std::vector<std::string>>(arguments[0]);
        return PhoneValue();
    };
    AddEngine();
    EXPECT_EQ(asked, std::vector<std::string>{"android.permission.RECORD_AUDIO"});
    asked.clear();
    permission = 0;
    GameObject::Create("again").Add<VoiceChatMgr>();
    EXPECT_EQ(TakeCalls(), "init 0 \n");
    EXPECT_TRUE(asked.empty());
}

TEST_F(VoiceRooms, PhonesEngineReportsWhoSpeaks)
{
    AddEngine();
    std::string heard;
    VoiceChatMgr& phone = *VoiceChatMgr::ins;
    phone.OnVoiceChatStartSpeak.Add(phone, [&](const std::string& user) { heard += "+" + user; });
    phone.OnVoiceChatStopSpeak.Add(phone, [&](const std::string& user) { heard += "-" + user; });
    world.Get<Phone>().Send("VoiceChatMgr", "OnHasAudio", "8");
    world.Get<Phone>().Send("VoiceChatMgr", "OnNoAudio", "8");
    world.Run(0.1);
    EXPECT_EQ(heard, "+8-8");

    phone.Mute(true);
    phone.StopEngine();
    phone.StartEngine();
    phone.Mute(false);
    EXPECT_EQ(TakeCalls(), "mute on\nstop\nstart\nmute off\n");
}

TEST_F(VoiceRooms, AreConfiguredByTheServer)
{
    AddEngine();
    const auto& config = ConfigDyncmicClient::ins;
    VoiceChatMgr& phone = *VoiceChatMgr::ins;
    phone.InitSDK("");
    phone.InitSDK(R"({"VoiceSdkHost": {"SetType": "5"}})");
    EXPECT_EQ(config.ChatType, 1);
    phone.InitSDK(R"({"VoiceChatMgr": {"SetType": 2, "SetSDK": "1", "SetAPPID": "app", "SetUrl": "here"}})");
    EXPECT_EQ(config.ChatType, 2);
    EXPECT_EQ(config.ChatSdk, 1);
    EXPECT_EQ(calls, "init app here\n") << "the engine must be initialised again with these values";
    calls.clear();
    phone.InitSDK(R"({"VoiceChatMgr": {"SetType": "both", "SetSDK": "0", "SetAPPID": "app"}})");
    EXPECT_TRUE(log.Contains("chat SetType Err:"));
    EXPECT_EQ(config.ChatType, 2);
    EXPECT_EQ(config.ChatSdk, 0);
    EXPECT_EQ(calls, "");
    // A document from outside can only call setters, no other functions.
    EXPECT_THROW(phone.InitSDK(R"({"VoiceChatMgr": {"SetType": "1", "ExitRoom": "", "SetSDK": "1"}})"),
                 std::runtime_error);
    EXPECT_EQ(config.ChatType, 1);
    EXPECT_EQ(config.ChatSdk, 0);
}

// An SDK may enter a room with the microphone and the speaker switched on.
TEST_F(VoiceRooms, AVendorsSdkObeysTheUsersSwitches)
{
    ScriptedSdk& sdk = AddSdk();
    StoredSettings::SetInt("enableMicrophone", 0);
    VoiceChatController::Open("4711", "7");
    EXPECT_EQ(TakeCalls(0.5), "init 1400000001 7\nclips [1400000001  7 secret]\n"
                              "enter 4711 [1400000001 4711 7 secret]\nmic off\nspeaker on\n");
    sdk.Entered();
    EXPECT_EQ(calls, "mic off\nspeaker on\n");
    calls.clear();
    EXPECT_EQ(TakeCalls(1.0), "mic off\nspeaker on\n");
    sdk.Entered(1);
    EXPECT_EQ(calls, "mic off\nspeaker off\n") << "both must be off after the room was lost";
    EXPECT_FALSE(log.Contains("secret"));
}

TEST_F(VoiceRooms, RoomEnteredAfterItWasClosedIsLeftAtOnce)
{
    ScriptedSdk& sdk = AddSdk();
    VoiceChatController::Open("4711", "7");
    TakeCalls();
    VoiceChatController::Close();
    TakeCalls();
    sdk.Entered();
    EXPECT_EQ(calls, "exit\nmic off\nspeaker off\n");
}

TEST_F(VoiceRooms, AnSdkThatFailsIsTriedAgainForTheNextRoom)
{
    ScriptedSdk& sdk = AddSdk();
    sdk.initCode = 3;
    VoiceChatController::Open("4711", "7");
    EXPECT_EQ(TakeCalls().find("enter"), std::string::npos);
    EXPECT_TRUE(log.Contains("Init Failed 3"));
    sdk.initCode = 0;
    VoiceChatController::Open("4712", "7");
    EXPECT_NE(TakeCalls().find("enter 4712"), std::string::npos);
}

namespace {

// Players who send each other voice clips instead of live speech.
struct PushToTalk : VoiceRooms {
    ScriptedSdk& sdk = AddSdk(2);
    VoiceChatController& Open()
    {
        VoiceChatController& room = VoiceChatController::Open("12_0", "7");
        room.AddUUID("7");
        room.AddUUID("8");
        TakeCalls();
        return room;
    }
    void Receive(const char* fileId, int64_t sender = 8)
    {
        MsgListener::SendMessage(ListenerType::G2C_VoiceMsg, G2C_VoiceMsg{sender, fileId});
    }
};

} // namespace

TEST_F(PushToTalk, RecordsWhileTheMicrophoneIsOn)
{
    VoiceChatController::Open("12_0", "7");
    EXPECT_EQ(TakeCalls(0.5),
              "init 1400000001 7\nclips [1400000001  7 secret]\nmic off\nmic off\nspeaker on\n");
    EXPECT_EQ(StoredSettings::GetInt("enableMicrophone", 1), 0);

    std::string sent;
    VoiceSdkHost::ins->OnVoiceChatUploadComplete.Add(*VoiceSdkHost::ins,
                                                     [&](const std::string& id) { sent += id; });
    VoiceChatController::EnableMic(true);
    const std::string clip = sdk.recordingPath;
    EXPECT_EQ(std::filesystem::path(clip).parent_path(), stored.folder);
    EXPECT_EQ(TakeCalls(0.5), "mic on\nrecord " + sdk.NameOf(clip) + "\n");
    VoiceChatController::EnableMic(false);
    sdk.recorded.Raise(0, clip, "");
    EXPECT_EQ(TakeCalls(), "mic off\nstop\nupload " + sdk.NameOf(clip) + "\n");
    sdk.uploaded.Raise(0, clip, "A");
    EXPECT_EQ(sent, "A");
    EXPECT_EQ(TakeCalls(0.5), "");

    // A recording that is still running when the player leaves the room isn't sent.
    VoiceChatController::EnableMic(true);
    TakeCalls();
    VoiceChatController::Close();
    TakeCalls();
    const std::string late = sdk.recordingPath;
    VoiceChatController::Open("12_1", "7");
    TakeCalls();
    VoiceChatController::EnableMic(true);
    sdk.recorded.Raise(0, late, "");
    EXPECT_EQ(TakeCalls(), "mic on\nrecord " + sdk.NameOf(sdk.recordingPath) + "\n");
    EXPECT_TRUE(VoiceSdkHost::ins->IsRecording());
}

TEST_F(PushToTalk, MicrophoneSwitchGoesOffIfRecordingFails)
{
    Open();
    sdk.hasMicrophone = false;
    VoiceChatController::EnableMic(true);
    TakeCalls(0.5);
    EXPECT_FALSE(VoiceChatController::enableMicrophone);
}

TEST_F(PushToTalk, PlaysEachClipOnceInOrderAndThenDeletesIt)
{
    VoiceChatController& room = Open();
    for (const char* id : {"A", "B", "C"})
        Receive(id);
    Receive("D", 9); // from somebody who isn't in the room's list
    std::vector<std::string> files;
    for (const char* id : {"A", "B", "C"}) {
        world.Run(0.1);
        files.push_back(sdk.downloadPath);
        std::ofstream(files.back()) << "hello";
        sdk.downloaded.Raise(0, files.back(), id);
        EXPECT_EQ(room.GetVoiceMsgByUrl(id)->file, files.back());
    }
    EXPECT_EQ(TakeCalls(), "download A 0.silk_down\nplay 0.silk_down\ndownload B 1.silk_down\n"
                           "download C 2.silk_down\n");
    for (size_t i = 0; i < files.size(); ++i) {
        EXPECT_EQ(sdk.playedPath, files[i]);
        sdk.played.Raise(0, files[i], "");
        EXPECT_FALSE(std::filesystem::exists(files[i]));
        EXPECT_FALSE(room.GetVoiceMsgByFile(files[i]));
        EXPECT_EQ(TakeCalls(), i + 1 < files.size() ? fmt::format("play {}.silk_down\n", i + 1) : "");
    }
}

TEST_F(PushToTalk, FailedDownloadDoesNotBlockTheNextClip)
{
    Open();
    Receive("A");
    Receive("B");
    TakeCalls();
    sdk.downloaded.Raise(1, sdk.downloadPath, "A");
    EXPECT_EQ(TakeCalls(), "download B 1.silk_down\n");
}

// While a fighter is muted, AddWhite() doesn't unblock them. After RemoveMute() it does.
TEST_F(MatchTest, FightersCanBeMuted)
{
    StoredFiles::TemporaryStorage stored;
    std::string calls;
    VoiceSdkHost::sdk = std::make_unique<ScriptedSdk>(calls);
    ConfigDyncmicClient::ins.ChatSdk = 1;
    auto& host = GameObject::Create("VoiceSdkHost").Add<VoiceSdkHost>();
    MatchPlan plan;
    plan.fighters = 3;
    plan.includeTutorial = false;
    runner->Begin(plan);
    for (int i = 0; i < 3000 && game.players.size() < 3; ++i)
        runner->Frame();
    ASSERT_EQ(game.players.size(), 3u);
    for (size_t i = 0; i < 3; ++i) {
        game.players[i]->userInfo = std::make_shared<UserInfo>();
        game.players[i]->userInfo->UserID = int64_t(i) + 500; // voice rooms use the account id instead
        game.players[i]->userInfo->AccountID = int64_t(i) + 7;
    }
    VoiceChatController& room = VoiceChatController::Open("12_0", "7");
    room.AddUUID("7");
    room.AddUUID("8");
    Player &me = *game.players[0], &friendly = *game.players[1], &stranger = *game.players[2];
    const auto callsOf = [&](auto action) {
        calls.clear();
        action();
        return calls;
    };
    EXPECT_EQ(callsOf([&] { room.AddMute(friendly); }), "block 8\n");
    EXPECT_EQ(callsOf([&] { room.AddBlack(friendly); }), "");
    room.ReceiveVoiceMsg("8", "clip");
    EXPECT_FALSE(room.GetVoiceMsgByUrl("clip")) << "clips of a muted player must be ignored";
    EXPECT_EQ(callsOf([&] { room.AddWhite(friendly); }), "");
    EXPECT_EQ(callsOf([&] { room.RemoveMute(friendly); }), "");
    EXPECT_EQ(callsOf([&] { room.AddWhite(friendly); }), "unblock 8\n");
    EXPECT_EQ(callsOf([&] { room.AddBlack(stranger); }), "")
        << "a player outside the room must not be blocked";
    room.AddBlack(me);
    EXPECT_EQ(callsOf([&] { room.AddWhite(me); }), "");
    room.ReceiveVoiceMsg("8", "clip");
    EXPECT_EQ(room.GetVoiceMsgByUrl("clip")->actor, &friendly);
    VoiceChatController::Close();
    host.DestroyNow();
    VoiceSdkHost::sdk = nullptr;
    ConfigDyncmicClient::ins = {};
}
