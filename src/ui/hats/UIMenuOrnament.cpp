#include "ui/hats/UIMenuOrnament.h"

#include "arena/AudioManager.h"
#include "core/Roster.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/RowList.h"
#include "fighters/characters/CharacterPlayer.h"
#include "fighters/Hat.h"
#include "online/ConfigDyncmicClient.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"

COMPONENT(UIOrnamentItem)
COMPONENT(UIMenuOrnament)

void UIOrnamentItem::Init(HatType hat, Color quality)
{
    hatName->text = Localization::Text(Roster::HatTerm(NameOf(hat)));
    icon->sprite = fmt::format("hat-{}", NameOf(hat));
    qualityBg->color = quality;
    Get<Button>()->value = Value(int(hat));
}

void UIOrnamentItem::RefreshUI(bool currHat, bool isLock)
{
    equippedObj->SetActive(currHat);
    lockObj->SetActive(isLock && !currHat);
}

void UIMenuOrnament::Init()
{
    UIMenuCard::Init();
    CheckNewHat();
    emptyHint->SetActive(allHats.empty());
    ornamentsParent->Show(int(allHats.size()), [this](GameObject& row, int index) {
        const HatType hat = allHats[size_t(index)];
        const int best = int(qualityBgs.size()) - 1;
        UIOrnamentItem& item = *row.Get<UIOrnamentItem>();
        item.Init(hat, best < 0 ? Color() : qualityBgs[size_t(std::clamp(GetHatQuality(hat), 0, best))]);
        const CharacterPlayer* figure = Figure();
        item.RefreshUI(figure && figure->equippedHat == hat, IsLocked(hat));
    });
    ShowTakeOff();
}

// Shows the parts of the lobby again that were hidden for this menu, before one of them gets the focus back.
void UIMenuOrnament::Cleanup()
{
    UIMenuCard::Cleanup();
    Lobby().RefreshView();
}

void UIMenuOrnament::ShowTakeOff()
{
    const CharacterPlayer* figure = Figure();
    takeOff->SetActive(figure && figure->equippedHat != HatType::None);
}

void UIMenuOrnament::CheckNewHat()
{
    const Roster& roster = Roster::Instance();
    const CharacterPlayer* figure = Figure();
    const CharacterType wearer = figure ? figure->characterType : CharacterType::None;
    std::erase_if(allHats, [&](HatType hat) { return !roster.HasHat(wearer, hat); });
    for (const Hat& hat : roster.hatLibrary)
        if (hat.number != HatType::None && std::ranges::find(allHats, hat.number) == allHats.end() &&
            roster.HasHat(wearer, hat.number))
            allHats.push_back(hat.number);
    std::stable_sort(allHats.begin(), allHats.end(),
                     [](HatType a, HatType b) { return GetHatQuality(a) > GetHatQuality(b); });
}

int UIMenuOrnament::GetHatQuality(HatType hat)
{
    for (const GoodsConfig& goods : ConfigDyncmicClient::ins.goodsConfig)
        if (goods.goodsID == int(hat))
            return goods.quality;
    return 0;
}

bool UIMenuOrnament::IsLocked(HatType type) const
{
    const Hat* hat = Roster::Instance().GetHat(type);
    const CharacterPlayer* figure = Figure();
    return !hat || !figure || !hat->Suits(figure->characterType);
}

void UIMenuOrnament::SetCharacterHat(int hat)
{
    const CharacterPlayer* figure = Figure();
    if (figure && figure->equippedHat != HatType(hat) && !IsLocked(HatType(hat)))
        Wear(HatType(hat));
}

void UIMenuOrnament::Wear(HatType hat)
{
    const CharacterPlayer* figure = Figure();
    if (!figure)
        return;
    Lobby().WearHat(figure->characterType, hat);
    AudioManager::PlayOneShot("event:/ui/equip_hat");
    ornamentsParent->Refresh();
    ShowTakeOff();
}

UIMenuLobby& UIMenuOrnament::Lobby()
{
    return *UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby);
}

const CharacterPlayer* UIMenuOrnament::Figure()
{
    return Lobby().uiPlayers[0]->character;
}
