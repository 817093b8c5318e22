// The badge of a rank: the picture of its tier, and its name where there is room.
#pragma once

#include "engine/ui/Graphic.h"

class UIRankLevel : public Component {
public:
    void Init(int level); // a place in the rank table; one that isn't there changes nothing
    static std::string NameOf(int level);

    Ref<Image> imgBg;
    Ref<Text> Name;
    std::vector<EntryName<"sprite">> spriteBigLevel; // one for each tier

    FIELDS(UIRankLevel, imgBg, Name, spriteBigLevel)
};
