// Ref<T> is a pointer that becomes null when its target is destroyed or goes back to its pool. Everything
// that is kept longer than a single call must be a Ref, not a raw pointer or reference.
//
// References between parts of the same template copy survive when the copy is reused, if content set them or
// if a part took them in its created or start hook.
#pragma once

#include "engine/Common.h"

// Counters that tell references whether their target still exists. They outlive the object and are never
// freed, but reused for another one.
struct Lifeline {
    uint32_t birth = 0; // changes when the object is destroyed
    uint32_t life = 0;  // changes when it is destroyed or goes back to its pool
    uint32_t copy = 0;  // template copy that the object is a part of; 0: none

    static Lifeline* Take();
    static void GiveBack(Lifeline* line);

    // The template copy whose parts can take lasting references to each other at the moment; 0: none.
    static inline uint32_t binding = 0;
};

// Base class of everything that a Ref can point to.
class Living {
public:
    Living() : lifeline(Lifeline::Take()) {}
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;

    Lifeline* lifeline;

protected:
    // Makes all references to this object null. Called when it is destroyed, before its memory is freed.
    void EndReferences();
    ~Living() { EndReferences(); }
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : target(object)
    {
        if (!object || !object->lifeline) {
            target = nullptr;
            return;
        }
        const Lifeline& line = *object->lifeline;
        counter = Lifeline::binding != 0 && Lifeline::binding == line.copy ? &line.birth : &line.life;
        stamp = *counter;
    }
    Ref(T& object) : Ref(&object) {}
    template <class U>
    requires(std::is_convertible_v<U*, T*> && !std::is_same_v<U, T>) Ref(const Ref<U>& other)
        : target(other.target), counter(other.counter), stamp(other.stamp)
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
