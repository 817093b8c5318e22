// What a player is praised for at a match's end. There is one record for each award; players hold references.
#pragma once

#include "engine/Common.h"

struct MatchAward {
    const std::string_view Name;
    const std::string_view Description; // a term; empty for those that are never given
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

    // Awards are compared by identity.
    constexpr MatchAward(std::string_view name, std::string_view description, bool priority)
        : Name(name), Description(description), Priority(priority)
    {}
    MatchAward(const MatchAward&) = delete;
};
