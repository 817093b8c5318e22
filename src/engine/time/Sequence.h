// Coroutines for everything that happens over several frames:
//
//     Sequence Switch::Blink()
//     {
//         lamp->Show();
//         co_await Wait(0.5f);
//         lamp->Hide();
//     }
//
// Calling Blink() does nothing yet. Component::Start(Blink()) runs it at once to its first wait. It belongs
// to that component, and is stopped when the object is deactivated or destroyed. A sequence can await
// another, and goes on in the same frame in which that one ends. A sequence that stops itself still runs to
// its next wait. Use Finally for what must be undone however the sequence ends.
//
// g++ 12 wants each co_await to be a statement of its own or a plain initialiser. A lambda written inside one
// may capture `this`, references and plain values only: its copy of a string or a function is broken.
#pragma once

#include "engine/object/MemoryPool.h"

#include <coroutine>
#include <deque>

class Component;
class Sequences;
struct Routine;

class [[nodiscard]] Sequence {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Sequence() = default;
    explicit Sequence(Handle coroutine) : handle(coroutine) {}
    Sequence(Sequence&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Sequence& operator=(Sequence&& other) noexcept
    {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Sequence()
    {
        if (handle)
            handle.destroy();
    }

    Handle Release() { return std::exchange(handle, nullptr); }

private:
    Handle handle;
};

// Refers to a started sequence. All calls are safe when the sequence has ended or the handle is empty.
class SequenceHandle {
public:
    SequenceHandle() = default;
    SequenceHandle(Routine* started, uint32_t run) : routine(started), serial(run) {}

    bool IsRunning() const;
    void Stop();

private:
    bool WasStopped() const; // false while it runs, and if it ended by itself

    friend class Sequences;
    friend Sequence::promise_type;
    Routine* routine = nullptr;
    uint32_t serial = 0;
};

// Calls the action at the end of its scope, also if the sequence is stopped.
template <class Action>
class [[nodiscard]] Finally {
public:
    explicit Finally(Action what) : action(std::move(what)) {}
    ~Finally() { action(); }
    Finally(const Finally&) = delete;
    Finally& operator=(const Finally&) = delete;

private:
    Action action;
};

// What a sequence can wait for.
struct Pause {
    enum class Kind { GameTime, RealTime, Frames, FrameEnd, Steps, Condition };
    Kind kind;
    double amount = 0.0;
};

// With 0 s, a sequence waits for the next frame.
inline Pause Wait(float gameSeconds)
{
    return {Pause::Kind::GameTime, gameSeconds};
}
inline Pause WaitReal(float seconds)
{
    return {Pause::Kind::RealTime, seconds};
}
inline Pause NextFrame()
{
    return {Pause::Kind::Frames, 1};
}
inline Pause Frames(int count)
{
    return {Pause::Kind::Frames, double(count)};
}
inline Pause EndOfFrame()
{
    return {Pause::Kind::FrameEnd, 1};
}
// Waits for physics steps.
inline Pause Steps(int count)
{
    return {Pause::Kind::Steps, double(count)};
}

// Waits until the condition is true. It is checked once a frame, from the next one on.
template <class Condition>
struct Until {
    static_assert(std::is_trivially_copyable_v<Condition>,
                  "capture the sequence's locals by reference: g++ 12 breaks such copies");
    explicit Until(Condition what) : condition(std::move(what)) {}
    Condition condition;
};

// Anything that has IsRunning(), such as a tween or a scene load, can be awaited.
template <class T>
concept HasEnd = requires(const T& thing) {
    { thing.IsRunning() } -> std::same_as<bool>;
};

struct Sequence::promise_type : PoolAllocated {
    promise_type() = default;

    Sequence get_return_object() { return Sequence(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }

    struct Return {
        bool await_ready() noexcept { return false; }
        std::coroutine_handle<> await_suspend(Handle ended) noexcept;
        void await_resume() noexcept {}
    };
    Return final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();

    struct Suspending {
        Pause pause;
        bool await_ready() { return false; }
        void await_suspend(Handle waiting);
        void await_resume() {}
    };
    Suspending await_transform(Pause pause) { return {pause}; }

    template <class Condition>
    struct Watching {
        Condition condition;
        bool await_ready() { return false; }
        void await_suspend(Handle waiting)
        {
            Watch(waiting, [](void* self) { return bool(static_cast<Watching*>(self)->condition()); }, this);
        }
        void await_resume() {}
    };
    template <class Condition>
    Watching<Condition> await_transform(Until<Condition> until)
    {
        return {std::move(until.condition)};
    }

    template <HasEnd T>
    auto await_transform(T thing)
    {
        auto ended = [thing] { return !thing.IsRunning(); };
        return Watching<decltype(ended)>{ended};
    }

    struct Nested {
        Handle child;
        bool await_ready() { return !child; }
        std::coroutine_handle<> await_suspend(Handle parent);
        void await_resume();
    };
    Nested await_transform(Sequence&& sequence) { return {sequence.Release()}; }

    // Waits until the other sequence ends. If that one is stopped, this one is stopped too.
    struct Joining {
        SequenceHandle other;
        Routine* self = nullptr;
        bool await_ready() { return false; }
        void await_suspend(Handle waiting);
        void await_resume() {}
    };
    Joining await_transform(const SequenceHandle& other) { return {other}; }

    Routine* routine = nullptr;
    Handle parent;

private:
    static void Watch(Handle waiting, bool (*isOver)(void*), void* what);
};

// The state of one started sequence. Reused for another one when it ends.
struct Routine : PoolAllocated {
    Sequence::Handle leaf; // the innermost sequence that is awaited
    Component* owner = nullptr;
    Routine* next = nullptr; // in the owner's list
    Routine* previous = nullptr;
    Sequences* sequences = nullptr;
    uint32_t serial = 0; // incremented when a sequence ends, so that old handles are recognised
    uint32_t wait = 0;   // incremented at each wait, so that outdated entries of the lists are skipped
    bool isRunning = false;
    bool isStopped = false;
    bool hasEnded = false;
    uint32_t stops = 0; // which of the last 32 runs were stopped, the latest in the lowest bit
    bool (*isOver)(void*) = nullptr;
    void* watched = nullptr;
};

// Owns all started sequences of a world and resumes them, oldest wait first.
class Sequences {
public:
    explicit Sequences(const class Clock& worldClock) : clock(worldClock) {}
    ~Sequences() { StopAll(); }

    // Starts a sequence. Without an owner it isn't stopped when objects are deactivated or destroyed.
    SequenceHandle Start(Component* owner, Sequence sequence);
    void StopAllOf(Component& owner);
    void StopAll();

    void WakeAfterStep();
    void WakeInFrame();
    void WakeAtFrameEnd();

    int Count() const { return runningCount; }

private:
    friend SequenceHandle;
    friend Sequence::promise_type;

    struct Waiting {
        Routine* routine;
        uint32_t wait;
        Pause::Kind kind;
        double until;
        uint64_t startFrame;
    };

    void Suspend(Routine& routine, Pause pause);
    void Run(Routine& routine);
    void Stop(Routine& routine);
    void Discard(Routine& routine);
    void Wake(PoolVector<Waiting>& list);
    bool IsOver(const Waiting& waiting);
    bool CheckCondition(Routine& routine);

    const Clock& clock;
    std::vector<std::unique_ptr<Routine>> all;
    // Reused as late as possible, since handles may still ask how a sequence ended.
    std::deque<Routine*, PoolAllocator<Routine*>> idle;
    PoolVector<Waiting> inFrame, afterStep, atFrameEnd;
    uint64_t stepsDone = 0, framesEnded = 0;
    int runningCount = 0;
};
