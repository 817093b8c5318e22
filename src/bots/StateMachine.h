// A state machine. Each state can have functions that are called on entering it, in each update and on
// leaving it.
#pragma once

#include "engine/data/Log.h"

template <class State, size_t Count>
class StateMachine {
public:
    template <class Owner>
    void Bind(State state, Owner* owner, std::type_identity_t<void (Owner::*)()> enter,
              std::type_identity_t<void (Owner::*)()> update,
              std::type_identity_t<void (Owner::*)()> exit = nullptr)
    {
        auto bound = [owner](void (Owner::*operation)()) -> std::function<void()> {
            if (!operation)
                return {};
            return [owner, operation] { (owner->*operation)(); };
        };
        operations[size_t(state)] = {bound(enter), bound(update), bound(exit)};
    }

    // Enters the first state without leaving one.
    void Initialize(State start)
    {
        current = last = start;
        Call(operations[size_t(start)].enter);
    }

    // Does nothing if it is in that state already.
    void ChangeState(State next)
    {
        if (next == current)
            return;
        // Entering a state may change the state again. The limit ends an endless loop between such states.
        if (depth > 8) {
            Log::Warning("Two states keep changing to each other: {0} and {1}", int(current), int(next));
            return;
        }
        ++depth;
        Call(operations[size_t(current)].exit);
        last = std::exchange(current, next);
        Call(operations[size_t(next)].enter);
        --depth;
    }

    void Update() { Call(operations[size_t(current)].update); }

    State Last() const { return last; }
    bool Is(State state) const { return current == state; }

private:
    struct Operations {
        std::function<void()> enter, update, exit;
    };
    static void Call(const std::function<void()>& operation)
    {
        if (operation)
            operation();
    }

    std::array<Operations, Count> operations;
    State current{}, last{};
    int depth = 0;
};
