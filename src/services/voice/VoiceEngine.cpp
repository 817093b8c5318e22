// The devices' threads encode, decode and mix sound, in VoiceInput and VoiceOutput. The main thread only
// passes packets between them and the server, once per frame.
#include "services/voice/VoiceEngine.h"

#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/ServerConnection.h"
#include "protocol/messages/VoiceMessages.h"
#include "services/voice/VoiceInput.h"
#include "services/voice/VoiceOutput.h"

VoiceEngine::VoiceEngine(World& world)
    : input(std::make_unique<VoiceInput>()), output(std::make_unique<VoiceOutput>())
{
    world.At(Stage::Messages, [this] { Update(); });
    MsgListener::AddListener(ListenerType::G2C_Voice, this, &VoiceEngine::Hear);
}

VoiceEngine::~VoiceEngine()
{
    SetDevices(nullptr, nullptr); // ends their threads, which use the other members
}

void VoiceEngine::SetDevices(std::unique_ptr<VoiceDevice> newMicrophone,
                             std::unique_ptr<VoiceDevice> newSpeaker)
{
    StopRecording();
    StopPlaying();
    microphone = std::move(newMicrophone);
    speaker = std::move(newSpeaker);
    usesMicrophone = usesSpeaker = false;
    if (microphone)
        microphone->work = [this](VoiceFrame& sound) { input->Hear(sound); };
    if (speaker)
        speaker->work = [this](VoiceFrame& sound) { output->Fill(sound); };
    UseDevices();
}

// Switches each device on if it is needed right now, and otherwise off.
void VoiceEngine::UseDevices()
{
    const bool talks = isEntered && isMicOn && !isResting, listens = isSpeakerOn && !isResting;
    input->Talk(talks);
    if (!listens || !isEntered)
        output->ForgetAll();
    if (!listens && playing)
        StopPlaying();
    const bool needsMicrophone = talks || (recording && !isResting);
    if (microphone && std::exchange(usesMicrophone, needsMicrophone) != needsMicrophone)
        microphone->Switch(needsMicrophone);
    const bool needsSpeaker = listens && (isEntered || playing);
    if (speaker && std::exchange(usesSpeaker, needsSpeaker) != needsSpeaker)
        speaker->Switch(needsSpeaker);
}

void VoiceEngine::Suspend(bool isToRest)
{
    isResting = isToRest;
    UseDevices();
}

void VoiceEngine::EnterRoom(const std::string& roomId)
{
    isEntered = false; // the server removes the user from the previous room
    blocked.clear();
    UseDevices();
    const std::shared_ptr<ServerConnection> gate = LoginHelper::gate;
    line = gate;
    auto end = [self = Ref<VoiceEngine>(this), attempt = ++attempts](const G2C_EnterVoiceRoom_Ack* reply) {
        if (!self)
            return;
        const bool isIn = reply && reply->Result >= 0;
        self->events.push_back([engine = self.Get(), attempt, isIn] {
            if (attempt == engine->attempts)
                engine->SetEntered(isIn);
        });
    };
    if (gate)
        gate->Call<G2C_EnterVoiceRoom_Ack>(C2G_EnterVoiceRoom_Req{{}, roomId}, end);
    else
        end(nullptr);
}

void VoiceEngine::ExitRoom()
{
    ++attempts;
    isEntered = false;
    blocked.clear();
    UseDevices();
    if (const std::shared_ptr<ServerConnection> gate = std::exchange(line, {}).lock(); gate && gate->IsOpen())
        gate->Call<G2C_EnterVoiceRoom_Ack>(C2G_EnterVoiceRoom_Req());
}

void VoiceEngine::SetEntered(bool isIn)
{
    isEntered = isIn;
    UseDevices();
    if (const auto tell = onEntered)
        tell(isIn);
}

void VoiceEngine::EnableMic(bool isOn)
{
    isMicOn = isOn;
    UseDevices();
}

void VoiceEngine::EnableSpeaker(bool isOn)
{
    isSpeakerOn = isOn;
    UseDevices();
}

int VoiceEngine::GetMicLevel() const
{
    return usesMicrophone ? input->Level() : 0;
}

void VoiceEngine::Block(const std::string& userId)
{
    if (std::find(blocked.begin(), blocked.end(), userId) == blocked.end())
        blocked.push_back(userId);
    output->Forget(userId);
}

void VoiceEngine::Unblock(const std::string& userId)
{
    std::erase(blocked, userId);
}

void VoiceEngine::Hear(const G2C_Voice& voice)
{
    const std::string userId = std::to_string(voice.AccountID);
    if (isEntered && usesSpeaker && std::find(blocked.begin(), blocked.end(), userId) == blocked.end())
        output->Hear(userId, voice.Index, voice.Sound);
}

void VoiceEngine::Update()
{
    for (const std::function<void()>& tell : std::exchange(events, {}))
        tell();
    if (const std::shared_ptr<ServerConnection> gate = line.lock();
        isEntered && (!gate || !gate->IsOpen() || gate != LoginHelper::gate))
        SetEntered(false);
    SendVoice();
    TellSpeaking();
    UpdateClips();
}

void VoiceEngine::SendVoice()
{
    const std::shared_ptr<ServerConnection> gate = line.lock();
    for (const VoiceInput::Packet& packet : input->TakePackets())
        if (gate && isEntered)
            gate->Send(C2G_Voice{packet.index, packet.sound});
}

void VoiceEngine::TellSpeaking()
{
    const std::vector<std::string> now = output->Speaking(), before = std::exchange(speaking, now);
    const auto tell = onSpeaking;
    auto tellNew = [&](const auto& of, const auto& comparedWith, bool isSpeaking) {
        for (const std::string& userId : of)
            if (tell && std::find(comparedWith.begin(), comparedWith.end(), userId) == comparedWith.end())
                tell(userId, isSpeaking);
    };
    tellNew(before, now, false);
    tellNew(now, before, true);
}
