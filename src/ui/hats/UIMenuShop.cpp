#include "ui/hats/UIMenuShop.h"

#include "arena/AudioManager.h"
#include "core/Roster.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredSettings.h"
#include "engine/ui/Button.h"
#include "engine/ui/RowList.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Hat.h"
#include "services/AdMgrHelper.h"
#include "services/Reporter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuUnlocked.h"

COMPONENT(UIShopItem)
COMPONENT(UIMenuShop)

namespace {

std::string CounterKey(const GoodsConfig& goods)
{
    return "GoodsADTimes_" + goods.goodsName;
}

} // namespace

void UIShopItem::Init(const UIMenuShop& menuShop, const GoodsConfig& goods)
{
    const bool isOwned = Roster::IsHatBought(goods.goodsName);
    const int best = int(menuShop.qualityBgs.size()) - 1;
    if (best >= 0)
        bg->color = menuShop.qualityBgs[size_t(std::clamp(goods.quality, 0, best))];
    icon->sprite = "hat-" + goods.goodsName;
    goodsName->text = Localization::Text(Roster::HatTerm(goods.goodsName));
    owned->SetActive(isOwned);
    newGoods->SetActive(goods.newGoods && !isOwned);
    SetSelected(goods.goodsID == menuShop.currShopItem);
    Get<Button>()->value = Value(goods.goodsID);
}

void UIMenuShop::Setup()
{
    UIMenuBase::Setup();
    uiPlayer->SetupUIPlayer(0);
}

// Sorts new hats to the front and owned ones to the end, otherwise by quality. Leaves out hats that this
// version of the game has no model for.
void UIMenuShop::FillShelf()
{
    for (const GoodsConfig& goods : ConfigDyncmicClient::ins.goodsConfig)
        if (goods.showInShop && Roster::Instance().GetHat(HatType(goods.goodsID)))
            shelf.push_back(goods);
    auto place = [](const GoodsConfig& goods) {
        return std::pair(Roster::IsHatBought(goods.goodsName) ? 2 : goods.newGoods ? 0 : 1, -goods.quality);
    };
    std::stable_sort(shelf.begin(), shelf.end(),
                     [&](const GoodsConfig& a, const GoodsConfig& b) { return place(a) < place(b); });
}

void UIMenuShop::Init()
{
    UIMenuBase::Init();
    FadeIn();
    menuLobby = UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby);
    currCharacter = menuLobby->SelectConfirmedCharacter();
    uiPlayer->SetCharacterModel(Roster::Instance().GetCharacterTemplate(currCharacter), 0);
    if (shelf.empty())
        FillShelf(); // the server's list may have arrived meanwhile
    emptyHint->SetActive(shelf.empty());
    goodsParent->Show(int(shelf.size()), [this](GameObject& row, int index) {
        row.Get<UIShopItem>()->Init(*this, shelf[size_t(index)]);
    });
    const int chosen = std::exchange(currShopItem, 0); // selected again below, unless it is owned by now
    ShowChoice();
    SelectShopItem(chosen);
}

// Turns the model slowly from side to side.
void UIMenuShop::OnFrame()
{
    turning += GameClock().realDelta;
    if (uiPlayer->character)
        uiPlayer->character->gameObject().SetLocalRotation(FromEuler(UIPlayer::modelEulerAngles) *
                                                           TurnZ(40.0f * std::sin(turning * 1.2f)));
}

void UIMenuShop::OnDisabled()
{
    uiPlayer->SetCharacterModel(nullptr, 0); // returns the model to its pool
}

void UIMenuShop::SelectShopItem(int goodsID)
{
    const GoodsConfig* goods = Find(goodsID);
    if (!goods || Roster::IsHatBought(goods->goodsName))
        return;
    currShopItem = goodsID;
    ShowChoice();
    const Hat* hat = Roster::Instance().GetHat(HatType(goodsID));
    if (!hat)
        return;
    if (hat->Suits(currCharacter))
        TryOn(goodsID);
    else
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("该角色不可用"), 3.0f);
}

void UIMenuShop::TryOn(int hat)
{
    if (!uiPlayer->character)
        return;
    uiPlayer->character->Wear(HatType(hat));
    AudioManager::PlayOneShot("event:/ui/equip_hat");
}

void UIMenuShop::ShowChoice()
{
    const GoodsConfig* goods = Find(currShopItem);
    watchADBtn->SetActive(goods);
    hint->SetActive(!goods && !shelf.empty());
    if (goods)
        watchADTxt->text = fmt::format(
            "{}（{}/{}）", Localization::Text("观看视频"),
            std::clamp(StoredSettings::GetInt(CounterKey(*goods)), 0, std::max(goods->goodsPrice, 0)),
            goods->goodsPrice);
    goodsParent->Refresh();
}

// The advert counts for the hat that is chosen now, whatever is chosen when it ends. Does nothing if another
// person on this device has just won the hat.
void UIMenuShop::WatchAD()
{
    const GoodsConfig* goods = Find(currShopItem);
    if (!goods || Roster::IsHatBought(goods->goodsName))
        return;
    AdMgrHelper::ShowAD(3, [self = Ref<UIMenuShop>(this), goodsID = currShopItem] {
        if (self)
            self->DelayRefreshADTimes(goodsID);
    });
}

// Stores the progress or the hat at once, and shows it a moment later.
void UIMenuShop::DelayRefreshADTimes(int goodsID)
{
    const GoodsConfig* goods = Find(goodsID);
    if (!goods || Roster::IsHatBought(goods->goodsName))
        return;
    const int watched = StoredSettings::GetInt(CounterKey(*goods)) + 1;
    StoredSettings::SetInts(
        {{CounterKey(*goods), watched}, {Roster::HatTerm(goods->goodsName), watched >= goods->goodsPrice}});
    World::Current().Start(RefreshADTimes(goodsID));
}

Sequence UIMenuShop::RefreshADTimes(int goodsID)
{
    co_await WaitReal(0.1f);
    const bool isPaid = Roster::IsHatBought(Find(goodsID)->goodsName);
    while (!menuLobby->CanShowUnlock())
        co_await NextFrame();
    if (isPaid)
        ShowBoughtHat(goodsID);
    ShowChoice();
}

void UIMenuShop::ShowBoughtHat(int goodsID)
{
    auto at = std::find_if(shelf.begin(), shelf.end(),
                           [&](const GoodsConfig& goods) { return goods.goodsID == goodsID; });
    Reporter::Event("WatchAD_Buy_" + at->goodsName);
    std::rotate(at, at + 1, shelf.end());
    if (currShopItem == goodsID)
        currShopItem = 0;
    menuLobby->WearHat(currCharacter, HatType(goodsID));
    UIManager& ui = UIManager::Instance();
    auto* unlocked = ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
    unlocked->UnlockHat(currCharacter, HatType(goodsID));
    ui.AddOverlayMenu(unlocked);
}

const GoodsConfig* UIMenuShop::Find(int goodsID) const
{
    auto found = std::find_if(shelf.begin(), shelf.end(),
                              [&](const GoodsConfig& goods) { return goods.goodsID == goodsID; });
    return found == shelf.end() ? nullptr : &*found;
}
