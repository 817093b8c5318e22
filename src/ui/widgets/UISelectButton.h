// Gives a tab or a row the colours and pictures of its state. States are numbers from 0.
#pragma once

#include "engine/ui/Graphic.h"

class UISelectButton : public Component {
public:
    Ref<Image> bg;
    std::vector<Color> colorBg;
    Ref<Text> text;
    std::vector<Color> colorText;
    std::vector<Ref<Image>> images;
    std::vector<EntryName<"sprite">> sprites; // those of image i begin at i * images.size()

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
