// One match, from the vote over its mode to the last score. The clients play; the room decides when what
// begins and ends, passes on what they do, and keeps the score.
//
// RoomChoices.cpp has the votes and teams, RoomPlay.cpp what happens during a round, RoomScores.cpp what
// comes of it.
#pragma once

#include "protocol/messages/PlayMessages.h"
#include "protocol/ServerEnums.h"
#include "server/Client.h"

class Server;

class Room {
public:
    enum class Mode : int { Classic, Team, Golden };

    Room(Server& server, int64_t id, int matchType, const std::vector<Client*>& players);
    ~Room();

    void Update();
    // Its player is a bot from now on.
    void Leave(Client& client);
    bool IsOver() const { return phase == Phase::Over; }
    // It only waits for late news, and nobody need stay for that.
    bool HasEnded() const { return phase == Phase::Farewell; }
    // Whether his phone has shown it.
    bool IsKnownTo(const Client& client);
    // Whether the player fights for side 1 or 2. All are on side 0 where there are no teams, and until these
    // are final.
    bool IsOnSide(const Client& client, int side) const;

    const int64_t id;

    void Hear(Client& client, const C2MP_Actor_SelectMode_Ntt& choice);
    void Hear(Client& client, const C2MP_Actor_SelectTeam_Ntt& choice);
    void Hear(Client& client, const C2MP_Actor_LoadSceneOver_Ntt& report);
    void Hear(Client& client, const C2C_Actor_SwitchFouces& notice);
    void Hear(Client& client, const C2MP_Actor_SyncPR_Ntt& state);
    void Hear(Client& client, const C2C_Actor_Brocast& action);
    void Hear(Client& client, const C2MP_Actor_DashEnd& end);
    void Hear(Client& client, const C2C_Actor_SwitchGoldState& state);
    void Hear(Client& client, const C2C_PowerUpGet& report);
    void Hear(Client& client, const C2MP_Actor_Killed& report);

private:
    enum class Phase { Vote, Teams, Loading, Ready, Playing, Deciding, Scores, Powers, Farewell, Over };

    struct Fighter {
        GamerInfo info;           // as everybody knows him
        Client* client = nullptr; // none: a bot, or who has left
        bool hasLeft = false;
        int64_t party = 0; // that he came with, even if it has broken up since
        int vote = -1, team = -1;
        bool hasChosen = false; // his mode, or his side
        int total = 0;          // toward the goal
        int deeds = 0;          // by which the best of a team match is found, as clients do
        bool isActive = false;
        Allowance deedsTold = Limits::Deeds;
        bool wasHost = false;    // he may not know yet that the bots are another's
        bool isPoorHost = false; // a round of his never ended
        bool wasMissing = false; // he had no map as the last round ended

        struct Round {
            bool isLoaded = false;  // his client has the map
            bool hasPlayed = false; // ... and its player was there
            bool isPresent = false; // his client speaks for him, not the others
            bool isSilent = false;  // ... since nothing is heard from it
            bool isAlive = true;
            double diedAt = 0;
            int revivals = 0;     // by his mates
            double safeUntil = 0; // in golden rounds the dead come back by themselves
            int kills = 0, suicides = 0, teamKills = 0, deaths = 0;
            double held = 0; // the golden disc, in seconds
            std::optional<double> holdsSince;
            bool mayShrinkArena = false; // he has found what does it
            bool sawAdvert = false;      // as the round ended
            std::string missed;          // packets that wait until his client has the map
        } round;
        std::optional<GamerData> state; // since the last time that all were told
    };

    // Phases.
    bool IsRunning() const { return phase == Phase::Playing || phase == Phase::Deciding; } // a round
    void Enter(Phase next, double lasts);
    void TellPhase(ServerGameState state, double seconds, int64_t parameter = 0);
    void NextRound();
    void HurryTheRest(bool Fighter::Round::*isReady, double& end) const;
    bool HaveAllLoaded() const;
    void StartRound();
    void WelcomeLate(Client& client);
    bool MayStillLoad(double since) const;
    void DropWhoStillLoads();
    bool IsHere(const Fighter& fighter) const;
    void TellHost();
    void EndScores();

    // Choices.
    void BeginChoice(Phase choice, ServerGameState told, double lasts);
    bool HaveAllChosen() const;
    std::vector<int> Votes() const; // for each mode
    void EndVote();
    int Goal() const;
    size_t TeamSize(int team) const;
    bool HasRoom(int team, size_t newcomers) const;
    std::vector<Fighter*> FriendsOf(const Fighter& fighter);
    bool JoinTeam(const std::vector<Fighter*>& friends, int team); // if there is room for all of them
    void SeatParties();
    void TellTeams();
    void EndTeams();

    // Play.
    void UpdatePlay();
    bool HaveAllPlayed() const;
    void SendStates();
    double PowerupInterval() const;
    void Kill(const C2MP_Actor_Killed& report);
    void MissTheSilent();
    void ReplaceAwayHost();
    bool SpeaksFor(const Client& client, const Fighter& fighter) const;
    bool MayRise(const Fighter& fighter) const;
    bool MayTell(Client& client, const C2C_Actor_Brocast& action);
    void RefuseFor(Client& client, const Fighter& fighter, std::string_view why);
    void StopHolding(Fighter& fighter);
    double HeldBy(const Fighter& fighter) const;

    // Scores.
    void Count(Fighter& killer, Fighter& victim, int killType);
    bool IsDecided() const;
    int TotalOf(const Fighter& fighter) const; // with what this round brought him
    void EndRound();
    std::optional<int64_t> Winner() const; // of the match: his user id, or the team
    void EndMatch(int64_t winner);
    void LetGo(Fighter& fighter); // he has played it to the end
    void Settle(const Client& client, const Fighter& fighter, bool hasWon);
    int PlaceOf(const Fighter& fighter) const; // who leaves is last
    bool IsBest(const Fighter& fighter) const;

    Fighter* Find(int64_t userId);
    Fighter& Of(const Client& client);

    // Tells everybody, in order. What is routine may wait for the next tick, so that many leave together.
    template <class Message>
    void Tell(const Message& message, bool isRoutine = false)
    {
        Pack(MessageKind::Of<Message>(), &message, news);
        isUrgent |= !isRoutine;
    }
    // For when they have the map: what is told of play passes them by.
    template <class Message>
    void TellWhoLoads(const Message& message)
    {
        constexpr size_t most = 1 << 16; // bytes; no honest fight brings so much in a minute
        for (Fighter& fighter : fighters)
            if (fighter.client && !fighter.round.isLoaded && fighter.round.missed.size() < most)
                Pack(MessageKind::Of<Message>(), &message, fighter.round.missed);
    }
    void SendNews();

    Server& server;
    const int matchType; // 0 normal, 1 ranked
    std::vector<Fighter> fighters;

    Phase phase = Phase::Vote;
    double phaseEnds = 0;
    double chosenAt = 0; // when somebody last chose something
    std::string news;    // packets for everybody
    bool isUrgent = false;
    double quietUntil = 0; // nothing is told before
    double nextTick = 0;

    Mode mode = Mode::Classic;
    std::array<int, 2> teamTotals{};
    int64_t hostId = -1;
    int roundNumber = 0;
    double roundLimit; // shorter after each round that has reached it
    MapInfo map;

    // Of the round.
    double startedAt = 0;
    double playersDue = 0; // nobody waits any longer for those who aren't in it
    bool isSuddenDeath = false;
    int64_t boundaryOwner = 0; // who made it shrink
    std::vector<MP2C_Actor_Kill> kills;
    int powerups = 0;
    bool isPowerupLying = false;
    double nextPowerup = 0;
};
