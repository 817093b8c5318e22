#include "engine/data/Log.h"
#include "engine/data/StoredSettings.h"
#include "online/ConfigDyncmicClient.h"
#include "services/voice/VoiceChatController.h"
#include "services/voice/VoiceChatMgr.h"

#include <gtest/gtest.h>

namespace {

class VoiceRooms : public testing::Test {
protected:
    VoiceRooms()
    {
        StoredSettings::Remove("enableMicrophone");
        StoredSettings::Remove("enableSpeaker");
        ConfigDyncmicClient::ins.ChatType = 1;
    }
    ~VoiceRooms() override
    {
        ConfigDyncmicClient::ins = {};
        StoredSettings::Remove("enableMicrophone");
        StoredSettings::Remove("enableSpeaker");
        VoiceChatController::LoadSwitches();
    }

    // A voice engine that writes down what it is told.
    void AddEngine()
    {
        PhoneClass& bridge = world.Get<Phone>().Register("com.qorvane.voice.VoiceChatBridge");
        for (const char* method : {"init", "enterRoom", "exitRoom", "enableMic", "enableSpeaker"})
            bridge.methods[method] = [this, method](auto& arguments) {
                told += method;
                for (const PhoneValue& argument : arguments)
                    if (auto* text = std::get_if<std::string>(&argument))
                        told += " " + *text;
                    else if (auto* flag = std::get_if<bool>(&argument))
                        told += *flag ? " on" : " off";
                told += "\n";
                return PhoneValue();
            };
        GameObject::Create("Voice").Add<VoiceChatMgr>();
        world.Run(0.1);
        told.clear();
    }

    static VoiceChatController& Open(const char* room)
    {
        auto& controller = GameObject::Create("VoiceChatController").Add<VoiceChatController>();
        controller.InitRoom(room, "7");
        return controller;
    }

    World world;
    Log::Capture log;
    std::string told;
};

} // namespace

TEST_F(VoiceRooms, TheOldOneIsLeftBeforeTheNewOneIsEntered)
{
    AddEngine();
    VoiceChatController& party = Open("party");
    world.Run(0.1);
    EXPECT_EQ(told, "enterRoom party 7\nenableMic on\nenableSpeaker on\n");
    told.clear();
    party.gameObject().Destroy();
    VoiceChatController& match = Open("match");
    world.Run(0.1);
    EXPECT_EQ(told, "exitRoom\nenterRoom match 7\nenableMic on\nenableSpeaker on\n");
    EXPECT_EQ(VoiceChatController::ins, &match);
}

TEST_F(VoiceRooms, AClosedMicrophoneStaysClosedInTheNextRoom)
{
    AddEngine();
    VoiceChatController::EnableMic(false);
    EXPECT_EQ(told, "enableMic off\n");
    VoiceChatController::enableMicrophone = true; // as the next run begins
    told.clear();
    Open("party");
    world.Run(0.1);
    EXPECT_EQ(told, "enterRoom party 7\nenableMic off\nenableSpeaker on\n");
}

TEST_F(VoiceRooms, AreEnteredOnceTheConfigurationAllowsThemAndLeftWhateverItSaysThen)
{
    AddEngine();
    ConfigDyncmicClient::ins.ChatType = 0;
    VoiceChatController& party = Open("party");
    world.Run(0.5);
    EXPECT_EQ(told, "");
    ConfigDyncmicClient::ins.ChatType = 1;
    world.Run(0.5);
    EXPECT_EQ(told, "enterRoom party 7\nenableMic on\nenableSpeaker on\n");
    told.clear();
    ConfigDyncmicClient::ins.ChatType = 0;
    party.gameObject().Destroy();
    world.Run(0.1);
    EXPECT_EQ(told, "exitRoom\n");
}

TEST_F(VoiceRooms, AreSilentWithoutAnEngine)
{
    GameObject::Create("Voice").Add<VoiceChatMgr>();
    VoiceChatController& party = Open("party");
    world.Run(0.5);
    VoiceChatController::EnableSpeaker(false);
    party.gameObject().Destroy();
    world.Run(0.1);
    EXPECT_TRUE(log.Contains("[VoiceChatMgr] init sdk fail: "));
    EXPECT_FALSE(log.Contains("ParseDataError"));
    EXPECT_FALSE(VoiceChatController::ins);
}
