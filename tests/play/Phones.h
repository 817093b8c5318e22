// Runs several phones (clients) and their server in one test. Each phone runs the whole game in its own
// process. All advance frame by frame together, in simulated time, as fast as the machine can. For each
// phone, a function does what its owner would do:
//
//     Phones().Play({[](PersonsPhone& ann) { ASSERT_TRUE(ann.Press("Together")); ... },
//                    [](PersonsPhone& ben) { ASSERT_TRUE(ben.HasSignal("Hello")); ... }});
//
// A failed expectation on any phone fails the test.
#pragma once

#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Log.h"
#include "online/PlayerManager.h"
#include "server/Settings.h"
#include "tests/play/Person.h"
#include "tests/play/Viewer.h"
#include "ui/framework/MenuType.h"
#include "ui/lobby/UIMenuLobby.h"

struct SharedState;

class PersonsPhone {
public:
    // Runs the game until `isDone` returns true. Returns false if it doesn't within `seconds`.
    template <class Condition>
    bool Until(Condition isDone, double seconds = 60.0)
    {
        const double end = Now() + seconds;
        while (!isDone()) {
            if (Now() >= end)
                return false;
            Frame();
        }
        return true;
    }
    void Wait(double seconds)
    {
        Until([] { return false; }, seconds);
    }
    double Now() const;

    // Taps the button as soon as that is possible. Returns false if it isn't within a minute.
    bool Press(std::string_view button)
    {
        return Until([&] { return person.Press(button); });
    }
    void Write(std::string_view text); // into the text field that was just pressed
    void OpenRoom();                   // for an online match, from the lobby
    void AnswerOk();                   // waits for the next question and answers "OK"
    void JoinPartyFromChat();          // waits for an invitation to everybody in the chat and accepts it
    bool Shows(MenuType type) const { return ui.IsCurrent(type); }
    bool IsPlaying() const { return match.gameState == GameState::Playing; }
    UIMenuLobby& Lobby() { return *ui.GetMenu<UIMenuLobby>(MenuType::Lobby); }

    // Things that happen to phones. Freeze() stops all frames. PutAway() does that too, with the app in the
    // background. LoseConnection() closes the connection and prevents a new one for this time. Die() ends the
    // process at once.
    void Freeze(double seconds);
    void PutAway(double seconds);
    void LoseConnection(double seconds);
    void LogInAgain(); // puts the phone away until the server disconnects it
    [[noreturn]] void Die();
    // Ends the program and starts it again: the owner's function begins once more, with `isRestarted` set.
    [[noreturn]] void Restart();
    const bool isRestarted;

    // Waits until all phones have called this. Then gives their clocks the same values, and the random
    // generators of phones and server the same seeds, whatever has happened before.
    void Synchronise();

    // The functions of the test's players can synchronise with each other: Signal() publishes a text, and
    // HasSignal() returns whether any phone has published it since the test began.
    void Signal(std::string_view word);
    bool HasSignal(std::string_view word) const;
    int Matches() const; // the number of matches on the server

    // Whether the player searches or fights, and the members of their party: once as the phone has it, and
    // once as the server has it. StateOnServer() is empty while the player isn't logged in. The two should
    // differ only while messages are on their way.
    std::string StateOnPhone();
    std::string StateOnServer() const;

    Log::Capture log;

private:
    friend class Phones;
    PersonsPhone(SharedState& shared, bool isRestarted);
    void AwaitFrame();
    void Frame();
    void LogIn();
    bool HasNoFailures() const;
    [[noreturn]] void End();

    SharedState& shared;
    const int failuresBefore;
    double lastFrame = 0.0;
    MatchRunner runner;

public:
    World& world = runner.world;
    UIManager& ui = UIManager::Instance();
    PlayerManager& store = PlayerManager::Instance();
    GameManager& match = GameManager::Instance();
    Person person{world, Person::By::Finger};
    Viewer viewer{world, [this] {
                      const double before = Now();
                      AwaitFrame();
                      return Now() - before;
                  }};
};

class Phones {
public:
    // The server has shorter waiting times than the real one. `change` may change more of its settings.
    explicit Phones(const std::function<void(Settings&)>& change = {});

    // Runs one phone for each function. They are in the lobby and logged in at first. `longest` is the limit
    // in simulated seconds.
    void Play(const std::vector<std::function<void(PersonsPhone&)>>& owners, double longest = 3600.0);

    float delay = 0.0f; // seconds that each message takes, in either direction
    // Runs the phones one after the other instead of in parallel, so that their messages always reach the
    // server in the same order.
    bool areInTurn = false;

private:
    Settings settings;
};
