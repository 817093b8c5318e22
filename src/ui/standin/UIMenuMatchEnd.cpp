#include "ui/standin/UIMenuMatchEnd.h"

#include "core/GameManager.h"
#include "core/Roster.h"
#include "core/Scoreboard.h"
#include "core/TimeKeeper.h"
#include "engine/ui/Graphic.h"
#include "fighters/Hat.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "ui/framework/UIManager.h"
#include "ui/standin/ScoreList.h"

COMPONENT(UIMenuMatchEnd)

void UIMenuMatchEnd::Init()
{
    SettingsManager& settings = SettingsManager::Instance();
    TimeKeeper::Instance().ResetTimeScale();
    UIManager::Instance().DisableGameplayCanvas();
    UnlockItems();
    Scoreboard::Instance().GiveAwardsToPlayers();
    ++settings.UnlockedItems.totalMatchesPlayed;
    ++settings.UnlockedItems.matchesPlayedSinceLastCharacterUnlock;
    settings.SaveUnlockedItems();
    if (title)
        title->text = WinnerTitle();
    if (scores)
        scores->text = ScoreList();
    Start(ShowResult());
}

Sequence UIMenuMatchEnd::ShowResult()
{
    co_await WaitReal(waitTime);
    if (onShown)
        onShown();
}

// Every thousand points of progress bring one unlock.
void UIMenuMatchEnd::UnlockItems()
{
    SettingsManager& settings = SettingsManager::Instance();
    Roster::Instance().ClearNextItemsToUnlock();

    int& progress = settings.UnlockedItems.totalProgress;
    int before = progress / 1000;
    progress += 800 + 200 * int(settings.MatchSettings.matchLength);
    int count = progress / 1000 - before;
    Log::Info("Number of items to unlock this match: {0}", count);
    for (int i = 0; i < count; ++i) {
        if (!Roster::Instance().UnlockCharacter(false) && !Roster::Instance().UnlockHat()) {
            Log::Info("All items are unlocked");
            return;
        }
    }
}
