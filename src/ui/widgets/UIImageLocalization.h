// Shows a different picture in some languages.
#pragma once

#include "engine/ui/Graphic.h"

class UIImageLocalization : public Component {
public:
    struct LocalizedSprite {
        std::string language; // name of the language, such as "English"
        EntryName<"sprite"> sprite;
        FIELDS(LocalizedSprite, language, sprite)
    };
    std::vector<LocalizedSprite> spriteOverrides;

    void OnEnabled() override;

    FIELDS(UIImageLocalization, spriteOverrides)

private:
    std::optional<std::string> defaultSprite;
};
