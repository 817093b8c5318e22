// What screens show of a rank score: the level's name and badge, the points within it, and the protection
// that has been gathered against a loss.
#pragma once

#include "engine/ui/Graphic.h"

class UIRankLevel;

struct ShownRank {
    void setRankLevel(int rankScore);
    void setRankLevelAnim(int rankScore); // all but the bar, which goes its own way
    void setProtectScore(int points);
    // How full the bar is, 0 to 1.
    static float Progress(int rankScore);

    Ref<UIRankLevel> imgLevel;
    Ref<Text> txtLevel, txtProgress;
    Ref<UIRect> slider; // as broad as the progress
    Ref<Text> txtCount, txtProtectScore;
    Ref<Image> imgProtectScore;
};
