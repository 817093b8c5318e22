// What a platform's achievement service would be given. None is attached, so nothing is ever achieved.
#pragma once

#include "engine/Common.h"

struct MatchAward;

class AchievementManager {
public:
    enum class AchievementType {
        VengefulGhost = 1,
        MasterOfDisguise,
        TeleportAssassin,
        TookOneForTheTeam,
        TelekineticKiller,
        ArtfulDodger,
        ShortFuse,
        Firestarter,
        IceBreaker,
        TrashCompactor,
        WhoNeedsWeapons,
        Rambo,
        Punctuality
    };
    struct Achievement {
        AchievementType achievementType;
        std::string_view apiName; // the service's
        const MatchAward* award;  // earns it
        bool achieved = false;
    };

    AchievementManager();
    virtual ~AchievementManager() = default;

    Achievement* GetAchievement(AchievementType type);
    // What is to be reported, if it is still to be achieved; whoever reports it marks it.
    virtual Achievement* UnlockAchievement(AchievementType type);
    Achievement* UnlockAchievementFromMatchAward(const MatchAward& award);

    std::vector<Achievement> achievements;
};
