// Covers all other menus while the game waits for the server.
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
    void OnBack() override {} // the player can't close it

    Ref<Text> words; // what the game waits for; set by the caller after Init

    FIELDS_AFTER(UIMenuBase, UIMenuLoading, words)
};
