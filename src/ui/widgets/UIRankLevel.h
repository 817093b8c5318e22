// The badge of a rank: the picture of its tier and, if `Name` is set, its name.
#pragma once

#include "engine/ui/Graphic.h"

class UIRankLevel : public Component {
public:
    void Init(int level); // index in the rank table; ignored if out of range
    static std::string NameOf(int level);
    static std::string PointsOf(int rankScore); // since the beginning of its level: "12 points"

    Ref<Image> imgBg;
    Ref<Text> Name;
    std::vector<EntryName<"sprite">> spriteBigLevel; // one for each tier

    FIELDS(UIRankLevel, imgBg, Name, spriteBigLevel)
};
