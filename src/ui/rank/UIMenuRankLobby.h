// The way into ranked matches: how far the player has come, and what is left to the next level.
#pragma once

#include "engine/ui/Graphic.h"
#include "ui/framework/UIMenuBase.h"

class UIRankLevel;

class UIMenuRankLobby : public UIMenuBase {
public:
    UIMenuRankLobby() { MenuID = MenuType::RankLobby; }

    void Init() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void UIResponse_Close() override;

    void UIResponse_Continue(); // to the lobby's room, for a ranked match
    void UIResponse_RankList();
    void OnClickToShowPlayerCard();

    Ref<Text> playerName, txtLevel, txtProgress, txtCount, txtProtectScore;
    Ref<Image> playerIcon, imgProtectScore;
    Ref<UIRect> slider; // as broad as the progress
    Ref<UIRankLevel> imgLevel;
    Ref<CanvasGroup> bottomCanvas;

    FIELDS_AFTER(UIMenuBase, UIMenuRankLobby, playerName, txtLevel, txtProgress, txtCount, txtProtectScore,
                 playerIcon, slider, imgProtectScore, imgLevel, bottomCanvas)
    OPERATIONS_AFTER(UIMenuBase, UIMenuRankLobby, UIResponse_Continue, UIResponse_RankList,
                     OnClickToShowPlayerCard)

private:
    void setRankData();
    Sequence StartUI();
    void ChangeName(const std::string& name);
    void ChangeHead(int head);

    SequenceHandle opening;
};
