// Statistics of one player in a match. Awards find them by name. They are sent in this order, so add new ones
// at the end.
#pragma once

#include "engine/data/Fields.h"

struct PlayerMetadata {
    float MoveDistance = 0.0f;
    int Dashes = 0;
    int Attacks = 0; // never counted, like Deflections and SelfDeflections
    int Throws = 0;
    int Pushes = 0;
    float TimeAiming = 0.0f;
    float TimeRetrieving = 0.0f;
    float TimeControllingDisc = 0.0f;
    float SpinAngle = 0.0f;
    int OrbitalThrows = 0;
    int FlippedSwitches = 0;
    int Teleports = 0;
    int MeleeKills = 0;
    int ThrowKills = 0;
    int ExplosiveKills = 0;
    int PushKills = 0;
    int TeleportKills = 0;
    int FireKills = 0;
    int TeamKills = 0;
    int DoubleKills = 0; // a third kill turns a double kill into a triple kill, and so on
    int TripleKills = 0;
    int MultiKills = 0;
    int SquishKills = 0;
    int FrozenKills = 0;
    int TimeImmuneKills = 0;
    int ControlledKills = 0;
    float LongestKillDistance = 0.0f;
    float KillsAfterDeath = 0.0f;
    float KillsWhileBamboozled = 0.0f;
    float KillsWhileDisarmed = 0.0f;
    int KillsWhileTimeImmune = 0;
    int TotalKills = 0;
    int FinalScore = 0;
    int Blocks = 0;
    int Deflections = 0;
    int SelfDeflections = 0;
    int Dodges = 0;
    int DashesOverHazards = 0;
    int FiresExtinguished = 0;
    int Deaths = 0;
    int TeleportDeaths = 0;
    int SquishDeaths = 0;
    int FallSuicides = 0;
    int ExplosiveSuicides = 0;
    int OutOfBoundsSuicides = 0;
    float TimeInPlants = 0.0f;
    float TimeOutOfBounds = 0.0f;
    float TimeDisguised = 0.0f;
    int LastPlayerStanding = 0;
    int TeamDeaths = 0;
    int DiscsCaught = 0;
    int PowerupsCollected = 0;
    int DiscsStolen = 0;
    float TimeDisarmed = 0.0f;
    float TimeBamboozled = 0.0f;
    float TimeSlimed = 0.0f;
    float TimeOnFire = 0.0f;
    float TimeHoldingGoldenDisc = 0.0f;
    int PlayersDisarmed = 0;
    int DisarmedByPlayers = 0;
    int ReviveTimes = 0;

    FIELDS(PlayerMetadata, MoveDistance, Dashes, Attacks, Throws, Pushes, TimeAiming, TimeRetrieving,
           TimeControllingDisc, SpinAngle, OrbitalThrows, FlippedSwitches, Teleports, MeleeKills, ThrowKills,
           ExplosiveKills, PushKills, TeleportKills, FireKills, TeamKills, DoubleKills, TripleKills,
           MultiKills, SquishKills, FrozenKills, TimeImmuneKills, ControlledKills, LongestKillDistance,
           KillsAfterDeath, KillsWhileBamboozled, KillsWhileDisarmed, KillsWhileTimeImmune, TotalKills,
           FinalScore, Blocks, Deflections, SelfDeflections, Dodges, DashesOverHazards, FiresExtinguished,
           Deaths, TeleportDeaths, SquishDeaths, FallSuicides, ExplosiveSuicides, OutOfBoundsSuicides,
           TimeInPlants, TimeOutOfBounds, TimeDisguised, LastPlayerStanding, TeamDeaths, DiscsCaught,
           PowerupsCollected, DiscsStolen, TimeDisarmed, TimeBamboozled, TimeSlimed, TimeOnFire,
           TimeHoldingGoldenDisc, PlayersDisarmed, DisarmedByPlayers, ReviveTimes)
};
