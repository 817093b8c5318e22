#include "ui/rank/UIMenuRankList.h"

#include "engine/data/Localization.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/RowList.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConnection.h"
#include "services/Reporter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/PlayerLooks.h"
#include "ui/widgets/UIRankLevel.h"

COMPONENT(UIRankListItem)
COMPONENT(UIMenuRankList)

namespace {

constexpr float ScrollSpeed = 1500.0f; // units per second, with keys or a pad

} // namespace

void UIRankListItem::Init(int place, const std::string& name, int64_t id, int rankScore, int head)
{
    rank->text = place < 1 || place > Last ? Localization::Text("榜外") : std::to_string(place);
    PlayerLooks::ShowName(playerName, name);
    playerId->text = "ID:" + std::to_string(id);
    score->text = UIRankLevel::PointsOf(rankScore);
    rankLevel->Init(PlayerManager::getRankLevel(rankScore));
    PlayerLooks::ShowHead(icon, head);
}

void UIMenuRankList::Init()
{
    Reporter::ModeEvent("UI_Open", "RankList");
    UIMenuCard::Init();
    Show({});
    if (!LoginHelper::gate)
        return;
    LoginHelper::gate->Call<G2C_QueryRankListAck>(
        C2G_QueryRankListReq{},
        [self = Ref<UIMenuRankList>(this), number = ++requestNumber](const G2C_QueryRankListAck* reply) {
            if (self && reply && self->requestNumber == number)
                self->Show(reply->RankListDatas);
        });
}

// Scrolls the list with keys and pads, because its rows can't have the focus.
void UIMenuRankList::OnFrame()
{
    const UIManager& ui = UIManager::Instance();
    const InputPlayer* master = ui.IsCurrent(MenuType::RankList) ? ui.GetCurrentMasterPlayer() : nullptr;
    const float way = master ? master->GetAxis("UIVertical") * ScrollSpeed * GameClock().realDelta : 0.0f;
    auto& view = *parentList->GetInParents<ScrollView>();
    if (way != 0.0f && view.ScrollRange() > 0.0f)
        view.SetPosition(Clamp01(view.Position() + way / view.ScrollRange()));
}

void UIMenuRankList::Show(const std::vector<RankListData>& best)
{
    const RoleData& own = PlayerManager::Instance().roleData;
    const auto fill = [](UIRankListItem& row, int place, const RankListData& data) {
        const auto& player = data.PlayerData;
        if (player)
            row.Init(place, player->Name, player->AccountID, data.Score, player->AvatarID);
        row.gameObject().SetActive(bool(player));
    };
    const int count = int(best.size()), podium = int(list.size());
    for (int i = 0; i < podium; ++i) {
        list[size_t(i)]->gameObject().SetActive(i < count);
        if (i < count)
            fill(*list[size_t(i)], i + 1, best[size_t(i)]);
    }
    parentList->Show(std::max(count - podium, 0), [fill, best, podium](GameObject& row, int index) {
        fill(*row.Get<UIRankListItem>(), podium + index + 1, best[size_t(podium + index)]);
    });
    noDataTip->SetActive(best.empty());
    my->gameObject().SetActive(!best.empty());
    const auto found = std::find_if(best.begin(), best.end(), [&](const RankListData& data) {
        return data.PlayerData && data.PlayerData->AccountID == own.AccountID;
    });
    my->Init(found == best.end() ? -1 : int(found - best.begin()) + 1, own.Name, own.AccountID, own.rankScore,
             own.headIndex);
}
