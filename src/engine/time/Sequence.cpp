// A started sequence is a chain of coroutines, the outermost first, each awaiting the next. The Routine keeps
// the innermost. A wait puts the Routine on one of three lists (frame, step, frame end), in the order in
// which the waits began, and resuming it resumes the innermost. Stopping destroys the chain from the inside
// out, so a Finally can still use what the outer coroutines own. A Routine that is stopped while it runs is
// only marked, and destroyed at its next wait.
#include "engine/time/Sequence.h"

#include "engine/data/Log.h"
#include "engine/object/Component.h"
#include "engine/time/Clock.h"

#include <exception>

void Sequence::promise_type::unhandled_exception()
{
    try {
        throw;
    } catch (const std::exception& problem) {
        Log::Error("An exception has ended a sequence: {0}", problem.what());
    } catch (...) {
        Log::Error("An exception of unknown type has ended a sequence");
    }
}

std::coroutine_handle<> Sequence::promise_type::Return::await_suspend(Handle ended) noexcept
{
    Routine* routine = ended.promise().routine;
    Handle parent = ended.promise().parent;
    if (!parent) {
        routine->hasEnded = true;
        return std::noop_coroutine();
    }
    routine->leaf = parent;
    return parent;
}

void Sequence::promise_type::Suspending::await_suspend(Handle waiting)
{
    Routine& routine = *waiting.promise().routine;
    routine.sequences->Suspend(routine, pause);
}

void Sequence::promise_type::Watch(Handle waiting, bool (*isOver)(void*), void* what)
{
    Routine& routine = *waiting.promise().routine;
    routine.isOver = isOver;
    routine.watched = what;
    routine.sequences->Suspend(routine, {Pause::Kind::Condition});
}

std::coroutine_handle<> Sequence::promise_type::Nested::await_suspend(Handle parent)
{
    Routine* routine = parent.promise().routine;
    child.promise().routine = routine;
    child.promise().parent = parent;
    routine->leaf = child;
    return child;
}

void Sequence::promise_type::Nested::await_resume()
{
    if (child)
        child.destroy();
}

void Sequence::promise_type::Joining::await_suspend(Handle waiting)
{
    self = waiting.promise().routine;
    auto isOver = [](void* what) {
        auto& joining = *static_cast<Joining*>(what);
        if (joining.other.IsRunning())
            return false;
        if (!joining.other.WasStopped())
            return true;
        joining.self->sequences->Stop(*joining.self);
        return false;
    };
    Watch(waiting, isOver, this);
}

bool SequenceHandle::IsRunning() const
{
    return routine && routine->serial == serial && !routine->isStopped && !routine->hasEnded;
}

bool SequenceHandle::WasStopped() const
{
    if (!routine || IsRunning())
        return false;
    uint32_t runsSince = routine->serial - serial;
    return runsSince == 0 ? routine->isStopped : runsSince <= 32 && (routine->stops >> (runsSince - 1) & 1u);
}

void SequenceHandle::Stop()
{
    if (IsRunning())
        routine->sequences->Stop(*routine);
}

void Sequences::StopAll()
{
    for (size_t i = 0; i < all.size(); ++i)
        if (all[i]->leaf)
            Discard(*all[i]);
}

SequenceHandle Sequences::Start(Component* owner, Sequence sequence)
{
    Sequence::Handle coroutine = sequence.Release();
    if (!coroutine)
        return {};
    if (idle.empty()) {
        idle.push_back(all.emplace_back(std::make_unique<Routine>()).get());
        idle.back()->sequences = this;
    }
    Routine& routine = *idle.front();
    idle.pop_front();
    ++runningCount;

    routine.leaf = coroutine;
    routine.isStopped = routine.hasEnded = false;
    routine.owner = owner;
    if (owner) {
        routine.next = owner->routines;
        if (routine.next)
            routine.next->previous = &routine;
        owner->routines = &routine;
    }
    coroutine.promise().routine = &routine;

    SequenceHandle handle(&routine, routine.serial);
    Run(routine);
    return handle;
}

void Sequences::Run(Routine& routine)
{
    routine.isRunning = true;
    routine.leaf.resume();
    routine.isRunning = false;
    if (routine.hasEnded || routine.isStopped)
        Discard(routine);
}

void Sequences::Stop(Routine& routine)
{
    if (routine.isStopped || routine.hasEnded)
        return;
    routine.isStopped = true;
    if (!routine.isRunning)
        Discard(routine);
}

void Sequences::Discard(Routine& routine)
{
    if (routine.owner) {
        if (routine.previous)
            routine.previous->next = routine.next;
        else
            routine.owner->routines = routine.next;
        if (routine.next)
            routine.next->previous = routine.previous;
    }
    routine.owner = nullptr;
    routine.next = routine.previous = nullptr;
    ++routine.wait;

    Sequence::Handle inner = std::exchange(routine.leaf, nullptr);
    while (inner) {
        Sequence::Handle outer = inner.promise().parent;
        inner.destroy();
        inner = outer;
    }
    routine.stops = routine.stops << 1 | uint32_t(!routine.hasEnded);
    ++routine.serial;
    idle.push_back(&routine);
    --runningCount;
}

void Sequences::StopAllOf(Component& owner)
{
    // A Finally may start new sequences, which must go on: stop only those that exist now.
    static thread_local std::vector<SequenceHandle> there;
    size_t first = there.size();
    for (Routine* routine = owner.routines; routine; routine = routine->next)
        there.emplace_back(routine, routine->serial);
    size_t last = there.size();
    while (last > first) {
        SequenceHandle handle = there[--last];
        handle.Stop();
    }
    there.resize(first);
}

void Sequences::Suspend(Routine& routine, Pause pause)
{
    uint32_t wait = ++routine.wait;
    if (routine.isStopped)
        return;
    switch (pause.kind) {
    case Pause::Kind::GameTime:
        inFrame.push_back({&routine, wait, pause.kind, clock.game + pause.amount, clock.frame});
        break;
    case Pause::Kind::RealTime:
        inFrame.push_back({&routine, wait, pause.kind, clock.real + pause.amount, clock.frame});
        break;
    case Pause::Kind::Frames:
        inFrame.push_back({&routine, wait, pause.kind, double(clock.frame) + pause.amount, clock.frame});
        break;
    case Pause::Kind::Condition:
        inFrame.push_back({&routine, wait, pause.kind, 0.0, clock.frame});
        break;
    case Pause::Kind::FrameEnd:
        atFrameEnd.push_back({&routine, wait, pause.kind, double(framesEnded) + pause.amount, clock.frame});
        break;
    case Pause::Kind::Steps:
        afterStep.push_back(
            {&routine, wait, pause.kind, double(stepsDone) + std::max(pause.amount, 1.0), clock.frame});
        break;
    }
}

bool Sequences::IsOver(const Waiting& waiting)
{
    // In seconds. Without this tolerance, rounding errors could make a wait of six frames take seven.
    constexpr double Slack = 1e-5;
    const bool isLaterFrame = clock.frame > waiting.startFrame;
    switch (waiting.kind) {
    case Pause::Kind::Steps:
        return double(stepsDone) >= waiting.until;
    case Pause::Kind::FrameEnd:
        return double(framesEnded) >= waiting.until;
    case Pause::Kind::GameTime: // while paused nothing is resumed, not even in the frame that paused
        return isLaterFrame && clock.Scale() > 0.0f && clock.game + Slack >= waiting.until;
    case Pause::Kind::RealTime:
        return isLaterFrame && clock.real + Slack >= waiting.until;
    case Pause::Kind::Frames:
        return isLaterFrame && double(clock.frame) >= waiting.until;
    default:
        return isLaterFrame && CheckCondition(*waiting.routine);
    }
}

bool Sequences::CheckCondition(Routine& routine)
{
    // The condition may stop its own sequence, which must then be destroyed only after the call.
    routine.isRunning = true;
    bool isOver = routine.isOver(routine.watched);
    routine.isRunning = false;
    if (!routine.isStopped)
        return isOver;
    Discard(routine);
    return false;
}

void Sequences::Wake(PoolVector<Waiting>& list)
{
    // Waits that begin during the loop are added behind `count` and checked next time.
    size_t count = list.size(), kept = 0;
    for (size_t i = 0; i < count; ++i) {
        Waiting waiting = list[i];
        if (waiting.routine->wait != waiting.wait)
            continue;
        if (IsOver(waiting))
            Run(*waiting.routine);
        else if (waiting.routine->wait == waiting.wait)
            list[kept++] = waiting;
    }
    list.erase(list.begin() + std::ptrdiff_t(kept), list.begin() + std::ptrdiff_t(count));
}

void Sequences::WakeAfterStep()
{
    ++stepsDone;
    Wake(afterStep);
}

void Sequences::WakeInFrame()
{
    Wake(inFrame);
}

void Sequences::WakeAtFrameEnd()
{
    ++framesEnded;
    Wake(atFrameEnd);
}
