#include "ui/screens/UIMenuMatchSettings.h"

#include "arena/AudioManager.h"
#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Toggle.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/MatchMessages.h"
#include "services/Reporter.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMatchSettingPlayer.h"
#include "ui/screens/UIMatchSettingTeamsModule.h"

COMPONENT(UIMenuMatchSettings)

namespace {

bool IsOnline()
{
    return ServerConfig::ins.mRemoteMode;
}

void ShowPlate(Text& words, bool isShown)
{
    words.gameObject().Parent()->SetActive(isShown);
}

} // namespace

void UIMenuMatchSettings::Setup()
{
    UIMenuBase::Setup();
    InitNewButtons();
}

void UIMenuMatchSettings::OnEnabled()
{
    using L = ListenerType;
    MsgListener::AddListener(L::MP2C_Actor_SyncModeVote_Ntt, this, &UIMenuMatchSettings::SyncGameMode);
    MsgListener::AddListener(L::MP2C_Actor_ModeVoteResult_Ntt, this, &UIMenuMatchSettings::ModeVoteResult);
    MsgListener::AddListener(L::Actor_SyncGameState_Ntt, this, &UIMenuMatchSettings::SyncGamerState);
    MsgListener::AddListener(L::MP2C_Actor_SyncTeam_Ntt, this, &UIMenuMatchSettings::SyncTeam);
    MsgListener::AddListener(L::MP2C_Actor_MapChange_Ntt, this, &UIMenuMatchSettings::MapChange);
    MsgListener::AddListener(L::MP2C_Actor_LeaveGame_Ntt, this, &UIMenuMatchSettings::Actor_LeaveGame);
}

void UIMenuMatchSettings::OnDisabled()
{
    StopListening(*this);
    for (auto* side : {&uiPlayersLeft, &uiPlayersRight}) // return the models to their pool
        for (UIMatchSettingPlayer* slot : *side)
            if (slot)
                slot->SetCharacterModel(nullptr, 0);
}

void UIMenuMatchSettings::Init()
{
    Reporter::ModeEvent("UI_Open", "Mode");
    UIMenuBase::Init();
    uiMenuLobby = UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby);
    fightButton->SetActive(false);
    for (UIMatchSettingModule* page : matchSettingModules)
        page->gameObject().SetActive(false);
    currentMatchSettingModule = nullptr;
    for (auto* side : {&uiPlayersLeft, &uiPlayersRight})
        for (UIMatchSettingPlayer* slot : *side)
            slot->gameObject().SetActive(false);
    GoToMatchSettingModule(IsOnline() ? MatchSetting::TeamsMatch : MatchSetting::GameMode);
    if (IsOnline())
        FillTeams();
    ZoomInWrapper();
    InitNewButtons();
    backButton->SetActive(!IsOnline());
    const SettingsManager& settings = SettingsManager::Instance();
    hardestBots->gameObject().Parent()->SetActive(settings.numBots > 0);
    hardestBots->Set(settings.botDifficulty == BotDifficulty::impossible, false);
    if (IsOnline()) {
        // The menu has opened by itself, so the next presses may still be meant for the lobby: ignore them.
        World::Current().Get<Touches>().IgnorePresses(UIManager::unexpectedMenuDelay);
        onSelectButton(GameMode::team);
    }
}

void UIMenuMatchSettings::InitNewButtons()
{
    setButtonStyles(GameMode::death);
    modes->Get<UIRect>()->position.x = IsOnline() ? -60.0f : 0.0f; // leaves room for the players on the right
    ShowPlate(*textShowTime, false);
    ShowPlate(*textTeamTime, false);
    for (size_t i = 0; i < selectButtons.size(); ++i) {
        selectButtons[i]->SetActive(IsOnline());
        newImages[6 + i]->color = ColorManager::Instance().buttonNormalColor;
        voteTexts[i]->text = "0";
    }
    meSelectIndex.reset();
    hasChosen = false;
    showSelectTime = IsOnline() ? ServerConfig::ins.mSelectModeTime : -1.0f;
    showTeamTime = -1.0f;
    if (!IsOnline() && gameObject().IsActive())
        UIResponse_DeathMatch();
}

void UIMenuMatchSettings::setButtonStyles(GameMode mode)
{
    curSelectIndex = mode;
    const int index = int(mode);
    const ColorManager& colours = ColorManager::Instance();
    for (size_t i = 0; i < 6; ++i) {
        bool isChosen = int(i) % 3 == index;
        newImages[i]->color = isChosen ? colours.buttonNormalSelectedColor : colours.buttonNormalColor;
    }
    for (size_t i = 0; i < newTexts.size(); ++i)
        newTexts[i]->SetActive(int(i) == index);
    const MatchSettings& rules = SettingsManager::Instance().MatchSettings;
    newTexts[0]->Get<LocalizedText>()->SetTerm(rules.victoryConditionDeathMatch == VictoryCondition::Kills
                                                   ? "mode_death_about"
                                                   : "mode_survival_about");
}

// Shows the players of the online room in the columns of their teams. Players without a team are on the
// right.
void UIMenuMatchSettings::FillTeams()
{
    const auto& players = PlayerManager::Instance().players;
    size_t filled[2] = {};
    for (size_t i = 0; i < players.size(); ++i) {
        size_t side = players[i]->teamId == Teams::One ? 0 : 1;
        auto& slots = side == 0 ? uiPlayersLeft : uiPlayersRight;
        if (filled[side] >= slots.size())
            continue;
        UIMatchSettingPlayer& slot = *slots[filled[side]++];
        slot.gameObject().SetActive(true);
        slot.SetupUIPlayer(int(i), Roster::Instance().GetCharacterTemplateFromIndex(players[i]->CharacterId),
                           side == 0 ? Teams::One : Teams::Two);
    }
    for (size_t side = 0; side < 2; ++side) {
        auto& slots = side == 0 ? uiPlayersLeft : uiPlayersRight;
        for (size_t i = filled[side]; i < slots.size(); ++i)
            slots[i]->gameObject().SetActive(false);
    }
}

UIMenuMatchSettings::MatchSetting UIMenuMatchSettings::GetCurrentMatchSettingModuleType() const
{
    return currentMatchSettingModule ? currentMatchSettingModule->matchSetting : MatchSetting::GameMode;
}

UIMatchSettingModule* UIMenuMatchSettings::GetMatchSettingModule(MatchSetting kind) const
{
    for (UIMatchSettingModule* page : matchSettingModules)
        if (page->matchSetting == kind)
            return page;
    return nullptr;
}

int UIMenuMatchSettings::GetMatchSettingModuleIndex(MatchSetting kind) const
{
    for (size_t i = 0; i < matchSettingModules.size(); ++i)
        if (matchSettingModules[i]->matchSetting == kind)
            return int(i);
    return 0;
}

int UIMenuMatchSettings::CurrentPosition() const
{
    auto found = std::find(matchSettingModules.begin(), matchSettingModules.end(), currentMatchSettingModule);
    return found == matchSettingModules.end() ? 0 : int(found - matchSettingModules.begin());
}

void UIMenuMatchSettings::GoToMatchSettingModule(MatchSetting kind)
{
    if (currentMatchSettingModule)
        currentMatchSettingModule->Disable();
    UIMatchSettingModule* page = GetMatchSettingModule(kind);
    if (!page) {
        Log::Info("Target module not found!");
        return;
    }
    modes->SetActive(kind == MatchSetting::GameMode || kind == MatchSetting::TeamsMatch);
    // The other pages have buttons of their own instead.
    if (!IsOnline())
        fightButton->SetActive(kind == MatchSetting::GameMode || kind == MatchSetting::Rules);
    currentMatchSettingModule = page;
    page->Enable();
}

void UIMenuMatchSettings::GoToNextSetting()
{
    const int at = CurrentPosition();
    if (at < GetMatchSettingModuleIndex(MatchSetting::GameMode)) {
        GoToMatchSettingModule(MatchSetting::GameMode);
    } else if (SettingsManager::Instance().teamMatch &&
               at < GetMatchSettingModuleIndex(MatchSetting::Teams)) {
        if (uiMenuLobby)
            uiMenuLobby->ResetTeams();
        GoToMatchSettingModule(MatchSetting::Teams);
    } else if (at < GetMatchSettingModuleIndex(MatchSetting::Rules)) {
        GoToMatchSettingModule(MatchSetting::Rules);
    }
    SlideIn(30.0f);
}

void UIMenuMatchSettings::GoToPreviousSetting()
{
    const int at = CurrentPosition();
    const MatchSetting kind = GetCurrentMatchSettingModuleType();
    if (GetMatchSettingModule(MatchSetting::Rules) && at > GetMatchSettingModuleIndex(MatchSetting::Rules)) {
        bool toModifiers = isUsingModifiers && kind != MatchSetting::Modifiers;
        GoToMatchSettingModule(toModifiers ? MatchSetting::Modifiers : MatchSetting::Rules);
    } else if (SettingsManager::Instance().teamMatch && GetMatchSettingModule(MatchSetting::Teams) &&
               at > GetMatchSettingModuleIndex(MatchSetting::Teams)) {
        GoToMatchSettingModule(MatchSetting::Teams);
    } else if (at > GetMatchSettingModuleIndex(MatchSetting::GameMode)) {
        GoToMatchSettingModule(MatchSetting::GameMode);
        OnClickMode(curSelectIndex); // also assigns the teams again
    } else {
        if (currentMatchSettingModule)
            currentMatchSettingModule->Disable();
        currentMatchSettingModule = nullptr;
        UIManager::Instance().PopMenu(true);
    }
    SlideIn(-30.0f);
    AudioManager::PlayOneShot("event:/ui/back");
}

void UIMenuMatchSettings::SlideIn(float from)
{
    GameObject& page = wrapper->gameObject();
    Tween::CompleteAll(page);
    Vec3 place = page.LocalPosition();
    Tween::LocalMove(page, place, 0.3f)
        .From(place + Vec3(from, 0.0f, 0.0f))
        .With(Ease::OutCubic)
        .InRealTime();
}

void UIMenuMatchSettings::OnPlayersChanged()
{
    if (!currentMatchSettingModule || !uiMenuLobby) // the match is being started
        return;
    if (uiMenuLobby->AreMoreBotsRequired()) {
        currentMatchSettingModule->Disable();
        currentMatchSettingModule = nullptr;
        UIManager::Instance().PopMenu(true);
    } else if (auto* teams = As<UIMatchSettingTeamsModule>(currentMatchSettingModule.Get())) {
        teams->CheckWhoIsOnWhichTeam();
        teams->CheckIfAllPlayersAreOnATeam();
    } else if (SettingsManager::Instance().teamMatch) {
        // Players keep their teams. But if a team is empty now, a player of the other team joins it.
        std::array<UILobbyPlayer*, 3> last{};
        for (UILobbyPlayer* slot : uiMenuLobby->uiPlayers)
            if (slot->readyState == UILobbyPlayer::ReadyState::Ready)
                last[size_t(slot->team)] = slot;
        UILobbyPlayer *one = last[Teams::One], *two = last[Teams::Two];
        if (one && !two)
            one->SetTeam(Teams::Two);
        else if (two && !one)
            two->SetTeam(Teams::One);
    }
}

void UIMenuMatchSettings::OnClickMode(GameMode mode)
{
    if (start.IsRunning()) // the match is being started with the current rules
        return;
    if (IsOnline()) {
        if (!std::exchange(hasChosen, true))
            meSelectIndex.reset(); // sends the vote even if the menu has already cast the same one
        return onSelectButton(mode);
    }
    setButtonStyles(mode);
    ApplyMode(mode);
}

void UIMenuMatchSettings::OnClickBack()
{
    fightButton->SetActive(false);
    GoBack();
}

void UIMenuMatchSettings::GoBack()
{
    if (!currentMatchSettingModule) // the match is being started
        return;
    UIManager::Instance().VibrateMasterPlayer(1, 1.0f, 0.03f);
    GoToPreviousSetting();
}

void UIMenuMatchSettings::GoToLobby()
{
    if (currentMatchSettingModule)
        currentMatchSettingModule->Disable();
    currentMatchSettingModule = nullptr;
    if (uiMenuLobby)
        uiMenuLobby->ResetAllPlayers();
    UIManager::Instance().PopMenu(true);
}

void UIMenuMatchSettings::UIResponse_BotDifficulty(int difficulty)
{
    SettingsManager::Instance().SelectBotDifficulty(difficulty);
    GoToNextSetting();
}

void UIMenuMatchSettings::OnSwitchHardestBots(bool isOn)
{
    BotDifficulty& difficulty = SettingsManager::Instance().botDifficulty;
    if (isOn)
        usualDifficulty = difficulty;
    difficulty = isOn ? BotDifficulty::impossible : usualDifficulty;
}

void UIMenuMatchSettings::ApplyMode(GameMode mode)
{
    if (mode == GameMode::death)
        UIResponse_DeathMatch();
    else if (mode == GameMode::team)
        UIResponse_TeamUp();
    else
        UIResponse_GoldenSkimmerel();
}

void UIMenuMatchSettings::ChooseMode(MatchType type, bool isTeamMatch)
{
    SettingsManager& settings = SettingsManager::Instance();
    settings.matchType = type;
    settings.teamMatch = isTeamMatch;
    if (IsOnline()) {
        GoToNextSetting();
        return;
    }
    if (uiMenuLobby)
        uiMenuLobby->ResetTeams();
    if (isTeamMatch)
        SplitIntoTeams();
    fightButton->SetActive(true);
}

void UIMenuMatchSettings::UIResponse_DeathMatch()
{
    ChooseMode(MatchType::DeathMatch, false);
    if (IsOnline())
        UIResponse_Fight(nullptr);
}

void UIMenuMatchSettings::UIResponse_TeamUp()
{
    ChooseMode(MatchType::DeathMatch, true);
}

void UIMenuMatchSettings::UIResponse_GoldenSkimmerel()
{
    ChooseMode(MatchType::GoldenDisc, false);
    if (IsOnline())
        UIResponse_Fight(nullptr);
}

// Puts the first half of the players who are ready into team 1, and the others into team 2.
void UIMenuMatchSettings::SplitIntoTeams()
{
    if (!uiMenuLobby)
        return;
    std::vector<UILobbyPlayer*> ready;
    for (UILobbyPlayer* slot : uiMenuLobby->uiPlayers)
        if (slot->readyState == UILobbyPlayer::ReadyState::Ready)
            ready.push_back(slot);
    for (size_t i = 0; i < ready.size(); ++i)
        ready[i]->SetTeam(2 * i < ready.size() ? Teams::One : Teams::Two);
}

void UIMenuMatchSettings::UIResponse_Fight(GameObject* button)
{
    if (start.IsRunning())
        return;
    UIManager& ui = UIManager::Instance();
    ui.RemoveOverlayMenu(ui.FindMenu(MenuType::Chat), false);
    fightButton->SetActive(false);
    SettingsManager::Instance().PrepareMatchLength();
    if (currentMatchSettingModule)
        currentMatchSettingModule->Disable();
    currentMatchSettingModule = nullptr;
    AudioManager::Instance().StopMenuMusic();
    start = ui.WaitForMatchStartThenClose(button, false);
    Start(ReopenUnlessStarted());
}

// Shows the menu again if the match couldn't be started. If it could, the menu has been closed, which also
// stopped this sequence.
Sequence UIMenuMatchSettings::ReopenUnlessStarted()
{
    const Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
    co_await start;
    AudioManager::Instance().PlayMenuMusic(false);
    if (!IsOnline())
        GoToMatchSettingModule(MatchSetting::GameMode);
    fightButton->SetActive(!IsOnline());
}

void UIMenuMatchSettings::onSelectButton(GameMode mode)
{
    Log::Info("onSelectButton:{0}", int(mode));
    if (mode == meSelectIndex)
        return;
    meSelectIndex = mode;
    LoginHelper::sendSelectMode(mode);
    const ColorManager& colours = ColorManager::Instance();
    for (int i = 0; i < 3; ++i)
        newImages[size_t(6 + i)]->color =
            i == int(mode) ? colours.buttonNormalSelectedColor : colours.buttonNormalColor;
}

void UIMenuMatchSettings::OnFrame()
{
    if (IsOnline()) {
        const float passed = GameClock().realDelta;
        CountDown(showSelectTime, *textShowTime, passed);
        CountDown(showTeamTime, *textTeamTime, passed);
    }
}

void UIMenuMatchSettings::OnBack()
{
    if (!IsOnline())
        GoBack();
}

void UIMenuMatchSettings::CountDown(float& seconds, Text& shown, float passed)
{
    if (seconds <= 0.0f)
        return;
    seconds = std::max(seconds - passed, 0.0f);
    ShowPlate(shown, true);
    shown.text = std::to_string(int(seconds));
}

// Highlights the mode with the most votes, or the first of several with equally many.
void UIMenuMatchSettings::SyncGameMode(const MP2C_Actor_SyncModeVote_Ntt& message)
{
    std::vector<int> votes = message.VoteData;
    votes.resize(voteTexts.size());
    for (size_t i = 0; i < voteTexts.size(); ++i)
        voteTexts[i]->text = std::to_string(votes[i]);
    setButtonStyles(GameMode(std::max_element(votes.begin(), votes.end()) - votes.begin()));
}

void UIMenuMatchSettings::ModeVoteResult(const MP2C_Actor_ModeVoteResult_Ntt& message)
{
    ShowPlate(*textShowTime, false);
    showSelectTime = 0.0f;
    ServerConfig::ins.mGameMode = GameMode(message.Mode);
    ServerConfig::ins.mMatchScoreGoal = message.Score;
    SettingsManager::Instance().matchScoreGoal = message.Score;
}

void UIMenuMatchSettings::SyncGamerState(const Actor_SyncGameState_Ntt& message)
{
    ServerConfig::ins.mServerGameState = message.GameState;
    if (message.GameState != int(ServerGameState::TeamSelect))
        return;
    showTeamTime = ServerConfig::ins.mSelectModeTime = float(message.IParam / 1000);
    UIResponse_TeamUp();
}

void UIMenuMatchSettings::SyncTeam(const MP2C_Actor_SyncTeam_Ntt& message)
{
    for (int team : {Teams::One, Teams::Two})
        for (int64_t userId : team == Teams::One ? message.Team0 : message.Team1)
            if (std::shared_ptr<UserInfo> user = PlayerManager::Instance().getPlayer(userId))
                user->teamId = team;
    FillTeams();
}

void UIMenuMatchSettings::MapChange(const MP2C_Actor_MapChange_Ntt& message)
{
    CountDown(showTeamTime, *textTeamTime, showTeamTime); // sets it to 0: all players may have chosen early
    ServerConfig& server = ServerConfig::ins;
    server.mMapId = message.MapInfo->MapId;
    server.mSeed = message.MapInfo->RandomSeed;
    const char* mode = server.mGameMode == GameMode::death  ? "Classic"
                       : server.mGameMode == GameMode::team ? "Team"
                                                            : "Golden";
    Reporter::Event(server.mEvent + "Points_Enter", mode);
    if (PlayerManager::Instance().IsTeamGame())
        Reporter::Event(server.mEvent + "Points_TeamEnter", mode);
    if (server.mGameMode == GameMode::death)
        return UIResponse_DeathMatch();
    if (server.mGameMode != GameMode::team)
        return UIResponse_GoldenSkimmerel();
    SettingsManager::Instance().matchType = MatchType::DeathMatch;
    SettingsManager::Instance().teamMatch = true;
    UIResponse_Fight(nullptr);
}

void UIMenuMatchSettings::Actor_LeaveGame(const MP2C_Actor_LeaveGame_Ntt& message)
{
    if (std::shared_ptr<UserInfo> user = PlayerManager::Instance().getPlayer(message.UserID)) {
        user->isBot = true;
        user->botDifficulty = 0;
    }
}
