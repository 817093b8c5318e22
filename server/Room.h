// One online match, from the vote on its mode to the final scores. The clients simulate the fight; the room
// decides when each phase begins and ends, relays what the fighters do, and keeps the score.
//
// Room.cpp has the phases, RoomChoices.cpp the votes and teams, RoomPlay.cpp what happens during a round, and
// RoomScores.cpp the scores.
#pragma once

#include "protocol/GameMode.h"
#include "protocol/messages/PlayMessages.h"
#include "protocol/ServerEnums.h"
#include "protocol/Teams.h"
#include "server/Client.h"

class Server;

class Room {
public:
    Room(Server& server, int64_t id, MatchmakingType matchType, const std::vector<Client*>& players);
    ~Room();

    void Update();
    // Takes the client out of the match. If the match isn't over, a bot takes over its fighter.
    void Leave(Client& client);
    bool IsOver() const { return phase == Phase::Over; }
    // Whether the match is over, and the room only waits for late reports. Clients may then leave.
    bool HasEnded() const { return phase == Phase::Farewell; }
    // Whether the player is known to have seen this match.
    bool IsKnownTo(const Client& client);
    // Whether the player is on this side, for voice chat: one of Teams. Teams::None is everybody, in matches
    // without teams and until the teams are final.
    bool IsOnSide(const Client& client, int side) const;

    const int64_t id;

    void Handle(Client& client, const C2MP_Actor_SelectMode_Ntt& choice);
    void Handle(Client& client, const C2MP_Actor_SelectTeam_Ntt& choice);
    void Handle(Client& client, const C2MP_Actor_LoadSceneOver_Ntt& report);
    void Handle(Client& client, const C2C_Actor_SwitchFouces& notice);
    void Handle(Client& client, const C2MP_Actor_SyncPR_Ntt& state);
    void Handle(Client& client, const C2C_Actor_Brocast& action);
    void Handle(Client& client, const C2MP_Actor_DashEnd& end);
    void Handle(Client& client, const C2C_Actor_SwitchGoldState& state);
    void Handle(Client& client, const C2C_PowerUpGet& report);
    void Handle(Client& client, const C2MP_Actor_Killed& report);

private:
    enum class Phase { Vote, Teams, Loading, Ready, Playing, Deciding, Scores, Powers, Farewell, Over };

    struct Fighter {
        GamerInfo info;           // as sent to every client when the match began
        Client* client = nullptr; // null for bots and for players who have left
        bool hasLeft = false;
        int64_t party = 0; // its id at the start of the match, even if it has disbanded; 0: none
        std::optional<GameMode> vote;
        int team = ServerTeams::None;
        bool hasChosen = false; // in the current vote or team selection
        int total = 0;          // points toward the goal; teams have theirs in teamTotals
        int mvpScore = 0;       // decides who is best in a team match; clients count it too
        bool isActive = false;
        Allowance relayAllowance = Limits::RelayedActions;
        bool wasHost = false;    // its client may not know yet that it is no longer the host
        bool isPoorHost = false; // a round that it hosted ran into the time limit
        bool wasMissing = false; // hadn't loaded the map when the last round ended

        struct Round {
            bool isLoaded = false;   // the client has loaded the map
            bool hasEntered = false; // the client has entered the round
            bool isPresent = false;  // the client is in the foreground; if not, others report deaths
            bool isSilent = false;   // isPresent was cleared because the client stopped sending
            bool isAlive = true;
            double diedAt = 0;
            int revivals = 0;     // by teammates
            double safeUntil = 0; // until then, reports of its death refer to the previous one
            int kills = 0, suicides = 0, teamKills = 0, deaths = 0;
            double held = 0; // seconds with the golden disc, without the current hold
            std::optional<double> holdsSince;
            bool mayShrinkArena = false; // has collected ShrinkingBounds, and not used it yet
            bool sawAdvert = false;      // an advert was shown when the round ended
            std::string missed;          // packets to send once the client has loaded the map
        } round;
        std::optional<GamerData> state; // latest position, if it wasn't relayed yet
    };

    // Phases.
    bool IsRunning() const { return phase == Phase::Playing || phase == Phase::Deciding; } // a round
    void Enter(Phase next, double lasts);
    void SendPhase(ServerGameState state, double seconds, int64_t parameter = 0);
    void NextRound();
    void ShortenWait(bool Fighter::Round::* isReady, double& end) const;
    bool HaveAllLoaded() const;
    void StartRound();
    void SendMissed(Client& client);
    bool MayStillLoad(double since) const;
    void DisconnectLoading();
    bool IsPresent(const Fighter& fighter) const;
    void ChooseHost();
    void EndScores();

    // Choices.
    void BeginChoice(Phase choice, ServerGameState state, double lasts);
    bool HaveAllChosen() const;
    std::vector<int> Votes() const; // number of votes for each mode
    void EndVote();
    int Goal() const;
    size_t TeamSize(int team) const;
    int SmallerTeam() const; // the first one if they are equal
    bool HasRoom(int team, size_t newcomers) const;
    std::vector<Fighter*> FriendsOf(const Fighter& fighter);
    bool JoinTeam(const std::vector<Fighter*>& friends, int team); // false if they don't all fit
    void AssignParties();
    void SendTeams();
    void EndTeams();

    // Play.
    void UpdatePlay();
    bool ShowsFight(const Client& client);
    bool HaveAllEntered() const;
    void SendStates();
    double PowerupInterval() const;
    void Kill(const C2MP_Actor_Killed& report);
    void MarkSilentAsAbsent();
    void ReplaceAbsentHost();
    bool Controls(const Client& client, const Fighter& fighter) const;
    bool MayRevive(const Fighter& fighter) const;
    bool MayRelay(Client& client, const C2C_Actor_Brocast& action);
    void RefuseUnlessFormerHost(Client& client, const Fighter& fighter, std::string_view why);
    void StopHolding(Fighter& fighter);
    double HeldBy(const Fighter& fighter) const;

    // Scores.
    void CountKill(Fighter& killer, Fighter& victim, int killType);
    bool IsDecided() const;
    int TotalOf(const Fighter& fighter) const; // with the kills of the current round
    void EndRound();
    std::optional<int64_t> Winner() const; // user id or team that has won the match, if any
    void EndMatch(int64_t winner);
    void Release(Fighter& fighter); // releases its client after the match
    void Settle(const Client& client, const Fighter& fighter, bool hasWon);
    int PlaceOf(const Fighter& fighter) const; // 0 is first; players who left are last
    bool IsBest(const Fighter& fighter) const;

    int FreeBotName() const;
    Fighter* Find(int64_t userId);
    Fighter& FighterOf(const Client& client);

    // Queues a message for all clients. Routine messages wait for the next tick, to be sent together.
    template <class Message>
    void SendToAll(const Message& message, bool isRoutine = false)
    {
        Pack(MessageKind::Of<Message>(), &message, queued);
        isUrgent |= !isRoutine;
    }
    // Keeps a message for the clients that are still loading, which SendQueued leaves out during a round.
    template <class Message>
    void KeepForLoading(const Message& message)
    {
        constexpr size_t most = 1 << 16; // bytes; more than a minute of normal play
        for (Fighter& fighter : fighters)
            if (fighter.client && !fighter.round.isLoaded && fighter.round.missed.size() < most)
                Pack(MessageKind::Of<Message>(), &message, fighter.round.missed);
    }
    void SendQueued();

    Server& server;
    const MatchmakingType matchType;
    std::vector<Fighter> fighters;

    Phase phase = Phase::Vote;
    double phaseEnds = 0;
    double chosenAt = 0; // time of the last vote or choice of a team
    std::string queued;  // packets to send to all clients
    bool isUrgent = false;
    double quietUntil = 0; // nothing is sent to the clients before this time
    double nextTick = 0;

    GameMode mode = GameMode::death;
    std::array<int, 2> teamTotals{};
    int64_t hostId = -1;
    int roundNumber = 0;
    double roundLimit; // seconds; halved after each round that reaches it
    MapInfo map;

    // The current round.
    double startedAt = 0;
    double entryDeadline = 0; // time from which the round no longer waits for players to enter
    bool isSuddenDeath = false;
    int64_t boundaryOwner = 0; // user id of the fighter who made the arena shrink; 0: none
    std::vector<MP2C_Actor_Kill> kills;
    int powerups = 0;
    bool isPowerupLying = false;
    double nextPowerup = 0;
};
