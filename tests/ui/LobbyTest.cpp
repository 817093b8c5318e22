// The lobby: its views, the slots of the players and bots, unlocks, and the rooms for online matches.
#include "core/Roster.h"
#include "engine/animation/Animator.h"
#include "engine/data/ContentSources.h"
#include "engine/data/StoredFiles.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/ui/Selection.h"
#include "engine/ui/TextField.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/ClientMsgListener.h"
#include "online/ConfigDyncmicClient.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConfig.h"
#include "protocol/messages/AccountMessages.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/SocialMessages.h"
#include "protocol/ServerEnums.h"
#include "services/voice/VoiceChatController.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "tests/play/Viewer.h"
#include "tests/ui/MenuFaults.h"
#include "tests/ui/MenuStage.h"
#include "tools/art/SvgDrawer.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuMatchSettings.h"
#include "ui/widgets/ButtonPrompt.h"
#include "ui/widgets/MicrophoneAndVoice.h"
#include "ui/widgets/UIDotNavigation.h"
#include "ui/widgets/UIRankLevel.h"

#include <fstream>

namespace {

using ReadyState = UILobbyPlayer::ReadyState;
using View = UIMenuLobby::View;

struct Lobby : ScriptedMatch {
    UIManager& ui = UIManager::Instance();
    InputMapping& input = world.Get<InputMapping>();
    Viewer viewer{world};
    UIMenuLobby* lobby = nullptr;

    // Three characters are free, and each other one costs two adverts. The free gift has already been taken.
    void SetUp() override
    {
        for (std::string_view key : {"LastChoisedCharacterIndex", "Milk", "Donut", "Cake"})
            StoredSettings::Remove(key);
        StoredSettings::SetInt("freeGetCharacter", 1);
        auto& config = ConfigDyncmicClient::ins = {};
        for (int i = 0; i < 20; ++i)
            config.AdConfig.emplace_back().num = i < 3 ? 0 : 2;
        ui.PopAllMenus();
        lobby = ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
        ui.PushMenu(*lobby, true);
        Run(0.1);
    }

    const UILobbyPlayer& Own() const { return *lobby->uiPlayers[0]; }

    void Tap(std::string_view path)
    {
        GameObject* button = ui.GetCurrentMenu()->gameObject().Find(path);
        ASSERT_TRUE(button && button->IsActive()) << path;
        const UIRect& rect = *button->Get<UIRect>();
        Vec2 middle = rect.LocalToScreen(rect.LocalArea().Middle());
        world.Get<Touches>().Down(1, middle);
        Run(0.05);
        world.Get<Touches>().Up(1, middle);
        Run(0.3);
    }
    void Press(Key key)
    {
        input.KeyChanged(key, true);
        Run(0.05);
        input.KeyChanged(key, false);
        Run(0.3);
    }
    void Press(PadButton button)
    {
        input.PadButtonChanged(1, button, true);
        Run(0.05);
        input.PadButtonChanged(1, button, false);
        Run(0.3);
    }
    void ExpectMatchOf(size_t fighters, CharacterType own)
    {
        RunTo(GameState::Playing);
        ASSERT_EQ(game.players.size(), fighters);
        EXPECT_TRUE(game.players[0]->isLocalHuman);
        EXPECT_EQ(game.players[0]->character->characterType, own);
        for (size_t i = 1; i < fighters; ++i)
            EXPECT_TRUE(game.players[i]->Get<PlayerAI>());
    }
};

TEST_F(Lobby, AMatchCanBeStartedByTouch)
{
    EXPECT_TRUE(Own().character);
    Tap("Wrapper/Main/Right");
    Tap("Wrapper/Main/Single");
    Tap("Wrapper/SinglePlay/Grid/CharacterGridCell2");
    Tap("Wrapper/BTN_NEXT");
    Tap("Wrapper/Bots/BTN_ADD");
    Tap("Wrapper/Bots/BTN_ADD");
    EXPECT_EQ(lobby->uiPlayers[1]->characterOffset->LocalScale(), Own().characterOffset->LocalScale());
    Tap("Wrapper/Bots/Difficulty/BTN_DIFF3");
    EXPECT_EQ(settings.botDifficulty, BotDifficulty::hard);
    Tap("Wrapper/BTN_READY");
    Tap("Wrapper/BTN_Fight");
    ExpectMatchOf(3, CharacterType::Banana);

    ui.QuitMatch(true, 0);
    Run(1.0);
    EXPECT_EQ(lobby->view, View::Main);
    EXPECT_EQ(lobby->GetNumBotUIPlayers(), 0);
    EXPECT_EQ(Own().character->characterType, CharacterType::Banana);
    EXPECT_TRUE(lobby->fightReady);
}

TEST_F(Lobby, AMatchCanBeStartedByKeyboard)
{
    Press(Key::Return); // shows the focus
    Press(Key::Return);
    EXPECT_EQ(lobby->view, View::Characters);
    Press(Key::Right);
    EXPECT_EQ(lobby->characterIndex, 1);
    Press(Key::Return); // ready
    Press(Key::Return); // next
    EXPECT_EQ(lobby->view, View::Bots);
    Press(Key::Escape); // back to the main view; then to the bots again
    EXPECT_EQ(lobby->view, View::Main);
    Press(Key::Return);
    Press(Key::Space);
    Press(Key::Space);
    EXPECT_EQ(lobby->view, View::Bots);
    while (world.Get<Selection>().Selected()->Name() != "BTN_ADD")
        Press(Key::Right);
    Press(Key::Return);
    Press(Key::Return);
    EXPECT_EQ(lobby->GetNumBotUIPlayers(), 2) << "the focus must stay on the button that adds bots";
    for (int i = 0; i < 3 && world.Get<Selection>().Selected()->Name() != "BTN_READY"; ++i)
        Press(Key::Down);
    Press(Key::Return);
    EXPECT_TRUE(ui.IsCurrent(MenuType::MatchSettings));
    for (bool hidesLobby : {false, true}) {
        Press(Key::Escape); // one step back, not two
        EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
        EXPECT_EQ(lobby->view, View::Bots) << hidesLobby;
        if (!hidesLobby)
            ui.PushMenu(*ui.GetMenu(MenuType::MatchSettings), true);
        Run(0.1);
    }
    Press(Key::Return);
    Press(Key::Return); // fight
    ExpectMatchOf(3, CharacterType::Avocado);
}

// While the player moves through the grid with keys, no button may have the focus: a focus on the back button
// would suggest that the next press leaves the page.
TEST_F(Lobby, ToastsFocusNoButtonWhileKeysMoveThroughTheGrid)
{
    Press(Key::Return);
    Press(Key::Return);
    ASSERT_EQ(lobby->view, View::Characters);
    ui.ShowToast(ToastType::InviteGame, "Join us?", 1.0f); // this toast has buttons, the next one has none
    Run(2.0);
    ASSERT_FALSE(world.Get<Selection>().Selected());
    ui.ShowToast(ToastType::Tips2, "Somebody is here", 3.0f);
    Run(0.1);
    EXPECT_FALSE(world.Get<Selection>().Selected());
}

// The player may press a key in the same frame in which the toast disappears.
TEST_F(Lobby, AKeyPressedAsAToastClosesConfirmsTheCharacter)
{
    Press(Key::Return);
    Press(Key::Return);
    Press(Key::Right);
    ui.ShowToast(ToastType::InviteGame, "Join us?", 1.0f);
    RunUntil([&] { return ui.IsCurrent(MenuType::Lobby); });
    Press(Key::Return);
    EXPECT_EQ(lobby->view, View::Characters);
    EXPECT_EQ(Own().readyState, ReadyState::Ready);
}

// Uses only the D-pad and one button.
TEST_F(Lobby, ACharacterIsUnlockedAndAMatchStartedByGamepad)
{
    input.PadConnected(1, "first", "First pad", false);
    viewer.pad = 1;
    Viewer::OpenNetworks();
    Run(3.0);
    ui.AssignAllPlayersToEventSystem();
    Press(PadButton::South);
    Press(PadButton::South);
    EXPECT_EQ(lobby->view, View::Characters);
    for (int i = 0; i < 3; ++i)
        Press(PadButton::Right);
    EXPECT_EQ(Own().character->characterType, CharacterType::Milk);
    // Refused, as it is locked: the next press would start the advert that unlocks it.
    Press(PadButton::South);
    EXPECT_EQ(Own().readyState, ReadyState::Selecting);
    Press(PadButton::Right); // instead, the player selects another character
    EXPECT_EQ(lobby->characterIndex, 4);
    EXPECT_FALSE(world.Get<Selection>().Selected());
    Press(PadButton::Left);
    Press(PadButton::South);
    EXPECT_EQ(lobby->characterIndex, 3);
    Press(PadButton::South);
    EXPECT_EQ(lobby->ADCount->text, "1/2");
    Viewer::AwaitAdverts();
    Press(PadButton::South);
    EXPECT_TRUE(Roster::Instance().IsCharacterUnlocked(CharacterType::Milk));
    EXPECT_TRUE(ui.IsCurrent(MenuType::Unlocked));
    Run(2.0); // first, the unlocked character is shown
    Press(PadButton::South);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    Press(PadButton::South); // next
    EXPECT_EQ(lobby->view, View::Bots);
    Press(PadButton::South);
    EXPECT_EQ(lobby->GetNumBotUIPlayers(), 1);

    // Holding the pad's button also opens the next page, and only once.
    for (int i = 0; i < 3 && world.Get<Selection>().Selected() != lobby->readyBtn; ++i)
        Press(PadButton::Down);
    input.PadButtonChanged(1, PadButton::South, true);
    Run(1.5);
    input.PadButtonChanged(1, PadButton::South, false);
    Run(0.3);
    Press(PadButton::South); // fight
    ExpectMatchOf(2, CharacterType::Milk);
}

TEST_F(Lobby, TheReadyPromptIsHiddenForLockedCharacters)
{
    lobby->OnClickToOpenSingleMode();
    for (int pad : {1, 2})
        input.PadConnected(pad, "pad", "A pad", false);
    Run(3.0);
    UILobbyPlayer& guest = *lobby->uiPlayers[1];
    const GameObject& button = guest.readyPrompt->Get<ButtonPrompt>()->glyph->gameObject();
    guest.setSelect(12, false); // locked
    EXPECT_FALSE(button.IsActive());
    guest.setSelect(2, false);
    EXPECT_TRUE(button.IsActive());
    guest.setPlayerReady(false);
    EXPECT_FALSE(button.IsActive());
}

TEST_F(Lobby, FriendsSeeTheButtonsThatChangeTheirHatIfTheyHaveOne)
{
    lobby->OnClickToOpenSingleMode();
    for (int pad : {1, 2})
        input.PadConnected(pad, "pad", "A pad", false);
    Run(3.0);
    UILobbyPlayer& guest = *lobby->uiPlayers[1];
    const GameObject& button = *guest.hatNavigation->gameObject().Find("Next");
    guest.setSelect(2, false);
    EXPECT_FALSE(button.IsActive());
    for (UnlockedCharacterHats& each : settings.UnlockedItems.unlockedCharacterHats)
        each.unlockedHats = {int(HatType::None), int(HatType::Chef)};
    guest.setSelect(2, false);
    EXPECT_TRUE(button.IsActive());
    EXPECT_EQ(button.Get<ButtonPrompt>()->glyph->sprite, "pad-right");
    guest.setPlayerReady(false);
    EXPECT_FALSE(button.IsActive());
}

TEST_F(Lobby, TheFirstKeyPressAfterTouchFocusesTheAddBotButton)
{
    Tap("Wrapper/Main/Single");
    Tap("Wrapper/SinglePlay/Grid/CharacterGridCell2");
    Tap("Wrapper/BTN_NEXT");
    Press(Key::Return);
    EXPECT_EQ(world.Get<Selection>().Selected(), lobby->addBtn);
    Press(Key::Return);
    EXPECT_EQ(lobby->GetNumBotUIPlayers(), 1);
}

TEST_F(Lobby, AFigureThatWavedIsStillWhenItIsShownAgain)
{
    Run(1.0);
    UIPlayer& own = *lobby->uiPlayers[0];
    const Template* figure = Roster::Instance().GetCharacterTemplate(own.character->characterType);
    const auto hand = [&] { return own.character->rightHandJoint->LocalPosition().z; };
    const float atRest = hand();
    for (int use = 0; use < 12; ++use) { // uses each copy in the pool twice
        own.SetCharacterModel(figure, 0);
        Run(0.05);
        EXPECT_NEAR(hand(), atRest, 0.2f) << use;
        own.character->anim->SetTrigger("Wave");
        Run(0.2);
        EXPECT_LT(hand(), atRest - 0.8f) << use;
    }
}

TEST_F(Lobby, AConnectedPadDoesntDisableTheKeyboard)
{
    input.PadConnected(1, "pad", "A pad", false);
    Run(3.0);
    Press(Key::Return);
    Press(Key::Return);
    EXPECT_EQ(lobby->view, View::Characters);
    const int before = lobby->characterIndex;
    Press(Key::D);
    EXPECT_EQ(lobby->characterIndex, before + 1);
}

TEST_F(Lobby, APadVibratesOnlyWhileItIsUsed)
{
    int vibrations = 0;
    input.onRumble = [&vibrations](int, float strength) { vibrations += strength > 0.0f; };
    const Finally restore([this] { input.onRumble = nullptr; });
    input.PadConnected(1, "pad", "A pad", true);
    Run(3.0);
    for (Key key : {Key::S, Key::W, Key::S, Key::Return, Key::Return})
        Press(key);
    EXPECT_EQ(lobby->view, View::Characters);
    EXPECT_EQ(vibrations, 0);
    for (PadButton button : {PadButton::Up, PadButton::Down, PadButton::Up})
        Press(button);
    EXPECT_GT(vibrations, 0);
}

TEST_F(Lobby, ChangingTeamsDoesntMoveTheFighterInItsSlot)
{
    const Vec3 place = ToVec3(Own().characterOffset->Get<UIRect>()->position);
    for (int team : {2, 0, 1, 0}) {
        lobby->uiPlayers[0]->SetTeam(team);
        Run(0.3);
        EXPECT_EQ(Own().characterOffset->LocalPosition(), place) << team;
    }
}

TEST_F(Lobby, SeveralPlayersCanJoinAndConfirmAtOnce)
{
    for (int pad : {1, 2, 3})
        input.PadConnected(pad, "pad", "Pad", false);
    Run(4.0); // until the banner about the pads is gone
    const auto press = [&] {
        for (int pad : {2, 3, 1}) {
            input.PadButtonChanged(pad, PadButton::South, true);
            Run(0.05);
            input.PadButtonChanged(pad, PadButton::South, false);
        }
        Run(0.5);
    };
    lobby->OnClickToOpenSingleMode();
    Run(0.5);
    press();
    for (size_t guest : {1, 2})
        EXPECT_EQ(lobby->uiPlayers[guest]->readyState, ReadyState::Selecting) << guest;
    press();
    EXPECT_EQ(lobby->GetNumHumanUIPlayers(), 3);
}

TEST_F(Lobby, TheFirstPlayerGoesOnOnceTheSecondIsReady)
{
    for (int pad : {1, 2})
        input.PadConnected(pad, "pad", "Pad", false);
    Run(4.0);                   // until the banner about the pads is gone
    for (int i = 0; i < 3; ++i) // shows the focus, opens single play, confirms the character
        Press(PadButton::South);
    for (int i = 0; i < 2; ++i) { // the second player joins, then confirms
        for (bool isDown : {true, false}) {
            input.PadButtonChanged(2, PadButton::South, isDown);
            Run(0.4);
        }
        for (int press = 0; press < 2 - i; ++press)
            Press(PadButton::South);
        EXPECT_EQ(lobby->view, i == 0 ? View::Characters : View::Bots);
    }
    EXPECT_EQ(lobby->GetNumHumanUIPlayers(), 2);
    lobby->OnClickToBack();
    EXPECT_EQ(lobby->view, View::Characters);
    EXPECT_EQ(lobby->uiPlayers[1]->readyState, ReadyState::Ready)
        << "the second player must keep their place";
}

TEST_F(Lobby, PartyMembersStayInTheRoomAndReachTheVoiceButtons)
{
    PlayerManager& store = PlayerManager::Instance();
    const Finally restore([&store] { store.teamList.clear(); });
    store.teamList = {{0, 0, C_FriendData{store.roleData.AccountID, "Ann"}, 0}};
    input.PadConnected(1, "pad", "Pad", false);
    Run(4.0); // until the banner about the pad is gone
    lobby->BeginStartMatch(MatchmakingType::Normal, false);
    Run(0.5);
    const auto pressRepeatedly = [&] {
        for (int i = 0; i < 5; ++i)
            Press(PadButton::South);
        EXPECT_TRUE(VoiceChatController::enableSpeaker);
    };
    pressRepeatedly(); // confirms the character; further presses have no effect
    EXPECT_EQ(lobby->view, View::Room);
    lobby->SetRoomState(1); // the party's master starts the search
    Run(0.5);
    pressRepeatedly();
    for (std::string_view name : {"Speaker", "Microphone"}) {
        Press(PadButton::Right);
        ASSERT_TRUE(world.Get<Selection>().Selected());
        EXPECT_EQ(world.Get<Selection>().Selected()->Name(), name);
    }
}

TEST_F(Lobby, ADoublePressTakesOnlyOneStep)
{
    for (int pad : {2, 1}) // pad 1, which presses below, becomes the second player
        input.PadConnected(pad, "pad", "Pad", false);
    Run(4.0); // until the banner about the pads is gone
    lobby->OnClickToOpenSingleMode();
    Run(0.5);
    for (const auto& [button, leadsTo] : {std::pair(PadButton::South, ReadyState::Selecting),
                                          {PadButton::South, ReadyState::Ready},
                                          {PadButton::East, ReadyState::Selecting},
                                          {PadButton::East, ReadyState::Available}}) {
        for (bool isDown : {true, false, true, false}) {
            input.PadButtonChanged(1, button, isDown);
            Run(0.05);
        }
        const UILobbyPlayer& guest = *lobby->uiPlayers[1];
        EXPECT_EQ(guest.readyState, leadsTo);
        const Ref<UICharacterGridCell> before = guest.currentGridCell;
        Press(PadButton::Right);
        EXPECT_EQ(guest.currentGridCell != before, leadsTo == ReadyState::Selecting)
            << "the cursor must move only while the player is selecting";
        Run(0.5);
    }
}

TEST_F(Lobby, HoldingTheButtonWorksRightAfterConfirming)
{
    for (double gap : {0.5, 0.1}) {
        SCOPED_TRACE(gap);
        for (int pad : {2, 1}) // pad 1, which presses below, becomes the second player
            input.PadConnected(pad, "pad", "Pad", false);
        Run(4.0); // until the banner about the pads is gone
        lobby->OnClickToOpenSingleMode();
        Run(0.5);
        lobby->uiPlayers[0]->setPlayerReady(true);
        Press(PadButton::South);
        Run(0.5);
        input.PadButtonChanged(1, PadButton::South, true);
        Run(0.05);
        input.PadButtonChanged(1, PadButton::South, false);
        Run(gap);
        input.PadButtonChanged(1, PadButton::South, true);
        Run(2.0);
        input.PadButtonChanged(1, PadButton::South, false);
        EXPECT_EQ(lobby->uiPlayers[1]->readyState, ReadyState::Ready);
        EXPECT_TRUE(ui.IsCurrent(MenuType::MatchSettings));
        ui.PopAllMenus();
        ui.PushMenu(*lobby, true);
        Run(0.5);
    }
}

TEST_F(Lobby, VibrationStopsWhenHoldingTheButtonIsInterrupted)
{
    float vibration = 0.0f;
    input.onRumble = [&vibration](int pad, float strength) { vibration = pad == 1 ? strength : vibration; };
    const Finally restore([this] { input.onRumble = nullptr; });
    for (int pad : {2, 1}) // pad 1 becomes the second player
        input.PadConnected(pad, "pad", "Pad", true);
    Run(4.0); // until the banner about the pads is gone
    lobby->OnClickToOpenSingleMode();
    Run(0.5);
    lobby->uiPlayers[0]->setPlayerReady(true);
    Press(PadButton::South);
    const std::function<void()> interruptions[]{
        [&] { Press(PadButton::East); }, // the player cancels
        [&] { ui.ShowToast(ToastType::InviteGame, "Join us?", 10.0f); },
        [&] { input.PadDisconnected(2); }, // the other player's pad
    };
    for (const auto& interrupt : interruptions) {
        Run(0.5);
        Press(PadButton::South);
        input.PadButtonChanged(1, PadButton::South, true);
        Run(0.5);
        EXPECT_GT(vibration, 0.0f) << "the pad must vibrate while the button is held";
        interrupt();
        Run(0.1);
        EXPECT_EQ(vibration, 0.0f) << &interrupt - interruptions;
        input.PadButtonChanged(1, PadButton::South, false);
        Run(11.0); // until the invitation is gone, too
    }
}

TEST_F(Lobby, APressRightAfterLosingTheCharacterIsIgnored)
{
    for (int pad : {2, 1}) // pad 1 becomes the second player
        input.PadConnected(pad, "pad", "Pad", false);
    Run(4.0); // until the banner about the pads is gone
    for (bool isGuest : {true, false}) {
        SCOPED_TRACE(isGuest ? "second player" : "first player");
        lobby->OnClickToOpenSingleMode();
        Run(0.5);
        UILobbyPlayer &late = *lobby->uiPlayers[isGuest], &quick = *lobby->uiPlayers[!isGuest];
        const int pad = isGuest ? 1 : 2;
        UILobbyPlayer& guest = *lobby->uiPlayers[1];
        guest.SetReadyState(ReadyState::Selecting);
        guest.SelectGridCell(Own().currentGridCell);
        lobby->OnSlotsChanged();
        Run(0.5);
        ASSERT_EQ(late.currentGridCell, quick.currentGridCell);
        quick.setPlayerReady(true);
        EXPECT_NE(late.currentGridCell, quick.currentGridCell);
        Run(0.1);
        for (ReadyState then : {ReadyState::Selecting, ReadyState::Ready}) {
            input.PadButtonChanged(pad, PadButton::South, true);
            Run(0.05);
            input.PadButtonChanged(pad, PadButton::South, false);
            Run(0.5);
            EXPECT_EQ(late.readyState, then);
        }
        lobby->OnClickToBack();
        Run(0.5);
    }
}

TEST_F(Lobby, ReactsToTouchSoonAfterReturningToTheApp)
{
    Screen& screen = world.Get<Screen>();
    screen.TellBackground(true);
    Run(1.0);
    screen.TellBackground(false);
    Run(0.3);
    Tap("Wrapper/Main/Right");
    EXPECT_EQ(lobby->characterIndex, 1);
}

TEST_F(Lobby, TheKeyboardReplacesADisconnectedPad)
{
    input.PadConnected(1, "pad", "A pad", false);
    lobby->ResetAllPlayers();
    input.PadDisconnected(1);
    Run(3.0); // until the banner about the lost pad is gone
    Press(Key::Right);
    EXPECT_TRUE(world.Get<Selection>().ShowsFocus());
}

TEST_F(Lobby, AKeyboardPlayerStaysWhenAnotherPadDisconnects)
{
    for (int pad : {1, 2, 3})
        input.PadConnected(pad, fmt::format("kind {}", pad), "A pad", false);
    lobby->OnClickToOpenSingleMode();
    input.PadDisconnected(1);
    Run(0.3);
    for (size_t slot : {1, 2})
        lobby->uiPlayers[slot]->setSelect(int(slot), false);
    const int own = Own().currentGridCell->index;
    input.PadDisconnected(3);
    Run(0.3);
    EXPECT_EQ(Own().currentGridCell->index, own);
    EXPECT_TRUE(lobby->uiPlayers[1]->IsJoined());
    EXPECT_FALSE(lobby->uiPlayers[2]->IsJoined());
    input.PadDisconnected(2);
}

TEST_F(Lobby, APadLostWhileTheMatchStartsRemovesNobody)
{
    for (int pad : {1, 2})
        input.PadConnected(pad, fmt::format("kind {}", pad), "A pad", false);
    Run(3.0);
    lobby->OnClickToOpenSingleMode();
    lobby->uiPlayers[1]->setSelect(1, false);
    lobby->uiPlayers[1]->setPlayerReady(true);
    lobby->onClickNextStep();
    lobby->OnClickReady();
    Run(0.3);
    ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings)->OnClickToFight();
    Run(0.2);
    input.PadDisconnected(2);
    RunUntil([this] { return !game.players.empty(); });
    EXPECT_EQ(game.players.size(), 2u);
}

TEST_F(Lobby, TheBackPromptShowsTheButtonOfTheDeviceInUse)
{
    const GameObject& hint = *lobby->gameObject().Find("Wrapper/Main/BTN_BACK/Prompt");
    input.PadConnected(1, "pad", "A pad", false);
    Run(3.0);
    Press(Key::Right);
    EXPECT_TRUE(hint.Find("Key")->IsActive());
    Press(PadButton::Right);
    EXPECT_TRUE(hint.Find("Glyph")->IsActive());
}

// The party started a match while the player watched the adverts.
TEST_F(Lobby, CharactersUnlockedDuringAMatchAreShownAfterIt)
{
    lobby->OnClickToOpenSingleMode();
    lobby->onClickNextStep();
    lobby->OnClickAdd();
    ui.WaitForMatchStartThenClose(nullptr, false);
    const auto watch = [&](int character) {
        for (int advert = 0; advert < 2; ++advert) {
            lobby->PlayAdvertisementSuccessOK(character);
            Run(0.15);
        }
    };
    watch(4); // while the match is being created
    ExpectMatchOf(2, Own().character->characterType);
    watch(3);
    Run(0.2);
    EXPECT_FALSE(ui.IsCurrent(MenuType::Unlocked));
    EXPECT_TRUE(Roster::Instance().IsCharacterUnlocked(CharacterType::Milk));

    ui.QuitMatch(false, 0);
    for (int gift = 0; gift < 2; ++gift) {
        Run(0.5);
        ASSERT_TRUE(ui.IsCurrent(MenuType::Unlocked)) << gift;
        ui.GetCurrentMenu()->UIResponse_Close();
    }
    Run(0.5);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
}

TEST_F(Lobby, OpeningTheLobbyUnlocksTheCharactersOfTheRank)
{
    auto& config = ConfigDyncmicClient::ins;
    config.RankConfig.resize(3);
    for (int level = 0; level < 3; ++level)
        config.RankConfig[size_t(level)].preScore = level * 100;
    config.AdConfig[9] = {"", 2, 2};
    config.AdConfig[10] = {"", 2, 3};
    StoredSettings::Remove("Bacon");
    PlayerManager::Instance().roleData.rankScore = 250;
    ui.PopAllMenus();
    ui.PushMenu(*lobby, true);
    EXPECT_TRUE(UIMenuLobby::IsGridCellUnlocked(*lobby->GetAvailableGridCell(9)));
    EXPECT_FALSE(UIMenuLobby::IsGridCellUnlocked(*lobby->GetAvailableGridCell(10)));
    PlayerManager::Instance().roleData.rankScore = 0;
}

TEST_F(Lobby, ALateLoginUnlocksCharactersWonInRankedMatches)
{
    ConfigDyncmicClient::ins.AdConfig[5] = {"", 1, 3};
    lobby->setCharacterIndex(5, true);
    EXPECT_TRUE(lobby->WhatIsShown().lockTips);
    PlayerManager::Instance().roleData.RankFininshCount = 3;
    MsgListener::SendMessage(ListenerType::G2C_SyncPlayerData, G2C_SyncPlayerData());
    EXPECT_TRUE(lobby->WhatIsShown().readyMark)
        << "an unlocked character must be confirmed while it is selected";
}

TEST_F(Lobby, TheSameCharactersAreFreeWithoutAServer)
{
    settings.UnlockedItems.nolockedCharacters.clear();
    std::ifstream file(FindContentFolder() / "server/ClientDynamicConfig.json");
    ASSERT_TRUE(ConfigDyncmicClient::Read(std::string(std::istreambuf_iterator<char>(file), {})));
    const std::vector<AdConfig> shipped = std::exchange(ConfigDyncmicClient::ins.AdConfig, {});
    ui.PopAllMenus();
    ui.PushMenu(*lobby, true);
    for (int i = 0; i < int(shipped.size()); ++i)
        EXPECT_EQ(UIMenuLobby::IsGridCellUnlocked(*lobby->GetAvailableGridCell(i)),
                  shipped[size_t(i)].num == 0)
            << shipped[size_t(i)].name;
}

// Adverts that were watched earlier unlock nothing until the configuration arrives, which may be late.
TEST_F(Lobby, CharactersUnlockAsTheConfigurationRequires)
{
    StoredSettings::SetInt("Milk", 1);
    settings.UnlockedItems.nolockedCharacters.clear();
    auto& config = ConfigDyncmicClient::ins;
    config.AdConfig[4].num = 0;
    const std::vector<AdConfig> ways = std::exchange(config.AdConfig, {});
    ui.PopAllMenus();
    ui.PushMenu(*lobby, true);
    lobby->setCharacterIndex(4, true);
    const auto isWon = [&](int index) {
        return UIMenuLobby::IsGridCellUnlocked(*lobby->GetAvailableGridCell(index));
    };
    EXPECT_FALSE(isWon(4));
    EXPECT_FALSE(isWon(3));
    ui.PushMenu(*ui.GetMenu(MenuType::Friend), true);
    config.AdConfig = ways;
    ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
    ui.PopMenu(true);
    EXPECT_TRUE(isWon(4)) << "this character is free";
    EXPECT_FALSE(isWon(3)) << "this character costs two adverts";
    EXPECT_TRUE(lobby->WhatIsShown().readyMark)
        << "an unlocked character must be confirmed while it is selected";
    config.AdConfig.resize(3);
    ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
    EXPECT_TRUE(isWon(3)) << "characters that the configuration doesn't list cost one advert";
    EXPECT_FALSE(lobby->rankLevel->gameObject().IsActive());
    config.RankConfig.resize(2);
    ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
    EXPECT_TRUE(lobby->rankLevel->gameObject().IsActive())
        << "the rank must be shown once ranks are configured";
}

TEST_F(Lobby, TheFocusReturnsToTheSameButtonAfterAnotherMenu)
{
    Person keys(world, Person::By::Keys);
    for (const char* name : {"Friends", "Head", "Options", "Hats"}) {
        ASSERT_TRUE(keys.Press(name));
        Run(0.5);
        ASSERT_FALSE(ui.IsCurrent(MenuType::Lobby)) << name;
        ASSERT_TRUE(keys.GoBack("BTN_BACK"));
        Run(0.5);
        ASSERT_TRUE(ui.IsCurrent(MenuType::Lobby)) << name;
        const GameObject* focus = world.Get<Selection>().Selected();
        EXPECT_EQ(focus ? focus->Name() : "nowhere", name);
    }
    ConfigDyncmicClient::ins.isOpenTimeLimtGame = true;
    lobby->RefreshView();
    world.Get<Selection>().Select(lobby->matchBtn);
    lobby->BeginStartMatch(MatchmakingType::Normal, false);
    Run(0.5);
    ASSERT_TRUE(keys.GoBack("Back"));
    EXPECT_EQ(world.Get<Selection>().Selected(), lobby->matchBtn);
}

TEST_F(Lobby, ALateLoginDoesntReplaceANameBeingTyped)
{
    for (const auto& [end, name] : {std::pair(Key::Return, "Cleo"), {Key::Escape, "Theo"}}) {
        lobby->nameInput->SetText("");
        lobby->nameInput->BeginEdit();
        world.Get<TextInput>().Type("Cle");
        Run(0.1);
        ClientMsgListener::SendMessage(ClientListenerType::ChangeName, std::string("Theo"));
        world.Get<TextInput>().Type("o");
        world.Get<TextInput>().Press(end);
        Run(0.1);
        EXPECT_EQ(PlayerManager::Instance().roleData.Name, name);
        EXPECT_EQ(lobby->nameInput->text, name);
    }
}

TEST_F(Lobby, SelectsTheCharacterOfTheLastRun)
{
    lobby->setCharacterIndex(2, true);
    ui.PopAllMenus();
    lobby->characterIndex = lobby->currentIndex = 0;
    lobby->fightReady = false;
    ui.PushMenu(*lobby, true);
    Run(0.1);
    EXPECT_EQ(lobby->currentIndex, 2);
    EXPECT_TRUE(lobby->fightReady);
}

TEST_F(Lobby, KeysCycleThroughTheUnlockedHats)
{
    auto& all = settings.UnlockedItems.unlockedCharacterHats;
    CharacterType own = Own().character->characterType;
    auto& hats = std::find_if(all.begin(), all.end(), [&](auto& record) {
                     return record.characterType == own;
                 })->unlockedHats;
    hats = {int(HatType::None), int(HatType::Chef), int(HatType::Bow)};
    lobby->OnClickToOpenSingleMode();
    const HatType steps[] = {HatType::Chef, HatType::Bow, HatType::None, HatType::Chef};
    for (HatType hat : steps) {
        Press(Key::J);
        EXPECT_EQ(Own().character->equippedHat, hat);
    }
    Press(Key::Q);
    Press(Key::Q);
    EXPECT_EQ(Own().character->equippedHat, HatType::Bow);
    for (HatType hat : {HatType::Chef, HatType::Fez}) { // worn from the wardrobe; the second one was bought
        lobby->WearHat(own, hat);
        EXPECT_EQ(Own().hatNavigation->dots[3]->color.a, 1.0f) << "the worn hat must always have a dot";
        Press(Key::Q);
        EXPECT_EQ(Own().character->equippedHat, HatType::None);
        EXPECT_EQ(Own().hatNavigation->index, 0) << "the dots must show that no hat is worn";
    }
    hats.resize(1);
    Own().character->equippedHat = HatType::None;
    Press(Key::Q);
    EXPECT_EQ(Own().character->equippedHat, HatType::None);
}

TEST_F(Lobby, EachViewShowsWhatBelongsToIt)
{
    using Shown = UIMenuLobby::Shown;
    auto expect = [&](const char* when, auto... flags) {
        Shown wanted;
        ((wanted.*flags = true), ...);
        EXPECT_TRUE(lobby->WhatIsShown() == wanted) << when;
    };
    StoredSettings::Remove("freeGetCharacter");
    expect("a fresh start", &Shown::main, &Shown::readyMark, &Shown::freeOffer);
    lobby->setCharacterIndex(5, true);
    expect("a character that can be taken for free", &Shown::main, &Shown::freeCharacter, &Shown::freeOffer);
    lobby->OnClickToFreeGetCharacter();
    expect("taken, but not shown as unlocked yet", &Shown::main);
    StoredSettings::Remove("freeGetCharacter");
    lobby->setCharacterIndex(9, true);
    expect("a character that costs adverts", &Shown::main, &Shown::advert, &Shown::freeOffer);
    ConfigDyncmicClient::ins.AdConfig[9].typeId = 1;
    expect("a character that costs ranked matches", &Shown::main, &Shown::lockTips, &Shown::freeOffer);

    lobby->OnClickToOpenSingleMode(); // with the confirmed character
    expect("single play, with a free character to take", &Shown::singlePlay, &Shown::picking,
           &Shown::freeOffer, &Shown::next);
    StoredSettings::SetInt("freeGetCharacter", 1);
    expect("single play", &Shown::singlePlay, &Shown::picking, &Shown::next);
    lobby->onClickCharacterGrid(9);
    expect("a locked character in single play", &Shown::singlePlay, &Shown::lockTips);
    lobby->onClickCharacterGrid(1);
    lobby->onClickNextStep();
    expect("no bots", &Shown::singlePlay, &Shown::botPanel);
    lobby->OnClickAdd();
    expect("a bot", &Shown::singlePlay, &Shown::botPanel, &Shown::difficulty, &Shown::ready);
    lobby->Suspend();
    expect("under another menu");
    lobby->Resume();
    expect("back again", &Shown::singlePlay, &Shown::botPanel, &Shown::difficulty, &Shown::ready);
    lobby->OnClickReduce();
    expect("the bot removed", &Shown::singlePlay, &Shown::botPanel);
    lobby->OnClickToBack();
    expect("back", &Shown::main, &Shown::readyMark);

    ConfigDyncmicClient::ins.ADIsOn = false;
    for (CharacterType won : {CharacterType::Chips, CharacterType::Banana}) {
        settings.UnlockedItems.unlockedCharacters = {CharacterType::Chips, won};
        lobby->Resume();
    }
    lobby->setCharacterIndex(2, true);
    expect("without adverts, before the choice is confirmed", &Shown::main, &Shown::confirm);
    lobby->OnClickToSetPlayerReady();
    expect("confirmed", &Shown::main, &Shown::readyMark);
}

// Checks every view of the lobby with its real texts.
TEST_F(Lobby, NothingIsCutOffCoveredOrOutOfReach)
{
    DrawSpritesFrom(FindContentFolder());
    const auto giveAll = [](bool isFree) {
        ConfigDyncmicClient::ins.ADIsOn = !isFree;
        ConfigDyncmicClient::ins.FreeForLimitedTime = isFree;
        ClientMsgListener::SendMessage(ClientListenerType::ChangeConfig);
    };
    const std::pair<const char*, std::function<void()>> views[] = {
        {"main",
         [&] {
             StoredSettings::Remove("freeGetCharacter");
             lobby->setCharacterIndex(0, true);
         }},
        {"free character", [&] { lobby->setCharacterIndex(5, true); }},
        {"free character beside the grid",
         [&] {
             lobby->OnClickToOpenSingleMode();
             lobby->onClickCharacterGrid(5);
         }},
        {"main, after taking the free character",
         [&] {
             StoredSettings::SetInt("freeGetCharacter", 1);
             lobby->OnClickToBack();
         }},
        {"advert", [&] { lobby->setCharacterIndex(9, true); }},
        {"ranked matches", [&] { lobby->setCharacterIndex(10, true); }},
        {"characters", [&] { lobby->OnClickToOpenSingleMode(); }},
        {"advert beside the grid", [&] { lobby->onClickCharacterGrid(9); }},
        {"bots",
         [&] {
             lobby->onClickCharacterGrid(0);
             lobby->onClickNextStep();
             for (int i = 0; i < 5; ++i)
                 lobby->OnClickAdd();
         }},
        {"room", [&] { lobby->BeginStartMatch(MatchmakingType::Normal, false); }},
        {"advert in the room", [&] { lobby->onClickCharacterGrid(9); }},
        {"all characters free for a limited time", [&] { giveAll(true); }},
        {"main, after a room",
         [&] {
             giveAll(false);
             lobby->OnClickToBack();
         }},
    };
    ConfigDyncmicClient::ins.AdConfig[10] = {"", 1, 15};
    std::string language = Localization::CurrentLanguage();
    for (const MenuStage::Shape& shape : MenuStage::shapes) {
        world.Get<Screen>().Resize(shape.size);
        world.Get<Screen>().SetInsets({shape.notch, 0.0f, shape.notch, 0.0f});
        for (const std::string& spoken : Localization::Languages()) {
            Localization::SetLanguage(spoken);
            for (auto& [name, show] : views) {
                show();
                Run(0.5);
                for (const std::string& fault : MenuFaults(lobby->gameObject()))
                    ADD_FAILURE() << name << ", " << shape.name << ", " << spoken << ": " << fault;
            }
        }
    }
    Localization::SetLanguage(language);
}

TEST_F(Lobby, MutingTheSpeakerIsRemembered)
{
    const MicrophoneAndVoice& voice = *lobby->voice;
    EXPECT_FALSE(voice.voiceBtn->IsActive());
    lobby->BeginStartMatch(MatchmakingType::Normal, false);
    Run(0.3);
    Tap("Wrapper/Voice/Speaker");
    EXPECT_TRUE(voice.closeVoice->IsActive());
    EXPECT_FALSE(voice.closeMicrophone->IsActive());
    lobby->OnClickToBack();
    EXPECT_FALSE(voice.voiceBtn->IsActive());

    VoiceChatController::enableSpeaker = true; // as at the start of the next run
    lobby->BeginStartMatch(MatchmakingType::Normal, false);
    EXPECT_TRUE(voice.closeVoice->IsActive());
    Run(0.3);
    Tap("Wrapper/Voice/Speaker");
    EXPECT_FALSE(voice.closeVoice->IsActive());
}

// The server had found a match before it received the cancellation.
TEST_F(Lobby, ASearchCancelledTooLateStillLeadsToTheMatch)
{
    lobby->BeginStartMatch(MatchmakingType::Normal, false);
    GamerInfo me;
    me.Bundle = GamerBundle{7, "Ann", 2, 0};
    Actor_GamerEnterRoom_Ntt room;
    room.MyGamer = me;
    MsgListener::SendMessage(ListenerType::Actor_GamerEnterRoom_Ntt, room);
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt,
                             Actor_SyncGameState_Ntt{{}, int(ServerGameState::ModeVote), 10'000, 0});
    EXPECT_TRUE(ui.IsCurrent(MenuType::MatchSettings));
    EXPECT_EQ(Own().readyState, ReadyState::Ready);
    EXPECT_EQ(Own().currentGridCell->index, 2) << "the character that the server knows must be selected";
    MP2C_Actor_SyncTeam_Ntt teams;
    teams.Team1 = {me.UserID};
    MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncTeam_Ntt, teams);
    EXPECT_EQ(Own().team, Teams::Two);
    PlayerManager::Instance().ClearPlayer();
    ServerConfig::ins = {};
}

// A party member may be looking at other characters when the search starts. They play with the one that they
// have confirmed, which their friends see.
TEST_F(Lobby, StartingTheSearchSelectsTheConfirmedCharacter)
{
    PlayerManager& store = PlayerManager::Instance();
    const Finally restore([&store] { store.teamList.clear(); });
    store.teamList = {{0, 0, C_FriendData{store.roleData.AccountID, "Ann"}, 0}};
    lobby->BeginStartMatch(MatchmakingType::Normal, false);
    Run(0.3);
    const std::function<void()> looks[]{[&] { Press(Key::Right); }, [&] { lobby->onClickCharacterGrid(9); }};
    for (const auto& look : looks) {
        look();
        EXPECT_NE(lobby->characterIndex, lobby->currentIndex);
        lobby->SetRoomState(1); // the party's master starts the search
        EXPECT_EQ(Own().currentGridCell->index, lobby->currentIndex);
        EXPECT_EQ(Own().readyState, ReadyState::Ready);
        lobby->OnClickToBack();
        EXPECT_EQ(lobby->view, View::Waiting) << "only the party's master can cancel the search";
        lobby->SetRoomState(0);
        Run(0.3);
    }
}

TEST_F(Lobby, FriendsInARoomMayPlayTheSameFighter)
{
    lobby->BeginStartMatch(MatchmakingType::Ranked, false);
    const C_MatchGamer partyMember{0, 0, C_FriendData{8, "Ben"}, 0};
    const UICharacterGridCell& shared = *lobby->GetAvailableGridCell(0);
    lobby->InviteFriend(partyMember, true);
    EXPECT_TRUE(shared.outline->IsEnabled()) << "the player has this character, too";
    lobby->LevelRoom(8);
    EXPECT_TRUE(shared.outline->IsEnabled()) << "the player still has this character";
    lobby->InviteFriend(partyMember, true);
    Run(0.3);
    Press(Key::Right);
    Press(Key::Left);
    EXPECT_EQ(Own().currentGridCell->index, 0);
    Press(Key::Right);
    EXPECT_FALSE(shared.outline->IsEnabled()) << "only the friend has this character now";
}

TEST_F(Lobby, EachFriendHasOnePlaceInTheRoomUntilTheyLeave)
{
    lobby->BeginStartMatch(MatchmakingType::Ranked, false);
    const auto join = [this](int64_t account) {
        lobby->InviteFriend(C_MatchGamer{0, 0, C_FriendData{account, "Ben"}, 0}, true);
    };
    const auto friends = [this] {
        return std::count_if(lobby->uiPlayers.begin() + 1, lobby->uiPlayers.end(),
                             [](const UILobbyPlayer* slot) { return slot->gameObject().IsActive(); });
    };
    join(8);
    join(8);
    EXPECT_EQ(friends(), 1);
    join(9);
    EXPECT_EQ(friends(), 2);
    lobby->LevelRoom(8);
    EXPECT_EQ(friends(), 1);
    join(10);
    EXPECT_EQ(friends(), 2);
}

TEST_F(Lobby, ThePartysMasterWaitsForFriendsWhoStillSeeTheLastResults)
{
    PlayerManager& store = PlayerManager::Instance();
    const Finally restore([&store] { store.teamList.clear(); });
    store.teamList = {{0, 1, C_FriendData{store.roleData.AccountID, "Ann"}, 0}};
    lobby->isTeamGameRestart = true;
    lobby->BeginStartMatch(MatchmakingType::Ranked, false);
    for (int back : {0, store.GetTeamCount()}) {
        store.teamMatchEndCount = back;
        Run(0.1);
        EXPECT_EQ(lobby->WhatIsShown().party, back == 0);
    }
}

TEST_F(Lobby, TheInvitationHintIsShownOnlyOnce)
{
    DrawSpritesFrom(FindContentFolder());
    StoredSettings::Remove("ShowfriendInvitationGuide");
    const auto isHintShown = [&](MatchmakingType matchType) {
        lobby->BeginStartMatch(matchType, false);
        Run(0.8);
        return lobby->WhatIsShown().guide;
    };
    EXPECT_FALSE(isHintShown(MatchmakingType::Normal)) << "friends can't be invited to this room";
    EXPECT_TRUE(isHintShown(MatchmakingType::Ranked));
    const std::string language = Localization::CurrentLanguage();
    for (const std::string& spoken : Localization::Languages()) {
        Localization::SetLanguage(spoken);
        Run(0.1);
        EXPECT_EQ(MenuFaults(lobby->gameObject()), std::vector<std::string>()) << spoken;
    }
    Localization::SetLanguage(language);
    EXPECT_FALSE(isHintShown(MatchmakingType::Ranked)) << "the hint must be shown only once";
}

TEST_F(Lobby, BotsAreFiveAtMostAndAllDifferent)
{
    lobby->OnClickToOpenSingleMode();
    lobby->onClickNextStep();
    int figures = ObjectPool::CountAllSpawned();
    for (int i = 0; i < 7; ++i)
        lobby->OnClickAdd();
    EXPECT_EQ(lobby->GetNumBotUIPlayers(), 5);
    std::vector<CharacterType> types;
    for (const UILobbyPlayer* slot : lobby->uiPlayers)
        types.push_back(slot->character->characterType);
    std::sort(types.begin(), types.end());
    EXPECT_EQ(std::unique(types.begin(), types.end()), types.end());
    for (int i = 0; i < 7; ++i)
        lobby->OnClickReduce();
    EXPECT_EQ(lobby->GetNumBotUIPlayers(), 0);
    EXPECT_EQ(ObjectPool::CountAllSpawned(), figures); // the bots' figures went back to the pool
}

TEST_F(Lobby, SixPlayersGoOnWithoutAddingBots)
{
    lobby->OnClickToOpenSingleMode();
    for (int i = 1; i < 6; ++i) {
        UILobbyPlayer& guest = *lobby->uiPlayers[size_t(i)];
        guest.SetReadyState(ReadyState::Selecting);
        guest.setSelect(i, false);
        guest.setPlayerReady(true);
    }
    lobby->onClickNextStep();
    EXPECT_FALSE(lobby->addBtn->IsActive()) << "no slot is free for a bot";
    EXPECT_TRUE(lobby->readyBtn->IsActive());
}

// Bots may use locked characters, so the padlocks are hidden once the players have chosen and add bots.
TEST_F(Lobby, PadlocksShowWhileSomebodyChooses)
{
    const GameObject& padlock = *lobby->GetAvailableGridCell(12)->padlock;
    for (int visit = 0; visit < 2; ++visit) {
        lobby->OnClickToOpenSingleMode();
        EXPECT_TRUE(padlock.IsActive());
        lobby->onClickNextStep();
        lobby->OnClickAdd();
        lobby->OnClickAdd();
        lobby->OnClickReduce();
        EXPECT_FALSE(padlock.IsActive());
        lobby->OnClickToBack();
    }
}

TEST_F(Lobby, ABotGivesItsCharacterToANewPlayer)
{
    lobby->OnClickToOpenSingleMode();
    const auto& cells = lobby->characterGridCells;
    int bots = 0;
    for (int cell : {0, 1, 2})
        if (UICharacterGridCell* free = cells[size_t(cell)]; free != Own().currentGridCell)
            lobby->uiPlayers[size_t(++bots)]->SetBot(free);
    const UICharacterGridCell* forGuest = lobby->MakeRoomForGuest();
    EXPECT_TRUE(UIMenuLobby::IsGridCellUnlocked(*forGuest));
    for (int i = 1; i <= bots; ++i)
        EXPECT_EQ(lobby->uiPlayers[size_t(i)]->currentGridCell->selectionState,
                  UICharacterGridCell::SelectionState::Ready)
            << i;
}

TEST_F(Lobby, BotsLeaveAnUnlockedCharacterToPlayersWhoChoose)
{
    lobby->OnClickToOpenSingleMode();
    const auto& cells = lobby->characterGridCells;
    lobby->uiPlayers[0]->setSelect(0, false);
    lobby->uiPlayers[1]->SetReadyState(ReadyState::Selecting);
    lobby->uiPlayers[1]->setSelect(12, false); // locked
    for (size_t bot : {2, 3})
        lobby->uiPlayers[bot]->SetBot(cells[bot - 1]);
    lobby->uiPlayers[0]->setPlayerReady(false);
    EXPECT_TRUE(std::any_of(cells.begin(), cells.end(), [](const UICharacterGridCell* cell) {
        return UIMenuLobby::IsGridCellAvailable(*cell) && UIMenuLobby::IsGridCellUnlocked(*cell);
    }));
}

TEST_F(Lobby, APlayerWhoJoinsLateLetsAllChooseAgain)
{
    lobby->OnClickToOpenSingleMode();
    lobby->onClickNextStep();
    UILobbyPlayer& late = *lobby->uiPlayers[1];
    late.SetReadyState(ReadyState::Selecting);
    late.setSelect(1, false);
    lobby->OnSlotsChanged();
    late.setPlayerReady(true);
    Run(0.3);
    Tap("Wrapper/SinglePlay/Grid/CharacterGridCell2");
    EXPECT_EQ(Own().currentGridCell->index, 2);
    lobby->uiPlayers[0]->setPlayerReady(true);
    lobby->OnClickReady(); // as after the friend has held the ready button
    lobby->onClickCharacterGrid(0);
    Run(0.3);
    EXPECT_TRUE(ui.IsCurrent(MenuType::MatchSettings));
    EXPECT_EQ(lobby->GetNumHumanUIPlayers(), 2) << "both players must be in the match";
}

TEST_F(Lobby, TeamsAreKeptWhenPadsConnectOrDisconnect)
{
    input.PadConnected(1, "one", "Pad", false);
    input.PadConnected(2, "two", "Pad", false);
    lobby->ResetAllPlayers();
    Run(0.3);
    lobby->OnClickToOpenSingleMode();
    lobby->onClickCharacterGrid(0);
    UILobbyPlayer &first = *lobby->uiPlayers[0], &second = *lobby->uiPlayers[1];
    second.SetReadyState(ReadyState::Selecting);
    second.setSelect(1, false);
    second.setPlayerReady(true);
    lobby->onClickNextStep();
    lobby->OnClickAdd();
    lobby->OnClickAdd();
    lobby->OnClickReady();
    Run(0.3);
    ASSERT_TRUE(ui.IsCurrent(MenuType::MatchSettings));
    SettingsManager::Instance().teamMatch = true;
    ui.GetMenu<UIMenuMatchSettings>(MenuType::MatchSettings)
        ->GoToMatchSettingModule(UIMatchSettingModule::MatchSetting::Rules);
    const auto sides = [this] {
        std::vector<int> all;
        for (const UILobbyPlayer* slot : lobby->uiPlayers)
            if (slot->readyState == ReadyState::Ready)
                all.push_back(slot->team);
        return all;
    };
    for (size_t slot = 0; int team : {1, 2, 2, 1}) // as chosen on the previous page
        lobby->uiPlayers[slot++]->SetTeam(team);
    ASSERT_EQ(sides(), (std::vector{1, 2, 2, 1}));

    input.PadConnected(7, "seven", "Pad", false);
    Run(0.3);
    EXPECT_EQ(sides(), (std::vector{1, 2, 2, 1}));
    input.PadDisconnected(1);
    Run(0.3);
    EXPECT_EQ(first.currentGridCell->index, 1) << "the second player must move to the first slot";
    EXPECT_EQ(sides(), (std::vector{2, 2, 1}));
    for (int full : {Teams::One, Teams::Two}) { // nobody is left in the other team
        for (size_t slot : {0, 2, 3})
            lobby->uiPlayers[slot]->SetTeam(full);
        input.PadConnected(7 + full, "new", "Pad", false);
        Run(0.3);
        const std::vector<int> now = sides();
        EXPECT_EQ(std::count(now.begin(), now.end(), full), 2) << "no team may stay empty";
    }
    for (int pad : {2, 7, 8, 9})
        input.PadDisconnected(pad);
    SettingsManager::Instance().teamMatch = false;
}

TEST_F(Lobby, ThePlayersRulesAreKeptDuringAnOnlineMatch)
{
    settings.LoadModifiedMatchSettings();
    settings.ChangeRules().homingEnabled = false;
    lobby->BeginStartMatch(MatchmakingType::Normal, false);
    MsgListener::SendMessage(ListenerType::Actor_SyncGameState_Ntt,
                             Actor_SyncGameState_Ntt{{}, int(ServerGameState::ModeVote), 10'000, 0});
    EXPECT_TRUE(settings.MatchSettings.homingEnabled) << "online, the same rules apply to everybody";
    world.Get<Screen>().TellBackground(true); // the system may end the app now
    EXPECT_NE(StoredFiles::Read(StoredFiles::Folder() / "modifiers.json")->find("\"homingEnabled\":false"),
              std::string::npos);
    ui.QuitMatch(true, 0);
    EXPECT_FALSE(settings.MatchSettings.homingEnabled);
}

// Other players see the stored hat, in the room and in the match.
TEST_F(Lobby, AHatChosenByKeysIsStored)
{
    auto& all = settings.UnlockedItems.unlockedCharacterHats;
    const CharacterType own = Own().character->characterType;
    std::find_if(all.begin(), all.end(), [&](auto& record) {
        return record.characterType == own;
    })->unlockedHats = {int(HatType::None), int(HatType::Chef)};
    lobby->WearHat(own, HatType::None);
    lobby->BeginStartMatch(MatchmakingType::Normal, false);
    Run(0.3);
    Press(Key::J);
    ASSERT_EQ(Own().character->equippedHat, HatType::Chef);
    EXPECT_EQ(StoredSettings::GetInt(UIPlayer::EquippedHatKey(own)), int(HatType::Chef));
    lobby->WearHat(own, HatType::None);
}

TEST_F(Lobby, AllPlayersCanBeSetBackToChoosing)
{
    lobby->OnClickToOpenSingleMode();
    lobby->onClickCharacterGrid(0);
    lobby->onClickNextStep();
    lobby->OnClickAdd();
    ASSERT_EQ(Own().readyState, ReadyState::Ready);
    ASSERT_EQ(lobby->GetNumBotUIPlayers(), 1);
    EXPECT_EQ(lobby->GetFirstReadyPlayer(), &Own());
    EXPECT_EQ(lobby->GetNumBottableUIPlayers(), 4);
    lobby->UnreadyAllReadyPlayers();
    EXPECT_FALSE(lobby->GetFirstReadyPlayer());
    EXPECT_EQ(lobby->GetNumBottableUIPlayers(), 5);
    EXPECT_EQ(Own().readyState, ReadyState::Selecting);
    EXPECT_TRUE(Own().character);
    EXPECT_EQ(lobby->GetNumBotUIPlayers(), 0);
}

TEST_F(Lobby, FreeKeyboardSlotsBeforeTheFirstPadAreHidden)
{
    using Device = UILobbyPlayer::InputDevice;
    const Device devices[] = {Device::None, Device::Keyboard, Device::KeyboardTwo, Device::Joystick,
                              Device::Keyboard};
    for (size_t i = 1; i < std::size(devices); ++i) {
        lobby->uiPlayers[i]->inputDevice = devices[i];
        lobby->uiPlayers[i]->SetReadyState(ReadyState::Available);
    }
    const int before = lobby->GetNumEnabledUIPlayers();
    lobby->HideExtraKeyboardPlayers();
    EXPECT_EQ(lobby->GetNumEnabledUIPlayers(), before - 2);
    for (size_t i = 1; i < std::size(devices); ++i)
        EXPECT_EQ(lobby->uiPlayers[i]->readyState, i < 3 ? ReadyState::Disabled : ReadyState::Available) << i;
}

TEST_F(Lobby, ASecondKeyboardPlayerCanReplaceABot)
{
    bool& isShared = SettingsManager::Instance().GameOptions.secondKeyboardAllowed;
    const Finally restore([&isShared, before = isShared] { isShared = before; });
    isShared = true;
    lobby->ResetAllPlayers();
    Run(0.3);
    for (Key join : {Key::RightShift, Key::Return}) {
        lobby->OnClickToOpenSingleMode();
        lobby->onClickNextStep();
        for (int i = 0; i < 5; ++i)
            lobby->OnClickAdd();
        Run(0.3); // presses are ignored until the player has had time to see the bots
        Press(join);
        EXPECT_EQ(lobby->GetNumBotUIPlayers(), 4);
        Press(join);
        EXPECT_EQ(lobby->uiPlayers[1]->readyState, ReadyState::Selecting);
        EXPECT_EQ(lobby->view, View::Characters);
        lobby->OnClickToBack();
        Run(0.3);
    }
}

TEST_F(Lobby, TheSecondKeyboardPlayerKeepsTheirKeysWhenAPadConnects)
{
    bool& isShared = SettingsManager::Instance().GameOptions.secondKeyboardAllowed;
    const Finally restore([&isShared, before = isShared] { isShared = before; });
    isShared = true;
    input.PadConnected(1, "pad", "A pad", false);
    input.PadDisconnected(1); // the pad has gone to sleep
    lobby->ResetAllPlayers();
    Run(4.0); // until the banner about the pad is gone
    lobby->OnClickToOpenSingleMode();
    Run(0.3);
    Press(Key::RightShift);
    input.PadConnected(1, "pad", "A pad", false);
    Run(4.0);
    Press(Key::RightShift);
    EXPECT_EQ(lobby->uiPlayers[1]->readyState, ReadyState::Ready);
}

// The option may still be on from when two players had only one gamepad.
TEST_F(Lobby, SixPlayersWithPadsCanJoinEvenIfTheKeyboardIsShared)
{
    bool& isShared = SettingsManager::Instance().GameOptions.secondKeyboardAllowed;
    const Finally restore([&isShared, before = isShared] { isShared = before; });
    isShared = true;
    lobby->ResetAllPlayers();
    for (int pad = 1; pad <= 6; ++pad)
        input.PadConnected(pad, "pad", "Pad", false);
    Run(4.0); // until the banner about the pads is gone
    lobby->OnClickToOpenSingleMode();
    Run(0.3);
    for (int pad = 1; pad <= 6; ++pad) {
        input.PadButtonChanged(pad, PadButton::South, true);
        Run(0.05);
        input.PadButtonChanged(pad, PadButton::South, false);
        Run(0.3);
    }
    for (const UILobbyPlayer* slot : lobby->uiPlayers)
        EXPECT_TRUE(slot->IsJoined()) << slot->playerID;
    EXPECT_TRUE(Own().inputPlayer->hasKeyboard) << "the keyboard must still work in menus";
}

TEST_F(Lobby, AFreePlaceSaysHowToJoin)
{
    auto& options = settings.GameOptions;
    const Finally restore([this, &options, old = options] {
        options = old;
        settings.ApplyKeyBindings();
    });
    options.secondKeyboardAllowed = true;
    const auto prompt = [this](size_t place) {
        const GameObject* shown = lobby->uiPlayers[place]->joinPrompt;
        return shown->IsActive() ? shown->Get<ButtonPrompt>()->keyText->text : "none";
    };
    const auto visit = [&](Key second) {
        lobby->OnClickToBack();
        options.keyboardTwoBindings.Dash = second;
        settings.ApplyKeyBindings();
        lobby->ResetAllPlayers();
        Run(0.3);
        lobby->OnClickToOpenSingleMode();
        Run(0.3);
    };
    for (const auto& [key, name] : {std::pair(Key::RightShift, "R SHIFT"), {Key::J, "J"}}) {
        visit(key);
        EXPECT_EQ(prompt(1), name);
        Press(key);
        EXPECT_EQ(lobby->uiPlayers[1]->readyState, ReadyState::Selecting);
        EXPECT_EQ(prompt(1), "none");
    }

    input.PadConnected(1, "pad", "A pad", false);
    Run(4.0); // until the banner about the pad is gone
    lobby->OnClickToBack();
    Press(PadButton::South);
    lobby->OnClickToOpenSingleMode();
    EXPECT_EQ(prompt(1), "SPACE") << "the first player has the pad, so two others can share the keyboard";
    EXPECT_EQ(prompt(2), "J");
    Press(Key::D);
    EXPECT_TRUE(ButtonPrompt::UsesPad(input.Find(0)))
        << "the first player's prompts must show buttons of the pad";
}

TEST_F(Lobby, FreeSlotsAreHiddenInTheMainView)
{
    const Finally restore([this] { settings.GameOptions.secondKeyboardAllowed = false; });
    settings.GameOptions.secondKeyboardAllowed = true;
    for (int pad : {1, 2, 3, 4})
        input.PadConnected(pad, "pad", "A pad", false);
    Run(4.0); // until the banner about the pads is gone
    lobby->OnClickToOpenSingleMode();
    Run(0.3);
    lobby->OnClickToBack();
    Run(0.3);
    for (size_t place = 1; place < lobby->uiPlayers.size(); ++place)
        EXPECT_FALSE(lobby->uiPlayers[place]->gameObject().IsActive()) << place;
}

TEST_F(Lobby, RepeatedVisitsLeakNoObjectsOrSequences)
{
    auto visit = [&] {
        lobby->OnClickToOpenSingleMode();
        lobby->onClickNextStep();
        lobby->OnClickAdd();
        lobby->OnClickAdd();
        Run(0.3);
        lobby->OnClickToBack();
        Run(0.3);
        lobby->UIResponse_Close();
        Run(0.7);
        EXPECT_TRUE(ui.IsCurrent(MenuType::Main));
        ui.PopAllMenus();
        ui.PushMenu(*lobby, true);
        Run(0.7);
    };
    visit();
    int figures = ObjectPool::CountAllSpawned(), sequences = world.SequenceCount();
    for (int i = 0; i < 30; ++i)
        visit();
    EXPECT_EQ(ObjectPool::CountAllSpawned(), figures);
    EXPECT_EQ(world.SequenceCount(), sequences);
    EXPECT_EQ(ui.GetNumMenusInStack(), 1);
    EXPECT_TRUE(Own().character);
}

TEST_F(Lobby, MovingInTheGridSkipsConfirmedCharacters)
{
    auto next = [&](int from, MoveDirection way) {
        UICharacterGridCell* cell = lobby->GetNextAvailableGridCell(lobby->GetAvailableGridCell(from), way);
        return cell ? cell->index : -1;
    };
    lobby->GetAvailableGridCell(7)->selectionState = UICharacterGridCell::SelectionState::Ready;
    EXPECT_EQ(next(0, MoveDirection::Left), int(Roster::characterLoadTypes().size()) - 1);
    EXPECT_EQ(next(6, MoveDirection::Right), 8);
    EXPECT_EQ(next(1, MoveDirection::Down), 13);
    EXPECT_EQ(next(13, MoveDirection::Up), 1);
    EXPECT_EQ(next(2, MoveDirection::Up), -1);
    EXPECT_EQ(next(13, MoveDirection::Down), -1); // the last row isn't full
    EXPECT_EQ(next(17, MoveDirection::Right), 18);
}

} // namespace
