// The rules that a match is played with. Stored in "modifiers.json" in this order.
#pragma once

#include "protocol/PowerupType.h"

enum class MatchLength { Short, Medium, Long };
enum class VictoryCondition { Kills, Survival };
enum class PowerupSpawnFrequency { Slow, Normal, Fast };

struct MatchSettings {
    MatchLength matchLength = MatchLength::Medium;
    VictoryCondition victoryConditionDeathMatch = VictoryCondition::Kills;
    VictoryCondition victoryConditionTeamUp = VictoryCondition::Survival;
    VictoryCondition victoryConditionGoldenSkimmerel = VictoryCondition::Survival;
    int availablePowerups = Powerups::Offered;
    PowerupSpawnFrequency powerupSpawnFrequency = PowerupSpawnFrequency::Normal;
    bool includeTutorial = true;        // the match begins on the tutorial level
    bool canStealOpponentDiscs = false; // pick up an opponent's dropped disc
    bool canCatchTeammatesDiscs = false;
    bool canSwapDiscs = true; // teammates who touch even out their hands
    bool teamRevives = true;
    bool deadDiscsArePublic = true;
    bool dashDisarmsOpponents = false;
    bool discsHaveKnockback = true;
    bool friendlyFire = false;
    bool homingEnabled = true; // shown and stored; whether a disc homes is the disc's matter
    bool autoBalance = true;
    bool canRetrieveDiscs = true;
    bool canThrowDiscs = true;
    float suddenDeathTime = 180.0f; // seconds of a round

    FIELDS(MatchSettings, matchLength, victoryConditionDeathMatch, victoryConditionTeamUp,
           victoryConditionGoldenSkimmerel, availablePowerups, powerupSpawnFrequency, includeTutorial,
           canStealOpponentDiscs, canCatchTeammatesDiscs, canSwapDiscs, teamRevives, deadDiscsArePublic,
           dashDisarmsOpponents, discsHaveKnockback, friendlyFire, homingEnabled, autoBalance,
           canRetrieveDiscs, canThrowDiscs, suddenDeathTime)
};
