// The events of a round. Each client simulates its own fighter, and the host also the bots. The room checks
// what clients report, relays it to the others, and decides who has died.
#include "protocol/Actions.h"
#include "server/Room.h"
#include "server/Server.h"

namespace {

constexpr float FarthestPlace = 10000; // larger than any level
// In golden rounds, further reports of a fighter's death refer to the same death until its client reports the
// revival, or at most for this many seconds. The second limit is for fighters whose client is absent.
constexpr double LongestDeath = 5, LongestAbsentDeath = 1;
constexpr double ShortestRevival = 1; // s; it takes a teammate 1.7 s, but reports may be delayed
constexpr double ShortestLimit = 60;  // s, of a round
constexpr int PowerupFighters = 5;    // with more fighters, powerups don't get more frequent
constexpr int GoldenIntervalFactor = 4;
// Powerups that affect all fighters. Powerup cards never offer them.
constexpr int PowersOverAll = Powerups::TimeImmune | Powerups::ReverseInputs | Powerups::ShrinkingBounds;

bool AreFinite(std::span<const float> numbers)
{
    return std::all_of(numbers.begin(), numbers.end(), [](float number) { return std::isfinite(number); });
}

template <class Message>
bool IsTooLong(const Message& message)
{
    return std::max(message.IParams.size(), message.FParams.size()) > Limits::ActionNumbers;
}

// Actions of a disc are reported by the client that simulates the disc, in the name of its owner, who may
// belong to another client.
bool IsDiscAction(BrocastType type)
{
    switch (type) {
    case BrocastType::SyncThrowState:
    case BrocastType::SyncThrowPickedUp:
    case BrocastType::SyncThrowTeleportal:
    case BrocastType::SyncGoldsThrowState:
    case BrocastType::SyncMiniThrow:
    case BrocastType::SyncDestructableObstacle:
    case BrocastType::SyncThrowStateChange:
        return true;
    default:
        return false;
    }
}

// Whether the action has a lasting effect on the arena or a fighter. Clients that join late must learn of it.
bool IsLasting(BrocastType type)
{
    switch (type) {
    case BrocastType::SyncSwitch:
    case BrocastType::SyncDestructableObstacle:
    case BrocastType::SyncShrinkingBounds:
    case BrocastType::SyncShield:
    case BrocastType::SyncIsFrozen:
        return true;
    default:
        return false;
    }
}

// Whether the action is sent many times a second, so that it doesn't matter if one is late or missing.
bool IsRoutine(BrocastType type)
{
    return type == BrocastType::SyncThrowHeldStart || type == BrocastType::SyncThrowState;
}

} // namespace

// Whether fighters still move on the client, in the current round. Clients play on for a moment after the
// round or the match is decided, and what a fighter collects or loses then also counts for the next round. A
// client that has hung or slept plays on in the previous round while the others are in this one.
bool Room::ShowsFight(const Client& client)
{
    return (IsRunning() || phase == Phase::Scores || phase == Phase::Farewell) &&
           FighterOf(client).round.isLoaded;
}

bool Room::Controls(const Client& client, const Fighter& fighter) const
{
    return fighter.client ? fighter.client == &client : hostId == client.userId;
}

// Disconnects a client that reports for a fighter it doesn't control. A former host may still report for the
// bots, since it may not know yet that it has been replaced.
void Room::RefuseUnlessFormerHost(Client& client, const Fighter& fighter, std::string_view why)
{
    if (fighter.client || !FighterOf(client).wasHost)
        client.Refuse(why);
}

void Room::Handle(Client& client, const C2C_Actor_SwitchFouces& notice)
{
    Fighter* fighter = Find(notice.UserId);
    if (!IsRunning() || !fighter)
        return;
    if (!Controls(client, *fighter))
        return RefuseUnlessFormerHost(client, *fighter,
                                      "sent the foreground state of a player that it doesn't control");
    if (fighter->client && !fighter->round.isLoaded)
        return; // the client is still in the previous round, and doesn't know that it is over
    // A client that enters late must learn who has died and who has the golden disc.
    if (fighter->client && !std::exchange(fighter->round.hasEntered, true)) {
        ShortenWait(&Fighter::Round::hasEntered, entryDeadline);
        for (const MP2C_Actor_Kill& kill : kills) {
            const Fighter::Round& victim = Find(kill.Killed)->round;
            if (victim.isAlive && server.now >= victim.safeUntil)
                continue;
            client.Send(kill);
            if (mode == GameMode::golden)
                client.Send(MP2C_Actor_Revive{{}, kill.Killed});
        }
        for (const Fighter& other : fighters)
            if (other.round.holdsSince)
                client.Send(
                    C2C_Actor_SwitchGoldState{{}, other.info.UserID, 1, int64_t(HeldBy(other) * 1000)});
    }
    fighter->round.isPresent = notice.Fouces == 1;
    fighter->round.isSilent = false;
    SendToAll(notice);
}

bool Room::HaveAllEntered() const
{
    return server.now > entryDeadline ||
           std::all_of(fighters.begin(), fighters.end(), [](const Fighter& fighter) {
               return !fighter.client || !fighter.round.isLoaded || fighter.round.hasEntered;
           });
}

void Room::UpdatePlay()
{
    if (!HaveAllEntered())
        return;
    MarkSilentAsAbsent();
    ReplaceAbsentHost();
    if (server.now >= startedAt + roundLimit) {
        // A cheating host can keep its own fighter and the bots alive. Another client becomes host if
        // possible, and the next rounds are shorter, so that the others wait this long only once.
        Find(hostId)->isPoorHost = true;
        roundLimit = std::min(roundLimit, std::max(roundLimit / 2, ShortestLimit));
        return EndRound();
    }
    if (IsDecided()) {
        phase = Phase::Deciding;
        phaseEnds = server.now + server.settings.pauseAfterDecision;
        return;
    }
    if (!isSuddenDeath && mode != GameMode::golden &&
        server.now >= startedAt + server.settings.finalActionAfter) {
        isSuddenDeath = true;
        boundaryOwner = 0;
        SendToAll(MP2C_FinalActionStart());
    }
    if (roundNumber >= server.settings.powerupsFromRound && server.now >= nextPowerup && !isPowerupLying &&
        powerups < server.settings.mostPowerups) {
        ++powerups;
        isPowerupLying = true;
        const int kindSeed = int(server.random.Next() >> 1), placeSeed = int(server.random.Next() >> 1);
        const MP2C_SyncPowerUpGenerate powerup{{}, kindSeed, placeSeed};
        SendToAll(powerup);
        KeepForLoading(powerup);
    }
}

// Marks players as absent while their clients send nothing, so that others can report their deaths.
// Otherwise they couldn't be beaten until the broken connection is closed.
void Room::MarkSilentAsAbsent()
{
    for (Fighter& fighter : fighters) {
        Fighter::Round& round = fighter.round;
        const bool isSilent =
            fighter.client && server.now >= fighter.client->lastMessageAt + server.settings.hostPatience;
        if (isSilent == round.isSilent || isSilent != round.isPresent)
            continue;
        round.isSilent = isSilent;
        round.isPresent = !isSilent;
        SendToAll(C2C_Actor_SwitchFouces{{}, fighter.info.UserID, round.isPresent});
    }
}

// Replaces a host that is absent, if another client is present. Otherwise the bots would stand still until
// the host is back.
void Room::ReplaceAbsentHost()
{
    const Fighter* host = Find(hostId);
    if (!IsPresent(*host) && std::any_of(fighters.begin(), fighters.end(),
                                         [this](const Fighter& fighter) { return IsPresent(fighter); }))
        ChooseHost();
}

double Room::PowerupInterval() const
{
    const double interval = server.settings.powerupInterval / std::min(int(fighters.size()), PowerupFighters);
    return mode == GameMode::golden ? interval * GoldenIntervalFactor : interval;
}

// Positions. Only new ones are relayed, since an old one would pull the fighter back on other clients.

void Room::Handle(Client& client, const C2MP_Actor_SyncPR_Ntt& state)
{
    Fighter* fighter = Find(state.UserID);
    if (!ShowsFight(client) || !fighter)
        return;
    if (!Controls(client, *fighter))
        return RefuseUnlessFormerHost(client, *fighter, "moved a fighter that it doesn't control");
    const GamerData& at = *state.Data;
    const float numbers[] = {at.X, at.Y, at.RX, at.RY, at.SX, at.SY};
    if (!AreFinite(numbers) || std::max(std::abs(at.X), std::abs(at.Y)) > FarthestPlace)
        return client.Refuse("sent an invalid position");
    fighter->state = at;
}

void Room::SendStates()
{
    MP2C_Actor_SyncPR_Ntt states;
    for (Fighter& fighter : fighters)
        if (const std::optional<GamerData> state = std::exchange(fighter.state, {}))
            states.SyncGamerDatas.push_back({fighter.info.IDInRoom, *state});
    if (!states.SyncGamerDatas.empty())
        SendToAll(states, true);
}

void Room::Handle(Client&, const C2MP_Actor_DashEnd&)
{
    // Not relayed: the other clients simulate the dash to its end.
}

void Room::Handle(Client& client, const C2C_Actor_Brocast& action)
{
    const BrocastType type = BrocastType(action.Type);
    const bool isForLater =
        (type == BrocastType::SyncSelectPower || type == BrocastType::SyncMetadata) && roundNumber;
    if (!ShowsFight(client) && !isForLater)
        return;
    if (!FighterAction::IsKnown(action.Type))
        return; // from a newer client, which can play without it
    const std::optional<FighterAction> parsedAction = FighterAction::Read(action);
    if (IsTooLong(action) || !AreFinite(action.FParams) || !parsedAction)
        return client.Refuse("sent an invalid action");
    const auto* choice = std::get_if<Action::SelectPower>(static_cast<const Action::Any*>(&*parsedAction));
    if (choice && (choice->power & PowersOverAll))
        return client.Refuse("chose a powerup that isn't on any card");
    Fighter* fighter = Find(action.UserID);
    if (!fighter)
        return;

    if (!Controls(client, *fighter) && !IsDiscAction(type)) {
        // While the owner of a shield is absent, the client that hits the shield reports it.
        if (type != BrocastType::SyncShield)
            return RefuseUnlessFormerHost(client, *fighter,
                                          "sent an action of a fighter that it doesn't control");
        if (fighter->round.isPresent)
            return;
    }
    // The fighter fell before its client learnt of its death. On the other clients it may have been revived
    // by now, and would fall again.
    if (type == BrocastType::SyncFall && server.now < fighter->round.safeUntil)
        return;
    if (type == BrocastType::SyncRivive && !fighter->round.isAlive && !MayRevive(*fighter))
        return;
    if (type == BrocastType::SyncShrinkingBounds && !std::exchange(fighter->round.mayShrinkArena, false))
        return;
    // Relays only the fields of the action, not what else the client has put into the lists.
    C2C_Actor_Brocast relayed;
    relayed.UserID = action.UserID;
    parsedAction->Write(relayed);
    if (!MayRelay(client, relayed))
        return;
    fighter->isActive |= type != BrocastType::SyncMetadata; // statistics are sent for idle players too
    if (type == BrocastType::SyncRivive) {
        fighter->round.revivals += !std::exchange(fighter->round.isAlive, true);
        fighter->round.safeUntil = server.now;
    }
    if (type == BrocastType::SyncShrinkingBounds)
        boundaryOwner = fighter->info.UserID;
    SendToAll(relayed, IsRoutine(type));
    if (IsLasting(type))
        KeepForLoading(relayed);
    if (isForLater && (phase == Phase::Playing || phase == Phase::Deciding))
        for (const Fighter& other : fighters)
            if (other.client && !other.round.isLoaded)
                other.client->Send(relayed); // SendQueued leaves these clients out
}

// Fighters revive in golden rounds, and a limited number of times in team rounds, where a teammate needs some
// time to help them. Otherwise a cheating client could revive its bots to kill them again, and the round
// would never end. After a round nobody revives, since only clients that learn of its end late would show it.
bool Room::MayRevive(const Fighter& fighter) const
{
    return IsRunning() && (mode == GameMode::golden ||
                           (mode == GameMode::team && server.now >= fighter.round.diedAt + ShortestRevival &&
                            fighter.round.revivals < Limits::Revivals));
}

// Limits what a client can make the room send to everybody, by the number of fighters that it controls.
// Routine actions are dropped first: they can't use the last half of the allowance.
bool Room::MayRelay(Client& client, const C2C_Actor_Brocast& action)
{
    const auto speaksFor = std::count_if(fighters.begin(), fighters.end(),
                                         [&](const Fighter& one) { return Controls(client, one); });
    const double bytes = 16 + 4 * double(action.IParams.size() + action.FParams.size());
    const bool isRoutine = IsRoutine(BrocastType(action.Type));
    if (FighterOf(client).relayAllowance.Take(bytes / double(speaksFor), server.now, isRoutine ? 0.5 : 0))
        return true;
    if (!isRoutine)
        client.Refuse("sent more actions than its fighters can do");
    return false;
}

void Room::Handle(Client& client, const C2C_PowerUpGet& report)
{
    Fighter* fighter = Find(report.UserId);
    if (!ShowsFight(client) || !fighter)
        return;
    if (report.Type == 1 && !Controls(client, *fighter))
        return RefuseUnlessFormerHost(client, *fighter,
                                      "collected a powerup with a fighter that it doesn't control");
    if (report.Type == 1 && (report.PowerType & ~Powerups::Offered))
        return client.Refuse("collected a powerup that never appears in a level");
    // The first report counts.
    if (std::exchange(isPowerupLying, false)) {
        nextPowerup = server.now + PowerupInterval();
        fighter->round.mayShrinkArena |= report.Type == 1 && report.PowerType == Powerups::ShrinkingBounds;
        SendToAll(report);
        KeepForLoading(report);
    }
}

// The golden disc. Only the room counts how long a fighter has held it.

void Room::Handle(Client& client, const C2C_Actor_SwitchGoldState& state)
{
    Fighter* fighter = Find(state.UserID);
    if (!IsRunning() || !ShowsFight(client) || !fighter || mode != GameMode::golden)
        return;
    if (!Controls(client, *fighter))
        return RefuseUnlessFormerHost(client, *fighter,
                                      "reported the golden disc for a fighter that it doesn't control");
    if (state.Handle == 1) {
        for (Fighter& other : fighters)
            if (&other != fighter)
                StopHolding(other);
        if (!fighter->round.holdsSince)
            fighter->round.holdsSince = server.now;
    } else {
        StopHolding(*fighter);
    }
    C2C_Actor_SwitchGoldState relayed = state;
    relayed.HandleTimer = int64_t(HeldBy(*fighter) * 1000);
    SendToAll(relayed);
}

void Room::StopHolding(Fighter& fighter)
{
    fighter.round.held = HeldBy(fighter);
    fighter.round.holdsSince.reset();
}

double Room::HeldBy(const Fighter& fighter) const
{
    const auto& since = fighter.round.holdsSince;
    return fighter.round.held + (since ? server.now - *since : 0);
}

// Deaths. The victim's client reports them; other clients only while it is absent.

void Room::Handle(Client& client, const C2MP_Actor_Killed& report)
{
    Fighter* victim = Find(report.Killed);
    if (!IsRunning() || !ShowsFight(client) || !victim)
        return;
    const std::optional<Death> death = Death::Read(report);
    if (IsTooLong(report) || !death)
        return client.Refuse("sent an invalid report of a death");

    if (!Controls(client, *victim)) {
        const Fighter* killer = Find(report.Killer);
        const bool mayReport = killer && (killer == victim || Controls(client, *killer));
        if (!mayReport)
            return RefuseUnlessFormerHost(client, killer && !killer->client ? *killer : *victim,
                                          "reported a death, but controls neither the victim nor the killer");
        // A player who hasn't entered the round yet isn't absent. Until all have entered, a report that a
        // player is back may be delayed by a slow connection.
        const bool isDue =
            victim->client && !victim->round.hasEntered && server.now < startedAt + server.settings.playLimit;
        if (victim->round.isPresent || isDue || !HaveAllEntered())
            return;
    }
    C2MP_Actor_Killed relayed{{}, report.Killer, report.Killed, 0, {}, {}};
    death->Write(relayed);
    Kill(relayed);
}

void Room::Kill(const C2MP_Actor_Killed& report)
{
    Fighter& victim = *Find(report.Killed);
    if (!IsRunning() || !victim.round.isAlive || server.now < victim.round.safeUntil)
        return; // clients repeat a report until the room answers
    Fighter* killer = Find(report.Killer);
    if (!killer)
        killer = &victim; // unknown killer: counts as the victim's own fault
    victim.round.isAlive = false;
    victim.round.diedAt = server.now;
    std::erase_if(kills, [&](const MP2C_Actor_Kill& before) { return before.Killed == report.Killed; });
    kills.push_back(
        {{}, killer->info.UserID, report.Killed, report.KillType, report.IParams, report.FParams});
    SendQueued();
    for (const Fighter& other : fighters)
        if (other.client && other.round.hasEntered) // the others get it when they enter the round
            other.client->Send(kills.back());
    CountKill(*killer, victim, report.KillType);

    if (mode == GameMode::golden) {
        StopHolding(victim);
        victim.round.isAlive = true;
        // Until the victim's client reports its revival, any further report refers to this same death.
        const bool canReport = victim.round.isPresent || victim.round.isSilent; // silent clients may catch up
        victim.round.safeUntil = server.now + (canReport ? LongestDeath : LongestAbsentDeath);
        SendToAll(
            MP2C_Actor_Revive{{}, report.Killed}); // clients show the death before they revive the fighter
    }
}
