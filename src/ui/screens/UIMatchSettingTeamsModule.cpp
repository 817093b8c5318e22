#include "ui/screens/UIMatchSettingTeamsModule.h"

#include "arena/AudioManager.h"
#include "engine/animation/Tween.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/ServerEnums.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/widgets/UIArrow.h"

COMPONENT(UIMatchSettingTeamsModule)

namespace {

bool IsOnline()
{
    return ServerConfig::ins.mRemoteMode;
}

} // namespace

void UIMatchSettingTeamsModule::Enable()
{
    if (IsOnline())
        lastSelection = nullptr; // an arrow, which is hidden during the vote
    UIMatchSettingModule::Enable();
    areBotsAssigned = isLeftFull = isRightFull = false;
    uiMenuLobby = UIManager::Instance().GetMenu<UIMenuLobby>(MenuType::Lobby);
    if (setBotTeamButton)
        setBotTeamButton->SetActive(!IsOnline());
    MsgListener::AddListener(ListenerType::MP2C_Actor_SyncTeam_Ntt, this,
                             &UIMatchSettingTeamsModule::SyncTeam);
    if (IsOnline())
        return;
    CheckWhoIsOnWhichTeam();
    CheckIfAllPlayersAreOnATeam();
}

void UIMatchSettingTeamsModule::Disable()
{
    assignBotsToTeamsRoutine.Stop();
    UIMatchSettingModule::Disable();
    StopListening(*this);
}

// Offline each player chooses a team with their own stick. The player who controls the menus uses the arrows.
void UIMatchSettingTeamsModule::OnFrame()
{
    if (IsOnline()) {
        bool maySelect = ServerConfig::ins.mServerGameState == int(ServerGameState::TeamSelect);
        if (GameObject* left = FindArrow("ARW_Left"))
            left->SetActive(maySelect && !isLeftFull);
        if (GameObject* right = FindArrow("ARW_Right"))
            right->SetActive(maySelect && !isRightFull);
        GameObject* hint = FindArrow("Hint");
        const bool isNew = hint && maySelect && !hint->IsSelfActive();
        if (hint)
            hint->SetActive(maySelect);
        if (!isNew)
            return;
        // The vote is over. Moves the focus from the modes to the teams, but ignores presses that were meant
        // for a mode.
        Selection& selection = World::Current().Get<Selection>();
        const GameObject* focus = selection.SelectedOrNext();
        if (focus && focus->IsUnder(*gameObject().Parent()))
            selection.SelectFirst(FindArrow(isLeftFull ? "ARW_Right" : "ARW_Left"));
        World::Current().Get<Touches>().CancelTouchesOn(*arrowPrompts);
        return;
    }
    if (!uiMenuLobby || assignBotsToTeamsRoutine.IsRunning())
        return;
    const InputPlayer* master = UIManager::Instance().GetCurrentMasterPlayer();
    if (master && master->GetButtonDown("UIRestore"))
        return ToggleBotTeams();
    for (UILobbyPlayer* slot : uiMenuLobby->uiPlayers) {
        if (slot->readyState != UILobbyPlayer::ReadyState::Ready || slot->playerType != PlayerType::Human ||
            !slot->inputPlayer || slot->inputPlayer == master)
            continue;
        const float push = slot->Push().x;
        const int wanted = push < -0.5f ? Teams::One : push > 0.5f ? Teams::Two : slot->team;
        if (wanted != slot->team)
            Choose(*slot, wanted);
    }
}

GameObject* UIMatchSettingTeamsModule::FindArrow(std::string_view name) const
{
    return arrowPrompts ? arrowPrompts->Find(name) : nullptr;
}

void UIMatchSettingTeamsModule::RequestTeam(int team)
{
    if (IsOnline())
        return LoginHelper::sendSelectTeamMode(team);
    if (!uiMenuLobby)
        return;
    Choose(*uiMenuLobby->uiPlayers[0], team); // the arrows move the player in the first slot
}

void UIMatchSettingTeamsModule::Choose(UILobbyPlayer& slot, int team)
{
    if (slot.team != team)
        Join(slot, team);
    if (continueButton && !AreTeamsComplete()) // hides it at once, before somebody presses it
        continueButton->SetActive(false);
    checkTeamRoutine.Stop();
    checkTeamRoutine = Start(AssignBotsAfterPeople());
}

// Assigns the bots to teams once all people have chosen theirs.
Sequence UIMatchSettingTeamsModule::AssignBotsAfterPeople()
{
    co_await WaitReal(0.1f);
    const auto& waiting = members[Teams::None];
    const bool haveAllChosen = std::none_of(waiting.begin(), waiting.end(), [](const UILobbyPlayer* slot) {
        return slot->playerType == PlayerType::Human;
    });
    if (!areBotsAssigned && haveAllChosen)
        AutoSetBotTeam();
    else
        CheckIfAllPlayersAreOnATeam();
}

void UIMatchSettingTeamsModule::Join(UILobbyPlayer& slot, int team)
{
    slot.SetTeam(team);
    AssignPlayerToTeam(slot, true);
}

void UIMatchSettingTeamsModule::CheckWhoIsOnWhichTeam()
{
    if (!uiMenuLobby)
        return;
    for (int team : {Teams::None, Teams::One, Teams::Two}) {
        members[size_t(team)].clear();
        UpdateTeamGridCells(team);
    }
    for (UILobbyPlayer* slot : uiMenuLobby->uiPlayers)
        if (slot->readyState == UILobbyPlayer::ReadyState::Ready)
            AssignPlayerToTeam(*slot, false);
}

void UIMatchSettingTeamsModule::AssignPlayerToTeam(UILobbyPlayer& slot, bool updateBotTeams)
{
    for (int team : {Teams::None, Teams::One, Teams::Two})
        if (team != slot.team && std::erase(members[size_t(team)], &slot) > 0)
            UpdateTeamGridCells(team);
    if (slot.team < Teams::None || slot.team > Teams::Two)
        return;
    auto& joined = members[size_t(slot.team)];
    if (std::find(joined.begin(), joined.end(), &slot) != joined.end()) {
        Log::Info("team already contains player");
        return;
    }
    joined.emplace_back(&slot);
    const UICharacterGridCell* fresh = nullptr;
    if (slot.team != Teams::None) {
        bool isLeft = slot.team == Teams::One;
        GameObject* side = FindArrow(isLeft ? "ARW_Left" : "ARW_Right");
        if (auto* arrow = side ? side->GetInChildren<UIArrow>() : nullptr)
            isLeft ? arrow->NudgeLeft() : arrow->NudgeRight();
        AudioManager::PlayOneShotAndSetParameter(
            isLeft ? "event:/ui/join_team_one" : "event:/ui/join_team_two", "playerID", float(slot.playerID));
        const auto& cells = CellsOf(slot.team);
        auto empty = std::find_if(cells.begin(), cells.end(), [](const Ref<UICharacterGridCell>& cell) {
            return cell->CurrentCharacter().type == CharacterType::None;
        });
        fresh = empty == cells.end() ? nullptr : empty->Get();
    }
    UpdateTeamGridCells(slot.team, fresh);
    bool botsFollow = updateBotTeams && uiMenuLobby && uiMenuLobby->GetNumBotUIPlayers() > 0;
    if (slot.playerType == PlayerType::Human && slot.team != Teams::None && !botsFollow)
        CheckIfAllPlayersAreOnATeam();
}

const std::vector<Ref<UICharacterGridCell>>& UIMatchSettingTeamsModule::CellsOf(int team) const
{
    return team == Teams::One   ? teamOneCharacterGridCells
           : team == Teams::Two ? teamTwoCharacterGridCells
                                : noTeamCharacterGridCells;
}

void UIMatchSettingTeamsModule::UpdateTeamGridCells(int team, const UICharacterGridCell* animatedCell)
{
    const auto& joined = members[size_t(team)];
    const auto& cells = CellsOf(team);
    for (size_t i = 0; i < cells.size(); ++i) {
        UICharacterGridCell& cell = *cells[i];
        if (team == Teams::None)
            cell.gameObject().SetActive(i < joined.size());
        if (i < joined.size())
            cell.Fill(joined[i], &cell == animatedCell);
        else
            cell.Empty(&cell == animatedCell);
    }
}

bool UIMatchSettingTeamsModule::AreTeamsComplete() const
{
    return uiMenuLobby && uiMenuLobby->AreAllPlayersOnATeam() && !members[Teams::One].empty() &&
           !members[Teams::Two].empty();
}

void UIMatchSettingTeamsModule::CheckIfAllPlayersAreOnATeam()
{
    if (!continueButton)
        return;
    showContinueButtonRoutine.Stop();
    if (!AreTeamsComplete())
        continueButton->SetActive(false);
    else if (!IsOnline())
        showContinueButtonRoutine = Start(ShowContinueButton());
}

Sequence UIMatchSettingTeamsModule::ShowContinueButton()
{
    co_await WaitReal(0.3f);
    if (!AreTeamsComplete())
        co_return;
    AudioManager::PlayOneShot("event:/ui/show");
    continueButton->SetActive(true);
    Tween::CompleteAll(*continueButton);
    Tween::Scale(*continueButton, Vec3(1.0f), 0.1f).From(Vec3(0.6f)).With(Ease::OutBack).InRealTime();
}

void UIMatchSettingTeamsModule::AutoSetBotTeam()
{
    areBotsAssigned = true;
    if (!uiMenuLobby || uiMenuLobby->GetNumBotUIPlayers() == 0)
        return CheckIfAllPlayersAreOnATeam();
    if (continueButton)
        continueButton->SetActive(false);
    assignBotsToTeamsRoutine.Stop();
    assignBotsToTeamsRoutine = Start(AssignBotsToTeams());
}

void UIMatchSettingTeamsModule::ToggleBotTeams()
{
    AudioManager::PlayOneShot("event:/ui/off");
    botsJoinBothTeams = !botsJoinBothTeams;
    AutoSetBotTeam();
}

int UIMatchSettingTeamsModule::HumansIn(int team) const
{
    const auto& joined = members[size_t(team)];
    return int(std::count_if(joined.begin(), joined.end(), [](const Ref<UILobbyPlayer>& slot) {
        return slot->playerType == PlayerType::Human;
    }));
}

// Assigns the bots one by one. Keys and pads are blocked meanwhile, so that nobody changes teams.
Sequence UIMatchSettingTeamsModule::AssignBotsToTeams()
{
    Selection::Hold keys = World::Current().Get<Selection>().HoldKeys(gameObject());
    for (size_t i = 0; i < uiMenuLobby->uiPlayers.size(); ++i) {
        Ref<UILobbyPlayer> slot = uiMenuLobby->uiPlayers[i];
        if (slot->readyState != UILobbyPlayer::ReadyState::Ready || slot->playerType != PlayerType::Bot)
            continue;
        const size_t one = members[Teams::One].size(), two = members[Teams::Two].size();
        int wanted = slot->team;
        float pause = 0.2f;
        if (!botsJoinBothTeams) {
            wanted = Teams::Two;
        } else if (one != two) {
            wanted = two < one ? Teams::Two : Teams::One;
            pause = slot->team == Teams::None ? 0.25f : 0.0f;
        } else if (slot->team == Teams::None) {
            wanted = HumansIn(Teams::One) < HumansIn(Teams::Two) ? Teams::One : Teams::Two;
        }
        if (wanted == slot->team)
            continue;
        if (pause > 0.0f)
            co_await WaitReal(pause);
        if (slot)
            Join(*slot, wanted);
    }
    keys.reset();
    CheckIfAllPlayersAreOnATeam();
}

// Notes which teams are full, so that their arrows are hidden.
void UIMatchSettingTeamsModule::SyncTeam(const MP2C_Actor_SyncTeam_Ntt& message)
{
    const size_t players = PlayerManager::Instance().players.size();
    isLeftFull = 2 * message.Team0.size() >= players;
    isRightFull = 2 * message.Team1.size() >= players;
}
