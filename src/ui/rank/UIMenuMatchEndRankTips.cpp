#include "ui/rank/UIMenuMatchEndRankTips.h"

#include "arena/AudioManager.h"
#include "core/MatchAward.h"
#include "engine/animation/Tween.h"
#include "engine/data/Localization.h"
#include "engine/data/StoredSettings.h"
#include "engine/ui/Selection.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "online/SocialTexts.h"
#include "protocol/messages/AccountMessages.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/people/UIMenuCard.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuUnlocked.h"
#include "ui/widgets/UIRankLevel.h"

COMPONENT(UIMenuMatchEndRankTips)

namespace {

constexpr float LineTime = 0.2f, PointTime = 0.1f;
constexpr int ProtectedScore = 1, ProtectedTier = 2; // values of D2C_SettleRank::ProtectType

std::string WithSign(int points)
{
    return fmt::format("{:+}", points);
}

GameObject& ParentOf(Component& part)
{
    return *part.gameObject().Parent();
}

void ShowLine(const std::vector<Ref<Text>>& lines, size_t index, const std::string& label,
              const std::string& value)
{
    for (size_t i : {2 * index, 2 * index + 1}) {
        if (i >= lines.size())
            return;
        lines[i]->text = i % 2 ? value : label;
        lines[i]->gameObject().SetActive(true);
        UIMatchEndPlayer::PopIn(lines[i]->gameObject(), Vec3(0.5f), Vec3(1.0f));
    }
}

} // namespace

Sequence UIMenuMatchEndRankTips::Init(bool isWin, const UIMatchEndPlayer& player)
{
    settleRank = PlayerManager::Instance().settleRank;
    const int last = settleRank->LastRankScore, now = settleRank->NewRankScore;
    const int before = PlayerManager::getRankLevel(last), after = PlayerManager::getRankLevel(now);
    ShowStart(isWin);
    co_await WaitReal(Pop::seconds);
    co_await ShowHeader();

    ParentOf(*txtCount).SetActive(true);
    ParentOf(*txtCountScore).SetActive(true);
    Start(showProtectsResult());
    co_await showRankLevelScore(isWin, after < before, player);

    if (before == after) {
        co_await setUpdate(last, now, Progress(now));
    } else {
        // Count to the border between the two levels first, and on from there.
        const std::vector<RankConfig>& levels = ConfigDyncmicClient::ins.RankConfig;
        const bool isUp = after > before;
        const bool isNewTier = isUp && levels[size_t(before)].level < levels[size_t(after)].level;
        const int border = levels[size_t(std::max(before, after))].preScore;
        co_await setUpdate(last, border, isUp ? 1.0f : 0.0f);
        Selection::Hold keys;
        if (isNewTier) {
            co_await ShowPromotion(after);
            // A second press of "Continue" must not begin a rematch.
            keys = World::Current().Get<Selection>().HoldKeys(gameObject());
        } else {
            co_await ShowHeader();
        }
        slider->anchorMax.x = isUp ? 0.0f : 1.0f;
        co_await WaitReal(0.1f);
        co_await setUpdate(border, now, Progress(now));
    }
    co_await ShowUnlockedCharacters();
}

void UIMenuMatchEndRankTips::ShowStart(bool isWin)
{
    continueGameTime = 5.0f;
    OnClickContinue();
    AudioManager::PlayOneShot(isWin ? "event:/ui/matchend_show_winner" : "event:/ui/circlewipe_victory");
    winObj->SetActive(isWin);
    imgResults[0]->gameObject().SetActive(isWin);
    imgResults[1]->gameObject().SetActive(!isWin);
    setRankLevel(settleRank->LastRankScore);
    for (const auto* lines : {&txtProtects, &results})
        for (Text* part : *lines)
            part->gameObject().SetActive(false);
    ParentOf(*txtCount).SetActive(false);
    ParentOf(*txtCountScore).SetActive(false);

    GameObject& header = *winObj->Parent();
    Tween::CompleteAll(header);
    header.SetLocalScale(Vec3(0.0f));
    Pop::In(imgResults[isWin ? 0 : 1]->gameObject());
}

Sequence UIMenuMatchEndRankTips::ShowHeader()
{
    Pop::In(*winObj->Parent());
    co_await WaitReal(Pop::seconds);
}

Sequence UIMenuMatchEndRankTips::showProtectsResult()
{
    const std::pair<const char*, int> gains[]{{"UI_Protect", settleRank->FinishGameProtectScore},
                                              {"无挂机行为", settleRank->PositiveProtectScore},
                                              {"连胜奖励", settleRank->ContinueProtectScore}};
    int points = settleRank->NewProtectScore;
    for (const auto& gain : gains)
        points -= gain.second;
    setProtectScore(points);
    co_await WaitReal(LineTime);
    for (size_t i = 0; i < std::size(gains); ++i) {
        ShowLine(txtProtects, i, Localization::Text(gains[i].first), WithSign(gains[i].second));
        points += gains[i].second;
        setProtectScore(points);
        co_await WaitReal(LineTime);
    }
    if (points >= ConfigDyncmicClient::ins.ProtectScore)
        ShowLine(txtProtects, std::size(gains), Localization::Text("保护机会已就绪"), "");
}

Sequence UIMenuMatchEndRankTips::showRankLevelScore(bool isWin, bool isDemoted,
                                                    const UIMatchEndPlayer& player)
{
    const int forResult = settleRank->AddRankScore, forBest = settleRank->AddRankMvpScore;
    size_t line = 0;
    setCountScore(0);
    co_await WaitReal(LineTime);
    setCountScore(forResult);
    setResultText(isWin ? Kind::Good : Kind::Plain, line++, Localization::Text(isWin ? "胜利" : "失败"),
                  isWin ? WithSign(forResult) : std::to_string(forResult));
    co_await WaitReal(LineTime);
    setCountScore(forResult + forBest);
    setResultText(Kind::Good, line++, "MVP", WithSign(forBest));
    co_await WaitReal(LineTime);

    const int protection = settleRank->ProtectType;
    if (protection == ProtectedScore || protection == ProtectedTier) {
        setCountScore(0);
        setResultText(Kind::Good, line++,
                      Localization::Text(protection == ProtectedScore ? "积分保护生效" : "段位保护分生效"),
                      WithSign(-forResult - forBest));
    } else if (isDemoted) {
        const int level = PlayerManager::getRankLevel(settleRank->NewRankScore);
        setResultText(Kind::Bad, line++, Localization::Text("已降至") + UIRankLevel::NameOf(level), "");
    }
    co_await WaitReal(LineTime);
    for (const MatchAward* award : player.awardsReceived) {
        setResultText(Kind::Good, line++, Localization::Text(award->Description), WithSign(0));
        co_await WaitReal(LineTime);
    }
}

// Counts point by point, while the bar moves at the same speed.
Sequence UIMenuMatchEndRankTips::setUpdate(int from, int to, float progress)
{
    const float seconds = PointTime * float(std::abs(to - from));
    Tween::CompleteAll(*slider);
    Tween::Float(*slider, slider->anchorMax.x, progress, seconds,
                 [bar = slider.Get()](float share) { bar->anchorMax.x = share; })
        .With(Ease::Linear)
        .InRealTime();
    co_await Tween::Float(*txtProgress, 0.0f, float(to - from), seconds,
                          [this, from](float counted) { setRankLevelAnim(from + int(counted)); })
        .With(Ease::Linear)
        .InRealTime();
}

Sequence UIMenuMatchEndRankTips::ShowPromotion(int level)
{
    co_await WaitReal(0.5f);
    contexts[0]->SetActive(false);
    contexts[1]->SetActive(true);
    txtlLevelName->text = UIRankLevel::NameOf(level);
    txtlLevelTips->text = Localization::Text("已晋级至") + txtlLevelName->text;
    imgLevelName->Init(level);
    Pop::In(*contexts[1]);
    MoveFocusTo(*contexts[1]->Find("Continue"));
    co_await Until([this] { return !contexts[1]->IsSelfActive(); });
}

void UIMenuMatchEndRankTips::MoveFocusTo(GameObject& button) const
{
    if (auto* menu = GetInParents<UIMenuBase>())
        menu->lastSelection = button;
    World::Current().Get<Selection>().Select(nullptr); // the menu manager then moves it to lastSelection
}

void UIMenuMatchEndRankTips::OnFrame()
{
    if (!contexts[1]->IsSelfActive())
        return;
    matchTime->text =
        SocialTexts::Red(std::to_string(int(continueGameTime))) + Localization::Text("Txt_Game_Tip4");
    continueGameTime -= GameClock().realDelta;
    if (continueGameTime <= 0.0f)
        OnClickContinue();
}

void UIMenuMatchEndRankTips::OnClickContinue()
{
    contexts[0]->SetActive(true);
    contexts[1]->SetActive(false);
}

Sequence UIMenuMatchEndRankTips::ShowUnlockedCharacters()
{
    auto* lobby = UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby);
    for (int index; (index = lobby->checkUnLockRoleMatchEnd()) >= 0;) {
        co_await WaitReal(0.5f);
        StoredSettings::SetInt("LastChoisedCharacterIndex", index);
        co_await lobby->ShowUnlocked(index).Closed();
    }
}

void UIMenuMatchEndRankTips::setCountScore(int points)
{
    txtCountScore->text = WithSign(points);
}

void UIMenuMatchEndRankTips::setResultText(Kind kind, size_t index, const std::string& label,
                                           const std::string& value)
{
    static constexpr Color shades[]{{0.12f, 0.42f, 0.16f}, {0.22f, 0.14f, 0.17f}, {0.70f, 0.14f, 0.10f}};
    for (size_t i : {2 * index, 2 * index + 1})
        if (i < results.size())
            results[i]->color = shades[size_t(kind)];
    ShowLine(results, index, label, value);
}
