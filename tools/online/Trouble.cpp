#include "tools/online/Trouble.h"

#include "engine/data/Random.h"

namespace {
constexpr double TimeAway = 10.0;     // s; how long a client hangs or sleeps
constexpr double TimeToCatchUp = 5.0; // s after that
constexpr double TimeToLeave = 1.0;   // s in which a leaving client can still send messages
constexpr double TimeToSleep = double(SharedMemory::MostFrames) / 60.0; // s before a client sleeps
} // namespace

Trouble::Trouble(const OnlineOptions& options)
{
    if (options.leaveAfter > 0.0f) {
        kind = Kind::Killed;
        earliest = double(options.leaveAfter);
    } else if (options.trouble) {
        using enum ServerGameState;
        std::vector<ServerGameState> phases{ModeVote, Ready, InGame, InGame, InGame, Settle};
        if (options.mode == GameMode::team)
            phases.insert(phases.end(), {TeamSelect, Power});
        Random random(options.seed * 31);
        client = size_t(random.Range(0, options.clients));
        kind = Kind(random.Range(int(Kind::Killed), int(Kind::Leaves) + 1));
        startPhase = phases[size_t(random.Range(0, int(phases.size())))];
        if (startPhase != ModeVote && startPhase != TeamSelect)
            earliest = random.Range(2.0f, 150.0f);
        delay = random.Range(0.0f, startPhase == InGame ? 8.0f : 1.5f);
    }
}

void Trouble::Update(double now, ServerGameState phase)
{
    const bool isPhase = startPhase == phase || startPhase == ServerGameState::None;
    if (kind != Kind::None && !begin && now > earliest && isPhase)
        begin = now + delay;
}

SharedMemory::Event Trouble::NextEvent(double now)
{
    if (!HasBegun(now) || (kind != Kind::Sleeps && kind != Kind::Leaves))
        return SharedMemory::Event::None;
    if (!std::exchange(hasHadEvent, true))
        return kind == Kind::Sleeps ? SharedMemory::Event::Sleeps : SharedMemory::Event::Leaves;
    const bool wakes = kind == Kind::Sleeps && !IsAway(now) && !std::exchange(hasWoken, true);
    return wakes ? SharedMemory::Event::Wakes : SharedMemory::Event::None;
}

bool Trouble::IsLeaving(double now) const
{
    return HasBegun(now) && (kind == Kind::Killed || kind == Kind::Leaves);
}

bool Trouble::IsGone(double now) const
{
    return HasBegun(now) && (kind == Kind::Killed || (kind == Kind::Leaves && now > *begin + TimeToLeave));
}

bool Trouble::IsAway(double now) const
{
    if (!HasBegun(now))
        return false;
    // A client that goes into the background runs some more frames, and gets the event in the first one.
    const bool isStopped = kind == Kind::Hangs || (kind == Kind::Sleeps && now > *begin + TimeToSleep);
    return isStopped && now < *begin + TimeAway;
}

bool Trouble::IsCatchingUp(double now) const
{
    return HasBegun(now) && !IsLeaving(now) && now < *begin + TimeAway + TimeToCatchUp;
}

Value Trouble::Text() const
{
    static constexpr const char* names[] = {"", "is killed", "hangs", "sleeps", "leaves"};
    return begin ? fmt::format("client {} {} at {:.1f} s", client, names[int(kind)], *begin) : Value();
}
