// Base class of screens that show a rank score: the level's name and badge, the points within the level, and
// the protection points collected against a loss.
#pragma once

#include "engine/ui/Graphic.h"

class UIRankLevel;

struct ShownRank {
    void setRankLevel(int rankScore);
    void setRankLevelAnim(int rankScore); // everything but the bar, which is animated separately
    void setProtectScore(int points);
    // How full the bar is, 0 to 1.
    static float Progress(int rankScore);

    Ref<UIRankLevel> imgLevel;
    Ref<Text> txtLevel, txtProgress;
    Ref<UIRect> slider; // the bar; its width shows the progress
    Ref<Text> txtCount, txtProtectScore;
    Ref<Image> imgProtectScore;
};
