// Steps for tests with PersonsPhone that get through an online match quickly.
#pragma once

#include "fighters/Player.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"
#include "tests/play/Phones.h"
#include "ui/framework/MenuType.h"
#include "ui/screens/UIMenuMatchSettings.h"

inline void QuickMatches(Settings& settings)
{
    settings.roomSize = 3;
    settings.killGoal = settings.teamGoal = settings.goldenGoal = 2;
}

// Restores the real server's waiting times for matchmaking, the mode vote and the choice of teams.
inline void UseRealWaitingTimes(Settings& settings)
{
    const Settings usual;
    settings.matchWait = usual.matchWait;
    settings.modeVoteTime = usual.modeVoteTime;
    settings.teamSelectTime = usual.teamSelectTime;
}

inline void BeginMatch(PersonsPhone& phone, GameMode mode = GameMode::team,
                       GameState until = GameState::Playing)
{
    phone.OpenRoom();
    ASSERT_TRUE(phone.Press("BTN_START"));
    ASSERT_TRUE(phone.Until([&] { return phone.Shows(MenuType::MatchSettings); }));
    phone.Wait(0.5);
    phone.ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings)->OnClickMode(mode);
    ASSERT_TRUE(phone.Until([&] { return phone.match.gameState == until; }));
}

// `place` is the player's RoomIndex. In a quick match with two phones the first phone has place 0, the second
// place 1, and a bot place 2.
inline Player& FighterAt(PersonsPhone& phone, int place)
{
    for (Player* player : phone.match.players)
        if (player->userInfo->RoomIndex == place)
            return *player;
    throw std::runtime_error("No fighter has this place");
}

// Kills all fighters that this phone simulates, except the one with place 0. The phone's player is the
// killer.
inline void EndRound(PersonsPhone& phone)
{
    for (Player* victim : phone.match.players)
        if (phone.IsPlaying() && victim->IsAlive() && victim->IsControlledHere() &&
            (victim->userInfo ? victim->userInfo->RoomIndex : victim->playerID) > 0)
            victim->GetKilled(&phone.match.getMyPlayer(), {ServerKillerType::Fire});
}

// Ends one round after the other until `isDone` returns true. Returns false if it doesn't within `seconds`.
template <class Condition>
bool FightUntil(PersonsPhone& phone, Condition isDone, double seconds = 400.0)
{
    return phone.Until(
        [&] {
            EndRound(phone);
            return isDone();
        },
        seconds);
}

// Presses "Rematch" on the last screen of a match, and closes the screens for unlocked items before it.
inline bool PlayAgain(PersonsPhone& phone)
{
    return phone.Until([&] {
        if (phone.Shows(MenuType::Unlocked))
            phone.person.Press("BTN_Continue");
        return phone.person.Press("Rematch");
    });
}
