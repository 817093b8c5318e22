// A prompt for each of several people in the lobby who can do the same thing now. With nobody there it hides.
#pragma once

#include "engine/object/Template.h"

class ButtonPrompt;
class InputPlayer;
class UIMenuLobby;

class MultiButtonPrompt : public Component {
public:
    virtual void SetButtonPrompts(bool /*animate*/) { gameObject().SetActive(false); }

    std::vector<Ref<ButtonPrompt>> buttonPrompts;

    FIELDS(MultiButtonPrompt, buttonPrompts)
};

// Who chooses a fighter that has another version, and has unlocked it, may switch to it.
class MultiButtonPromptAltCharacter : public MultiButtonPrompt {
public:
    void SetButtonPrompts(bool animate) override;

    FIELDS_AFTER(MultiButtonPrompt, MultiButtonPromptAltCharacter)

private:
    std::vector<InputPlayer*> FindEligiblePlayers(const UIMenuLobby& lobby) const;
};
