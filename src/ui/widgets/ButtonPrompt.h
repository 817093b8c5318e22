// Shows which button triggers an action for one player: the picture of a pad's button or the name of a key,
// whichever they used last. It shows nothing to players who use touch or, in menus, the mouse.
//
//     + Prompt action=Dash place=0,-80
//
// in content is all that a menu needs. UIMenuBase updates it for the player who controls the menus.
#pragma once

#include "engine/ui/Graphic.h"

class InputPlayer;

class ButtonPrompt : public Component {
public:
    EntryName<"action"> action; // used if Init gets no action
    Ref<Image> glyph;
    Ref<GameObject> key; // picture of a key, shown instead of the glyph
    Ref<Text> keyText;
    bool invertColours = false;
    int axisContribution = 0; // for an axis: above or below 0 for its positive or negative direction

    virtual void Init(InputPlayer* inputPlayer, std::string_view ofAction = {});
    static bool UsesPad(InputPlayer* inputPlayer); // false: the prompts show keys
    void OnStart() override;

    FIELDS(ButtonPrompt, action, glyph, key, keyText, invertColours, axisContribution)

private:
    void Show(bool hasGlyph, bool hasKey);
};

// The ring that fills up while a button is held.
class ButtonPromptHold : public Component {
public:
    EntryName<"sprite"> borderButton, borderKey, fillButton, fillKey;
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
