#include "ui/standin/UIMenuMatchEnd.h"

#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "engine/ui/Graphic.h"
#include "fighters/Hat.h"
#include "settings/SettingsManager.h"
#include "ui/framework/UIManager.h"
#include "ui/standin/ScoreList.h"

COMPONENT(UIMenuMatchEnd)

void UIMenuMatchEnd::Init()
{
    GameManager& game = GameManager::Instance();
    SettingsManager& settings = SettingsManager::Instance();
    TimeKeeper::Instance().ResetTimeScale();
    UIManager::Instance().DisableGameplayCanvas();
    UnlockItems();
    game.GiveAwardsToPlayers();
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
    GameManager& game = GameManager::Instance();
    SettingsManager& settings = SettingsManager::Instance();
    game.ClearNextItemsToUnlock();

    int& progress = settings.UnlockedItems.totalProgress;
    int before = progress / 1000;
    progress += 800 + 200 * int(settings.MatchSettings.matchLength);
    int count = progress / 1000 - before;
    Log::Info("Number of items to unlock this match: {0}", count);
    for (int i = 0; i < count; ++i) {
        if (!game.UnlockCharacter(false) && !game.UnlockHat()) {
            Log::Info("All items are unlocked");
            return;
        }
    }
}
