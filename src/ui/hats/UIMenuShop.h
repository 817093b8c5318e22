// The hat shop. Hats are paid for by watching adverts. Each advert counts for the chosen hat, and after the
// last one the player's character wears it. A hat that is selected is tried on at once.
#pragma once

#include "core/CharacterType.h"
#include "online/ConfigDyncmicClient.h"
#include "ui/framework/UIMenuBase.h"

class Image;
class RowList;
class Text;
class UIMenuLobby;
class UIMenuShop;
class UIPlayer;

// A hat in the shop.
class UIShopItem : public Component {
public:
    void Init(const UIMenuShop& menuShop, const GoodsConfig& goods);
    void SetSelected(bool select) { selectImg->SetActive(select); }

    Ref<Image> bg, icon;
    Ref<Text> goodsName;
    Ref<GameObject> newGoods, owned, selectImg;

    FIELDS(UIShopItem, bg, icon, goodsName, newGoods, owned, selectImg)
};

class UIMenuShop : public UIMenuBase {
public:
    void Setup() override;
    void Init() override;
    void OnFrame() override;
    void OnDisabled() override;
    void SelectShopItem(int goodsID);
    void WatchAD();
    void DelayRefreshADTimes(int goodsID); // called when an advert for this hat has been watched

    std::vector<GoodsConfig> shelf;                    // the hats for sale, in the order shown
    int currShopItem = 0;                              // id of the chosen hat; 0: none
    CharacterType currCharacter = CharacterType::None; // the player's character
    Ref<RowList> goodsParent;
    Ref<GameObject> watchADBtn, hint, emptyHint;
    Ref<Text> watchADTxt;
    Ref<UIPlayer> uiPlayer;
    std::vector<Color> qualityBgs;

    FIELDS_AFTER(UIMenuBase, UIMenuShop, goodsParent, watchADBtn, hint, emptyHint, watchADTxt, uiPlayer,
                 qualityBgs)
    OPERATIONS_AFTER(UIMenuBase, UIMenuShop, SelectShopItem, WatchAD)

private:
    void FillShelf();
    Sequence RefreshADTimes(int goodsID);
    void ShowBoughtHat(int goodsID);
    void ShowChoice();
    void TryOn(int hat);
    const GoodsConfig* Find(int goodsID) const;

    Ref<UIMenuLobby> menuLobby;
    float turning = 0.0f; // seconds that the model has been turning
};
