#include "ui/widgets/UISelectButton.h"

COMPONENT(UISelectButton)
COMPONENT(UISelectText)

namespace {

void Paint(Graphic* graphic, const std::vector<Color>& colours, int select)
{
    if (graphic && select >= 0 && select < int(colours.size()))
        graphic->color = colours[size_t(select)];
}

} // namespace

void UISelectButton::SetState(int select)
{
    Paint(bg, colorBg, select);
    Paint(text, colorText, select);
    for (size_t i = 0; i < images.size(); ++i) {
        size_t which = size_t(std::max(select, 0)) + images.size() * i;
        if (images[i] && which < sprites.size())
            images[i]->sprite = sprites[which];
    }
}

void UISelectButton::SetColorState(std::string_view title, int select)
{
    if (text)
        text->text = title;
    SetState(select);
}

void UISelectText::SetState(int select)
{
    Paint(text, color, select);
}

void UISelectText::SetColorState(std::string_view title, int select)
{
    if (text)
        text->text = title;
    SetState(select);
}
