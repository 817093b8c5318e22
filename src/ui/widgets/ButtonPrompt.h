// Shows which button does something for one player: the picture of his pad's button, or the name of his key,
// whichever he used last, and nothing to whoever points at things with a finger or a mouse.
//
//     + Prompt action=Dash place=0,-80
//
// is all that a menu needs for one: it keeps those of whoever drives the menus up to date.
#pragma once

#include "engine/ui/Graphic.h"

class InputPlayer;

class ButtonPrompt : public Component {
public:
    EntryName<"action"> action; // by name, when Init names none
    Ref<Image> glyph;
    Ref<GameObject> key; // the cap of a key, shown in the glyph's place
    Ref<Text> keyText;
    bool invertColours = false;
    int axisContribution = 0; // 0: the action's key; else that of its positive or negative side

    virtual void Init(InputPlayer* inputPlayer, std::string_view ofAction = {});
    static bool IsAtPad(InputPlayer* inputPlayer); // or at his keys
    void OnStart() override;

    FIELDS(ButtonPrompt, action, glyph, key, keyText, invertColours, axisContribution)

private:
    void Show(bool hasGlyph, bool hasKey);
};

// The ring that fills up while a button is held.
class ButtonPromptHold : public Component {
public:
    EntryName<"sprite"> borderButton, borderKey, fillButton, fillKey; // sprites
    Color colorButton, colorKey;
    float targetFill = 0.0f;
    Ref<Image> fill; // its child "Fill"

    void Init(bool isController);
    void SetFill(float fillAmt);

    void OnCreated() override;
    void OnEnabled() override { Highlight(); }
    void OnLateFrame() override;

    FIELDS(ButtonPromptHold, borderButton, borderKey, fillButton, fillKey, colorButton, colorKey)

private:
    void Highlight();
};
