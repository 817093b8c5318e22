#include "ui/widgets/MicrophoneAndVoice.h"

#include "services/voice/VoiceChatController.h"

COMPONENT(MicrophoneAndVoice)

void MicrophoneAndVoice::SetState(bool isVisible)
{
    voiceBtn->SetActive(isVisible);
    microphoneBtn->SetActive(isVisible);
    if (isVisible)
        VoiceChatController::LoadSwitches();
    SetButtonState();
}

void MicrophoneAndVoice::SetButtonState()
{
    closeVoice->SetActive(!VoiceChatController::enableSpeaker);
    closeMicrophone->SetActive(!VoiceChatController::enableMicrophone);
}

// Checked in each frame: if the voice chat sends recorded clips, it switches the microphone off after each.
void MicrophoneAndVoice::OnFrame()
{
    SetButtonState();
}

void MicrophoneAndVoice::OnClickToCloseOrOpenVoice()
{
    VoiceChatController::EnableSpeaker(!VoiceChatController::enableSpeaker);
    SetButtonState();
}

void MicrophoneAndVoice::OnClickToCloseOrOpenMicrophone()
{
    VoiceChatController::EnableMic(!VoiceChatController::enableMicrophone);
    SetButtonState();
}
