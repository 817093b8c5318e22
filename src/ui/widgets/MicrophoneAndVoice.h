// The two switches for voice chat: one for the voices of the other players, one for the player's own
// microphone. A mark covers a switch that is off.
#pragma once

#include "engine/object/Operations.h"
#include "engine/object/Template.h"

class MicrophoneAndVoice : public Component, public Operable {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Menus;

    void SetState(bool isVisible);
    void SetButtonState();
    void OnClickToCloseOrOpenVoice();
    void OnClickToCloseOrOpenMicrophone();
    void OnFrame() override;

    Ref<GameObject> voiceBtn, microphoneBtn, closeVoice, closeMicrophone;

    FIELDS(MicrophoneAndVoice, voiceBtn, microphoneBtn, closeVoice, closeMicrophone)
    OPERATIONS(MicrophoneAndVoice, OnClickToCloseOrOpenVoice, OnClickToCloseOrOpenMicrophone)
};
