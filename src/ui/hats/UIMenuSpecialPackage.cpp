#include "ui/hats/UIMenuSpecialPackage.h"

#include "core/Roster.h"
#include "engine/data/Localization.h"
#include "engine/data/Random.h"
#include "engine/data/StoredSettings.h"
#include "engine/ui/Layout.h"
#include "online/ClientMsgListener.h"
#include "online/ConfigDyncmicClient.h"
#include "services/AdMgrHelper.h"
#include "services/Reporter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuUnlocked.h"

COMPONENT(UIMenuSpecialPackage)
COMPONENT(UIPackageCarousel)

std::vector<HatType> UIMenuSpecialPackage::HatsOf(int Index)
{
    const auto& packages = ConfigDyncmicClient::ins.SpecialPackageConfig;
    std::vector<HatType> hats;
    if (Index >= 0 && size_t(Index) < packages.size())
        for (int hat : packages[size_t(Index)].GoodsID)
            if (Roster::Instance().GetHat(HatType(hat)))
                hats.push_back(HatType(hat));
    return hats;
}

bool UIMenuSpecialPackage::IsOwned(int Index)
{
    const std::vector<HatType> hats = HatsOf(Index);
    return !hats.empty() &&
           std::ranges::all_of(hats, [](HatType hat) { return Roster::IsHatBought(NameOf(hat)); });
}

bool UIMenuSpecialPackage::Open(int Index, bool isStart, StartPage Page)
{
    UIManager& ui = UIManager::Instance();
    auto* page = ui.GetMenu<UIMenuSpecialPackage>(MenuType::SpecialPackage);
    if (!page->OpenThisPage(Index))
        return false;
    page->SelectedLobbyPage(isStart, Page);
    ui.AddOverlayMenu(page);
    return true;
}

// Offers the first package that the player doesn't own yet, with the configured probability.
bool UIMenuSpecialPackage::OfferPackageFirst(StartPage Page)
{
    auto* page = As<UIMenuSpecialPackage>(UIManager::Instance().FindMenu(MenuType::SpecialPackage));
    if (page && !std::exchange(page->isOpenSpecialPackage, true))
        return false;
    const ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    for (int i = 0; i < int(config.SpecialPackageConfig.size()); ++i)
        if (!HatsOf(i).empty() && !IsOwned(i))
            return Random::Effects().Range(0, 100) < int(config.OpenPackageProbability * 100.0f) &&
                   Open(i, true, Page);
    return false;
}

bool UIMenuSpecialPackage::OpenThisPage(int Index)
{
    menuLobby = As<UIMenuLobby>(UIManager::Instance().FindMenu(MenuType::Lobby));
    if (!menuLobby || size_t(Index) >= PackageItemList.size() || HatsOf(Index).empty())
        return false;
    currCharacter = menuLobby->SelectConfirmedCharacter();
    UpdateUI(Index);
    return true;
}

void UIMenuSpecialPackage::SelectedLobbyPage(bool isStart, StartPage Page)
{
    isOpenStartPage = isStart;
    StartPageIndex = Page;
}

void UIMenuSpecialPackage::Init()
{
    UIMenuBase::Init();
    FadeIn();
    ZoomInWrapper();
}

void UIMenuSpecialPackage::UpdateUI(int Index)
{
    NowPackageNum = Index;
    const PackageItem& item = PackageItemList[size_t(Index)];
    PackageBg->sprite = item.PackageImage;
    PackageNameText->text = Localization::Text(item.NameText);
    PackageContentText->text = Localization::Text(item.PackageContentText);
    BuyPackageText->text = Localization::Text(IsOwned(Index) ? "已拥有" : "观看视频");
    while (hats->ChildCount() > 0)
        hats->Child(0).DestroyNow();
    for (HatType hat : HatsOf(Index))
        hatTemplate->MakeInPlace(hats).Get<Image>()->sprite = fmt::format("hat-{}", NameOf(hat));
    // The server's package can have more hats than fit on the card at full size.
    hats->Get<Layout>()->Rebuild();
    const float room = 0.9f * hats->Parent()->Get<UIRect>()->size.x;
    hats->SetLocalScale(Vec3(std::min(1.0f, room / hats->Get<UIRect>()->size.x)));
}

// Goes to the next or previous package that is offered, and from one end to the other.
void UIMenuSpecialPackage::SkipToNextPackage(bool isLeft)
{
    const int pages = int(PackageItemList.size());
    int next = NowPackageNum;
    do
        next = (next + (isLeft ? pages - 1 : 1)) % pages;
    while (next != NowPackageNum && HatsOf(next).empty());
    UpdateUI(next);
}

void UIMenuSpecialPackage::WatchAD()
{
    if (IsOwned(NowPackageNum)) {
        UIManager::Instance().ShowToast(ToastType::Tips2, Localization::Text("已经获得了此礼包!"), 3.0f);
        return;
    }
    AdMgrHelper::ShowAD(3, [self = Ref<UIMenuSpecialPackage>(this), package = NowPackageNum] {
        if (self)
            self->DelayRefreshADTimes(package);
    });
}

// Stores all hats as owned at once, so that none is lost if showing them is interrupted.
void UIMenuSpecialPackage::DelayRefreshADTimes(int package)
{
    if (IsOwned(package))
        return;
    std::vector<std::pair<std::string, int>> won;
    for (HatType hat : HatsOf(package))
        won.emplace_back(Roster::HatTerm(NameOf(hat)), 1);
    StoredSettings::SetInts(won);
    World::Current().Start(RefreshADTimes(package));
}

Sequence UIMenuSpecialPackage::RefreshADTimes(int package)
{
    co_await WaitReal(0.1f);
    while (!menuLobby->CanShowUnlock())
        co_await NextFrame();
    UpdateUI(package);
    NowShowGoods = 0;
    PopupUnlockedPage();
}

void UIMenuSpecialPackage::PopupUnlockedPage()
{
    Reporter::Event("WatchAD_Buy_SpecialPackage" + std::to_string(NowPackageNum));
    UIManager& ui = UIManager::Instance();
    auto* unlocked = ui.GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
    const std::vector<HatType> won = HatsOf(NowPackageNum);
    if (size_t(NowShowGoods) >= won.size())
        return CloseThisPage();
    const HatType hat = won[size_t(NowShowGoods++)];
    menuLobby->WearHat(currCharacter, hat);
    unlocked->UnlockHat(currCharacter, hat);
    unlocked->uISpecialPackage = this;
    ui.AddOverlayMenu(unlocked);
}

void UIMenuSpecialPackage::CloseThisPage()
{
    const bool isOpen = UIManager::Instance().IsOverlayMenu(this); // otherwise the player has gone elsewhere
    UIResponse_Close();
    if (!std::exchange(isOpenStartPage, false) || !isOpen)
        return;
    isOpenSpecialPackage = false;
    constexpr std::string_view entries[] = {"OnClickToOpenSingleMode", "OnClickToShowRankLobby",
                                            "OnClickToChoiseMatchMode"}; // indexed by StartPage
    OperationName(entries[size_t(std::exchange(StartPageIndex, StartPage::SingleMode))])
        .Do(menuLobby->gameObject());
}

void UIPackageCarousel::OnEnabled()
{
    ClientMsgListener::AddListener(ClientListenerType::ChangeConfig, this,
                                   &UIPackageCarousel::OnConfigChanged);
    OnConfigChanged();
}

void UIPackageCarousel::OnDisabled()
{
    StopListening(*this);
}

void UIPackageCarousel::OnConfigChanged()
{
    PageView& view = *Get<PageView>();
    if (all.empty())
        all = view.RecommendationList;
    std::vector<PageView::RecommendationItem> offered;
    for (const PageView::RecommendationItem& item : all) {
        const int package = int(item.RecommendationSkipType) - int(PageView::SkipType::DiscountPackage0);
        if (package < 0 || !UIMenuSpecialPackage::HatsOf(package).empty())
            offered.push_back(item);
    }
    if (offered.size() == view.RecommendationList.size())
        return;
    view.RecommendationList = std::move(offered);
    view.CreateRecommendation();
}

// Opens a package only if the current character is unlocked, since that one will wear the hats.
void UIPackageCarousel::OnClickToSpecialPackage(int Index)
{
    UIManager& ui = UIManager::Instance();
    const auto* lobby = As<UIMenuLobby>(ui.FindMenu(MenuType::Lobby));
    const UICharacterGridCell* cell = lobby ? lobby->GetAvailableGridCell(lobby->characterIndex) : nullptr;
    if (cell && UIMenuLobby::IsGridCellUnlocked(*cell))
        UIMenuSpecialPackage::Open(Index, false, UIMenuSpecialPackage::StartPage::SingleMode);
    else
        ui.ShowToast(ToastType::Tips2, Localization::Text("当前角色暂未解锁"), 3.0f);
}
