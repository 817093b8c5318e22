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
    MsgListener::AddListener(ListenerType::G2C_Voice, this, &VoiceEngine::OnVoice);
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
        microphone->process = [this](VoiceFrame& sound) { input->AddSound(sound); };
    if (speaker)
        speaker->process = [this](VoiceFrame& sound) { output->Fill(sound); };
    SwitchDevices();
}

// Switches each device on if it is needed right now, and otherwise off.
void VoiceEngine::SwitchDevices()
{
    const bool talks = isEntered && isMicOn && !isSuspended, listens = isSpeakerOn && !isSuspended;
    input->CollectPackets(talks);
    if (!listens || !isEntered)
        output->RemoveAllVoices();
    if (!listens && playing)
        StopPlaying();
    const bool needsMicrophone = talks || (recording && !isSuspended);
    if (microphone && std::exchange(usesMicrophone, needsMicrophone) != needsMicrophone)
        microphone->Switch(needsMicrophone);
    const bool needsSpeaker = listens && (isEntered || playing);
    if (speaker && std::exchange(usesSpeaker, needsSpeaker) != needsSpeaker)
        speaker->Switch(needsSpeaker);
}

void VoiceEngine::Suspend(bool newIsSuspended)
{
    isSuspended = newIsSuspended;
    SwitchDevices();
}

void VoiceEngine::EnterRoom(const std::string& roomId)
{
    isEntered = false; // the server removes the user from the previous room
    blocked.clear();
    SwitchDevices();
    const std::shared_ptr<ServerConnection> gate = LoginHelper::gate;
    connection = gate;
    auto end = [self = Ref<VoiceEngine>(this), attempt = ++attempts](const G2C_EnterVoiceRoom_Ack* reply) {
        if (!self)
            return;
        const bool isIn = reply && reply->Result >= 0;
        self->pendingCallbacks.push_back([engine = self.Get(), attempt, isIn] {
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
    SwitchDevices();
    if (const std::shared_ptr<ServerConnection> gate = std::exchange(connection, {}).lock();
        gate && gate->IsOpen())
        gate->Call<G2C_EnterVoiceRoom_Ack>(C2G_EnterVoiceRoom_Req());
}

void VoiceEngine::SetEntered(bool isIn)
{
    isEntered = isIn;
    SwitchDevices();
    if (const auto callback = onEntered)
        callback(isIn);
}

void VoiceEngine::EnableMic(bool isOn)
{
    isMicOn = isOn;
    SwitchDevices();
}

void VoiceEngine::EnableSpeaker(bool isOn)
{
    isSpeakerOn = isOn;
    SwitchDevices();
}

int VoiceEngine::GetMicLevel() const
{
    return usesMicrophone ? input->Level() : 0;
}

void VoiceEngine::Block(const std::string& userId)
{
    if (std::find(blocked.begin(), blocked.end(), userId) == blocked.end())
        blocked.push_back(userId);
    output->RemoveVoice(userId);
}

void VoiceEngine::Unblock(const std::string& userId)
{
    std::erase(blocked, userId);
}

void VoiceEngine::OnVoice(const G2C_Voice& voice)
{
    const std::string userId = std::to_string(voice.AccountID);
    if (isEntered && usesSpeaker && std::find(blocked.begin(), blocked.end(), userId) == blocked.end())
        output->AddPacket(userId, voice.Index, voice.Sound);
}

void VoiceEngine::Update()
{
    for (const std::function<void()>& callback : std::exchange(pendingCallbacks, {}))
        callback();
    if (const std::shared_ptr<ServerConnection> gate = connection.lock();
        isEntered && (!gate || !gate->IsOpen() || gate != LoginHelper::gate))
        SetEntered(false);
    SendVoice();
    ReportSpeaking();
    UpdateClips();
}

void VoiceEngine::SendVoice()
{
    const std::shared_ptr<ServerConnection> gate = connection.lock();
    for (const VoiceInput::Packet& packet : input->TakePackets())
        if (gate && isEntered)
            gate->Send(C2G_Voice{packet.index, packet.sound});
}

void VoiceEngine::ReportSpeaking()
{
    const std::vector<std::string> now = output->Speaking(), before = std::exchange(speaking, now);
    const auto callback = onSpeaking;
    auto reportDifference = [&](const auto& of, const auto& comparedWith, bool isSpeaking) {
        for (const std::string& userId : of)
            if (callback && std::find(comparedWith.begin(), comparedWith.end(), userId) == comparedWith.end())
                callback(userId, isSpeaking);
    };
    reportDifference(before, now, false);
    reportDifference(now, before, true);
}
