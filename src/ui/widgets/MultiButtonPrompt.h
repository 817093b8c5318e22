// Button prompts for all players in the lobby who can do the same thing now. Hidden if there are none.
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

// For players who are choosing a character with an alternative version that is unlocked: shows the button
// that switches to it.
class MultiButtonPromptAltCharacter : public MultiButtonPrompt {
public:
    void SetButtonPrompts(bool animate) override;

    FIELDS_AFTER(MultiButtonPrompt, MultiButtonPromptAltCharacter)

private:
    std::vector<InputPlayer*> FindEligiblePlayers(const UIMenuLobby& lobby) const;
};
