#include "core/MatchAward.h"

const MatchAward MatchAward::AccurateThrows{"AccurateThrows", "matchaward_accuratethrows", false};
const MatchAward MatchAward::CloseSecond{"CloseSecond", "matchaward_closesecond", true};
const MatchAward MatchAward::DoubleKill{"DoubleKills", "matchaward_doublekill", false};
const MatchAward MatchAward::GoodCatch{"GoodCatch", "matchaward_goodcatch", false};
const MatchAward MatchAward::InaccurateThrows{"InaccurateThrows", "matchaward_inaccuratethrows", false};
const MatchAward MatchAward::LastPlayerStanding{"LastPlayerStanding", "matchaward_lastplayerstanding", false};
const MatchAward MatchAward::LeastDisarmed{"LeastDisarmed", "matchaward_leastdisarmed", false};
const MatchAward MatchAward::LeastUnitsMoved{"LeastUnitsMoved", "matchaward_leastunitsmoved", false};
const MatchAward MatchAward::LongestKillDistance{"LongestKillDistance", "matchaward_longestkilldistance",
                                                 false};
const MatchAward MatchAward::MoreTeamKillsThanKills{"MoreTeamKillsThanKills",
                                                    "matchaward_moreteamkillsthankills", true};
const MatchAward MatchAward::MostBamboozled{"MostBamboozled", "matchaward_mostbamboozled", false};
const MatchAward MatchAward::MostBlocks{"MostBlocks", "matchaward_mostblocks", false};
const MatchAward MatchAward::MostControlledKills{"MostControlledKills", "matchaward_mostcontrolledkills",
                                                 true};
const MatchAward MatchAward::MostDashes{"MostDashes", "matchaward_mostdashes", false};
const MatchAward MatchAward::MostDashesOverHazards{"MostDashesOverHazards",
                                                   "matchaward_mostdashesoverhazards", false};
const MatchAward MatchAward::MostDeaths{"MostDeaths", "matchaward_mostdeaths", false};
const MatchAward MatchAward::MostDisarmedByPlayers{"MostDisarmedByPlayers",
                                                   "matchaward_mostdisarmedbyplayers", false};
const MatchAward MatchAward::MostDiscsStolen{"MostDiscsStolen", "matchaward_mostdiscsstolen", false};
const MatchAward MatchAward::MostDodges{"MostDodges", "matchaward_mostdodges", true};
const MatchAward MatchAward::MostEfficient{"MostEfficient", "matchaward_mostefficient", false};
const MatchAward MatchAward::MostExplosiveKills{"MostExplosiveKills", "matchaward_mostexplosivekills", false};
const MatchAward MatchAward::MostExplosiveSuicides{"MostExplosiveSuicides",
                                                   "matchaward_mostexplosivesuicides", true};
const MatchAward MatchAward::MostFallSuicides{"MostFallSuicides", "matchaward_mostfallsuicides", false};
const MatchAward MatchAward::MostFireKills{"MostFireKills", "matchaward_mostfirekills", true};
const MatchAward MatchAward::MostFiresExtinguished{"MostFiresExtinguished",
                                                   "matchaward_mostfiresextinguished", false};
const MatchAward MatchAward::MostFlippedSwitches{"MostFlippedSwitches", "matchaward_mostflippedswitches",
                                                 false};
const MatchAward MatchAward::MostFrozenKills{"MostFrozenKills", "matchaward_mostfrozenkills", true};
const MatchAward MatchAward::MostKills{"MostKills", "matchaward_mostkills", false};
const MatchAward MatchAward::MostKillsAfterDeath{"MostKillsAfterDeath", "matchaward_mostkillsafterdeath",
                                                 true};
const MatchAward MatchAward::MostKillsWhileBamboozled{"MostKillsWhileBamboozled",
                                                      "matchaward_mostkillswhilebamboozled", false};
const MatchAward MatchAward::MostKillsWhileDisarmed{"MostKillsWhileDisarmed",
                                                    "matchaward_mostkillswhiledisarmed", true};
const MatchAward MatchAward::MostKillsWhileTimeImmune{"MostKillsWhileTimeImmune", "", false};
const MatchAward MatchAward::MostMeleeKills{"MostMeleeKills", "", false};
const MatchAward MatchAward::MostOnFire{"MostOnFire", "matchaward_mostonfire", false};
const MatchAward MatchAward::MostOrbitalThrows{"MostOrbitalThrows", "matchaward_mostorbitalthrows", false};
const MatchAward MatchAward::MostOutOfBoundsSuicides{"MostOutOfBoundsSuicides",
                                                     "matchaward_mostoutofboundssuicides", false};
const MatchAward MatchAward::MostPlayersDisarmed{"MostPlayersDisarmed", "matchaward_mostplayersdisarmed",
                                                 false};
const MatchAward MatchAward::MostPowerupsCollected{"MostPowerupsCollected",
                                                   "matchaward_mostpowerupscollected", false};
const MatchAward MatchAward::MostPushes{"MostPushes", "matchaward_mostpushes", false};
const MatchAward MatchAward::MostPushKills{"MostPushKills", "matchaward_mostpushkills", false};
const MatchAward MatchAward::MostSelfDeflections{"MostSelfDeflections", "", false};
const MatchAward MatchAward::MostSpin{"MostSpin", "matchaward_mostspin", false};
const MatchAward MatchAward::MostSquishDeaths{"MostSquishDeaths", "matchaward_mostsquishdeaths", false};
const MatchAward MatchAward::MostSquishKills{"MostSquishKills", "matchaward_mostsquishkills", true};
const MatchAward MatchAward::MostTeamDeaths{"MostTeamDeaths", "matchaward_mostteamdeaths", true};
const MatchAward MatchAward::MostTeamKills{"MostTeamKills", "matchaward_mostteamkills", true};
const MatchAward MatchAward::MostTeleportDeaths{"MostTeleportDeaths", "matchaward_mostteleportdeaths", true};
const MatchAward MatchAward::MostTeleportKills{"MostTeleportKills", "matchaward_mostteleportkills", true};
const MatchAward MatchAward::MostThrowKills{"MostThrowKills", "matchaward_mostthrowkills", false};
const MatchAward MatchAward::MostTimeAiming{"MostTimeAiming", "matchaward_mosttimeaiming", false};
const MatchAward MatchAward::MostTimeDisguised{"MostTimeDisguised", "matchaward_mosttimedisguised", true};
const MatchAward MatchAward::MostTimeImmuneKills{"MostTimeImmuneKills", "", false};
const MatchAward MatchAward::MostTimeHoldingGoldenDisc{"MostTimeHoldingGoldenDisc",
                                                       "matchaward_mosttimeholdinggoldendisc", false};
const MatchAward MatchAward::MostTimeInPlants{"MostTimeInPlants", "matchaward_mosttimeinplants", true};
const MatchAward MatchAward::MostTimeOutOfBounds{"MostTimeOutOfBounds", "matchaward_mosttimeoutofbounds",
                                                 false};
const MatchAward MatchAward::MostTimeSlimed{"MostTimeSlimed", "matchaward_mosttimeslimed", false};
const MatchAward MatchAward::MostUnarmed{"MostUnsarmed", "matchaward_mostunarmed", false};
const MatchAward MatchAward::MostUnitsMoved{"MostUnitsMoved", "matchaward_mostunitsmoved", false};
const MatchAward MatchAward::NeedlessViolence{"NeedlessViolence", "matchaward_needlessviolence", false};
const MatchAward MatchAward::NoAward{"NoAward", "matchaward_noaward", false};
const MatchAward MatchAward::NoDashes{"NoDashes", "matchaward_nodashes", false};
const MatchAward MatchAward::NoKills{"NoKills", "matchaward_nokills", false};
const MatchAward MatchAward::OnlyMeleeKills{"OnlyMeleeKills", "matchaward_onlymeleekills", false};
const MatchAward MatchAward::OnlyThrowKills{"OnlyThrowKills", "matchaward_onlythrowkills", false};
const MatchAward MatchAward::Pacifist{"Pacifist", "matchaward_pacifist", false};
const MatchAward MatchAward::ShortestKillDistance{"ShortestKillDistance", "matchaward_shortestkilldistance",
                                                  false};
const MatchAward MatchAward::Swordsmanship{"Swordsmanship", "matchaward_swordsmanship", false};
const MatchAward MatchAward::TripleKill{"TripleKills", "matchaward_triplekill", false};
