// Ref<T> is a pointer that becomes null when its target is destroyed or goes back to its pool. Everything
// that is kept longer than a single call must be a Ref, not a raw pointer or reference.
//
// References between parts of the same template copy survive when the copy is reused, if content set them or
// if a part took them in its created or start hook.
#pragma once

#include "engine/Common.h"

// Counters that tell references whether their target still exists. They outlive the object and are never
// freed, but reused for another one.
struct RefCounters {
    uint32_t destructions = 0; // changes when the object is destroyed
    uint32_t releases = 0;     // changes when it is destroyed or goes back to its pool
    uint32_t copy = 0;         // number of the template copy that the object belongs to; 0: none

    static RefCounters* Take();
    static void GiveBack(RefCounters* counters);

    // The template copy whose parts can take lasting references to each other at the moment; 0: none.
    static inline uint32_t binding = 0;
};

// Base class of everything that a Ref can point to.
class RefTarget {
public:
    RefTarget() : refCounters(RefCounters::Take()) {}
    RefTarget(const RefTarget&) = delete;
    RefTarget& operator=(const RefTarget&) = delete;

    RefCounters* refCounters;

protected:
    // Makes all references to this object null. Called when it is destroyed, before its memory is freed.
    void EndReferences();
    ~RefTarget() { EndReferences(); }
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : target(object)
    {
        if (!object || !object->refCounters) {
            target = nullptr;
            return;
        }
        const RefCounters& counters = *object->refCounters;
        counter = RefCounters::binding != 0 && RefCounters::binding == counters.copy ? &counters.destructions
                                                                                     : &counters.releases;
        stamp = *counter;
    }
    Ref(T& object) : Ref(&object) {}
    template <class U>
        requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>)
    Ref(const Ref<U>& other) : target(other.target), counter(other.counter), stamp(other.stamp)
    {}

    operator T*() const { return target && *counter == stamp ? target : nullptr; }
    T* operator->() const { return *this; }
    T* Get() const { return *this; }

private:
    template <class U>
    friend class Ref;

    T* target = nullptr;
    const uint32_t* counter = nullptr;
    uint32_t stamp = 0;
};
