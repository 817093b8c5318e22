#include "engine/ui/Canvas.h"
#include "ui/standin/UICircleWipe.h"

#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/TimeKeeper.h"
#include "engine/data/NotBuiltYet.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"

void GameManager::OnCreated()
{
    NotBuiltYet();
}
void GameManager::OnStart()
{
    NotBuiltYet();
}
void GameManager::OnFrame()
{
    NotBuiltYet();
}
void GameManager::OnDisabled()
{
    NotBuiltYet();
}
void GameManager::Setup()
{
    NotBuiltYet();
}
void GameManager::Pause()
{
    NotBuiltYet();
}
void GameManager::Unpause()
{
    NotBuiltYet();
}
void GameManager::ResetInputPlayers()
{
    NotBuiltYet();
}
void GameManager::OnControllerConnected(const Pad&, InputPlayer&)
{
    NotBuiltYet();
}
void GameManager::OnControllerDisconnected(const Pad&, InputPlayer&)
{
    NotBuiltYet();
}
bool GameManager::DoesPlayerHaveValidJoystick(InputPlayer*) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::GetButtonDownAllPlayers(std::string_view) const
{
    NotBuiltYet();
    return {};
}
float GameManager::GetAxisAllPlayers(std::string_view) const
{
    NotBuiltYet();
    return {};
}
void GameManager::OnGameOverlayActivated()
{
    NotBuiltYet();
}
void GameManager::OnGameOverlayClosed()
{
    NotBuiltYet();
}
bool GameManager::IsHost() const
{
    NotBuiltYet();
    return {};
}
bool GameManager::IsControlHost() const
{
    NotBuiltYet();
    return {};
}
bool GameManager::GetOpenPowerSelect() const
{
    NotBuiltYet();
    return {};
}
void GameManager::PauseRecording(float)
{
    NotBuiltYet();
}
void GameManager::UnPauseRecording()
{
    NotBuiltYet();
}
void GameManager::PauseAndBakeRecording()
{
    NotBuiltYet();
}
Sequence GameManager::StartMatch(bool)
{
    NotBuiltYet();
    co_return;
}
Sequence GameManager::LoadNextRound()
{
    NotBuiltYet();
    co_return;
}
Sequence GameManager::PrepareRound()
{
    NotBuiltYet();
    co_return;
}
void GameManager::StartRound(bool)
{
    NotBuiltYet();
}
Sequence GameManager::StartRoundSequence(bool)
{
    NotBuiltYet();
    co_return;
}
Sequence GameManager::CheckPlayersLeftStanding(bool)
{
    NotBuiltYet();
    co_return;
}
void GameManager::CheckGameSettle()
{
    NotBuiltYet();
}
void GameManager::EndRound(bool)
{
    NotBuiltYet();
}
Sequence GameManager::DisplayRoundScores(bool)
{
    NotBuiltYet();
    co_return;
}
Sequence GameManager::EndMatch()
{
    NotBuiltYet();
    co_return;
}
Sequence GameManager::JumpToLevel(int)
{
    NotBuiltYet();
    co_return;
}
Sequence GameManager::SkipToNextLevel()
{
    NotBuiltYet();
    co_return;
}
void GameManager::ResetGame()
{
    NotBuiltYet();
}
void GameManager::CompleteResetGame()
{
    NotBuiltYet();
}
void GameManager::ExitMatch()
{
    NotBuiltYet();
}
void GameManager::CleanUpRound()
{
    NotBuiltYet();
}
void GameManager::CreatePlayer(UILobbyPlayer&)
{
    NotBuiltYet();
}
Sequence GameManager::SpawnPlayer(Ref<Player>)
{
    NotBuiltYet();
    co_return;
}
void GameManager::RespawnPlayer(Player&, float)
{
    NotBuiltYet();
}
bool GameManager::IsInputPlayerAlreadyAssigned(const InputPlayer&) const
{
    NotBuiltYet();
    return {};
}
PlayerAI* GameManager::FindAvailableAI() const
{
    NotBuiltYet();
    return {};
}
Sequence GameManager::TakeOverAI(Ref<PlayerAI>, int)
{
    NotBuiltYet();
    co_return;
}
Player* GameManager::getPlayer(int64_t) const
{
    NotBuiltYet();
    return {};
}
Player& GameManager::getMyPlayer() const
{
    NotBuiltYet();
    std::abort();
}
void GameManager::CleanUpPlayers()
{
    NotBuiltYet();
}
void GameManager::CleanUpDiscs()
{
    NotBuiltYet();
}
void GameManager::CleanUpExplosives()
{
    NotBuiltYet();
}
void GameManager::CleanUpFires()
{
    NotBuiltYet();
}
void GameManager::CleanUpSlimes()
{
    NotBuiltYet();
}
void GameManager::CleanUpPowerups()
{
    NotBuiltYet();
}
bool GameManager::AreOpponents(const Actor*, const Actor*) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::AreOpponents(const Actor&, const Disc&) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::AreOpponents(const Actor&, const Projectile&) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::AreOpponents(const GameObject&, const GameObject&) const
{
    NotBuiltYet();
    return {};
}
int GameManager::OpponentsLeftStandingNow()
{
    NotBuiltYet();
    return {};
}
bool GameManager::AreDangersPresentForPlayer(const Player&) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::AreAnyObstaclesMoving() const
{
    NotBuiltYet();
    return {};
}
void GameManager::InitMatchScores()
{
    NotBuiltYet();
}
int GameManager::GetRowID(const Player&) const
{
    NotBuiltYet();
    return {};
}
MatchScore& GameManager::GetMatchScore(int)
{
    NotBuiltYet();
    std::abort();
}
void GameManager::AddPlayerKill(Player&, bool)
{
    NotBuiltYet();
}
void GameManager::AddPlayerSuicide(Player&)
{
    NotBuiltYet();
}
void GameManager::AddPlayerDeath()
{
    NotBuiltYet();
}
bool GameManager::PlayerJustWonDeathMatch(const Player&)
{
    NotBuiltYet();
    return {};
}
bool GameManager::PlayerCouldWinDeathMatchThisRound(const Player&)
{
    NotBuiltYet();
    return {};
}
bool GameManager::AnotherPlayerCouldWinDeathMatchThisRound(const Player&)
{
    NotBuiltYet();
    return {};
}
void GameManager::PreventNegativeScores()
{
    NotBuiltYet();
}
void GameManager::RemoveLosingMatchWinners()
{
    NotBuiltYet();
}
void GameManager::UpdateMatchScoreTotals()
{
    NotBuiltYet();
}
void GameManager::GiveEveryoneARank()
{
    NotBuiltYet();
}
void GameManager::GiveRoundEndRank(bool)
{
    NotBuiltYet();
}
bool GameManager::IsLeadingPlayer(const Player&)
{
    NotBuiltYet();
    return {};
}
int GameManager::PointsLeftToWin(const Player&)
{
    NotBuiltYet();
    return {};
}
bool GameManager::IsALosingPlayer(const Player&, int)
{
    NotBuiltYet();
    return {};
}
std::vector<GameObject*> GameManager::GetLosingPlayers(int)
{
    NotBuiltYet();
    return {};
}
GameObject* GameManager::GetPlayerWithMostPowerups(bool) const
{
    NotBuiltYet();
    return {};
}
GameObject* GameManager::GetPlayerWithLeastPowerups(bool) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::IsMatchWinner(int) const
{
    NotBuiltYet();
    return {};
}
void GameManager::GiveAwardsToPlayers()
{
    NotBuiltYet();
}
void GameManager::GiveAwardFor(const MatchAward&, std::string_view, bool, float, float, bool)
{
    NotBuiltYet();
}
void GameManager::GiveEveryoneAwardsFor(const MatchAward&, std::string_view, bool, float)
{
    NotBuiltYet();
}
void GameManager::GiveAwardsForTotalKills(float, float)
{
    NotBuiltYet();
}
void GameManager::GiveEveryoneThrowAccuracyAwards(float, float)
{
    NotBuiltYet();
}
void GameManager::GiveSpecialAwardFor(const MatchAward&)
{
    NotBuiltYet();
}
void GameManager::GiveEveryonePacifistAwards()
{
    NotBuiltYet();
}
void GameManager::GiveEveryoneConsolationAwards()
{
    NotBuiltYet();
}
void GameManager::GiveCloseSecondAward()
{
    NotBuiltYet();
}
void GameManager::InitLoadCharactersOK()
{
    NotBuiltYet();
}
Sequence GameManager::loadCharacters(WebCallBack)
{
    NotBuiltYet();
    co_return;
}
void GameManager::LoadCharacterFromIndex(int)
{
    NotBuiltYet();
}
const Template* GameManager::GetCharacterTemplate(CharacterType) const
{
    NotBuiltYet();
    return {};
}
const Template* GameManager::GetCharacterTemplateFromIndex(int) const
{
    NotBuiltYet();
    return {};
}
int GameManager::getCharacterIndex(CharacterType)
{
    NotBuiltYet();
    return {};
}
std::span<const CharacterType> GameManager::characterLoadTypes()
{
    NotBuiltYet();
    return {};
}
std::string_view GameManager::CharacterName(CharacterType)
{
    NotBuiltYet();
    return {};
}
const Hat* GameManager::GetHat(HatType) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::CanCharacterWearHat(CharacterType, HatType) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::IsHatUnlockedForCharacter(CharacterType, HatType) const
{
    NotBuiltYet();
    return {};
}
int GameManager::NumHatsUnlockedForCharacter(CharacterType) const
{
    NotBuiltYet();
    return {};
}
HatType GameManager::GetNextUnlockedHatForCharacter(CharacterType, HatType) const
{
    NotBuiltYet();
    return {};
}
HatType GameManager::GetPreviousUnlockedHatForCharacter(CharacterType, HatType) const
{
    NotBuiltYet();
    return {};
}
HatType GameManager::GetLastUnlockedHatForCharacter(CharacterType) const
{
    NotBuiltYet();
    return {};
}
int GameManager::GetUnlockedHatIndex(CharacterType, HatType) const
{
    NotBuiltYet();
    return {};
}
float GameManager::GetRatioOfHatsUnlockedForCharacter(CharacterType) const
{
    NotBuiltYet();
    return {};
}
HatType GameManager::GetRandomLockedHatForCharacter(CharacterType) const
{
    NotBuiltYet();
    return {};
}
void GameManager::UnlockHatForCharacter(CharacterType, HatType, bool)
{
    NotBuiltYet();
}
bool GameManager::UnlockHat()
{
    NotBuiltYet();
    return {};
}
bool GameManager::IsCharacterUnlocked(CharacterType) const
{
    NotBuiltYet();
    return {};
}
bool GameManager::UnlockCharacter(bool)
{
    NotBuiltYet();
    return {};
}
bool GameManager::AreAnyCharactersLeftToUnlock() const
{
    NotBuiltYet();
    return {};
}
void GameManager::ClearNextItemsToUnlock()
{
    NotBuiltYet();
}
void GameManager::UpdateGoldenDiscScore(Player&, float, bool)
{
    NotBuiltYet();
}
void GameManager::AddGoldenDiscPoint(Player&)
{
    NotBuiltYet();
}
Sequence GameManager::EndGoldenDiscRound(Ref<Player>)
{
    NotBuiltYet();
    co_return;
}
void GameManager::SpawnGoldenDisc(float)
{
    NotBuiltYet();
}
Sequence GameManager::SpawnGoldenDiscAfterDelay(float)
{
    NotBuiltYet();
    co_return;
}
void GameManager::ServerSpawnGoldenDisc(int, Vec3)
{
    NotBuiltYet();
}
void GameManager::AddKingOfTheHillCrown(int)
{
    NotBuiltYet();
}
void ColorManager::SetDiscColor(Renderer&, Color, bool, bool)
{
    NotBuiltYet();
}
Color ColorManager::GetDustColorAtPosition(Vec2) const
{
    NotBuiltYet();
    return {};
}
Color ColorManager::GetTeamBackgroundColor(int) const
{
    NotBuiltYet();
    return {};
}
void TimeKeeper::SlowMoEffect(float, float, float, bool)
{
    NotBuiltYet();
}
void TimeKeeper::SlowMoTimeWarp(float, float, float, float)
{
    NotBuiltYet();
}
void TimeKeeper::EndGoldenDiscRound()
{
    NotBuiltYet();
}
void TimeKeeper::EndMatch()
{
    NotBuiltYet();
}
void TimeKeeper::StopSlowMo()
{
    NotBuiltYet();
}
void TimeKeeper::FreezeFrame(float)
{
    NotBuiltYet();
}
void TimeKeeper::PauseTime()
{
    NotBuiltYet();
}
void TimeKeeper::UnPauseTime()
{
    NotBuiltYet();
}
void TimeKeeper::SetTimeScale(float)
{
    NotBuiltYet();
}
void TimeKeeper::ResetTimeScale()
{
    NotBuiltYet();
}
void TimeKeeper::OnFrame()
{
    NotBuiltYet();
}
void TimeKeeper::UpdateTime()
{
    NotBuiltYet();
}
GameManager::GameManager() = default;
GameManager::~GameManager() = default;
const std::array<std::array<Color, 3>, GameManager::maxPlayers> GameManager::characterColors{};
COMPONENT(GameManager)
COMPONENT(TimeKeeper)
COMPONENT(ColorManager)
