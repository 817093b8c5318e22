// A simulated client that plays matches. It records a complaint about each message that would make a real
// client hang or play wrongly. Its fighter, and the bots while it is the host, die at random.
#pragma once

#include "protocol/Actions.h"
#include "protocol/GameMode.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/ServerEnums.h"
#include "tests/server/TestServer.h"

class Contestant : public Player {
public:
    void StartMatch(MatchmakingType matchType = MatchmakingType::Normal)
    {
        Call<G2C_MatchResult>(C2G_StartMatch{{}, int(GameMode::team), int(matchType), bundle});
    }

    // Plays one tick for the fighters that this client simulates.
    void Play(double time, Random& chance)
    {
        now = time;
        if (!isLoading && map && now >= loadedAt) {
            isLoading = true;
            isLoaded = true;
            Send(C2MP_Actor_LoadSceneOver_Ntt{{}, map->MapId});
        }
        if (!isPlaying)
            return;
        for (const GamerInfo& fighter : room.Gamers) {
            const int64_t id = fighter.UserID;
            if (!Simulates(id) || dead.contains(id))
                continue;
            Send(C2MP_Actor_SyncPR_Ntt{{}, id, GamerData{chance.Unit(), chance.Unit(), 1, 0, 0, 1}});
            if (mode == GameMode::golden && chance.Unit() < 0.01f)
                Send(C2C_Actor_SwitchGoldState{{}, id, 1});
            if (chance.Unit() < deadliness) {
                isDying |= id == this->id;
                const auto killer = room.Gamers[size_t(chance.Range(0, int(room.Gamers.size())))].UserID;
                Send(C2MP_Actor_Killed{{}, killer, id, int(ServerKillerType::Disc1), {0, 1}, {1, 2, 3}});
            }
        }
    }

    void ReportRevival(int64_t userId)
    {
        C2C_Actor_Brocast back{{}, userId, 0, {}, {}};
        FighterAction(Action::Rivive()).Write(back);
        Send(back);
    }

    bool Simulates(int64_t userId) const { return userId == id || (hostId == id && bots.contains(userId)); }

    GamerBundle bundle{0, "me", 3, 0};
    GameMode vote = GameMode::team;
    double loadTime = 1;
    bool isAsleep = false;             // the app is in the background and sends nothing
    bool skipsPresenceReports = false; // doesn't report that it has entered the round
    bool skipsRevivalReports = false;  // doesn't report revivals
    float deadliness = 0.02f;          // chance per tick that a fighter dies
    bool isDying = false;              // this client has reported its own death

    std::vector<std::string> complaints;
    Actor_GamerEnterRoom_Ntt room;
    std::set<int64_t> bots, dead;
    int64_t hostId = -1;
    std::optional<GameMode> mode; // the result of the vote
    int rounds = 0;
    bool isPlaying = false, isOver = false;
    int64_t winner = -1;
    std::map<int64_t, int> kills; // by user id, added up as in real clients

protected:
    void Complain(bool isWrong, const std::string& what)
    {
        if (isWrong)
            complaints.push_back(fmt::format("round {}: {}", rounds, what));
    }

    void OnMessage(const MessageKind& kind, const void* message) override
    {
        Player::OnMessage(kind, message);
        if (const auto* enter = As<Actor_GamerEnterRoom_Ntt>(kind, message))
            Enter(*enter);
        if (const auto* state = As<Actor_SyncGameState_Ntt>(kind, message))
            TakePhase(*state);
        if (const auto* votes = As<MP2C_Actor_SyncModeVote_Ntt>(kind, message))
            Complain(votes->VoteData.size() != 3 || now < voteSince + 0.4,
                     "a vote with a wrong length, or before the menu is open");
        if (const auto* result = As<MP2C_Actor_ModeVoteResult_Ntt>(kind, message))
            mode = GameMode(result->Mode);
        if (const auto* change = As<MP2C_Actor_MapChange_Ntt>(kind, message)) {
            Complain(rounds && now < settledAt + 5, "a new map within 5 seconds after the scores");
            Complain(change->MapInfo->MapId < 0, "an invalid map number");
            for (int maps = Settings().maps; maps < 20; ++maps) // possible numbers of maps for a mode
                Complain(rounds && change->MapInfo->MapId % maps == map->MapId % maps, "the same map again");
            map = *change->MapInfo;
            ++rounds;
            isLoading = isLoaded = hasSettled = false;
            loadedAt = now + loadTime;
            dead.clear();
        }
        if (const auto* host = As<MP2C_Actor_SwitchHost>(kind, message)) {
            Complain(!isLoaded, "a host before the map is loaded");
            hostId = host->HostID;
            if (hostId == id)
                for (int64_t bot : bots)
                    Send(C2C_Actor_SwitchFouces{{}, bot, 1});
        }
        if (const auto* leave = As<MP2C_Actor_LeaveGame_Ntt>(kind, message))
            bots.insert(leave->UserID);
        if (const auto* kill = As<MP2C_Actor_Kill>(kind, message)) {
            Complain(!Knows(kill->Killer), "a killer who isn't in the room");
            Complain(kill->Killed == id && !isDying, "its own death, which it hasn't reported");
            isDying &= kill->Killed != id;
            Complain(!isPlaying, "a death outside of a round");
            Complain(!dead.insert(kill->Killed).second, "a second death");
        }
        if (const auto* action = As<C2C_Actor_Brocast>(kind, message);
            action && action->Type == int(BrocastType::SyncRivive)) // revived by a teammate
            dead.erase(action->UserID);
        if (const auto* revival = As<MP2C_Actor_Revive>(kind, message)) {
            dead.erase(revival->UserId);
            if (Simulates(revival->UserId) && !skipsRevivalReports)
                ReportRevival(revival->UserId);
        }
        if (const auto* info = As<MP2C_Actor_SyncBattleInfo>(kind, message))
            for (const BattleInfo& row : info->BattleInfos)
                kills[row.UserID] = std::max(0, kills[row.UserID] + row.KillCount - row.KillSelfCount);
    }

private:
    bool Knows(int64_t userId) const
    {
        return std::any_of(room.Gamers.begin(), room.Gamers.end(),
                           [&](const GamerInfo& fighter) { return fighter.UserID == userId; });
    }

    void Enter(const Actor_GamerEnterRoom_Ntt& enter)
    {
        room = enter;
        bots.clear();
        rounds = 0;
        mode.reset();
        hostId = -1;
        isOver = false;
        kills.clear();
        std::set<int> places;
        for (const GamerInfo& fighter : room.Gamers) {
            Complain(!places.insert(fighter.IDInRoom).second, "two fighters in one place");
            Complain(fighter.UserID <= 0, "a fighter with an invalid user id");
            if (fighter.IsBot)
                bots.insert(fighter.UserID);
        }
        Complain(enter.MyGamer->UserID != id, "the user id of another player");
    }

    void TakePhase(const Actor_SyncGameState_Ntt& state)
    {
        switch (ServerGameState(state.GameState)) {
        case ServerGameState::ModeVote:
            voteSince = now;
            Send(C2MP_Actor_SelectMode_Ntt{{}, int(vote)});
            break;
        case ServerGameState::InGame:
            Complain(!isLoaded, "a round before the map is loaded");
            isPlaying = true;
            if (!skipsPresenceReports)
                Send(C2C_Actor_SwitchFouces{{}, id, 1});
            break;
        case ServerGameState::GameOver:
            Complain(state.IParam < 3000, "a match end of less than 3 seconds");
            isOver = true;
            winner = state.LParam;
            [[fallthrough]];
        case ServerGameState::Settle:
            Complain(std::exchange(hasSettled, true), "two score screens");
            Complain(!isPlaying, "scores while loading");
            isPlaying = false;
            settledAt = now;
            break;
        default:
            break;
        }
    }

    double now = 0, voteSince = 0, settledAt = 0, loadedAt = 0;
    std::optional<MapInfo> map;
    bool isLoading = false, isLoaded = false, hasSettled = false;
};
