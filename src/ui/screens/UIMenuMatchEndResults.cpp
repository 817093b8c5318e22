// What follows the awards: the rank changes after a ranked match, the results, and the rematch or the way
// out.
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "engine/animation/Tween.h"
#include "engine/data/Localization.h"
#include "engine/ui/Selection.h"
#include "fighters/Player.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "online/SocialTexts.h"
#include "services/AdMgrHelper.h"
#include "services/Reporter.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/rank/UIMenuMatchEndRankTips.h"
#include "ui/screens/SettleUIPlayer.h"
#include "ui/screens/UIMatchEndPlayer.h"
#include "ui/screens/UIMenuMatchEnd.h"
#include "ui/screens/UIProgressBar.h"
#include "ui/widgets/UIButton.h"

namespace {

constexpr double SettlementLimit = 10.0; // seconds to wait for the server's rank changes

// Returns the player's name, or "you" if they have never logged in and so have none.
std::string OwnName()
{
    const std::string& name = PlayerManager::Instance().roleData.Name;
    return name.empty() ? Localization::Text("ui_you") : name;
}

// Whether all players on this device have left it without closing the game.
bool AreAllPlayersAway()
{
    const auto& players = GameManager::Instance().players;
    return std::none_of(players.begin(), players.end(), [](const Player* player) {
        return player->IsPlayedHere() && !player->playerInput->IsAway();
    });
}

} // namespace

void UIMenuMatchEnd::ShowPlate(Text& words, bool isShown)
{
    words.gameObject().Parent()->SetActive(isShown);
}

void UIMenuMatchEnd::OnFrame()
{
    if (startTiming)
        CountDownToResults();
    // Counting the rank points and showing the won fighters takes longer than the countdown.
    const bool areResultsDue = ServerConfig::ins.mMatchType == MatchmakingType::Ranked &&
                               !rankTipsContinue->IsActive() && !settleBackGround->IsActive();
    if (ServerConfig::ins.mRemoteMode && rematchButton->gameObject().IsSelfActive() && !firstMatch &&
        !areResultsDue)
        CountDownToRematch();
}

void UIMenuMatchEnd::CountDownToResults()
{
    ShowPlate(*showSettleTime, true);
    showSettleTime->text =
        SocialTexts::Red(std::to_string(int(continueGameTime))) + Localization::Text("Txt_Game_Tip4");
    continueGameTime -= GameClock().realDelta;
    if (continueGameTime > 0.0f)
        return;
    startTiming = false;
    continueGameTime = 3.0f;
    ShowPlate(*showSettleTime, false);
    if (ServerConfig::ins.mRemoteMode && ServerConfig::ins.mMatchType == MatchmakingType::Ranked)
        Start(ShowRankTipsUI());
    else
        ContinueShowSettleUI();
}

// Shows the rank changes after a ranked match, once the player has seen what the match has unlocked.
Sequence UIMenuMatchEnd::ShowRankTipsUI()
{
    UIManager& ui = UIManager::Instance();
    const std::shared_ptr<const D2C_SettleRank>& settled = PlayerManager::Instance().settleRank;
    co_await Until([this] { return !progressBar->gameObject().IsSelfActive(); });
    if (!settled) {
        UIMenuBase* loading = ui.GetMenu(MenuType::Loading);
        ui.AddOverlayMenu(loading);
        const double latest = GameClock().real + SettlementLimit;
        co_await Until([&] { return settled || GameClock().real >= latest; });
        ui.RemoveOverlayMenu(loading, false);
    }
    if (!settled) {
        ContinueShowSettleUI();
        co_return;
    }
    uiMenuMatchEndRankTips->gameObject().SetActive(true);
    rankTipsContinue->SetActive(false);
    const bool isWin = Scoreboard::Instance().IsMatchWinner(*GameManager::Instance().players.front());
    co_await uiMenuMatchEndRankTips->Init(isWin, *uiPlayers.front());
    rankTipsContinue->SetActive(true);
    uiMenuMatchEndRankTips->MoveFocusTo(*rankTipsContinue);
}

void UIMenuMatchEnd::ContinueShowSettleUI()
{
    Start(ShowSettleUI());
}

Sequence UIMenuMatchEnd::ShowSettleUI()
{
    co_await NextFrame();
    uiMenuMatchEndRankTips->gameObject().SetActive(false);
    World::Current().Get<Touches>().IgnorePresses(); // a second press of "Continue" must not begin a rematch
    settleBackGround->SetActive(true);
    Tween::CompleteAll(*settleBackGround);
    settleBackGround->SetLocalScale(Vec3(1.0f));
    Tween::Scale(*settleBackGround, Vec3(1.0f), 0.25f).From(Vec3(0.0f)).With(Ease::OutBack).InRealTime();

    const bool isTeamMatch = SettingsManager::Instance().teamMatch;
    const bool isOnline = ServerConfig::ins.mRemoteMode;
    teamColumns->SetActive(isTeamMatch);
    soloColumn->SetActive(!isTeamMatch);
    for (auto* rows : {&settleRedUIPlayers, &settleBlueUIPlayers, &settleUIPlayers})
        for (SettleUIPlayer* row : *rows)
            row->gameObject().SetActive(false);

    const auto& players = GameManager::Instance().players;
    size_t ofTeam[3] = {};
    for (size_t i = 0; i < players.size(); ++i) {
        Player& player = *players[i];
        const int side = !isTeamMatch ? Teams::None : player.team == Teams::One ? Teams::One : Teams::Two;
        auto& rows = side == Teams::None  ? settleUIPlayers
                     : side == Teams::One ? settleRedUIPlayers
                                          : settleBlueUIPlayers;
        if (ofTeam[side] >= rows.size())
            continue;
        SettleUIPlayer& row = *rows[ofTeam[side]++];
        std::string name = Localization::Text("机器人");
        const auto* driver = player.Get<LocalController>(); // also there if a person has taken over a bot
        if (isOnline && player.userInfo)
            name = player.userInfo->UserName;
        else if (driver && driver->inputPlayerID() == 0)
            name = OwnName();
        else if (driver) // the same name as during the match
            name = Localization::Text("ui_player_prefix") + std::to_string(player.playerID + 1);
        row.gameObject().SetActive(true);
        row.Init(player, name, int(i) == getMVPId());
    }
    PlaceResults(isTeamMatch ? std::max(ofTeam[Teams::One], ofTeam[Teams::Two]) : (players.size() + 1) / 2);
}

// Centres the rows vertically, however many there are. Both columns begin at the same height.
void UIMenuMatchEnd::PlaceResults(size_t lines)
{
    const float apart = lines > 3 ? 146.0f : 190.0f, first = 0.5f * apart * (float(lines) - 1.0f);
    const auto place = [&](SettleUIPlayer& row, size_t line) {
        row.Get<UIRect>()->position.y = first - apart * float(line);
    };
    for (auto* team : {&settleRedUIPlayers, &settleBlueUIPlayers})
        for (size_t i = 0; i < team->size(); ++i)
            place(*(*team)[i], i);
    for (size_t i = 0; i < settleUIPlayers.size(); ++i)
        place(*settleUIPlayers[i], i / 2);
}

void UIMenuMatchEnd::CountDownToRematch()
{
    // If nobody is there any more, the game would play on for hours, and lose the player's rank points. A
    // party only returns to its room.
    const bool isTeam = PlayerManager::Instance().IsTeamGame(), areAway = AreAllPlayersAway();
    autoMatchTime -= GameClock().realDelta;
    ShowPlate(*autoMatchText, true);
    autoMatchText->text = std::to_string(int(std::max(autoMatchTime, 0.0f))) +
                          Localization::Text(isTeam || areAway ? "matchend_tolobby" : "Txt_Game_Tip1");
    if (autoMatchTime > 0.0f)
        return;
    firstMatch = true;
    if (areAway && !isTeam)
        UIResponse_Quit();
    else
        UIResponse_Rematch();
    // A press that was meant for "Rematch" must not cancel the search, whose button is in the same place.
    World::Current().Get<Touches>().IgnorePresses(UIManager::unexpectedMenuDelay);
}

void UIMenuMatchEnd::UIResponse_Rematch()
{
    if (ServerConfig::ins.mTeachLevel)
        return UIResponse_Quit();
    if (ServerConfig::ins.mRemoteMode) {
        ServerConfig::ins.mAgainMatchGame = true; // the lobby opens without its advert
        const bool isTeam = PlayerManager::Instance().IsTeamGame();
        auto* lobby = As<UIMenuLobby>(UIManager::Instance().FindMenu(MenuType::Lobby));
        if (lobby)
            lobby->isTeamGameRestart = isTeam && PlayerManager::Instance().IsTeamMaster();
        UIManager::Instance().QuitMatch(true, 0);
        if (isTeam) // the party's master waits until all members have sent this
            LoginHelper::SendTeamBrocast(TeamBrocastType::MatchEnd, 0);
        else if (lobby)
            lobby->SearchAgain();
        return;
    }
    rematchButton->isInteractable = false;
    rematchButton->Refresh();
    Start(StartRematch());
}

Sequence UIMenuMatchEnd::StartRematch()
{
    const Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
    rematchSpinner->SetActive(true);
    co_await UIManager::Instance().WaitForMatchStartThenClose(&rematchButton->gameObject(), true);
    rematchSpinner->SetActive(false);
}

void UIMenuMatchEnd::UIResponse_Quit()
{
    // Read these before leaving the match, which resets them.
    const bool wasTeach = ServerConfig::ins.mTeachLevel, isOnline = ServerConfig::ins.mRemoteMode;
    if (wasTeach) {
        ServerConfig::ins.mAgainMatchGame = true;
        Reporter::Event("Guide_End", "Grade", ServerConfig::ins.isDominant ? "1" : "2");
    }
    if (auto* lobby = As<UIMenuLobby>(UIManager::Instance().FindMenu(MenuType::Lobby)))
        lobby->LeaveRoom();
    UIManager::Instance().QuitMatch(true, 0);
    const ConfigDyncmicClient& config = ConfigDyncmicClient::ins;
    if (isOnline)
        AdMgrHelper::ShowAD(config.EnableADEndExit);
    else if (!wasTeach)
        AdMgrHelper::ShowAD(config.EnableADEndExitS);
}
