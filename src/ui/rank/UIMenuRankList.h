// The ranking: the best three players on top, the others in a list below them, and the player's own row.
#pragma once

#include "engine/ui/Graphic.h"
#include "protocol/messages/AccountMessages.h"
#include "ui/people/UIMenuCard.h"

class RowList;
class UIRankLevel;

class UIRankListItem : public Component {
public:
    static constexpr int Last = 100; // players below this place are shown without a number

    void Init(int rank, const std::string& name, int64_t id, int rankScore, int head); // rank -1: not listed

    Ref<Text> rank, playerName, playerId, score;
    Ref<Image> icon;
    Ref<UIRankLevel> rankLevel;

    FIELDS(UIRankListItem, rank, playerName, playerId, score, icon, rankLevel)
};

class UIMenuRankList : public UIMenuCard {
public:
    void Init() override;
    void OnFrame() override;
    void Show(const std::vector<RankListData>& best); // best player first

    Ref<UIRankListItem> my;
    std::vector<Ref<UIRankListItem>> list; // the rows of the best three
    Ref<RowList> parentList;
    Ref<GameObject> noDataTip;

    FIELDS_AFTER(UIMenuCard, UIMenuRankList, my, list, parentList, noDataTip)

private:
    uint32_t requestNumber = 0; // number of the last request; replies to earlier ones are ignored
};
