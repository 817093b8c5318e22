#include "engine/ui/LocalizedText.h"

#include "engine/data/Localization.h"
#include "engine/ui/Graphic.h"

COMPONENT(LocalizedText)

void LocalizedText::SetTerm(std::string_view newTerm)
{
    term = newTerm;
    Show();
}

void LocalizedText::OnFrame()
{
    if (languageVersion != Localization::Changes())
        Show();
}

void LocalizedText::Show()
{
    languageVersion = Localization::Changes();
    if (Text* text = Get<Text>(); text && !term.empty())
        text->text = Localization::Text(term);
}
