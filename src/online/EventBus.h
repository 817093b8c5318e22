// Who wants to hear of what: methods of living objects, called in the order in which they were added.
//
// Callbacks may do anything to the bus while it calls them: add, remove, send, destroy their own object. What
// they add or remove counts from the next delivery; only an object that is gone hears nothing more.
#pragma once

#include "engine/object/Ref.h"

#include <cstring>
#include <typeinfo>

// A method of an object. It takes nothing, or the one thing that its event tells.
class EventCallBack {
public:
    template <class Owner, class Class>
    EventCallBack(Owner* owner, void (Class::*method)()) : EventCallBack(owner, method, nullptr)
    {
        call = [](const EventCallBack& self, const void*) {
            (self.Target<Class>()->*self.Method<void (Class::*)()>())();
        };
    }
    template <class Owner, class Class, class Told>
    EventCallBack(Owner* owner, void (Class::*method)(Told)) : EventCallBack(owner, method, &typeid(Told))
    {
        call = [](const EventCallBack& self, const void* told) {
            (self.Target<Class>()->*self.Method<void (Class::*)(Told)>())(
                *static_cast<const std::remove_cvref_t<Told>*>(told));
        };
    }

    bool operator==(const EventCallBack& other) const
    {
        return target == other.target && call == other.call && method == other.method;
    }
    bool IsAlive() const { return owner; }
    bool BelongsTo(const Living& listener) const { return owner == &listener; }
    void operator()(const void* told) const { call(*this, told); }

    // None for a callback that takes nothing: it fits every event.
    const std::type_info* takes = nullptr;

    bool Fits(const std::type_info* told) const { return !takes || (told && *takes == *told); }

private:
    template <class Owner, class Class, class... Told>
    EventCallBack(Owner* object, void (Class::*which)(Told...), const std::type_info* kind)
        : takes(kind), owner(object), target(static_cast<Class*>(object))
    {
        static_assert(sizeof which <= sizeof method);
        std::memcpy(method.data(), &which, sizeof which);
    }
    template <class Class>
    Class* Target() const
    {
        return static_cast<Class*>(target);
    }
    template <class Which>
    Which Method() const
    {
        Which which;
        std::memcpy(&which, method.data(), sizeof which);
        return which;
    }

    Ref<Living> owner;
    void* target;
    std::array<std::byte, 2 * sizeof(void*)> method{};
    void (*call)(const EventCallBack&, const void*) = nullptr;
};

class EventBus {
public:
    explicit EventBus(std::string_view (*nameOfKey)(int));

    // A refusal is logged, changes nothing and answers false.
    bool Add(int key, const EventCallBack& callback, bool once = false);
    bool Remove(int key, const EventCallBack& callback); // the last one added, if it is there several times

    void Send(int key, const std::type_info* kind, const void* told);

private:
    friend void StopListening(const Living& listener);
    struct Listener {
        EventCallBack callback;
        bool once;
    };
    using Listeners = std::vector<Listener>;

    Listeners& ToChange(int key);
    bool Forget(int key, const EventCallBack& callback, bool onlyOnce);

    // A delivery keeps the list it began with; whoever changes it meanwhile works on a copy.
    std::unordered_map<int, std::shared_ptr<Listeners>> byKey;
    std::string_view (*name)(int);
};

// Ends all that an object hears, whichever bus tells it. One that is gone needs no call.
void StopListening(const Living& listener);

// The bus for one family of events, as everybody uses it:
//
//     void UIMenuChat::OnEnabled()
//     {
//         MsgListener::AddListener(ListenerType::D2C_TalkGet, this, &UIMenuChat::SyncChat);
//     }
//     void UIMenuChat::OnDisabled() { StopListening(*this); }
template <class Key>
class Events {
public:
    template <class Owner, class Method>
    static bool AddListener(Key key, Owner* owner, Method method)
    {
        return Bus().Add(int(key), EventCallBack(owner, method));
    }
    // For the next event only.
    template <class Owner, class Method>
    static bool AddListenerOnce(Key key, Owner* owner, Method method)
    {
        return Bus().Add(int(key), EventCallBack(owner, method), true);
    }
    template <class Owner, class Method>
    static bool RemoveListener(Key key, Owner* owner, Method method)
    {
        return Bus().Remove(int(key), EventCallBack(owner, method));
    }

    static void SendMessage(Key key) { Bus().Send(int(key), nullptr, nullptr); }
    template <class Told>
    static void SendMessage(Key key, const Told& told)
    {
        SendMessage(key, typeid(Told), &told);
    }
    // What is told, when only its type is known.
    static void SendMessage(Key key, const std::type_info& kind, const void* told)
    {
        Bus().Send(int(key), &kind, told);
    }

protected:
    static EventBus& Bus()
    {
        static EventBus& bus = *new EventBus([](int key) { return NameOf(Key(key)); });
        return bus;
    }
};
