// The menu that leads to ranked matches. It shows the player's rank and the progress to the next level.
#pragma once

#include "ui/framework/UIMenuBase.h"
#include "ui/rank/ShownRank.h"

class UIMenuRankLobby : public UIMenuBase, public ShownRank {
public:
    void Init() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void UIResponse_Close() override;

    void UIResponse_Continue(); // opens the lobby and prepares a ranked match
    void UIResponse_RankList();
    void OnClickToShowPlayerCard();

    Ref<Text> playerName;
    Ref<Image> playerIcon;
    Ref<CanvasGroup> bottomCanvas;

    FIELDS_AFTER(UIMenuBase, UIMenuRankLobby, playerName, txtLevel, txtProgress, txtCount, txtProtectScore,
                 playerIcon, slider, imgProtectScore, imgLevel, bottomCanvas)
    OPERATIONS_AFTER(UIMenuBase, UIMenuRankLobby, UIResponse_Continue, UIResponse_RankList,
                     OnClickToShowPlayerCard)

private:
    Sequence StartUI();
    void ChangeName(const std::string& name);
    void ChangeHead(int head);

    SequenceHandle opening;
};
