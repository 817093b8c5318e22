// Sets the Text on the same object to a term in the current language.
#pragma once

#include "engine/data/Fields.h"
#include "engine/object/Component.h"

class LocalizedText : public Component {
public:
    EntryName<"term"> term;

    void SetTerm(std::string_view newTerm); // shown at once
    void OnEnabled() override { Show(); }
    void OnFrame() override;

    FIELDS(LocalizedText, term)

private:
    void Show();
    uint32_t languageVersion = 0; // Localization::Changes() when the text was set
};
