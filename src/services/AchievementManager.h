// The achievements that would be reported to a platform's achievement service. No service is connected, so
// none is ever achieved.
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
        std::string_view apiName; // name in the platform's service
        const MatchAward* award;  // award of a match that earns it
        bool achieved = false;
    };

    AchievementManager();
    virtual ~AchievementManager() = default;

    Achievement* GetAchievement(AchievementType type);
    // Returns the achievement if it must still be reported, or else null. The caller sets `achieved` when it
    // has reported it.
    virtual Achievement* UnlockAchievement(AchievementType type);
    Achievement* UnlockAchievementFromMatchAward(const MatchAward& award);

    std::vector<Achievement> achievements;
};
