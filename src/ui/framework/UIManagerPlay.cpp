// The part of UIManager that opens and closes menus during a match, in response to the match's events.
#include "arena/SpawnArea.h"
#include "core/GameManager.h"
#include "engine/data/Localization.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touches.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuLoading.h"
#include "ui/framework/UIMenuRoundTitles.h"
#include "ui/screens/InputCancasRoot.h"
#include "ui/screens/UIMenuInstructions.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/screens/UIMenuTeach.h"

void UIManager::ListenToMatch(MatchEvents& match)
{
    match.gameReady.Add(*this, [this] { Init(); });
    match.matchBegins.Add(*this, [this] {
        if (auto* scores = GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd))
            scores->ResetScores();
    });
    match.matchFails.Add(*this, [this] { QuitMatch(false, 0); });
    match.othersStillLoading.Add(*this, [this](Interludes& shown) { shown.push_back(ShowWaiting()); });
    match.arenaReady.Add(*this, [this] {
        Show(gameplayCanvas, true);
        RenderWorld& scene = World::Current().Get<RenderWorld>();
        if (gameplayCanvas)
            scene.Preload(gameplayCanvas->gameObject());
        if (const UIMenuBase* touchControls = FindMenu(MenuType::Game))
            scene.Preload(touchControls->gameObject());
        // Creates the menus for Teach in advance, so that the round needn't wait for them.
        const SettingsManager& settings = SettingsManager::Instance();
        if (settings.IsTeaching())
            GetMenu(MenuType::Teach);
        if (settings.IsTeaching() || settings.GameOptions.showArrow)
            GetMenu(MenuType::Arrow);
    });
    match.roundOpens.Add(*this, [this](Interludes& shown) { shown.push_back(OpenRound()); });
    match.instructionsNeeded.Add(*this, [this](Interludes& shown) { shown.push_back(ShowInstructions()); });
    match.playBegins.Add(*this, [this](Interludes& shown) { shown.push_back(Teach()); });
    match.lessonStepReached.Add(*this, [this](int step) {
        if (auto* lesson = GetMenu<UIMenuTeach>(MenuType::Teach))
            lesson->setTeachStep(step);
    });
    match.attackHintNeeded.Add(*this, [](bool isDue) {
        InputCancasRoot* touch = InputCancasRoot::Instance();
        if (touch && touch->teachAttack)
            touch->teachAttack->SetActive(isDue);
    });
    match.lessonEnds.Add(*this, [] {
        // Also ends the tutorial for players who left it unfinished and are playing another match now.
        if (SettingsManager::Instance().GameOptions.teachMode)
            UIMenuTeach::ForceEndTeach();
        if (InputCancasRoot* touch = InputCancasRoot::Instance())
            touch->EndTeach();
    });
    match.pauseRequested.Add(*this, [this](InputPlayer& player) { Pause(&player); });
    match.leverFlipped.Add(*this, [this] { RemoveOverlayMenu(FindMenu(MenuType::Arrow), true); });
    match.roundDecided.Add(*this, [this] {
        auto* scores = As<UIMenuRoundEnd>(FindMenu(MenuType::RoundEnd));
        if (scores && !SettingsManager::Instance().GameOptions.recordReplays)
            GameManager::Instance().Start(scores->CaptureStill()); // stops when the match is left
    });
    match.roundEnds.Add(*this, [this] {
        ClosePause(); // an online round continues behind the pause menu, and can end
        Show(gameplayCanvas, false);
        for (MenuType ofRound : {MenuType::Arrow, MenuType::Loading})
            RemoveOverlayMenu(FindMenu(ofRound), false);
        if (const UIMenuBase* scores = FindMenu(MenuType::RoundEnd))
            World::Current().Get<RenderWorld>().Preload(scores->gameObject());
    });
    match.scoresCounted.Add(*this, [this] {
        if (UIMenuBase* scores = GetMenu(MenuType::RoundEnd))
            PushMenu(*scores, true);
        IgnorePressesIfShared();
    });
    match.showcaseEnds.Add(*this, [this] {
        Show(gameplayCanvas, false);
        ExitShowcase();
    });
}

// Shows a text while other clients are still loading, because the screen is covered. This client may have
// missed the whole round, for example during an advert. It ends the round as soon as it knows what follows.
Sequence UIManager::ShowWaiting()
{
    auto* waiting = GetMenu<UIMenuLoading>(MenuType::Loading);
    AddOverlayMenu(waiting);
    waiting->words->text = Localization::Text("Txt_Game_WaitOthers");
    const auto* scores = GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd);
    while (!ServerConfig::ins.mServerGameLoadOK) {
        if (scores->HasNextMap() || ServerConfig::ins.mGameOver)
            GameManager::Instance().EndRound(false);
        co_await NextFrame();
    }
    RemoveOverlayMenu(waiting, false);
}

Sequence UIManager::OpenRound()
{
    const SettingsManager& settings = SettingsManager::Instance();
    const bool isDemo = settings.showcaseMode || settings.trailerMode;
    float duration = 0.2f; // "Go!" stays visible for a moment
    if (auto* titles = isDemo ? nullptr : GetMenu<UIMenuRoundTitles>(MenuType::RoundTitles)) {
        PushMenu(*titles, true);
        duration += titles->titlesDuration;
        while (titles->titlesShowing)
            co_await NextFrame();
    }
    while (GameManager::Instance().gameState == GameState::Paused)
        co_await NextFrame();
    if (UIMenuBase* touchControls = settings.showcaseMode ? nullptr : GetMenu(MenuType::Game))
        PushMenu(*touchControls, false);
    co_await GameManager::Instance().WaitInOpening(duration);
}

Sequence UIManager::ShowInstructions()
{
    UIMenuInstructions* instructions = CanOpenOverMatch() ? UIMenuInstructions::Open() : nullptr;
    if (!instructions)
        co_return;
    World::Current().Get<Touches>().IgnorePresses(unexpectedMenuDelay);
    co_await instructions->Closed();
    co_await Wait(0.2f);
}

// Until the player has finished the tutorial once, shows its lessons and then the instructions. After that,
// shows an arrow to the lever that opens the player's booth, also only once.
Sequence UIManager::Teach()
{
    SettingsManager& settings = SettingsManager::Instance();
    if (settings.IsTeaching()) {
        if (auto* lesson = GetMenu<UIMenuTeach>(MenuType::Teach)) {
            const int& step = settings.GameOptions.teachIndex;
            PushMenu(*lesson, true);
            if (step == 0)
                lesson->setTeachStep(1);
            if (step == 1) {
                lesson->setTeachStep(2);
                co_await Wait(0.2f);
            }
            co_await lesson->Closed();
            co_await Wait(0.2f);
        }
        co_await ShowInstructions();
    }
    // Players who left the tutorial match early are now in a level without a spawn area to point at.
    if (settings.GameOptions.showArrow && !settings.showcaseMode && SpawnArea::OfFirstPlayer().center) {
        AddOverlayMenu(GetMenu(MenuType::Arrow));
        settings.ChangeOptions().showArrow = false;
    }
}
