// The rules of a match. Stored in "modifiers.json", in the order of the fields.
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
    bool includeTutorial = true;        // death matches and team matches begin on the tutorial level
    bool canStealOpponentDiscs = false; // players can pick up an opponent's discs from the floor
    bool canCatchTeammatesDiscs = false;
    bool canSwapDiscs = true; // on contact, a teammate with more discs passes one on
    bool teamRevives = true;
    bool deadDiscsArePublic = true;
    bool dashDisarmsOpponents = false;
    bool discsHaveKnockback = true;
    bool friendlyFire = false;
    bool homingEnabled = true; // thrown discs home in on opponents nearby
    bool autoBalance = true;
    bool canRetrieveDiscs = true;
    bool canThrowDiscs = true;
    float suddenDeathTime = 180.0f; // seconds from the start of a round

    FIELDS(MatchSettings, matchLength, victoryConditionDeathMatch, victoryConditionTeamUp,
           victoryConditionGoldenSkimmerel, availablePowerups, powerupSpawnFrequency, includeTutorial,
           canStealOpponentDiscs, canCatchTeammatesDiscs, canSwapDiscs, teamRevives, deadDiscsArePublic,
           dashDisarmsOpponents, discsHaveKnockback, friendlyFire, homingEnabled, autoBalance,
           canRetrieveDiscs, canThrowDiscs, suddenDeathTime)
};
