// Fades in over everything while the game waits for a server's answer.
#pragma once

#include "engine/ui/Graphic.h"
#include "ui/framework/UIMenuBase.h"

class UIMenuLoading : public UIMenuBase {
public:
    void Init() override
    {
        FadeIn();
        words->text.clear();
    }
    void Cleanup() override {}
    void OnBack() override {} // the answer will end it

    Ref<Text> words; // what is waited for, from whoever knows it

    FIELDS_AFTER(UIMenuBase, UIMenuLoading, words)
};
