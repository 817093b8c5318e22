#include "services/voice/VoiceBridge.h"

#include "engine/device/Phone.h"
#include "engine/device/Screen.h"
#include "services/voice/SystemVoiceDevice.h"
#include "services/voice/VoiceEngine.h"

VoiceBridge::VoiceBridge(World& home) : world(home)
{
    using Kind = SystemVoiceDevice::Kind;
    VoiceEngine& engine = world.Get<VoiceEngine>();
    engine.SetDevices(std::make_unique<SystemVoiceDevice>(Kind::Microphone),
                      std::make_unique<SystemVoiceDevice>(Kind::Speaker));
    world.Get<Screen>().onBackground.Add(engine,
                                         [&engine](bool inBackground) { engine.Suspend(inBackground); });
    Register(world);
}

VoiceBridge::~VoiceBridge()
{
    world.Get<VoiceEngine>().SetDevices(nullptr, nullptr);
}

void VoiceBridge::Register(World& world)
{
    using Arguments = std::vector<PhoneValue>;
    Phone& phone = world.Get<Phone>();
    VoiceEngine& engine = world.Get<VoiceEngine>();
    auto& methods = phone.Register("com.qorvane.voice.VoiceChatBridge").methods;
    auto add = [&](const char* name, auto call) {
        methods[name] = [call](const Arguments& arguments) {
            call(arguments);
            return PhoneValue();
        };
    };
    auto text = [](const Arguments& from, size_t i) { return std::get<std::string>(from.at(i)); };
    auto flag = [](const Arguments& from) { return std::get<bool>(from.at(0)); };

    add("init", [](const Arguments&) {}); // voices go through the game server, which knows the user
    add("enterRoom", [&phone, &engine, text](const Arguments& ids) {
        engine.onEntered = nullptr;
        engine.onSpeaking = [&phone](const std::string& userId, bool isSpeaking) {
            phone.Send("VoiceChatMgr", isSpeaking ? "OnHasAudio" : "OnNoAudio", userId);
        };
        engine.EnterRoom(text(ids, 0));
    });
    add("exitRoom", [&engine](const Arguments&) { engine.ExitRoom(); });
    add("enableMic", [&engine, flag](const Arguments& isOn) { engine.EnableMic(flag(isOn)); });
    add("enableSpeaker", [&engine, flag](const Arguments& isOn) { engine.EnableSpeaker(flag(isOn)); });
    add("mute", [&engine, flag](const Arguments& isMuted) { engine.EnableMic(!flag(isMuted)); });
    add("start", [&engine](const Arguments&) { engine.Suspend(false); });
    add("stop", [&engine](const Arguments&) { engine.Suspend(true); });
    add("addAudioBlackList", [&engine, text](const Arguments& id) { engine.Block(text(id, 0)); });
    add("removeAudioBlackList", [&engine, text](const Arguments& id) { engine.Unblock(text(id, 0)); });
    methods["isRoomEntered"] = [&engine](const Arguments&) { return engine.IsRoomEntered(); };
    methods["getMicLevel"] = [&engine](const Arguments&) { return engine.GetMicLevel(); };
}
