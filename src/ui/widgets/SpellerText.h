// Texts that type themselves, letter by letter.
#pragma once

#include "engine/object/Operations.h"
#include "engine/ui/Graphic.h"

class SpellerText : public Component {
public:
    float letterTime = 0.25f; // real seconds for the whole text
    std::string message;

    void Init(); // keeps the text in `message` and clears it on screen
    Sequence TypeText();

    FIELDS(SpellerText, letterTime)

private:
    float letterPause = 0.0f;
};

// Types the texts below this object. Each begins shortly after the one before it.
class SubmenuFX : public Component, public Operable {
public:
    void StartFX();

    OPERATIONS(SubmenuFX, StartFX)

private:
    Sequence TypeAll();
};
