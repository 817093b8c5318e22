// Ref<T> is how one object keeps another: it reads as none once its target is destroyed, or once the life in
// which it was taken has ended in a pool. Raw pointers and references live within one call.
//
// References among the parts of one template copy hold through all the copy's lives: those that content sets,
// and those that a part takes to another in its created or start hook.
#pragma once

#include "engine/Common.h"

// The counters that outlive an object and tell its references the truth. Never freed, used again.
struct Lifeline {
    uint32_t birth = 0; // counts objects
    uint32_t life = 0;  // counts objects, and lives in a pool
    uint32_t copy = 0;  // which template copy the object is a part of; 0: none

    static Lifeline* Take();
    static void GiveBack(Lifeline* line);

    // The template copy whose own parts are being bound together right now; 0: none.
    static inline uint32_t binding = 0;
};

// Whatever a Ref can point to.
class Living {
public:
    Living() : lifeline(Lifeline::Take()) {}
    Living(const Living&) = delete;
    Living& operator=(const Living&) = delete;

    Lifeline* lifeline;

protected:
    // References die when the object is destroyed, which is before its memory goes.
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
