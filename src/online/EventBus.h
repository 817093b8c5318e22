// Event buses. When an event is sent, its bus calls all methods that were added for it, in that order.
//
// Callbacks may add and remove listeners, send events, and destroy their own object. Adding or removing
// a listener takes effect with the next event. Destroyed objects are never called.
#pragma once

#include "engine/object/Ref.h"

#include <cstring>
#include <typeinfo>

// A method that is called for an event. It has either no parameter or one, for the event's data.
class EventCallBack {
public:
    template <class Owner, class Class>
    EventCallBack(Owner* owner, void (Class::*method)()) : EventCallBack(owner, method, nullptr)
    {
        call = [](const EventCallBack& self, const void*) {
            (self.Target<Class>()->*self.Method<void (Class::*)()>())();
        };
    }
    template <class Owner, class Class, class Data>
    EventCallBack(Owner* owner, void (Class::*method)(Data)) : EventCallBack(owner, method, &typeid(Data))
    {
        call = [](const EventCallBack& self, const void* data) {
            (self.Target<Class>()->*self.Method<void (Class::*)(Data)>())(
                *static_cast<const std::remove_cvref_t<Data>*>(data));
        };
    }

    bool operator==(const EventCallBack& other) const
    {
        return target == other.target && call == other.call && method == other.method;
    }
    bool IsAlive() const { return owner; }
    bool BelongsTo(const RefTarget& listener) const { return owner == &listener; }
    void operator()(const void* data) const { call(*this, data); }

    // Type of the event's data. Null if the method has no parameter: it can then listen to every event.
    const std::type_info* dataType = nullptr;

    // `type` is null if the event has no data.
    bool Accepts(const std::type_info* type) const { return !dataType || (type && *dataType == *type); }

private:
    template <class Owner, class Class, class... Data>
    EventCallBack(Owner* object, void (Class::*pointer)(Data...), const std::type_info* type)
        : dataType(type), owner(object), target(static_cast<Class*>(object))
    {
        static_assert(sizeof pointer <= sizeof method);
        std::memcpy(method.data(), &pointer, sizeof pointer);
    }
    template <class Class>
    Class* Target() const
    {
        return static_cast<Class*>(target);
    }
    template <class Pointer>
    Pointer Method() const
    {
        Pointer pointer;
        std::memcpy(&pointer, method.data(), sizeof pointer);
        return pointer;
    }

    Ref<RefTarget> owner;
    void* target;
    std::array<std::byte, 2 * sizeof(void*)> method{};
    void (*call)(const EventCallBack&, const void*) = nullptr;
};

class EventBus {
public:
    explicit EventBus(std::string_view (*nameOfKey)(int));

    // Both log an error, change nothing and return false if the callback takes other data than the event's
    // first listener. So does Remove if the event has no listeners.
    bool Add(int key, const EventCallBack& callback, bool once = false);
    bool Remove(int key, const EventCallBack& callback); // if it was added several times, only the last one

    // `type` and `data` are null if the event has no data.
    void Send(int key, const std::type_info* type, const void* data);

private:
    friend void StopListening(const RefTarget& listener);
    struct Listener {
        EventCallBack callback;
        bool once;
    };
    using Listeners = std::vector<Listener>;

    Listeners& ListenersToChange(int key);
    bool RemoveLast(int key, const EventCallBack& callback, bool onlyOnce);

    // Send iterates over the list while callbacks may change it. They then change a copy: see
    // ListenersToChange.
    std::unordered_map<int, std::shared_ptr<Listeners>> byKey;
    std::string_view (*name)(int);
};

// Removes all listeners of an object from all buses. Not needed for an object that is being destroyed.
void StopListening(const RefTarget& listener);

// The bus for one family of events. Menus listen while they are enabled:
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
    template <class Data>
    static void SendMessage(Key key, const Data& data)
    {
        SendMessage(key, typeid(Data), &data);
    }
    // For data whose type is only known at run time.
    static void SendMessage(Key key, const std::type_info& type, const void* data)
    {
        Bus().Send(int(key), &type, data);
    }

protected:
    static EventBus& Bus()
    {
        static EventBus& bus = *new EventBus([](int key) { return NameOf(Key(key)); });
        return bus;
    }
};
