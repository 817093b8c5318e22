// Several phones and their server in one test. On each phone runs a whole game, in a process of its own; all
// play in step, in the test's time, and as fast as the machine can. Each has an owner who does what a
// function says:
//
//     Phones().Play({[](PersonsPhone& ann) { ASSERT_TRUE(ann.Press("Together")); ... },
//                    [](PersonsPhone& ben) { ASSERT_TRUE(ben.Hears("Hello")); ... }});
//
// What an owner expects, the test expects: a failure on any phone fails it.
#pragma once

#include "app/MatchRunner.h"
#include "core/GameManager.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "online/PlayerManager.h"
#include "server/Settings.h"
#include "tests/play/Person.h"
#include "tests/play/Viewer.h"
#include "ui/framework/MenuType.h"
#include "ui/lobby/UIMenuLobby.h"

struct PhoneSeat;

class PersonsPhone {
public:
    // Lets time go by, until something is so. False: it isn't, after so many seconds.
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

    // By finger, as soon as the button is there.
    bool Press(std::string_view button)
    {
        return Until([&] { return person.Press(button); });
    }
    void Write(std::string_view text); // where he has just pressed
    void OpenRoom();                   // for a match with others, from the lobby
    void Agree();                      // to whatever he is asked next
    void FollowCall();                 // into the party that somebody calls for
    bool Shows(MenuType type) const { return ui.IsCurrent(type); }
    bool IsPlaying() const { return match.gameState == GameState::Playing; }
    UIMenuLobby& Lobby() { return *ui.GetMenu<UIMenuLobby>(MenuType::Lobby); }

    // What befalls phones. Another app takes all of it for a while; its owner looks at something else; it has
    // no line, and gets none for a while; its battery is empty, after which its owner does nothing more.
    void Freeze(double seconds);
    void PutAway(double seconds);
    void LoseLine(double seconds);
    void LogInAnew(); // he was away for too long
    [[noreturn]] void Die();

    // The owners sit in one room.
    void Say(std::string_view word);
    bool Hears(std::string_view word) const;
    int Matches() const; // that their server runs

    // Whether he searches or fights, and with whom: as his phone shows it, and as the server has it, which
    // has nothing while it doesn't know him. They differ only while news is under way.
    std::string Shown();
    std::string Known() const;

    Log::Capture log;

private:
    friend class Phones;
    explicit PersonsPhone(PhoneSeat& seat);
    void AwaitFrame();
    void Frame();
    void LogIn();
    bool IsSound() const;
    [[noreturn]] void End();

    PhoneSeat& seat;
    const int failuresBefore;
    double lastFrame = 0.0;
    std::optional<StoredFiles::ForThisRun> stored{std::in_place};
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
    // Their server asks for less patience than the real one, and then as the test says.
    explicit Phones(const std::function<void(Settings&)>& change = {});

    // Everybody begins in the lobby, logged in.
    void Play(const std::vector<std::function<void(PersonsPhone&)>>& owners, double longest = 3600.0);

    float delay = 0.0f; // seconds that each word takes from a phone to the server, and as many back

private:
    Settings settings;
};
