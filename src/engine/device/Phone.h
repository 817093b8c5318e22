// Access to the phone's services, which are third-party classes delivered with the app. The game calls their
// static methods. They reply later, with messages to a named object of the game.
//
// On machines without these classes, simulated ones can be registered.
#pragma once

#include "engine/object/World.h"

#include <map>
#include <mutex>
#include <variant>

// Stands for the running app as an argument of third-party methods.
struct PhoneActivity {
    bool operator==(const PhoneActivity&) const = default;
};

using PhoneValue =
    std::variant<std::monostate, std::string, bool, int, PhoneActivity, std::vector<std::string>>;

class PhoneClass {
public:
    using Method = std::function<PhoneValue(const std::vector<PhoneValue>& arguments)>;

    // Throws std::runtime_error if there is no such method, and lets through what the method throws.
    PhoneValue CallStatic(std::string_view method, const std::vector<PhoneValue>& arguments = {});

    std::map<std::string, Method, std::less<>> methods;
};

class Phone : public Service {
public:
    explicit Phone(World& world);

    // Returns a class by its full name, "com.company.Bridge", or null if the phone doesn't have it.
    PhoneClass* FindClass(std::string_view name);
    PhoneClass& Register(std::string_view name) { return classes[std::string(name)]; }

    PhoneClass activity; // methods of the running app, such as those for permissions

    // Calls the handler for each message to this method of the component's object, until the
    // component is destroyed.
    void Receive(Component& receiver, std::string_view method,
                 std::function<void(const std::string& text)> handler);

    // Can be called by any thread. Messages arrive in order, at the start of a frame, never during this call.
    void Send(std::string_view object, std::string_view method, std::string_view text = {});

private:
    struct Receiver {
        Ref<Component> component;
        std::string method;
        std::function<void(const std::string&)> handler;
    };
    struct Message {
        std::string object, method, text;
    };
    void Deliver();

    std::map<std::string, PhoneClass, std::less<>> classes;
    std::vector<std::shared_ptr<Receiver>> receivers;
    std::mutex access; // guards `messages`
    std::vector<Message> messages;
};
