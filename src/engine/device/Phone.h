// The phone's own services, which are foreign classes delivered with the app. The game calls their static
// methods; they answer later, with messages to a named object of the game.
//
// On a machine without them the classes are simulated: whoever stands in for one registers it.
#pragma once

#include "engine/object/World.h"

#include <map>
#include <mutex>
#include <variant>

// The running app itself, as foreign code asks for it.
struct PhoneActivity {
    bool operator==(const PhoneActivity&) const = default;
};

using PhoneValue =
    std::variant<std::monostate, std::string, bool, int, PhoneActivity, std::vector<std::string>>;

class PhoneClass {
public:
    using Method = std::function<PhoneValue(const std::vector<PhoneValue>& arguments)>;

    // Throws std::runtime_error when there is no such method, or when the method does.
    PhoneValue CallStatic(std::string_view method, const std::vector<PhoneValue>& arguments = {});

    std::map<std::string, Method, std::less<>> methods;
};

class Phone : public Service {
public:
    explicit Phone(World& world);

    // By full name, "com.company.Bridge"; none when the phone has no such class.
    PhoneClass* FindClass(std::string_view name);
    PhoneClass& Register(std::string_view name) { return classes[std::string(name)]; }

    PhoneClass activity; // what the running app can be asked itself, such as its permissions

    // Calls the handler for each message to this method of the component's object, as long as both live.
    void Receive(Component& receiver, std::string_view method,
                 std::function<void(const std::string& text)> handler);

    // From any thread. Messages arrive in order, between frames, never inside the call that sends them.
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
    std::mutex access; // to the messages
    std::vector<Message> messages;
};
