#include "ui/widgets/UIImageLocalization.h"

#include "engine/data/Localization.h"

COMPONENT(UIImageLocalization)

void UIImageLocalization::OnEnabled()
{
    Image* image = Get<Image>();
    if (!image || spriteOverrides.empty())
        return;
    if (!defaultSprite)
        defaultSprite = image->sprite;
    std::string current = Localization::CurrentLanguage();
    auto found = std::find_if(spriteOverrides.begin(), spriteOverrides.end(),
                              [&](const LocalizedSprite& each) { return each.language == current; });
    image->sprite = found == spriteOverrides.end() ? *defaultSprite : found->sprite;
}
