// A round. Each client simulates its own fighter, the host's also the bots, and tells the others: the room
// passes on whatever one may say, and decides who is dead.
#include "protocol/Actions.h"
#include "server/Room.h"
#include "server/Server.h"

namespace {

constexpr float FarthestPlace = 10000; // no level is as large
constexpr double LongestDeath = 5;     // in golden rounds, on a bad line
constexpr double ShortestRevival = 1;  // of the 1.7 s that it takes a mate
constexpr double AwayDeath = 1;        // ... of whom only the others see
constexpr double ShortestLimit = 60;   // of a round
constexpr int PowerupFighters = 5;     // more don't make them more frequent
constexpr int GoldenPowerupsSlower = 4;
// These slow, turn or shrink the world for everybody: one finds them, but no card offers them.
constexpr int PowersOverAll = Powerups::TimeImmune | Powerups::ReverseInputs | Powerups::ShrinkingBounds;

bool AreFinite(std::span<const float> numbers)
{
    return std::all_of(numbers.begin(), numbers.end(), [](float number) { return std::isfinite(number); });
}

template <class Message>
bool IsTooLong(const Message& message)
{
    return std::max(message.IParams.size(), message.FParams.size()) > Limits::Numbers;
}

// A disc is told of by the client that flies it, in its owner's name, and he may be another's.
bool IsOfADisc(BrocastType type)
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

// It leaves the arena, or what a fighter has, otherwise than it was.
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

// Comes many times a second, and the next one makes up for a late one.
bool IsRoutine(BrocastType type)
{
    return type == BrocastType::SyncThrowHeldStart || type == BrocastType::SyncThrowState;
}

} // namespace

bool Room::SpeaksFor(const Client& client, const Fighter& fighter) const
{
    return fighter.client ? fighter.client == &client : hostId == client.userId;
}

// Who was host may not know yet that the bots are another's: what he says of them is too late, not wrong.
void Room::RefuseFor(Client& client, const Fighter& fighter, std::string_view why)
{
    if (fighter.client || !Of(client).wasHost)
        client.Refuse(why);
}

void Room::Hear(Client& client, const C2C_Actor_SwitchFouces& notice)
{
    Fighter* fighter = Find(notice.UserId);
    if (!IsRunning() || !fighter)
        return;
    if (!SpeaksFor(client, *fighter))
        return RefuseFor(client, *fighter, "speaks for another");
    if (fighter->client && !fighter->round.isLoaded)
        return; // he is back in the last round, and hasn't seen that it is over
    // Who came late hasn't seen who died, nor who has the golden disc.
    if (fighter->client && !std::exchange(fighter->round.hasPlayed, true)) {
        HurryTheRest(&Fighter::Round::hasPlayed, playersDue);
        for (const MP2C_Actor_Kill& kill : kills) {
            const Fighter::Round& victim = Find(kill.Killed)->round;
            if (victim.isAlive && server.now >= victim.safeUntil)
                continue;
            client.Send(kill);
            if (mode == Mode::Golden)
                client.Send(MP2C_Actor_Revive{{}, kill.Killed});
        }
        for (const Fighter& other : fighters)
            if (other.round.holdsSince)
                client.Send(
                    C2C_Actor_SwitchGoldState{{}, other.info.UserID, 1, int64_t(HeldBy(other) * 1000)});
    }
    fighter->round.isPresent = notice.Fouces == 1;
    fighter->round.isSilent = false;
    Tell(notice);
}

bool Room::HaveAllPlayed() const
{
    return server.now > playersDue ||
           std::all_of(fighters.begin(), fighters.end(), [](const Fighter& fighter) {
               return !fighter.client || !fighter.round.isLoaded || fighter.round.hasPlayed;
           });
}

void Room::UpdatePlay()
{
    if (!HaveAllPlayed())
        return;
    MissTheSilent();
    ReplaceAwayHost();
    if (server.now >= startedAt + roundLimit) {
        // Who lets neither himself nor his bots fall makes the others wait so long only once.
        Find(hostId)->isPoorHost = true;
        roundLimit = std::max(roundLimit / 2, ShortestLimit);
        return EndRound();
    }
    if (IsDecided()) {
        phase = Phase::Deciding;
        phaseEnds = server.now + server.settings.pauseAfterDecision;
        return;
    }
    if (!isSuddenDeath && mode != Mode::Golden &&
        server.now >= startedAt + server.settings.finalActionAfter) {
        isSuddenDeath = true;
        boundaryOwner = 0;
        Tell(MP2C_FinalActionStart());
    }
    if (roundNumber >= server.settings.powerupsFromRound && server.now >= nextPowerup && !isPowerupLying &&
        powerups < server.settings.mostPowerups) {
        ++powerups;
        isPowerupLying = true;
        const int kindSeed = int(server.random.Next() >> 1), placeSeed = int(server.random.Next() >> 1);
        const MP2C_SyncPowerUpGenerate powerup{{}, kindSeed, placeSeed};
        Tell(powerup);
        TellWhoLoads(powerup);
    }
}

// A line that has died tells nobody so. Until it is given up, the others would face somebody who can't be
// beaten.
void Room::MissTheSilent()
{
    for (Fighter& fighter : fighters) {
        Fighter::Round& round = fighter.round;
        const bool isSilent =
            fighter.client && server.now >= fighter.client->heardAt + server.settings.hostPatience;
        if (isSilent == round.isSilent || isSilent != round.isPresent)
            continue;
        round.isSilent = isSilent;
        round.isPresent = !isSilent;
        Tell(C2C_Actor_SwitchFouces{{}, fighter.info.UserID, round.isPresent});
    }
}

// Or else the bots would stand still until he is back.
void Room::ReplaceAwayHost()
{
    const Fighter* host = Find(hostId);
    if (!IsHere(*host) && std::any_of(fighters.begin(), fighters.end(),
                                      [this](const Fighter& fighter) { return IsHere(fighter); }))
        TellHost();
}

double Room::PowerupInterval() const
{
    const double interval = server.settings.powerupInterval / std::min(int(fighters.size()), PowerupFighters);
    return mode == Mode::Golden ? interval * GoldenPowerupsSlower : interval;
}

// Where fighters are and go: only what is new, since an old place would drag a copy back.

void Room::Hear(Client& client, const C2MP_Actor_SyncPR_Ntt& state)
{
    Fighter* fighter = Find(state.UserID);
    if (!IsRunning() || !fighter)
        return;
    if (!SpeaksFor(client, *fighter))
        return RefuseFor(client, *fighter, "moves another");
    const GamerData& at = *state.Data;
    const float numbers[] = {at.X, at.Y, at.RX, at.RY, at.SX, at.SY};
    if (!AreFinite(numbers) || std::max(std::abs(at.X), std::abs(at.Y)) > FarthestPlace)
        return client.Refuse("is nowhere");
    fighter->state = at;
}

void Room::SendStates()
{
    MP2C_Actor_SyncPR_Ntt states;
    for (Fighter& fighter : fighters)
        if (const std::optional<GamerData> state = std::exchange(fighter.state, {}))
            states.SyncGamerDatas.push_back({fighter.info.IDInRoom, *state});
    if (!states.SyncGamerDatas.empty())
        Tell(states, true);
}

void Room::Hear(Client&, const C2MP_Actor_DashEnd&)
{
    // Copies find it themselves.
}

void Room::Hear(Client& client, const C2C_Actor_Brocast& action)
{
    const BrocastType type = BrocastType(action.Type);
    const bool isForLater =
        (type == BrocastType::SyncSelectPower || type == BrocastType::SyncDeeds) && roundNumber;
    // Clients play on for a moment after the round is decided, and what a fighter loses then is lost for
    // good.
    if (!IsRunning() && phase != Phase::Scores && !isForLater)
        return;
    const std::optional<FighterAction> deed = FighterAction::Read(action);
    if (IsTooLong(action) || !AreFinite(action.FParams) || !deed)
        return client.Refuse("does what can't be done");
    const auto* choice = std::get_if<Action::SelectPower>(static_cast<const Action::Any*>(&*deed));
    if (choice && (choice->power & PowersOverAll))
        return client.Refuse("chooses what isn't offered");
    Fighter* fighter = Find(action.UserID);
    if (!fighter)
        return;

    if (!SpeaksFor(client, *fighter) && !IsOfADisc(type)) {
        // Who hits a shield tells of it while the shield's owner is away.
        if (type != BrocastType::SyncShield)
            return RefuseFor(client, *fighter, "acts for another");
        if (fighter->round.isPresent)
            return;
    }
    // He fell before his client knew of his death: copies that are back by now would fall in his place.
    if (type == BrocastType::SyncFall && server.now < fighter->round.safeUntil)
        return;
    if (type == BrocastType::SyncRivive && !fighter->round.isAlive && !MayRise(*fighter))
        return;
    if (type == BrocastType::SyncShrinkingBounds && !std::exchange(fighter->round.mayShrinkArena, false))
        return;
    // Only what belongs to the action: whatever a client puts behind it is no business of the others.
    C2C_Actor_Brocast told;
    told.UserID = action.UserID;
    deed->Write(told);
    if (!MayTell(client, told))
        return;
    fighter->isActive |= type != BrocastType::SyncDeeds; // of an idle one it is told, too
    if (type == BrocastType::SyncRivive) {
        fighter->round.revivals += !std::exchange(fighter->round.isAlive, true);
        fighter->round.safeUntil = server.now;
    }
    if (type == BrocastType::SyncShrinkingBounds)
        boundaryOwner = fighter->info.UserID;
    Tell(told, IsRoutine(type));
    if (IsLasting(type))
        TellWhoLoads(told);
    if (isForLater && (phase == Phase::Playing || phase == Phase::Deciding))
        for (const Fighter& other : fighters)
            if (other.client && !other.round.isLoaded)
                other.client->Send(told); // what is told of play passes him by
}

// In golden rounds the room brings the dead back, in team rounds a mate who stands by them for a while, in
// others nobody: or else a cheat's bots would rise to die for him again, and no round would end. Once it has
// ended, only those would see it who hear of the end late.
bool Room::MayRise(const Fighter& fighter) const
{
    return IsRunning() && (mode == Mode::Golden ||
                           (mode == Mode::Team && server.now >= fighter.round.diedAt + ShortestRevival &&
                            fighter.round.revivals < Limits::Revivals));
}

// Everybody receives it, so nobody may say more than his fighters can do. What is routine goes missing first:
// it never takes the last half.
bool Room::MayTell(Client& client, const C2C_Actor_Brocast& action)
{
    const auto speaksFor = std::count_if(fighters.begin(), fighters.end(),
                                         [&](const Fighter& one) { return SpeaksFor(client, one); });
    const double bytes = 16 + 4 * double(action.IParams.size() + action.FParams.size());
    const bool isRoutine = IsRoutine(BrocastType(action.Type));
    if (Of(client).deedsTold.Take(bytes / double(speaksFor), server.now, isRoutine ? 0.5 : 0))
        return true;
    if (!isRoutine)
        client.Refuse("does more than a fighter can");
    return false;
}

void Room::Hear(Client& client, const C2C_PowerUpGet& report)
{
    Fighter* fighter = Find(report.UserId);
    // What the winner finds while clients still play on is his in the rounds to come.
    if ((!IsRunning() && phase != Phase::Scores) || !fighter)
        return;
    if (report.Type == 1 && !SpeaksFor(client, *fighter))
        return RefuseFor(client, *fighter, "collects for another");
    if (report.Type == 1 && (report.PowerType & ~Powerups::Offered))
        return client.Refuse("collects what doesn't lie around");
    // The first one has it.
    if (std::exchange(isPowerupLying, false)) {
        nextPowerup = server.now + PowerupInterval();
        fighter->round.mayShrinkArena |= report.Type == 1 && report.PowerType == Powerups::ShrinkingBounds;
        Tell(report);
        TellWhoLoads(report);
    }
}

// The golden disc, whose holder's time only the room keeps.

void Room::Hear(Client& client, const C2C_Actor_SwitchGoldState& state)
{
    Fighter* fighter = Find(state.UserID);
    if (!IsRunning() || !fighter || mode != Mode::Golden)
        return;
    if (!SpeaksFor(client, *fighter))
        return RefuseFor(client, *fighter, "holds the disc for another");
    if (state.Handle == 1) {
        for (Fighter& other : fighters)
            if (&other != fighter)
                StopHolding(other);
        if (!fighter->round.holdsSince)
            fighter->round.holdsSince = server.now;
    } else {
        StopHolding(*fighter);
    }
    C2C_Actor_SwitchGoldState told = state;
    told.HandleTimer = int64_t(HeldBy(*fighter) * 1000);
    Tell(told);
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

// Deaths. The victim's client reports them; others only while he is away.

void Room::Hear(Client& client, const C2MP_Actor_Killed& report)
{
    Fighter* victim = Find(report.Killed);
    if (!IsRunning() || !victim)
        return;
    const std::optional<Death> death = Death::Read(report);
    if (IsTooLong(report) || !death)
        return client.Refuse("kills in a way that there isn't");

    if (!SpeaksFor(client, *victim)) {
        const Fighter* killer = Find(report.Killer);
        const bool mayReport = killer && (killer == victim || SpeaksFor(client, *killer));
        if (!mayReport)
            return RefuseFor(client, killer && !killer->client ? *killer : *victim, "kills from afar");
        // Who hasn't come yet isn't away; and that somebody is back, a line that is held up tells late.
        const bool isDue =
            victim->client && !victim->round.hasPlayed && server.now < startedAt + server.settings.playLimit;
        if (victim->round.isPresent || isDue || !HaveAllPlayed())
            return;
    }
    C2MP_Actor_Killed told{{}, report.Killer, report.Killed, 0, {}, {}};
    death->Write(told);
    Kill(told);
}

void Room::Kill(const C2MP_Actor_Killed& report)
{
    Fighter& victim = *Find(report.Killed);
    if (!IsRunning() || !victim.round.isAlive || server.now < victim.round.safeUntil)
        return; // reports come until the answer is there
    Fighter* killer = Find(report.Killer);
    if (!killer)
        killer = &victim; // clients ignore a death by somebody they don't know
    victim.round.isAlive = false;
    victim.round.diedAt = server.now;
    std::erase_if(kills, [&](const MP2C_Actor_Kill& before) { return before.Killed == report.Killed; });
    kills.push_back(
        {{}, killer->info.UserID, report.Killed, report.KillType, report.IParams, report.FParams});
    SendNews();
    for (const Fighter& other : fighters)
        if (other.client && other.round.hasPlayed) // or he is told once he is in the round
            other.client->Send(kills.back());
    Count(*killer, victim, report.KillType);

    if (mode == Mode::Golden) {
        StopHolding(victim);
        victim.round.isAlive = true;
        // What his client reports before it says that he is back is this same death again.
        const bool isHeard = victim.round.isPresent || victim.round.isSilent; // or will be, late
        victim.round.safeUntil = server.now + (isHeard ? LongestDeath : AwayDeath);
        Tell(MP2C_Actor_Revive{{}, report.Killed}); // clients take their time for it
    }
}
