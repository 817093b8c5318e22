#include "services/AchievementManager.h"

#include "core/MatchAward.h"
#include "engine/data/Log.h"

AchievementManager::AchievementManager()
{
    using T = AchievementType;
    using A = MatchAward;
    achievements = {
        {T::VengefulGhost, "Vengeful_Ghost", &A::MostKillsAfterDeath},
        {T::MasterOfDisguise, "Master_of_Disguise", &A::MostTimeDisguised},
        {T::TeleportAssassin, "Teleport_Assassin", &A::MostTeleportKills},
        {T::TookOneForTheTeam, "Took_One_For_The_Team", &A::MostTeamDeaths},
        {T::TelekineticKiller, "Telekinetic_Killer", &A::MostControlledKills},
        {T::ArtfulDodger, "Artful_Dodger", &A::MostDodges},
        {T::ShortFuse, "Short_Fuse", &A::MostExplosiveSuicides},
        {T::Firestarter, "Firestarter", &A::MostFireKills},
        {T::IceBreaker, "Ice_Breaker", &A::MostFrozenKills},
        {T::TrashCompactor, "Trash_Compactor", &A::MostSquishKills},
        {T::WhoNeedsWeapons, "Who_Needs_Weapons?", &A::MostKillsWhileDisarmed},
        {T::Rambo, "Rambo", &A::MostTimeInPlants},
        {T::Punctuality, "Punctuality", &A::NoAward},
    };
}

AchievementManager::Achievement* AchievementManager::GetAchievement(AchievementType type)
{
    for (Achievement& each : achievements)
        if (each.achievementType == type)
            return &each;
    Log::Error("Achievement {0} not found in local achivements array", int(type));
    return nullptr;
}

AchievementManager::Achievement* AchievementManager::UnlockAchievement(AchievementType type)
{
    Achievement* found = GetAchievement(type);
    return found && !found->achieved ? found : nullptr;
}

AchievementManager::Achievement* AchievementManager::UnlockAchievementFromMatchAward(const MatchAward& award)
{
    for (const Achievement& each : achievements)
        if (each.award == &award)
            return UnlockAchievement(each.achievementType);
    return nullptr;
}
