// An award for players at the end of a match. Each award is one object, and players hold pointers to it.
#pragma once

#include "engine/Common.h"

struct MatchAward {
    const std::string_view Name;
    const std::string_view Description; // localization term; empty for awards that are never given
    const bool Priority;                // shown before the others

    static const MatchAward AccurateThrows, CloseSecond, DoubleKill, GoodCatch, InaccurateThrows,
        LastPlayerStanding, LeastDisarmed, LeastUnitsMoved, LongestKillDistance, MoreTeamKillsThanKills,
        MostBamboozled, MostBlocks, MostControlledKills, MostDashes, MostDashesOverHazards, MostDeaths,
        MostDisarmedByPlayers, MostDiscsStolen, MostDodges, MostEfficient, MostExplosiveKills,
        MostExplosiveSuicides, MostFallSuicides, MostFireKills, MostFiresExtinguished, MostFlippedSwitches,
        MostFrozenKills, MostKills, MostKillsAfterDeath, MostKillsWhileBamboozled, MostKillsWhileDisarmed,
        MostKillsWhileTimeImmune, MostMeleeKills, MostOnFire, MostOrbitalThrows, MostOutOfBoundsSuicides,
        MostPlayersDisarmed, MostPowerupsCollected, MostPushes, MostPushKills, MostSelfDeflections, MostSpin,
        MostSquishDeaths, MostSquishKills, MostTeamDeaths, MostTeamKills, MostTeleportDeaths,
        MostTeleportKills, MostThrowKills, MostTimeAiming, MostTimeDisguised, MostTimeImmuneKills,
        MostTimeHoldingGoldenDisc, MostTimeInPlants, MostTimeOutOfBounds, MostTimeSlimed, MostUnarmed,
        MostUnitsMoved, NeedlessViolence, NoAward, NoDashes, NoKills, OnlyMeleeKills, OnlyThrowKills,
        Pacifist, ShortestKillDistance, Swordsmanship, TripleKill;

    // Can't be copied, since awards are compared by address.
    constexpr MatchAward(std::string_view name, std::string_view description, bool priority)
        : Name(name), Description(description), Priority(priority)
    {}
    MatchAward(const MatchAward&) = delete;
};
