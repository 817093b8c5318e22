#include "engine/device/Phone.h"

#include "engine/data/Log.h"

#include <stdexcept>

PhoneValue PhoneClass::CallStatic(std::string_view method, const std::vector<PhoneValue>& arguments)
{
    auto found = methods.find(method);
    if (found == methods.end())
        throw std::runtime_error(fmt::format("there is no static method {}", method));
    return found->second(arguments);
}

Phone::Phone(World& world)
{
    world.At(Stage::Messages, [this] { Deliver(); });
}

PhoneClass* Phone::FindClass(std::string_view name)
{
    auto found = classes.find(name);
    return found == classes.end() ? nullptr : &found->second;
}

void Phone::Receive(Component& receiver, std::string_view method,
                    std::function<void(const std::string&)> handler)
{
    std::erase_if(receivers, [](auto& each) { return !each->component; });
    receivers.push_back(
        std::make_shared<Receiver>(Receiver{&receiver, std::string(method), std::move(handler)}));
}

void Phone::Send(std::string_view object, std::string_view method, std::string_view text)
{
    std::lock_guard lock(access);
    messages.push_back({std::string(object), std::string(method), std::string(text)});
}

void Phone::Deliver()
{
    std::vector<Message> arrived;
    {
        std::lock_guard lock(access);
        arrived.swap(messages);
    }
    for (const Message& message : arrived) {
        bool isHeard = false;
        auto listening = receivers; // a copy, since handlers may add others or destroy one
        for (auto& each : listening) {
            Component* component = each->component;
            if (!component || each->method != message.method ||
                component->gameObject().Name() != message.object)
                continue;
            isHeard = true;
            each->handler(message.text);
        }
        if (!isHeard)
            Log::Warning("No component handles the phone's message {0} to {1}", message.method,
                         message.object);
    }
}
