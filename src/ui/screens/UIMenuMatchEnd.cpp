#include "ui/screens/UIMenuMatchEnd.h"

#include "arena/AudioManager.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/HSBColor.h"
#include "core/Roster.h"
#include "core/Scoreboard.h"
#include "core/TimeKeeper.h"
#include "engine/animation/Tween.h"
#include "engine/data/Localization.h"
#include "engine/data/Random.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/LivePicture.h"
#include "engine/ui/Selection.h"
#include "fighters/characters/Character.h"
#include "fighters/Player.h"
#include "online/ConfigDyncmicClient.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "services/AdMgrHelper.h"
#include "services/Reporter.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/rank/UIMenuMatchEndRankTips.h"
#include "ui/screens/SettleUIPlayer.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/screens/UIProgressBar.h"
#include "ui/widgets/NavigationHelper.h"
#include "ui/widgets/UIButton.h"

COMPONENT(UIMenuMatchEnd)

namespace {

constexpr float shortWaitTime = 0.2f, longWaitTime = 0.6f;

// Returns two points for each kill, minus one for each death or suicide.
float ScoreOf(const Player& player)
{
    const PlayerMetadata& metadata = player.metadata;
    int score = 2 * metadata.TotalKills - metadata.Deaths - metadata.FallSuicides -
                metadata.ExplosiveSuicides - metadata.OutOfBoundsSuicides;
    return float(score) + 0.1f * float(player.PlaceInRoom()); // tie-break for online matches
}

} // namespace

void UIMenuMatchEnd::Init()
{
    SettingsManager& settings = SettingsManager::Instance();
    UIMenuBase::Init();
    if (!ServerConfig::ins.mTeachLevel)
        AdMgrHelper::ShowAD(ConfigDyncmicClient::ins.EnableADSettlement);
    ReportEnd();
    TimeKeeper::Instance().ResetTimeScale();
    UIManager::Instance().DisableGameplayCanvas();

    autoMatchTime = 15.0f;
    firstMatch = false;
    ShowPlate(*autoMatchText, false);
    rematchButton->gameObject().SetActive(false);
    for (GameObject* part : {rematchSpinner.Get(), quitButton.Get(), &progressBar->gameObject(),
                             &uiMenuMatchEndRankTips->gameObject(), settleBackGround.Get()})
        part->SetActive(false);
    ShowPlate(*showSettleTime, false);
    startTiming = false;
    continueGameTime = 3.0f;

    ShowTitle();
    UnlockItems();
    PlacePanels();
    Scoreboard::Instance().GiveAwardsToPlayers();
    ++settings.UnlockedItems.totalMatchesPlayed;
    ++settings.UnlockedItems.matchesPlayedSinceLastCharacterUnlock;
    settings.SaveUnlockedItems();
    Start(ShowMatchAwards());
}

// Returns the models to their pool and releases the background picture.
void UIMenuMatchEnd::Cleanup()
{
    UIMenuBase::Cleanup();
    for (UIMatchEndPlayer* panel : uiPlayers)
        panel->SetCharacterModel(nullptr, 0);
    replayScreen->picture = nullptr;
}

void UIMenuMatchEnd::SetBackgroundTexture(std::shared_ptr<const Picture> tex)
{
    Tween::CompleteAll(*replayScreen);
    const float from = tex ? UIMenuRoundEnd::replayTargetAlpha : 0.0f;
    replayScreen->picture = std::move(tex);
    Tween::Float(*replayScreen, from, 0.5f * from, 0.2f, [this](float alpha) {
        replayScreen->color.a = alpha;
    }).InRealTime();
}

void UIMenuMatchEnd::ReportEnd() const
{
    const ServerConfig& server = ServerConfig::ins;
    Reporter::Event(server.mEvent + "UI_Open", "Settlement");
    if (server.mTeachLevel)
        Reporter::Event("Guide_End");
    const std::string over = server.mEvent + "Points_Game_Over";
    const char* mode = Reporter::MatchLabel();
    Reporter::Event(over, mode);
    if (PlayerManager::Instance().IsTeamGame())
        Reporter::Event(server.mEvent + "Points_TeamGame_Over", mode);
    Reporter::Event(over, "Scores", std::to_string(server.mGameRounds));
    Reporter::Event(over, "Rank", std::to_string(server.mGameRank));
}

void UIMenuMatchEnd::ShowTitle()
{
    const GameManager& game = GameManager::Instance();
    std::string winner;
    Color colour;
    if (Scoreboard::Instance().matchWinners.size() == 1) {
        int row = Scoreboard::Instance().matchWinners.front();
        if (SettingsManager::Instance().teamMatch) {
            winner = Localization::Text(row == Teams::One ? "ui_teamred" : "ui_teamblue");
            colour = ColorManager::Instance().teamColors[Teams::Index(row)];
        } else {
            for (const Player* player : game.players) {
                if (player->playerID != row || !player->character)
                    continue;
                winner = Localization::Text(Roster::CharacterName(player->character->characterType));
                colour = HSBColor::TitleShade(player->character->Color());
            }
        }
    }
    matchEndTitle->text =
        winner.empty() ? Localization::Text("ui_title_draw") : winner + Localization::Text("ui_suffix_wins");
    matchEndTitle->color = titlePlate->color = colour;
    titlePlate->Rect().size.x = matchEndTitle->PreferredWidth();
    matchEndTitle->gameObject().SetActive(false);
}

// Adds the progress of this match, and unlocks an item for every 1000 points reached.
void UIMenuMatchEnd::UnlockItems()
{
    Roster& roster = Roster::Instance();
    SettingsManager& settings = SettingsManager::Instance();
    roster.ClearNextItemsToUnlock();

    int& progress = settings.UnlockedItems.totalProgress;
    int before = progress;
    prevProgress = float(before) / 1000.0f;
    progress += 800 + 200 * int(settings.MatchSettings.matchLength);
    int count = progress / 1000 - before / 1000;
    Log::Info("Number of items to unlock this match: {0}", count);
    areAnyItemsAvailableToUnlock = true;
    for (int i = 0; i < count; ++i) {
        if (!roster.UnlockCharacter(false) && !roster.UnlockHat()) {
            Log::Info("All items are unlocked");
            areAnyItemsAvailableToUnlock = false;
            return;
        }
    }
}

void UIMenuMatchEnd::PlacePanels()
{
    const size_t count = GameManager::Instance().players.size();
    for (size_t i = 0; i < uiPlayers.size(); ++i) {
        uiPlayers[i]->SetActive(false);
        if (i < count)
            uiPlayers[i]->Get<UIRect>()->position.x = 260.0f * float(i) - 130.0f * (float(count) - 1.0f);
    }
}

Sequence UIMenuMatchEnd::ShowMatchAwards()
{
    const Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
    co_await WaitReal(0.1f);
    co_await ShowWinner();
    AudioManager::Instance().StopGameplayMusic(); // after a draw it still plays
    AudioManager::Instance().PlayMenuMusic(true);
    SetupPanels();
    const size_t count = std::min(GameManager::Instance().players.size(), uiPlayers.size());
    for (size_t i = 0; i < count; ++i)
        co_await uiPlayers[i]->ShowAwards();

    if (ServerConfig::ins.mRemoteMode)
        RankPlayers();
    if (count > 0)
        uiPlayers[size_t(getMVPId())]->setMVP(true);
    startTiming = true;
    AudioManager::Instance().ProgressMenuMusic();
    GameManager::Instance().ExitMatch();
    if (const UIMenuBase* lobby = UIManager::Instance().FindMenu(MenuType::Lobby)) // probably the next menu
        World::Current().Get<RenderWorld>().Preload(lobby->gameObject());
    co_await WaitReal(shortWaitTime);
    if (areAnyItemsAvailableToUnlock || !Roster::Instance().nextHatsToUnlock.empty())
        co_await ShowProgress();
    co_await WaitReal(longWaitTime);

    quitButton->SetActive(true);
    co_await WaitReal(shortWaitTime);
    rematchButton->gameObject().SetActive(true);
    rematchButton->isInteractable = true;
    rematchButton->Refresh();
    if (navigationRefresher)
        navigationRefresher->RefreshNavigation();
}

// Shows the title in the middle of the screen, then moves it up.
Sequence UIMenuMatchEnd::ShowWinner()
{
    AudioManager::PlayOneShot("event:/ui/matchend_victory");
    GameObject& title = matchEndTitle->gameObject();
    UIRect* place = &matchEndTitle->Rect();
    title.SetActive(true);
    place->position = {0.0f, -440.0f};
    Tween::CompleteAll(title);
    title.SetLocalScale(Vec3(1.0f));
    Tween::Scale(title, Vec3(1.0f), 0.33f).From(Vec3(0.25f)).With(Ease::OutBack).InRealTime();
    Tween::PunchTurn(title, {0.0f, 0.0f, Random::Effects().Range(1.0f, 3.0f)}, 0.33f).InRealTime();
    co_await WaitReal(0.3f);
    UIManager::Instance().CameraShake({0.0f, 3.0f}, 10.0f, 0.25f);
    co_await WaitReal(0.7f);
    AudioManager::PlayOneShot("event:/ui/matchend_victory_whoosh");
    Tween::Float(*place, -440.0f, 0.0f, 0.5f, [place](float y) { place->position.y = y; })
        .With(Ease::InOutExpo)
        .InRealTime();
    co_await WaitReal(0.35f);
}

void UIMenuMatchEnd::SetupPanels()
{
    const GameManager& game = GameManager::Instance();
    for (size_t i = 0; i < std::min(game.players.size(), uiPlayers.size()); ++i) {
        Player& player = *game.players[i];
        const Character* figure = player.character;
        UIMatchEndPlayer& panel = *uiPlayers[i];
        panel.SetupUIPlayer(player.playerID,
                            figure ? Roster::Instance().GetCharacterTemplate(figure->characterType) : nullptr,
                            player.team, player.IsBot() ? PlayerType::Bot : PlayerType::Human,
                            figure ? figure->equippedHat : HatType::None);
        panel.SetActive(true);
        for (size_t k = 0; k < std::min<size_t>(3, player.awards.size()); ++k)
            panel.AddAward(*player.awards[k]);
    }
}

void UIMenuMatchEnd::RankPlayers()
{
    const std::vector<Ref<Player>>& players = GameManager::Instance().players;
    std::vector<std::shared_ptr<UserInfo>> room;
    for (const Player* player : players) {
        if (!player->userInfo)
            continue;
        player->userInfo->Score = ScoreOf(*player);
        room.push_back(player->userInfo);
    }
    if (room.empty())
        return;
    std::vector<std::shared_ptr<UserInfo>> order = room;
    std::stable_sort(order.begin(), order.end(),
                     [](const auto& a, const auto& b) { return a->Score > b->Score; });
    for (size_t i = 0; i < order.size(); ++i)
        order[i]->Rank = int(i) + 1;
    PlayerManager::Instance().SetBattleOverData(room, players[size_t(getMVPId())]->userInfo,
                                                room.front()->Rank);
}

int UIMenuMatchEnd::getMVPId() const
{
    const GameManager& game = GameManager::Instance();
    int best = 0;
    float bestScore = -1.0f;
    for (size_t i = 0; i < game.players.size(); ++i) {
        const Player& player = *game.players[i];
        if (!SettingsManager::Instance().teamMatch) {
            if (Scoreboard::Instance().IsMatchWinner(player.playerID))
                best = int(i);
        } else if (ScoreOf(player) > bestScore) {
            bestScore = ScoreOf(player);
            best = int(i);
        }
    }
    return best;
}

Sequence UIMenuMatchEnd::ShowProgress()
{
    progressBar->gameObject().SetActive(true);
    progressBar->Init(prevProgress);
    float target = float(SettingsManager::Instance().UnlockedItems.totalProgress) / 1000.0f;
    co_await progressBar->Animate(prevProgress, target);
}
