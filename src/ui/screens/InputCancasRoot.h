// The on-screen touch controls. They are a menu of their own, which is open while a match is played.
#pragma once

#include "ui/framework/UIMenuBase.h"

class MicrophoneAndVoice;
class UIRect;

class InputCancasRoot : public UIMenuBase {
public:
    static InputCancasRoot* Instance() { return instance; }

    Ref<UIRect> CanvasRect; // of the parent object
    Ref<GameObject> Joystick, Dash, Attack, Throw, btnPause;
    Ref<GameObject> Finger, Jump, teachAttack; // the tutorial's pointers
    Ref<GameObject> emoji;
    Ref<MicrophoneAndVoice> voice; // online only

    void EndTeach(); // shows all controls and hides the tutorial's pointers
    void ShowOnly(std::initializer_list<Ref<GameObject> InputCancasRoot::*> shown);
    void onClickPause();

    void Init() override;
    void Resume() override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;

    FIELDS_AFTER(UIMenuBase, InputCancasRoot, Joystick, Dash, Attack, Throw, btnPause, Finger, Jump,
                 teachAttack, emoji, voice)

private:
    bool hasPointed = true;                      // the first player may be using these controls
    static inline Ref<InputCancasRoot> instance; // the one created last
};
