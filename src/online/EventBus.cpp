#include "online/EventBus.h"

#include "engine/data/Log.h"

namespace {
bool HaveSameDataType(const EventCallBack& a, const EventCallBack& b)
{
    return !a.dataType || b.Accepts(a.dataType);
}

std::string_view DataTypeName(const EventCallBack& callback)
{
    return callback.dataType ? callback.dataType->name() : "void";
}

std::vector<EventBus*>& AllBuses()
{
    static auto& all = *new std::vector<EventBus*>; // never destroyed: listeners may outlive statics
    return all;
}
} // namespace

EventBus::EventBus(std::string_view (*nameOfKey)(int)) : name(nameOfKey)
{
    AllBuses().push_back(this);
}

void StopListening(const RefTarget& listener)
{
    const auto belongsToListener = [&](const EventBus::Listener& one) {
        return one.callback.BelongsTo(listener);
    };
    for (EventBus* bus : AllBuses())
        for (auto& [key, listeners] : bus->byKey)
            if (std::any_of(listeners->begin(), listeners->end(), belongsToListener))
                std::erase_if(bus->ListenersToChange(key), belongsToListener);
}

bool EventBus::Add(int key, const EventCallBack& callback, bool once)
{
    Listeners& listeners = ListenersToChange(key);
    if (!listeners.empty() && !HaveSameDataType(listeners.front().callback, callback)) {
        Log::Error("尝试为事件{0}添加不同类型的委托{1}", name(key), DataTypeName(callback));
        return false;
    }
    listeners.push_back({callback, once});
    return true;
}

bool EventBus::Remove(int key, const EventCallBack& callback)
{
    if (!byKey.contains(key)) {
        Log::Error("移除监听错误：{0}没有时间码", name(key));
        return false;
    }
    const Listeners& listeners = ListenersToChange(key);
    if (listeners.empty()) {
        Log::Error("移除监听错误：事件{0}没有对应的委托", name(key));
        return false;
    }
    if (!HaveSameDataType(listeners.front().callback, callback)) {
        Log::Error("移除监听错误：尝试为事件{0}移除不同的类型的委托，移除的对象为{1}", name(key),
                   DataTypeName(callback));
        return false;
    }
    RemoveLast(key, callback, false);
    return true;
}

void EventBus::Send(int key, const std::type_info* type, const void* data)
{
    auto found = byKey.find(key);
    if (found == byKey.end())
        return;

    const std::shared_ptr<Listeners> listeners = found->second;
    for (const Listener& listener : *listeners) {
        const EventCallBack& callback = listener.callback;
        if (!callback.IsAlive() || (listener.once && !RemoveLast(key, callback, true)))
            continue;
        if (!callback.Accepts(type)) {
            Log::Error("A listener of the event {0} isn't called: the event was sent with {1}, but the "
                       "listener expects {2}",
                       name(key), type ? type->name() : "no data", DataTypeName(callback));
            continue;
        }
        try {
            callback(data);
        } catch (const std::exception& problem) {
            Log::Error("A listener of the event {0} threw an exception: {1}", name(key), problem.what());
        }
    }
}

// Returns the key's listeners for a change, without destroyed ones. If Send is iterating over the list, it is
// replaced by a copy first.
EventBus::Listeners& EventBus::ListenersToChange(int key)
{
    std::shared_ptr<Listeners>& listeners = byKey[key];
    if (!listeners)
        listeners = std::make_shared<Listeners>();
    else if (listeners.use_count() > 1)
        listeners = std::make_shared<Listeners>(*listeners);
    std::erase_if(*listeners, [](const Listener& listener) { return !listener.callback.IsAlive(); });
    return *listeners;
}

bool EventBus::RemoveLast(int key, const EventCallBack& callback, bool onlyOnce)
{
    if (!byKey.contains(key))
        return false;
    Listeners& listeners = ListenersToChange(key);
    auto last = std::find_if(listeners.rbegin(), listeners.rend(), [&](const Listener& listener) {
        return listener.callback == callback && (listener.once || !onlyOnce);
    });
    bool wasThere = last != listeners.rend();
    if (wasThere)
        listeners.erase(std::next(last).base());
    if (listeners.empty())
        byKey.erase(key);
    return wasThere;
}
