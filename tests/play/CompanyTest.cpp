// Two to six players at one screen, with pads and the halves of a keyboard, and sometimes touches. Half of
// the tries begin with the first start of a new installation. After a minute of random input, the players
// press what the screen asks for. They must get into a match in which each of them controls one fighter. Then
// they take turns: each must be able to press the buttons that lead to the match's end and into the next
// match without the others. Pads are disconnected and connected meanwhile. When a menu opens during a fight,
// the players' fight input goes on for a moment. It must not close the menu.
#include "app/MatchRunner.h"
#include "core/EnumExt.h"
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "engine/data/Log.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "engine/input/TextInput.h"
#include "fighters/Player.h"
#include "input/FingerEmulator.h"
#include "input/InputJoyStick.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "input/TouchButtons.h"
#include "online/ConfigDyncmicClient.h"
#include "online/ServerConfig.h"
#include "settings/GameOptions.h"
#include "settings/SettingsManager.h"
#include "tests/Content.h"
#include "tests/play/FirstStart.h"
#include "tests/play/Monkey.h"
#include "tests/play/RandomFightInput.h"
#include "tests/play/Tries.h"
#include "throwables/ChoisePowerUp.h"
#include "ui/framework/MenuType.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/InputCancasRoot.h"
#include "ui/screens/UIMenuOptions.h"
#include "ui/screens/UIMenuRoundEnd.h"
#include "ui/widgets/UIButton.h"

namespace {

using ReadyState = UILobbyPlayer::ReadyState;

constexpr Person::Keys LeftHalf{Key::A, Key::W, Key::D, Key::S, Key::Space, Key::Backspace};
constexpr Person::Keys RightHalf{Key::Left, Key::Up, Key::Right, Key::Down, Key::RightShift, Key::Keypad0};

struct Friend {
    Person person;
    int pad = 0;      // 0: none
    int half = 0;     // category of the input maps for their half of the keyboard; 0: none
    int fighter = -1; // playerID of their fighter; -1: not known yet
};

class Company {
public:
    explicit Company(int withSeed) : random(withSeed), seed(withSeed)
    {
        GameOptions& options = SettingsManager::Instance().GameOptions;
        const bool isNew = random.Range(0, 2) == 0;
        if (!isNew) {
            options.teachMode = options.showButtonHints = false;
            StoredSettings::SetInt("freeGetCharacter", seed % 2);
            for (int i = 0; i < 20; ++i) // either all fighters are free, or only six
                ConfigDyncmicClient::ins.AdConfig.emplace_back().num = i < 6 || seed % 4 == 0 ? 0 : 2;
        }
        world.Get<FingerEmulator>();
        monkey.avoided = {"Keys", "Restore", "Shared"}; // with changed keys the players couldn't join
        const int pads = random.Range(1, 7), halves = pads > 3 ? 0 : random.Range(pads == 1, 3);
        options.secondKeyboardAllowed = halves > 0;
        if (seed % 5 == 0) // the lobby is already open when the pads are connected
            OpenLobby();
        for (int pad = 1; pad <= pads; ++pad) {
            PlugIn(pad);
            friends.push_back({Person(world, Person::By::Pad, pad), pad, 0});
        }
        for (int half = 0; half < halves; ++half)
            friends.push_back({Person(world, half == 0 ? LeftHalf : RightHalf), 0,
                               half == 0 ? SettingsManager::Input_MapID_Keyboard_One
                                         : SettingsManager::Input_MapID_Keyboard_Two});
        if (seed % 5 != 0)
            OpenLobby();
        if (isNew) {
            BeginFirstStart(random.Range(0, 4) > 0);
            world.Run(1.0);
        }
    }

    std::string Play()
    {
        for (const double end = world.clock.real + 60.0; world.clock.real < end && trouble.empty();) {
            PressAnything();
            CheckMatch();
        }
        for (const Friend& each : friends)
            if (each.pad != 0)
                PlugIn(each.pad);
        SettingsManager::Instance().LoadDefaultKeyBindings(); // random input may have changed them
        ui.GetMenu<UIMenuOptions>(MenuType::Options)->OnChangeSharedKeyboard(friends.back().pad == 0);
        for (UILobbyPlayer* slot : lobby->uiPlayers) // with changed keys a player may have joined twice
            if (slot->inputPlayer && std::none_of(friends.begin(), friends.end(), [&](const Friend& one) {
                    return HasDeviceOf(*slot->inputPlayer, one);
                }))
                slot->Reset();
        for (int i = 0; i < 2; ++i) { // leaves a match, also one that is just about to begin
            if (!game.players.empty())
                ui.QuitMatch(true, 0);
            world.Run(3.0);
        }
        for (const double end = world.clock.real + 180.0; trouble.empty() && !IsPlaying();) {
            if (world.clock.real > end)
                return "the players did not get into a match:\n" + Situation();
            DoAsShown();
            if (IsPlaying())
                world.Run(1.0); // there may be instructions first
        }
        CheckMatch();
        const bool padsReturnSoon = seed % 2 == 0;
        for (const auto& step :
             {&Company::CheckAllControls, &Company::FightOn, &Company::CheckAllControls,
              &Company::DisconnectPads, padsReturnSoon ? &Company::ReconnectPads : &Company::FinishMatch,
              padsReturnSoon ? &Company::FinishMatch : &Company::ReconnectPads, &Company::CheckAllControls})
            if (trouble.empty())
                (this->*step)();
        return trouble;
    }

private:
    using GameState = GameManager::GameState;

    void OpenLobby()
    {
        ui.PopAllMenus();
        lobby = ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
        lobby->ResetAllPlayers();
        ui.PushMenu(*lobby, true);
        world.Run(0.5);
    }

    Friend& AnyFriend() { return friends[size_t(random.Range(0, int(friends.size())))]; }

    void PlugIn(int pad) { input.PadConnected(pad, "pad", "A pad", false, std::to_string(pad)); }

    bool IsPlaying() const { return game.gameState == GameState::Playing && ui.IsCurrent(MenuType::Game); }

    void PressAnything()
    {
        const Friend& one = AnyFriend();
        const int choice = random.Range(0, 100);
        if (choice < 2 && one.pad != 0) {
            input.PadDisconnected(one.pad);
            world.Run(random.Range(0.1f, 4.0f));
            PlugIn(one.pad);
        } else if (choice < 8) {
            TapSomething();
        } else {
            constexpr PadButton buttons[] = {PadButton::South, PadButton::South,        PadButton::South,
                                             PadButton::East,  PadButton::Left,         PadButton::Right,
                                             PadButton::Up,    PadButton::Down,         PadButton::Start,
                                             PadButton::North, PadButton::RightShoulder};
            constexpr size_t keyOf[] = {4, 4, 4, 5, 0, 2, 1, 3, 4, 4, 0};
            const size_t which = size_t(random.Range(0, int(std::size(buttons))));
            const auto press = [&](bool isDown) {
                if (one.pad != 0)
                    input.PadButtonChanged(one.pad, buttons[which], isDown);
                else
                    input.KeyChanged((one.half == SettingsManager::Input_MapID_Keyboard_One
                                          ? LeftHalf
                                          : RightHalf)[keyOf[which]],
                                     isDown);
            };
            press(true);
            world.Run(random.Range(0, 20) == 0 ? 1.3 : random.Range(0.02f, 0.2f));
            press(false);
        }
        world.Run(random.Range(0.0f, 0.4f));
        world.Get<Screen>().wantsToQuit = false;
        if (game.gameState == GameState::Playing && random.Range(0, 20) == 0)
            ui.QuitMatch(true, 0);
    }

    void TapSomething()
    {
        const std::vector<Control*> controls = monkey.WithinReach();
        if (controls.empty())
            return;
        const Vec2 at = MiddleOf(*controls[size_t(random.Range(0, int(controls.size())))]);
        world.Get<Touches>().Down(1, at);
        world.Run(0.05);
        world.Get<Touches>().Up(1, at);
    }

    UILobbyPlayer* SlotOf(const Friend& one) const
    {
        for (UILobbyPlayer* slot : lobby->uiPlayers)
            if (slot->inputPlayer && HasDeviceOf(*slot->inputPlayer, one))
                return slot;
        return nullptr;
    }

    static bool HasDeviceOf(InputPlayer& player, const Friend& one)
    {
        if (one.pad != 0)
            return std::find(player.pads.begin(), player.pads.end(), one.pad) != player.pads.end();
        return player.hasKeyboard && player.FindKeyboardMap(one.half)->isEnabled;
    }

    // Makes the input that the current menu asks for, from each player who has to do something.
    void DoAsShown()
    {
        UIMenuBase* menu = ui.GetCurrentMenu();
        if (!menu || game.gameState == GameState::Loading)
            return world.Run(0.2);
        if (menu->MenuID == MenuType::MatchSettings)
            return ChooseRules();
        if (menu->MenuID != MenuType::Lobby) {
            Friend& one = AnyFriend();
            if (menu->MenuID == MenuType::Main && one.person.Press("Play"))
                return;
            if (menu->MenuID == MenuType::Options) // a press there could change the keys
                return void(friends.front().person.GoBack("BTN_BACK"));
            random.Range(0, 2) == 0 ? one.person.Push(Way::None) : void(one.person.GoBack("BTN_BACK"));
            return;
        }
        if (lobby->view == UIMenuLobby::View::Main) {
            Person& one = friends[size_t(seed / 3) % friends.size()].person;
            if (world.Get<TextInput>().IsOn())
                one.GoBack("BTN_BACK"); // somebody has begun to write a name
            else
                one.Press(lobby->fightReady ? "Single" : "Left");
            return world.Run(0.3);
        }
        Friend* leader = nullptr;
        bool areAllReady = true;
        for (Friend& one : friends) {
            UILobbyPlayer* slot = SlotOf(one);
            if (!slot) {
                trouble = "a player has no slot in the lobby:\n" + Situation();
                return;
            }
            if (slot->playerID == 0)
                leader = &one;
            if (slot->playerType == PlayerType::Human && slot->readyState == ReadyState::Ready)
                continue;
            areAllReady = false;
            const bool hadJoined = slot->readyState == ReadyState::Selecting;
            one.person.Push(Way::None);
            if (hadJoined && slot->readyState == ReadyState::Selecting)
                one.person.Push(Way::Left); // the fighter is locked: chooses another one
        }
        if (!areAllReady)
            return;
        if (seed % 2 == 0 && DisconnectSomebodyOnce())
            return;
        if (!leader)
            trouble = "no player has the first slot, which controls the lobby:\n" + Situation();
        else if (lobby->view == UIMenuLobby::View::Characters)
            leader->person.Press("BTN_NEXT");
        else if (lobby->GetNumBotUIPlayers() < std::min(seed % 3, 6 - int(friends.size())))
            leader->person.Press("BTN_ADD");
        else
            leader->person.Press("BTN_READY");
        world.Run(0.2);
    }

    // Disconnects a player's pad for a moment, so that they have to join again. Only does so once, and then
    // returns true.
    bool DisconnectSomebodyOnce()
    {
        if (std::exchange(hasDisconnectedSomebody, true))
            return false;
        const int pad = int(input.Pads().size()); // the last one
        input.PadDisconnected(pad);
        world.Run(0.5);
        if (lobby->GetNumHumanUIPlayers() != int(friends.size()) - 1)
            trouble = "a player whose pad is disconnected keeps their slot:\n" + Situation();
        PlugIn(pad);
        world.Run(2.5);
        return true;
    }

    void ChooseRules()
    {
        Friend* leader = nullptr;
        for (Friend& one : friends)
            if (UILobbyPlayer* slot = SlotOf(one); slot && slot->playerID == 0)
                leader = &one;
        if (!leader) {
            trouble = "no player controls the menu for the rules:\n" + Situation();
            return;
        }
        if (std::any_of(friends.begin(), friends.end(),
                        [this](const Friend& one) { return SlotOf(one)->readyState != ReadyState::Ready; })) {
            leader->person.GoBack("BTN_BACK"); // somebody has to join again
        } else if (DisconnectSomebodyOnce()) {
            return;
        } else if (leader->person.FindControl("ARW_Left")) { // the page where players choose their teams
            for (Friend& one : friends)
                if (&one == leader)
                    one.person.Press("ARW_Left");
                else if (SlotOf(one)->team == Teams::None)
                    one.person.Push(Way::Right);
            world.Run(3.0);
            if (!leader->person.Press("Continue"))
                trouble = "the page for the teams can't be left:\n" + Situation();
        } else if (seed % 3 == 1 && !haveChosenTeams && leader->person.FindControl("Button2")) {
            haveChosenTeams = leader->person.Press("Button2") && leader->person.Press("More");
        } else {
            if (seed % 3 == 2)
                leader->person.Press("Button3");
            if (!leader->person.Press("BTN_Fight"))
                leader->person.GoBack("BTN_BACK"); // from a page of rules
        }
        world.Run(0.5);
    }

    // Checks, at the start of a match, that each player's fighter has a pad or a keyboard that controls it.
    void CheckMatch()
    {
        if (game.gameState != GameState::Playing || std::exchange(wasPlaying, true)) {
            wasPlaying = game.gameState == GameState::Playing;
            return;
        }
        for (const Player* player : game.players) {
            const auto* controller = player->Get<LocalController>();
            const InputPlayer* device = controller ? controller->inputPlayer() : nullptr;
            if (controller && controller->IsEnabled() &&
                (!device || (device->pads.empty() && !device->hasKeyboard)))
                trouble = fmt::format("fighter {} has no input device:\n{}", player->playerID, Situation());
        }
    }

    // Returns the fight input for the player's device. In some tries, the first fighter is controlled by
    // touch instead.
    RandomFightInput FightInputOf(const Friend& one)
    {
        using enum Key;
        static constexpr std::array<Key, RandomFightInput::Count> left{A, W, D, S, Space, J, K, P},
            right{Key::Left, Up, Key::Right, Down, RightShift, Keypad1, Keypad2, Escape};
        if (one.fighter == 0 && seed % 2 == 0) {
            const Vec2 stick = MiddleOf(InputJoyStick::ins()->gameObject());
            return {
                [this, places = std::array<Vec2, RandomFightInput::Count>{
                           stick - Vec2(90.0f, 0.0f), stick + Vec2(0.0f, 90.0f), stick + Vec2(90.0f, 0.0f),
                           stick - Vec2(0.0f, 90.0f), MiddleOf(InputDash::ins->gameObject()),
                           MiddleOf(InputAttack::ins->gameObject()), MiddleOf(InputThrow::ins->gameObject()),
                           MiddleOf(*InputCancasRoot::Instance()->btnPause)}](size_t control, bool isDown) {
                    Touches& touches = world.Get<Touches>();
                    isDown ? touches.Down(int(control), places[control])
                           : touches.Up(int(control), places[control]);
                }};
        }
        if (one.pad == 0)
            return {[this, &keys = one.half == SettingsManager::Input_MapID_Keyboard_One ? left : right](
                        size_t control, bool isDown) { input.KeyChanged(keys[control], isDown); }};
        return {[this, pad = one.pad](size_t control, bool isDown) {
            using enum PadButton;
            constexpr PadButton buttons[] = {
                PadButton::Left, PadButton::Up, PadButton::Right, PadButton::Down, South, West, East, Start};
            input.PadButtonChanged(pad, buttons[control], isDown);
        }};
    }

    void Protect(bool isProtected)
    {
        for (Player* player : game.players)
            player->SetIsInvulnerable(isProtected);
    }

    // Fights for at least 40 seconds, and closes the menus that open in that time.
    void FightOn()
    {
        for (const Friend& one : friends)
            fightInputs.push_back(FightInputOf(one));
        Protect(false);
        MenuType last = MenuType::Pause;
        const double end = world.clock.real + 40.0;
        while (trouble.empty() && (world.clock.real < end || last == MenuType::Pause)) {
            const UIMenuBase* menu = FightUntilMenuOpens();
            if (trouble.empty())
                PressButtonOf(last = menu->MenuID);
        }
        const auto isNext = [&] {
            if (ui.IsMenu(ui.FindMenu(MenuType::MatchEnd))) // that round was the last one
                PressButtonOf(MenuType::MatchEnd);
            return IsPlaying();
        };
        if (!Until(isNext) && trouble.empty())
            trouble = "the next round has not begun:\n" + Situation();
        Protect(true);
    }

    // Fights until a menu has been open for half a second, and returns it. The scores must have been open for
    // four seconds, as their button appears late. Only a player who has pressed Pause stops earlier.
    const UIMenuBase* FightUntilMenuOpens()
    {
        constexpr double soon = 0.5, atScores = 4.0;
        const UIMenuBase* seen = nullptr;
        double openedAt = 0.0, asksAt = world.clock.real + random.Range(0.5f, 8.0f);
        const auto since = [&] { return world.clock.real - openedAt; };
        while (trouble.empty() &&
               (!seen || since() < (seen->MenuID == MenuType::RoundEnd ? atScores : soon))) {
            RandomFightInput& one = fightInputs[size_t(random.Range(0, int(fightInputs.size())))];
            if (world.clock.real > asksAt && (!seen || (since() < soon && !one.awaitsPause))) {
                // Another player may want a pause, too, or the first press was ignored.
                asksAt += random.Range(0.1f, 2.0f);
                one.AskForPause();
            }
            Fight();
            const UIMenuBase* menu = world.Get<Selection>().HasMenu() ? ui.GetCurrentMenu() : nullptr;
            if (menu && menu->MenuID == MenuType::Lobby)
                trouble = "the lobby is open, though no player has left the match:\n" + Situation();
            else if (seen && menu != seen && since() < soon)
                trouble =
                    fmt::format("{} was closed within half a second:\n", NameOf(seen->MenuID)) + Situation();
            if (std::exchange(seen, menu) != menu)
                openedAt = world.clock.real;
        }
        ReleaseAllInput();
        return seen;
    }

    void Fight()
    {
        for (RandomFightInput& each : fightInputs)
            each.Fight(random);
        world.Run(1.0 / 60.0);
    }

    void ReleaseAllInput()
    {
        for (RandomFightInput& each : fightInputs)
            each.ReleaseAll();
        world.Run(0.3);
    }

    void PressButtonOf(MenuType menu)
    {
        const auto* scores = ui.GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd);
        if (menu == MenuType::RoundEnd) // the fight input may have closed them already
            Until([&] { return !ui.IsCurrent(menu) || scores->continueButton->IsUsable(); });
        if (menu != MenuType::RoundEnd || ui.IsCurrent(menu))
            PressInTurn(menu, menu == MenuType::MatchEnd                              ? "Rematch"
                              : menu == MenuType::Pause || menu == MenuType::RoundEnd ? "Continue"
                                                                                      : "BTN_Continue");
    }

    void DisconnectPads()
    {
        for (const Friend& one : friends)
            if (one.pad != 0 && lostPads.size() < 2) {
                input.PadDisconnected(one.pad);
                lostPads.push_back(one.pad);
                EndPause();
            }
    }

    // Connects the pads again, in reverse order.
    void ReconnectPads()
    {
        while (!lostPads.empty()) {
            PlugIn(lostPads.back());
            lostPads.pop_back();
            EndPause();
        }
    }

    // Checks that the match is paused after a pad was connected or disconnected, and continues it.
    void EndPause()
    {
        for (const double end = world.clock.real + 0.5; world.clock.real < end;)
            Fight();
        ReleaseAllInput();
        if (trouble.empty() && !ui.IsMenu(ui.FindMenu(MenuType::Pause)))
            trouble = "the match isn't paused after a pad was connected or disconnected:\n" + Situation();
        world.Run(2.0); // menus ignore keys and pads while the banner about the pad is shown
        PressInTurn(MenuType::Pause, "Continue");
        world.Run(0.5);
    }

    // Ends the match and begins the next one.
    void FinishMatch()
    {
        ConfigDyncmicClient::ins.ShowPowerUpCardTime = 1;
        ServerConfig::ins.mTeachLevel = true;                      // only then the scores offer powerup cards
        SettingsManager::Instance().GameOptions.teachMode = false; // or the lesson would begin again
        game.EndRound(true);
        PressInTurn(MenuType::RoundEnd, "Continue");
        ChoosePowerupCard();
        Scoreboard::Instance().matchWinners = {SettingsManager::Instance().teamMatch ? 1 : 0};
        game.EndRound(true);
        PressInTurn(MenuType::RoundEnd, "Continue");
        ServerConfig::ins.mTeachLevel = false;
        PressInTurn(MenuType::MatchEnd, "Rematch");
        if (!Until([&] { return IsPlaying(); }))
            trouble = "the next match has not begun:\n" + Situation();
    }

    void ChoosePowerupCard()
    {
        const ChoisePowerUp& cards = *ui.GetMenu<UIMenuRoundEnd>(MenuType::RoundEnd)->powerUpCard;
        Until([&] { return cards.canBeSelect; });
        Person& person = NextPerson();
        for (const auto& [card, name] : {std::pair(2, "Third"), std::pair(0, "First")}) {
            person.Press(name);
            if (trouble.empty() && cards.finallyPowerUp != cards.playerPowerUps[card])
                trouble =
                    fmt::format("turn {}: the {} powerup card can't be chosen:\n{}", turn, name, Situation());
        }
        const PowerupType chosen = cards.finallyPowerUp;
        if (!Until([&] { return IsPlaying(); }) ||
            !EnumExt::HasPowerup(game.players[0]->activePowerup, chosen))
            trouble = "the fighter hasn't got the chosen powerup:\n" + Situation();
    }

    template <class Condition>
    bool Until(Condition isDone)
    {
        for (const double end = world.clock.real + 60.0; !isDone() && trouble.empty(); world.Run(0.1))
            if (world.clock.real > end)
                return false;
        return true;
    }

    Person& NextPerson()
    {
        const size_t next = size_t(++turn) % (friends.size() + 1);
        if (next == friends.size())
            return fingers;
        const bool isLost = std::find(lostPads.begin(), lostPads.end(), friends[next].pad) != lostPads.end();
        return isLost ? NextPerson() : friends[next].person;
    }

    // Lets the next player in turn press the button, without help from the others.
    void PressInTurn(MenuType menu, std::string_view button)
    {
        Person& person = NextPerson();
        const auto isDue = [&] {
            const Control* control = ui.IsCurrent(menu) ? person.FindControl(button) : nullptr;
            return control && control->IsUsable();
        };
        const auto isDueAtLast = [&] {
            if (ui.IsCurrent(MenuType::Unlocked))
                person.Press("BTN_Continue");
            return isDue();
        };
        if (!Until(isDueAtLast))
            trouble = fmt::format("the button {} can't be pressed yet:\n{}", button, Situation());
        // The first press only shows the focus.
        const int presses = world.Get<Selection>().ShowsFocus() ? 1 : 2;
        for (int i = 0; i < presses && isDue(); ++i) {
            person.Press(button);
            world.Run(0.5);
        }
        if (trouble.empty() && isDue())
            trouble = fmt::format("turn {}: pressing {} has no effect:\n{}", turn, button, Situation());
    }

    void CheckAllControls()
    {
        Protect(true); // so that the round doesn't end before all are checked
        for (Friend& each : friends)
            if (trouble.empty())
                CheckControls(each);
    }

    void CheckControls(Friend& one)
    {
        const UILobbyPlayer* slot = SlotOf(one);
        if (slot && one.fighter < 0)
            one.fighter = slot->playerID;
        int moved = -1;
        const auto walk = [&](bool isDown) {
            if (one.pad != 0)
                input.PadAxisChanged(one.pad, PadAxis::LeftX, isDown ? 1.0f : 0.0f);
            else
                input.KeyChanged(one.half == SettingsManager::Input_MapID_Keyboard_One ? Key::D : Key::Right,
                                 isDown);
            world.Run(0.05);
        };
        walk(true);
        int count = 0;
        bool hasFallen = false;
        for (const Player* player : game.players) {
            hasFallen |= player->playerID == one.fighter && !player->IsAlive();
            if (player->Get<LocalController>() && player->playerInput->inputMove.x > 0.5f) {
                moved = player->playerID;
                ++count;
            }
        }
        walk(false);
        if (!hasFallen && (count != 1 || one.fighter != moved))
            trouble =
                fmt::format("pad {}, keyboard half {}: controls {} fighters, the last one {}, instead of "
                            "only {}:\n{}",
                            one.pad, one.half, count, moved, one.fighter, Situation());
    }

    std::string Situation() const
    {
        const UIMenuBase* menu = ui.GetCurrentMenu();
        const GameObject* focus = world.Get<Selection>().Selected();
        std::string text =
            fmt::format("  state {} menu {} view {} focus {} keys {} remote {}\n", int(game.gameState),
                        menu ? NameOf(menu->MenuID) : "-", int(lobby->view), focus ? focus->Name() : "-",
                        world.Get<Selection>().AcceptsKeys(), ServerConfig::ins.mRemoteMode);
        for (const UILobbyPlayer* slot : lobby->uiPlayers)
            text += fmt::format("  slot {} active {} missing {} state {} type {} device {} cell {} team {} "
                                "pads {} keyboard {}\n",
                                slot->playerID, slot->gameObject().IsActive(),
                                slot->inputPlayer && slot->inputPlayer->lostPad, int(slot->readyState),
                                int(slot->playerType), int(slot->inputDevice),
                                slot->currentGridCell ? slot->currentGridCell->index : -1, slot->team,
                                slot->inputPlayer ? slot->inputPlayer->pads.size() : 0,
                                slot->inputPlayer && slot->inputPlayer->hasKeyboard);
        return text;
    }

    StoredFiles::TemporaryStorage stored;
    MatchRunner runner;
    World& world = runner.world;
    GameManager& game = runner.Game();
    UIManager& ui = UIManager::Instance();
    InputMapping& input = world.Get<InputMapping>();
    Random random;
    Monkey monkey{world, 1, [](double) {}}; // only used to find what a finger can press
    UIMenuLobby* lobby = nullptr;
    std::vector<Friend> friends;
    std::vector<RandomFightInput> fightInputs; // of each friend
    Person fingers{world, Person::By::Finger};
    int turn = 0;
    std::vector<int> lostPads;
    const int seed;
    bool wasPlaying = false, haveChosenTeams = false, hasDisconnectedSomebody = false;
    std::string trouble;
};

} // namespace

TEST(Company, ReachesAMatchInWhichEachPlayerControlsAFighter)
{
    UseGameContent();
    Log::SetMinimumLevel(Log::Level::Error);
    PlayTries(9, [](int seed) {
        if (seed % 7 == 0)
            Template::Remove("DonutChar"); // as if the archive was damaged
        return Company(seed).Play();
    });
    Log::SetMinimumLevel(Log::Level::Info);
}
