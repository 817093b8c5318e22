// Players may press twice by mistake, or two of them may press at once. A second press soon after the first
// must not reach a control that has only appeared since. The tests visit all menus, and press each control
// once and twice in forked copies of the game: the results must be the same.
#include "engine/data/StoredSettings.h"
#include "engine/input/TextInput.h"
#include "engine/ui/Button.h"
#include "online/ConfigDyncmicClient.h"
#include "online/LoginHelper.h"
#include "online/PlayerManager.h"
#include "online/ServerConnection.h"
#include "protocol/messages/SocialMessages.h"
#include "settings/GameOptions.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Monkey.h"
#include "tests/play/Tries.h"
#include "ui/framework/MenuType.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/widgets/ButtonPrompt.h"

#include <map>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

enum class Source { Finger, Return, Escape, Pad };
ENUM_NAMES(Source, Finger, Return, Escape, Pad)

// Frames between the two presses. Buttons react to keys after 12 frames. With Busy, the second press comes in
// one long frame, as on a busy machine.
constexpr int Quickly = 2, Slowly = 15, Busy = 3;
constexpr std::tuple<Source, Source, int> Pairs[]{
    {Source::Finger, Source::Finger, Slowly},  {Source::Finger, Source::Pad, Slowly},
    {Source::Return, Source::Finger, Slowly},  {Source::Return, Source::Finger, Quickly},
    {Source::Return, Source::Return, Slowly},  {Source::Escape, Source::Escape, Slowly},
    {Source::Finger, Source::Finger, Busy},    {Source::Escape, Source::Escape, Busy},
    {Source::Finger, Source::Escape, Quickly}, {Source::Escape, Source::Finger, Slowly}};

// Hashes of the controls that have been tried, in memory that all copies of the game share.
struct Known {
    size_t names[1000];
    int count;
};

struct SecondPress : ScriptedMatch {
    void Frames(int count, double seconds = 1.0 / 60.0)
    {
        for (; count > 0; --count)
            world.Frame(seconds);
    }

    // Opens this menu alone, and waits until a press counts for it.
    void Open(MenuType type)
    {
        ui.PopAllMenus();
        ui.PushMenu(*ui.GetMenu(type), true);
        Frames(60);
    }

    static Key KeyOf(Source source) { return source == Source::Return ? Key::Return : Key::Escape; }
    void Press(Source source, Vec2 at, double firstFrame = 1.0 / 60.0)
    {
        for (bool isDown : {true, false}) {
            if (source == Source::Pad)
                input.PadButtonChanged(1, PadButton::South, isDown);
            else if (source != Source::Finger && world.Get<TextInput>().IsOn())
                isDown ? world.Get<TextInput>().Press(KeyOf(source)) : void();
            else if (source != Source::Finger)
                input.KeyChanged(KeyOf(source), isDown);
            else if (isDown)
                touches.Down(0, at);
            else
                touches.Up(0, at);
            Frames(1, isDown ? firstFrame : 1.0 / 60.0);
        }
    }

    // Moves the focus to the control, as arrow keys would.
    void Focus(Control& control)
    {
        for (bool isDown : {true, false}) {
            input.KeyChanged(Key::Down, isDown);
            Frames(1);
        }
        selection.Select(&control.gameObject(), By::Keys);
        Frames(20);
    }

    static std::string TextsOn(const Control& control)
    {
        std::string words = control.gameObject().Name();
        for (const Text* text : control.gameObject().GetAllInChildren<Text>())
            if (!text->GetInParents<ButtonPrompt>()) // they depend on the device that was used last
                words += " " + text->text;
        return words;
    }
    // Names the current page. Menus can have several, which differ in their first control.
    std::string PageName(const std::vector<Control*>& controls) const
    {
        const UIMenuBase* menu = ui.GetCurrentMenu();
        return fmt::format("{} {} ", menu ? NameOf(menu->MenuID) : "None",
                           controls.empty() ? "" : controls[0]->gameObject().Name());
    }
    // Describes the state of the game: the page, the texts on its controls, and the options.
    std::string DescribeState(const std::vector<Control*>& controls) const
    {
        std::string seen = PageName(controls);
        for (const Control* control : controls)
            seen += "\n" + TextsOn(*control);
        return seen + "\n" + WriteValue(settings.GameOptions).ToJson() +
               (world.Get<Screen>().wantsToQuit ? " quits" : "");
    }

    // A forked copy of the game, which sends a text through a pipe and exits. Several can run in parallel.
    struct Copy {
        pid_t process;
        int line;
    };
    template <class Live>
    Copy RunInCopy(Live live)
    {
        int ends[2];
        if (pipe(ends) != 0)
            throw std::runtime_error("The pipe to a copy of the game can't be created");
        std::fflush(stdout);
        const pid_t copy = fork();
        if (copy == 0) {
            live([&](const std::string& text) {
                EXPECT_EQ(write(ends[1], text.data(), text.size()), ssize_t(text.size()));
            });
            std::fflush(stdout);
            _exit(HasFailure());
        }
        close(ends[1]);
        return {copy, ends[0]};
    }
    static std::string ReadResult(Copy copy)
    {
        std::string result;
        char some[4096];
        for (ssize_t count; (count = read(copy.line, some, sizeof some)) > 0;)
            result.append(some, size_t(count));
        close(copy.line);
        int status = 0;
        waitpid(copy.process, &status, 0);
        EXPECT_EQ(status, 0);
        return result;
    }

    // Presses the control once, in a copy that then sends its state. Three digits precede the state: 1 if a
    // second press would have the same effect as the first one, when made by a finger, by the submit key, or
    // by the key that leads back. `way` names the controls pressed so far. If it isn't empty, the copy also
    // tests the controls to which a finger's press has led.
    Copy PressOnce(Control& control, Source source, const std::string& way)
    {
        return RunInCopy([&](auto send) {
            const std::vector<Control*> before = monkey.WithinReach();
            const std::string words = TextsOn(control);
            const Ref<Control> same = control;
            const Vec2 at = PressFirst(control, source);
            Frames(Slowly);
            Settle();
            const bool stays =
                same && same->IsUsable() && (!As<Button>(same.Get()) || TextsOn(*same) == words);
            const std::vector<Control*> now = monkey.WithinReach();
            send(fmt::format("{:d}{:d}{:d}{}", stays && touches.FindAt(at) == same,
                             stays && selection.Selected() == &same->gameObject(), now == before,
                             DescribeState(now)));
            const bool leadsOn = !stays || now.size() > before.size();
            if (!way.empty() && source == Source::Finger && leadsOn && !world.Get<Screen>().wantsToQuit)
                Visit(way);
        });
    }
    Copy PressTwice(Control& control, Source first, Source second, int gap)
    {
        return RunInCopy([&](auto send) {
            const Vec2 at = PressFirst(control, first);
            Frames(gap - 2);
            const double busy = gap == Busy ? 0.8 : 0.0;
            Press(second, at, busy + 1.0 / 60.0);
            Frames(Slowly - gap);
            Settle(busy);
            send(DescribeState(monkey.WithinReach()));
        });
    }
    Vec2 PressFirst(Control& control, Source source)
    {
        if (source != Source::Finger)
            Focus(control);
        const Vec2 at = MiddleOf(control); // the focus may have scrolled it
        Press(source, at);
        return at;
    }
    void Settle(double settled = 0.0)
    {
        Frames(20);
        Frames(20, 0.1 - settled / 20.0);
    }

    void Visit(const std::string& way)
    {
        std::vector<Control*> controls = monkey.WithinReach();
        const std::string page = PageName(controls);
        std::reverse(controls.begin(), controls.end()); // takes the free gift before the buttons that need it
        for (Control* control : controls) {
            std::string name = control->gameObject().Name();
            std::erase_if(name, [](char letter) { return letter >= '0' && letter <= '9'; });
            if (!IsNew(page + name)) // one of several similar controls is enough
                continue;
            std::map<Source, Copy> copies;
            for (Source source : {Source::Finger, Source::Return, Source::Escape})
                copies[source] = PressOnce(*control, source, way + " " + name);
            std::map<Source, std::string> once;
            for (const auto& [source, copy] : copies)
                once[source] = ReadResult(copy);
            std::map<std::tuple<Source, Source, int>, Copy> twice;
            for (const auto& [first, second, gap] : Pairs)
                if (!HasSameEffectAgain(once[first], second))
                    twice[{first, second, gap}] = PressTwice(*control, first, second, gap);
            for (const auto& [pair, copy] : twice) {
                const auto& [first, second, gap] = pair;
                EXPECT_EQ(ReadResult(copy), once[first].substr(3)) << fmt::format(
                    "{} {} by {} and {} after {} frames", way, name, NameOf(first), NameOf(second), gap);
            }
        }
    }
    static bool HasSameEffectAgain(const std::string& once, Source second)
    {
        return once[second == Source::Finger ? 0 : second == Source::Escape ? 2 : 1] == '1';
    }
    // Presses controls once and twice on random pages, with random devices, and with some long frames as on a
    // busy machine. Returns how the results differ, or an empty string.
    std::string PressAnywhere(int seed)
    {
        Random random(seed);
        Monkey wild(world, seed, [&](double seconds) {
            random.Range(0, 10) == 0 ? world.Frame(seconds + 0.5) : world.Run(seconds);
        });
        wild.preferred = {};
        monkey.avoided = {"Key", "Edit"}; // a second press on these has another effect than the first
        for (int step = 0; step < 40; ++step) {
            wild.Act();
            RunUntil([&] { return !monkey.WithinReach().empty(); });
            Frames(30);
            settings.LoadDefaultKeyBindings(); // random input may have changed them
            if (world.Get<Screen>().wantsToQuit || ui.AreKeysForPlay())
                return "";
            const std::vector<Control*> controls = monkey.WithinReach();
            if (controls.empty())
                continue;
            Control& control = *controls[size_t(random.Range(0, int(controls.size())))];
            const Source first = Source(random.Range(0, 3)), second = Source(random.Range(0, 4));
            const int gap = first == Source::Return ? Slowly : random.Range(Quickly, Slowly + 1);
            const std::string once = ReadResult(PressOnce(control, first, ""));
            if (HasSameEffectAgain(once, second) ||
                HasSameEffectAgain(once, Source::Escape)) // the first press has changed nothing
                continue;
            const std::string twice = ReadResult(PressTwice(control, first, second, gap));
            if (twice != once.substr(3))
                return fmt::format("{} by {} and {} after {} frames, step {}\n{}\n--- instead of\n{}",
                                   control.gameObject().Name(), NameOf(first), NameOf(second), gap, step,
                                   twice, once.substr(3));
        }
        return "";
    }

    // Several players choose their fighters, two of them perhaps at one keyboard. If two press at nearly the
    // same time, both presses must count. Pairs of presses whose order matters are skipped. Returns what is
    // wrong, or an empty string.
    std::string PressTogether(int seed)
    {
        struct Push {
            int person;
            int button;
        };
        Random random(seed);
        const bool shareKeys = random.Range(0, 2) == 1;
        const int people = random.Range(2, 5);
        auto& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
        settings.GameOptions.secondKeyboardAllowed = shareKeys;
        lobby.ResetAllPlayers();
        Frames(10);
        for (int person = shareKeys ? 2 : 0; person < people; ++person)
            input.PadConnected(person + 1, "pad", "A pad", false);
        Run(5.0); // until their banners are gone
        lobby.fightReady = true;
        lobby.OnClickToOpenSingleMode();
        Frames(60);
        EXPECT_EQ(lobby.view, UIMenuLobby::View::Characters);

        const auto press = [&](const Push& push) {
            constexpr PadButton buttons[]{PadButton::South, PadButton::East, PadButton::Left,
                                          PadButton::Right, PadButton::Down};
            constexpr Key keys[][5]{{Key::Space, Key::Backspace, Key::A, Key::D, Key::S},
                                    {Key::RightShift, Key::Keypad0, Key::Left, Key::Right, Key::Down}};
            for (bool isDown : {true, false}) {
                if (shareKeys && push.person < 2)
                    input.KeyChanged(keys[push.person][push.button], isDown);
                else
                    input.PadButtonChanged(push.person + 1, buttons[push.button], isDown);
                Frames(1);
            }
        };
        size_t joined = 0;
        const auto result = [&](const Push& first, int gap, const Push& second) {
            return ReadResult(RunInCopy([&](auto send) {
                press(first);
                Frames(gap);
                press(second);
                Frames(60);
                send(DescribeSlots(joined));
            }));
        };
        const auto anything = [&] { return Push{random.Range(0, people), std::max(random.Range(-1, 5), 0)}; };
        for (int step = 0; step < 40; ++step) {
            press(anything());
            Frames(60);
            if (!ui.IsCurrent(MenuType::Lobby) || lobby.view == UIMenuLobby::View::Main)
                break; // in other menus all players share one focus
            const Push first = anything(), second = anything();
            if (first.person == second.person)
                continue;
            joined = 0;
            for (const UILobbyPlayer* slot : lobby.uiPlayers)
                joined |= size_t(slot->IsJoined()) << slot->playerID;
            const std::string apart = result(first, 60, second);
            if (apart != result(second, 60, first))
                continue;
            const int gap = random.Range(0, 15);
            if (const std::string together = result(first, gap, second); together != apart)
                return fmt::format("button {} of player {} and button {} of player {} after {} frames, step "
                                   "{}: {} instead of {}, from {}",
                                   first.button, first.person, second.button, second.person, gap, step,
                                   together, apart, DescribeSlots(joined));
        }
        return "";
    }
    // Describes the menu and the slots of all players. Leaves out the fighters of those who aren't in
    // `joined`: they begin with a random one.
    std::string DescribeSlots(size_t joined) const
    {
        const UIMenuLobby& lobby = *As<UIMenuLobby>(ui.FindMenu(MenuType::Lobby));
        std::string all = fmt::format("{} {}", NameOf(ui.GetCurrentMenu()->MenuID), int(lobby.view));
        for (const UILobbyPlayer* slot : lobby.uiPlayers) {
            const bool isKnown = (joined >> slot->playerID & 1) != 0 && slot->currentGridCell;
            all += fmt::format(" {}:{}", int(slot->readyState), isKnown ? slot->currentGridCell->index : -1);
        }
        return all;
    }

    bool IsNew(const std::string& name)
    {
        const size_t hash = std::hash<std::string>()(name);
        size_t* end = known->names + known->count;
        if (std::find(known->names, end, hash) != end)
            return false;
        *end = hash;
        ++known->count;
        return true;
    }
    // Waits until a control can be pressed, and tries all that can be reached from here.
    void VisitAll(const char* from)
    {
        RunUntil([&] { return !monkey.WithinReach().empty(); });
        Frames(60);
        Visit(from);
    }

    UIManager& ui = UIManager::Instance();
    InputMapping& input = world.Get<InputMapping>();
    Selection& selection = world.Get<Selection>();
    Touches& touches = world.Get<Touches>();
    Monkey monkey{world, 1, [](double) {}};
    Known* known = static_cast<Known*>(
        mmap(nullptr, sizeof(Known), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
};

TEST_F(SecondPress, DoesNotReachControlsThatAppearedAfterTheFirst)
{
    input.PadConnected(1, "pad", "A pad", false);
    Run(5.0); // until its banner is gone
    ConfigDyncmicClient& config = ConfigDyncmicClient::ins = {};
    config.isOpenTimeLimtGame = true;
    for (int day = 0; day < 7; ++day)
        config.TimeLimtGame += fmt::format("{}|0|24#", day);
    ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
    LoginHelper::gate = std::make_shared<ServerConnection>();
    PlayerManager& people = PlayerManager::Instance();
    people.roleData.AccountID = 7;
    people.friendIdolsData = {{10, "Ann", 100}, {11, "Ben", 100}};

    settings.GameOptions.teachMode = false;
    ui.PopAllMenus();
    ui.PushMenu(*ui.GetMenu(MenuType::Main), true);
    VisitAll("Main");

    MatchPlan plan;
    plan.hasHuman = true;
    plan.menus = MatchPlan::Menus::manual;
    Begin(plan);
    ui.Pause(nullptr);
    VisitAll("Pause");
    ui.ClosePause();
    scores.GetMatchScore(0).Points = settings.matchScoreGoal - 1;
    for (int victim : {1, 2, 3})
        Kill(0, victim);
    VisitAll("RoundEnd");
    EXPECT_TRUE(Person(world, Person::By::Finger).Press("Continue"));
    RunUntil([&] { return ui.IsCurrent(MenuType::MatchEnd); });
    ServerConfig::ins.mRemoteMode = true; // as after an online match: "Rematch" searches for the next one
    VisitAll("MatchEnd");
    EXPECT_GT(known->count, 90);
    people.roleData = {};
    people.friendIdolsData.clear();
    config = {};
    ServerConfig::ins = {};
}

TEST_F(SecondPress, DoesNotReachNewControlsOnRandomPages)
{
    input.PadConnected(1, "pad", "A pad", false);
    Run(5.0); // until its banner is gone
    settings.GameOptions.teachMode = false;
    Open(MenuType::Lobby);
    PlayTries(6, [this](int seed) { return PressAnywhere(seed); });
}

TEST_F(SecondPress, ByAnotherPlayerCountsToo)
{
    StoredSettings::SetInt("freeGetCharacter", 1); // the free fighter has already been taken
    settings.GameOptions.teachMode = false;
    Open(MenuType::Lobby);
    PlayTries(6, [this](int seed) { return PressTogether(seed); });
}

TEST_F(SecondPress, DoesNotReachNewControlsWhileADirectionKeyIsHeld)
{
    Open(MenuType::Main);
    input.KeyChanged(Key::W, true);
    Frames(10, 0.2); // such long frames repeat the direction each time
    for (int press = 0; press < 2; ++press) {
        Press(Source::Return, {}, 0.2);
        Frames(Slowly - 2);
    }
    Frames(10, 0.2);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_EQ(ui.GetMenu<UIMenuLobby>(MenuType::Lobby)->view, UIMenuLobby::View::Main)
        << "the second press must not reach the lobby";
}

TEST_F(SecondPress, CountsOnControlsThatStayAndReplacesADelayedKeyPress)
{
    auto& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
    Open(MenuType::Lobby);
    const int before = lobby.characterIndex;
    for (int taps = 0; taps < 5; ++taps)
        Press(Source::Finger, MiddleOf(*lobby.mainView->Find("Right")));
    EXPECT_EQ(lobby.characterIndex, before + 5);

    Focus(*lobby.mainView->Find("Friends")->Get<Control>());
    Press(Source::Return, {});
    Frames(4);
    Press(Source::Finger, MiddleOf(*lobby.mainView->Find("Options")));
    Frames(60);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Options));
    EXPECT_EQ(ui.FindMenu(MenuType::Friend), nullptr) << "only the touched menu must open";
}

} // namespace
