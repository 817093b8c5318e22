// After an online match, suggests following strangers who played well, each with a line of praise.
#include "core/Scoreboard.h"
#include "engine/data/Localization.h"
#include "online/BattleOverData.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/SocialTexts.h"
#include "protocol/messages/SocialMessages.h"
#include "services/Reporter.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"

namespace {

// Numbers of the lines. The first half is for matches whose best player was in this player's team, the second
// half for all others. In each half, the lines for teammates come first, and those for opponents begin at
// FirstOpponentLine.
constexpr int LinesPerHalf = 12;
constexpr int FirstOpponentLine = 3;
constexpr std::array<int, 2 * LinesPerHalf> TermNumbers{1,  2,  2,  3,  4,  5,  6,  7,  7,  8,  9,  10,
                                                        11, 12, 12, 13, 14, 15, 16, 17, 17, 18, 19, 20};

void Rank(BattleOverData::Users& users)
{
    std::stable_sort(users.begin(), users.end(), [](auto& a, auto& b) { return a->Score > b->Score; });
    for (size_t i = 0; i < users.size(); ++i)
        users[i]->Rank = int(i) + 1;
}

} // namespace

void PlayerManager::SetBattleOverData(const std::vector<std::shared_ptr<UserInfo>>& gamePlayers,
                                      std::shared_ptr<UserInfo> mvpUser, int myRank)
{
    battleOverData = std::make_shared<BattleOverData>();
    BattleOverData& over = *battleOverData;
    if (gamePlayers.empty() || !mvpUser)
        return;

    const std::vector<int>& winners = Scoreboard::Instance().matchWinners;
    for (const std::shared_ptr<UserInfo>& info : gamePlayers) {
        over.addUser(info);
        if (std::find(winners.begin(), winners.end(), info->teamId) != winners.end())
            over.WinTeamId = info->teamId;
    }
    over.MVPUser = std::move(mvpUser);
    over.rank = myRank;

    const UserInfo& me = *over.users.front();
    over.myUsers.push_back(over.users.front());
    for (size_t i = 1; i < over.users.size(); ++i) {
        const std::shared_ptr<UserInfo>& info = over.users[i];
        if (!info->isBot && !checkInIdols(info->AccountID))
            (info->teamId == me.teamId ? over.myUsers : over.otherUsers).push_back(info);
    }
    Rank(over.myUsers);
    Rank(over.otherUsers);

    const int half = over.MVPUser->teamId == me.teamId ? 0 : LinesPerHalf;
    const auto suggest = [&](const BattleOverData::Users& users, int firstLine) {
        for (size_t i = 0; i < users.size(); ++i) {
            const size_t line = size_t(half + firstLine) + i;
            if (users[i]->AccountID != roleData.AccountID && line < TermNumbers.size())
                over.pushIdolDatas.push_back(
                    {users[i], Localization::Text(fmt::format("赛后台词{}", TermNumbers[line]))});
        }
    };
    suggest(over.myUsers, 0);
    suggest(over.otherUsers, FirstOpponentLine);
}

Sequence PlayerManager::SetBattleOverIdol()
{
    co_await WaitReal(1.0f);
    checkPushIdolDatas();
}

// Shows the next suggestion, but only in the lobby: if a match begins, the rest is shown when the player
// returns. The vote on the next match covers the lobby, and is too short for suggestions.
void PlayerManager::checkPushIdolDatas()
{
    const UIManager* ui = UIManager::Find();
    if (!ui || !ui->IsMenu(ui->FindMenu(MenuType::Lobby)) ||
        ui->IsMenu(ui->FindMenu(MenuType::MatchSettings)))
        return;
    while (battleOverData && size_t(battleOverData->pushIdolIndex) < battleOverData->pushIdolDatas.size()) {
        const PushIdolData& next = battleOverData->pushIdolDatas[size_t(battleOverData->pushIdolIndex++)];
        if (!checkInIdols(next.info->AccountID))
            return ShowIdolToast(next.info->AccountID, next.str);
    }
}

void PlayerManager::ShowIdolToast(int64_t accountId, const std::string& tips)
{
    getFriendDataFromServer(accountId, [this, tips, over = battleOverData](const C_FriendData* person) {
        UIManager* ui = UIManager::Find();
        if (!person || !ui)
            return;
        if (ui->IsOverlayMenu(ui->FindMenu(MenuType::Toast))) { // perhaps an invitation: try again later
            --over->pushIdolIndex;
            ui->Start(SetBattleOverIdol());
            return;
        }
        ui->ShowToast(
            ToastType::IdolTips, tips, 3.0f,
            [accountId = person->AccountID] {
                Reporter::Event("Friends_Follow", "4");
                Reporter::Event("Friends_Push", "1");
                LoginHelper::MakeFriend(accountId);
            },
            [] { Reporter::Event("Friends_Push", "2"); }, [this] { checkPushIdolDatas(); });
        ui->SetToastExtra(person->AvatarID, SocialTexts::NameForTaggedText(person->Name));
    });
}
