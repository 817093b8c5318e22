// The best players of all: three above, the others in a list below them, and the player's own line.
#pragma once

#include "engine/ui/Graphic.h"
#include "protocol/messages/AccountMessages.h"
#include "ui/people/UIMenuCard.h"

class RowList;
class UIRankLevel;

class UIRankListItem : public Component {
public:
    static constexpr int Last = 100; // who is further down has no number

    void Init(int rank, const std::string& name, int64_t id, int rankScore, int head); // rank -1: none

    Ref<Text> rank, playerName, playerId, score;
    Ref<Image> icon;
    Ref<UIRankLevel> rankLevel;

    FIELDS(UIRankListItem, rank, playerName, playerId, score, icon, rankLevel)
};

class UIMenuRankList : public UIMenuCard {
public:
    void Init() override;
    void OnFrame() override;
    void Show(const std::vector<RankListData>& best); // the first is the best

    Ref<UIRankListItem> my;
    std::vector<Ref<UIRankListItem>> list; // the first three
    Ref<RowList> parentList;
    Ref<GameObject> noDataTip;

    FIELDS_AFTER(UIMenuCard, UIMenuRankList, my, list, parentList, noDataTip)

private:
    uint32_t asked = 0; // only the last question's answer counts
};
