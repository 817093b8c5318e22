// The part of the lobby that unlocks characters: by watching adverts, by playing ranked matches, by reaching
// a rank, and one as a free gift. Each character has a counter in the stored settings. It is unlocked when
// the counter reaches the number in the configuration.
#include "engine/data/Localization.h"
#include "engine/data/StoredSettings.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "online/SocialTexts.h"
#include "services/AdMgrHelper.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuUnlocked.h"
#include "ui/widgets/UIRankLevel.h"

namespace {

constexpr int ByAdverts = 0, ByRankedMatches = 1, ByRank = 2;
constexpr int Gift = 100; // what the gift adds to the counter; no character costs more
// Characters that are free while there is no configuration. The one that we ship frees the same ones, so that
// six people can play at one screen.
constexpr std::array FreeWithoutServer{0, 1, 2, 6, 7, 8};

} // namespace

// Returns what unlocks a character: one advert if the configuration doesn't list it. Before the configuration
// has arrived, some are free, and the others always need one advert more than were watched, so that only the
// gift can unlock them.
AdConfig UIMenuLobby::UnlockConditionOf(int index) const
{
    const std::vector<AdConfig>& conditions = ConfigDyncmicClient::ins.AdConfig;
    if (size_t(index) < conditions.size())
        return conditions[size_t(index)];
    if (!conditions.empty())
        return {"", ByAdverts, 1};
    const bool isFree = std::ranges::count(FreeWithoutServer, index) > 0;
    return {"", ByAdverts, isFree ? 0 : std::min(UnlockCounter(index) + 1, Gift)};
}

// Returns the stored setting with a character's counter: the name of its portrait without "head-".
std::string UIMenuLobby::CounterKey(int index) const
{
    const std::string& portrait = characterGridCells[size_t(index)]->character.lobbySpriteIdle;
    return portrait.size() > 5 ? portrait.substr(5) : portrait;
}

int UIMenuLobby::UnlockCounter(int index) const
{
    return StoredSettings::GetInt(CounterKey(index));
}

bool UIMenuLobby::IsCounterComplete(int index) const
{
    return UnlockConditionOf(index).num <= UnlockCounter(index);
}

void UIMenuLobby::RefreshPlayAdvertisementCount(int index)
{
    UICharacterGridCell& cell = *characterGridCells[size_t(index)];
    if (IsCounterComplete(index)) {
        SettingsManager& settings = SettingsManager::Instance(); // keeps it unlocked without a server
        if (!std::ranges::count(settings.UnlockedItems.nolockedCharacters, cell.character.type))
            settings.ChangeUnlocked().nolockedCharacters.push_back(cell.character.type);
        cell.CheckLockedState();
    }
    cell.ShowProgress(Progress(index));
    if (index == characterIndex)
        RefreshLockTexts();
}

void UIMenuLobby::InitPlayAdvertisementCount()
{
    for (int i = 0; i < int(characterGridCells.size()); ++i)
        RefreshPlayAdvertisementCount(i);
}

// Whether the player can take a character as the free gift: the gift wasn't taken yet, and a character in the
// first row of the grid is still locked.
bool UIMenuLobby::CanTakeFreeCharacter() const
{
    return ConfigDyncmicClient::ins.ADIsOn && StoredSettings::GetInt("freeGetCharacter") == 0 &&
           std::any_of(characterGridCells.begin(), characterGridCells.end(), [](UICharacterGridCell* cell) {
               return cell->index < numGridColumns && !IsGridCellUnlocked(*cell);
           });
}

std::string UIMenuLobby::Progress(int index) const
{
    const AdConfig condition = UnlockConditionOf(index);
    const int won = condition.typeId == ByAdverts ? UnlockCounter(index) : ProgressOf(condition);
    return fmt::format("{}/{}", std::clamp(won, 0, std::max(condition.num, 0)), condition.num);
}

void UIMenuLobby::RefreshLockTexts()
{
    const AdConfig condition = UnlockConditionOf(characterIndex);
    const auto text = [](std::string_view term) { return Localization::Text(term); };
    const auto missing = [&](int won) {
        return SocialTexts::Red(std::to_string(std::max(condition.num - won, 0)));
    };
    if (ADCount)
        ADCount->text = Progress(characterIndex);
    if (advertisementTxt)
        advertisementTxt->text =
            CanTakeFreeCharacter()
                ? text("马上免费获取一名角色")
                : text("观看视频解锁该角色") + missing(UnlockCounter(characterIndex)) + text("次");
    Text* tips = lockTips ? lockTips->GetInChildren<Text>(true) : nullptr;
    if (!tips || condition.typeId == ByAdverts)
        return;
    if (condition.typeId == ByRankedMatches)
        tips->text = text("完成") + std::to_string(condition.num) + text("局排位赛解锁该角色") +
                     missing(ProgressOf(condition)) + text("局");
    else
        tips->text = text("达到") + UIRankLevel::NameOf(condition.num) + text("段位解锁该角色");
}

int UIMenuLobby::ProgressOf(const AdConfig& condition) const
{
    const RoleData& profile = PlayerManager::Instance().roleData;
    return condition.typeId == ByRankedMatches ? profile.RankFininshCount
           : condition.typeId == ByRank        ? PlayerManager::getRankLevel(profile.rankScore)
                                               : 0;
}

// Also finds what the player has never seen because they left the last screen of a match early, or because
// the connection or the game had ended.
int UIMenuLobby::checkUnLockRoleMatchEnd() const
{
    if (!ConfigDyncmicClient::ins.ADIsOn) // without adverts, ranks unlock nothing
        return -1;
    for (int i = int(characterGridCells.size()) - 1; i >= 0; --i) {
        const AdConfig condition = UnlockConditionOf(i);
        if (!IsGridCellUnlocked(*characterGridCells[size_t(i)]) && ProgressOf(condition) >= condition.num)
            return i;
    }
    return -1;
}

// Shows the characters that checkUnLockRoleMatchEnd finds, one after another: the lobby calls this again when
// it resumes. Not during a search: the match would close the menu before the player has read it.
void UIMenuLobby::checkLockRole()
{
    if (isStartMatch || !CanShowUnlock())
        return;
    if (const int index = checkUnLockRoleMatchEnd(); index >= 0)
        ShowUnlocked(index);
}

UIMenuBase& UIMenuLobby::ShowUnlocked(int index)
{
    StoredSettings::SetInt(CounterKey(index), std::max(UnlockCounter(index), UnlockConditionOf(index).num));
    RefreshPlayAdvertisementCount(index);
    auto& unlocked = *UIManager::Instance().GetMenu<UIMenuUnlocked>(MenuType::Unlocked);
    unlocked.UnlockCharacter(characterGridCells[size_t(index)]->character.type);
    UIManager::Instance().AddOverlayMenu(&unlocked);
    return unlocked;
}

// The advert counts for the character that is selected now, whatever the player selects before it ends.
void UIMenuLobby::OnClickToPlayAdvertisement()
{
    if (IsCounterComplete(characterIndex))
        return;
    AdMgrHelper::ShowAD(3, [self = Ref<UIMenuLobby>(this), index = characterIndex] {
        if (self)
            self->PlayAdvertisementSuccessOK(index);
    });
}

void UIMenuLobby::PlayAdvertisementSuccessOK(int index)
{
    StoredSettings::SetInt(CounterKey(index), UnlockCounter(index) + 1);
    World::Current().Start(PlayAdvertisementSuccess(index));
}

void UIMenuLobby::OnClickToFreeGetCharacter()
{
    StoredSettings::SetInts(
        {{CounterKey(characterIndex), UnlockCounter(characterIndex) + Gift}, {"freeGetCharacter", 1}});
    PlayAdvertisementSuccessOK(characterIndex);
    RefreshView();
}

Sequence UIMenuLobby::PlayAdvertisementSuccess(int index)
{
    co_await WaitReal(0.1f);
    RefreshPlayAdvertisementCount(index);
    const bool isWon = IsGridCellUnlocked(*characterGridCells[size_t(index)]);
    while (!CanShowUnlock())
        co_await NextFrame();
    if (isWon) {
        ShowUnlocked(index);
        AutoSelectCharacterGrid2(index);
    }
    RefreshView();
}

// Selects the character that was chosen last, one frame after the lobby has opened.
Sequence UIMenuLobby::CharacterGrid()
{
    co_await NextFrame();
    UILobbyPlayer& own = *uiPlayers[0];
    if (own.readyState != UILobbyPlayer::ReadyState::Available &&
        own.readyState != UILobbyPlayer::ReadyState::Selecting)
        co_return;
    int index = StoredSettings::GetInt("LastChoisedCharacterIndex", characterIndex);
    setCharacterIndex(GetAvailableGridCell(index) ? index : 0, !fightReady);
}
