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
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuUnlocked.h"

COMPONENT(UIShopItem)
COMPONENT(UIMenuShop)

namespace {

std::string OwnedKey(const GoodsConfig& goods)
{
    return "Goods_" + goods.goodsName;
}

std::string CounterKey(const GoodsConfig& goods)
{
    return "GoodsADTimes_" + goods.goodsName;
}

} // namespace

void UIShopItem::Init(const UIMenuShop& menuShop, const GoodsConfig& goods)
{
    const bool isOwned = UIMenuShop::IsOwned(goods);
    const int best = int(menuShop.qualityBgs.size()) - 1;
    if (best >= 0)
        bg->color = menuShop.qualityBgs[size_t(std::clamp(goods.quality, 0, best))];
    icon->sprite = fmt::format("hat-{}", NameOf(HatType(goods.goodsID)));
    goodsName->text = Localization::Text("Goods_" + goods.goodsName);
    owned->SetActive(isOwned);
    newGoods->SetActive(goods.newGoods && !isOwned);
    SetSelected(goods.goodsID == menuShop.currShopItem);
    Get<Button>()->value = Value(goods.goodsID);
}

bool UIMenuShop::IsOwned(const GoodsConfig& goods)
{
    return StoredSettings::GetInt(OwnedKey(goods)) == 1;
}

// What is new comes first, what the player has comes last, and the finest before the plain.
void UIMenuShop::Setup()
{
    UIMenuBase::Setup();
    for (const GoodsConfig& goods : ConfigDyncmicClient::ins.goodsConfig)
        if (goods.showInShop)
            shelf.push_back(goods);
    auto place = [](const GoodsConfig& goods) {
        return std::pair(IsOwned(goods) ? 2 : goods.newGoods ? 0 : 1, -goods.quality);
    };
    std::stable_sort(shelf.begin(), shelf.end(),
                     [&](const GoodsConfig& a, const GoodsConfig& b) { return place(a) < place(b); });
    uiPlayer->SetupUIPlayer(0);
}

void UIMenuShop::Init()
{
    UIMenuBase::Init();
    FadeIn();
    const UILobbyPlayer* figure = LobbyFigure();
    currCharacter = figure && figure->character ? figure->character->characterType : CharacterType::None;
    uiPlayer->SetCharacterModel(Roster::Instance().GetCharacterTemplate(currCharacter), 0);
    goodsParent->Show(int(shelf.size()), [this](GameObject& row, int index) {
        row.Get<UIShopItem>()->Init(*this, shelf[size_t(index)]);
    });
    if (currShopItem)
        SelectShopItem(currShopItem);
    else
        ShowChoice();
}

// The figure shows itself from both sides.
void UIMenuShop::OnFrame()
{
    turning += GameClock().realDelta;
    if (uiPlayer->character)
        uiPlayer->character->gameObject().SetLocalRotation(FromEuler(UIPlayer::modelEulerAngles) *
                                                           TurnZ(40.0f * std::sin(turning * 1.2f)));
    if (IsCancelled())
        UIResponse_Close();
}

void UIMenuShop::OnDisabled()
{
    uiPlayer->SetCharacterModel(nullptr, 0); // the figure goes back to its pool
}

// The lobby's fighter wears what was bought, not what was tried on.
void UIMenuShop::UIResponse_Close()
{
    UIMenuBase::UIResponse_Close();
    UILobbyPlayer* figure = LobbyFigure();
    if (!figure || !figure->character)
        return;
    CharacterPlayer& fighter = *figure->character;
    fighter.equippedHat = HatType(StoredSettings::GetInt(UIPlayer::EquippedHatKey(fighter.characterType)));
    fighter.SetHat();
}

void UIMenuShop::SelectShopItem(int goodsID)
{
    const GoodsConfig* goods = Find(goodsID);
    if (!goods || IsOwned(*goods))
        return;
    currShopItem = goodsID;
    ShowChoice();
    const Hat* hat = Roster::Instance().GetHat(HatType(goodsID));
    if (!hat)
        return;
    const auto& banned = hat->bannedCharacters;
    if (std::find(banned.begin(), banned.end(), currCharacter) != banned.end())
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("该角色不可用"), 3.0f);
    else
        TryOn(goodsID);
}

void UIMenuShop::TryOn(int hat)
{
    if (!uiPlayer->character)
        return;
    uiPlayer->character->equippedHat = HatType(hat);
    uiPlayer->character->SetHat();
    AudioManager::PlayOneShot("event:/ui/equip_hat");
}

void UIMenuShop::ShowChoice()
{
    const GoodsConfig* goods = Find(currShopItem);
    watchADBtn->SetActive(goods);
    hint->SetActive(!goods);
    if (goods)
        watchADTxt->text = fmt::format(
            "{}（{}/{}）", Localization::Text("观看视频"),
            std::clamp(StoredSettings::GetInt(CounterKey(*goods)), 0, std::max(goods->goodsPrice, 0)),
            goods->goodsPrice);
    goodsParent->Refresh();
}

// The advert counts for this hat, whatever is chosen until it ends.
void UIMenuShop::WatchAD()
{
    if (!Find(currShopItem))
        return;
    AdMgrHelper::ShowAD(3, [self = Ref<UIMenuShop>(this), goodsID = currShopItem] {
        if (self)
            World::Current().Start(self->RefreshADTimes(goodsID));
    });
}

Sequence UIMenuShop::RefreshADTimes(int goodsID)
{
    const GoodsConfig* goods = Find(goodsID);
    if (!goods || IsOwned(*goods))
        co_return;
    const int watched = StoredSettings::GetInt(CounterKey(*goods)) + 1;
    StoredSettings::SetInt(CounterKey(*goods), watched);
    co_await WaitReal(0.1f);
    goods = Find(goodsID);
    if (watched >= goods->goodsPrice && !IsOwned(*goods))
        Buy(GoodsConfig(*goods));
    ShowChoice();
}

void UIMenuShop::Buy(const GoodsConfig& goods)
{
    StoredSettings::SetInt(OwnedKey(goods), 1);
    StoredSettings::SetInt(UIPlayer::EquippedHatKey(currCharacter), goods.goodsID);
    Reporter::Event("WatchAD_Buy_" + goods.goodsName);
    auto at = std::find_if(shelf.begin(), shelf.end(),
                           [&](const GoodsConfig& other) { return other.goodsID == goods.goodsID; });
    std::rotate(at, at + 1, shelf.end());
    if (currShopItem == goods.goodsID)
        currShopItem = 0;
    UIManager& ui = UIManager::Instance();
    if (auto* unlocked = ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked)) {
        unlocked->UnlockHat(currCharacter, HatType(goods.goodsID));
        ui.AddOverlayMenu(unlocked);
    }
}

const GoodsConfig* UIMenuShop::Find(int goodsID) const
{
    auto found = std::find_if(shelf.begin(), shelf.end(),
                              [&](const GoodsConfig& goods) { return goods.goodsID == goodsID; });
    return found == shelf.end() ? nullptr : &*found;
}

UILobbyPlayer* UIMenuShop::LobbyFigure() const
{
    auto* lobby = As<UIMenuLobby>(UIManager::Instance().FindMenu(MenuType::Lobby));
    return lobby ? lobby->uiPlayers[0].Get() : nullptr;
}
