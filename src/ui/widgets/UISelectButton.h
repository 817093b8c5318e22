// A look for each state of a tab or a row: colours and pictures by number.
#pragma once

#include "engine/ui/Graphic.h"

class UISelectButton : public Component {
public:
    Ref<Image> bg;
    std::vector<Color> colorBg;
    Ref<Text> text;
    std::vector<Color> colorText;
    std::vector<Ref<Image>> images;
    std::vector<EntryName<"sprite">> sprites; // as many for each image as there are images

    void SetState(int select);
    void SetColorState(std::string_view title, int select);

    FIELDS(UISelectButton, bg, colorBg, text, colorText, images, sprites)
};

class UISelectText : public Component {
public:
    Ref<Text> text;
    std::vector<Color> color;

    void SetState(int select);
    void SetColorState(std::string_view title, int select);

    FIELDS(UISelectText, text, color)
};
