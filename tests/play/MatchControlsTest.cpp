// The controls of a match: by touch with two thumbs, as on a phone, and by keys and pads.
#include "app/MatchRunner.h"
#include "bots/PlayerAI.h"
#include "core/GameManager.h"
#include "engine/data/Random.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Touches.h"
#include "fighters/characters/Character.h"
#include "fighters/Emoji.h"
#include "fighters/Player.h"
#include "fighters/PlayerMarkers.h"
#include "input/InputJoyStick.h"
#include "input/LocalController.h"
#include "input/PlayerInput.h"
#include "input/TouchButtons.h"
#include "tests/Content.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UIManager.h"
#include "ui/screens/InputCancasRoot.h"
#include "ui/screens/UIMenuPause.h"
#include "ui/widgets/MicrophoneAndVoice.h"

#include <gtest/gtest.h>

namespace {

struct MatchControls : testing::Test {
    std::unique_ptr<MatchRunner> match;
    Touches* touches = nullptr;
    InputMapping* input = nullptr;
    Player* me = nullptr;

    void SetUp() override
    {
        UseGameContent();
        match = std::make_unique<MatchRunner>();
        touches = &match->world.Get<Touches>();
        input = &match->world.Get<InputMapping>();
        Begin();
    }
    void Begin()
    {
        MatchPlan plan;
        plan.fighters = 2;
        plan.hasHuman = true;
        plan.level = "Chopping_Board";
        plan.difficulty = BotDifficulty::easy;
        match->Begin(plan);
        for (int i = 0; i < 3000 && match->Game().gameState != GameState::Playing; ++i)
            match->Frame();
        ASSERT_EQ(match->Game().gameState, GameState::Playing);
        for (PlayerAI* bot : match->world.FindAll<PlayerAI>())
            bot->SetEnabled(false);
        me = &match->Game().getMyPlayer();
        Run(0.3);
    }
    void Run(double seconds)
    {
        for (int i = 0; i < int(seconds * 60.0); ++i)
            match->Frame();
    }
    // Holds a button for one frame.
    template <class Press>
    void Tap(Press press)
    {
        press(true);
        match->Frame();
        press(false);
    }
    void Press(int pad, PadButton button)
    {
        input->PadButtonChanged(pad, button, true);
        Run(0.1);
        input->PadButtonChanged(pad, button, false);
    }
    // Connects two pads. The second one takes over the bot. Returns the bot's fighter.
    Player& AddSecondPlayer()
    {
        Player& guest = *match->Game().players[1];
        guest.Get<PlayerAI>()->SetEnabled(true);
        for (int pad : {7, 8})
            input->PadConnected(pad, "pad", "Pad", false);
        Run(4.0);                // until their banner is gone
        for (int pad : {7, 8}) { // the first one ends the pause, the second one joins
            Press(pad, PadButton::Start);
            Run(0.5);
        }
        EXPECT_TRUE(guest.Get<LocalController>());
        return guest;
    }
    // Returns how far the fighter gets towards the middle in 0.4 seconds. `hold` gets the direction, 1 or -1,
    // and then 0 to let go.
    template <class Hold>
    float Walk(Hold hold)
    {
        float before = me->Position().x, way = before < 0.0f ? 1.0f : -1.0f;
        hold(way);
        Run(0.4);
        hold(0.0f);
        return (me->Position().x - before) * way;
    }
    static Vec2 PlaceOf(const Component* widget)
    {
        const UIRect& rect = *widget->Get<UIRect>();
        return rect.LocalToScreen(rect.LocalArea().Middle());
    }
};

} // namespace

TEST_F(MatchControls, FighterWalksAndThrowsAtTheSameTime)
{
    ASSERT_TRUE(InputJoyStick::ins());
    Vec2 stick = PlaceOf(InputJoyStick::ins());
    float before = me->Position().x;
    float way = before < 0.0f ? 1.0f : -1.0f; // towards the middle
    touches->Down(1, stick);
    touches->Move(1, stick + Vec2(way * 300.0f, 0.0f)); // far outside the ring, where the thumb still steers
    Run(0.4);
    EXPECT_GT((me->Position().x - before) * way, 2.0f);

    // A short tap throws at once, a longer one aims first. The other thumb goes on walking.
    for (int frames : {0, 1, 18}) {
        me->Init(Player::Entry::Round);
        me->SetHasDiscs(1);
        Run(0.5);
        touches->Down(2, PlaceOf(InputThrow::ins));
        for (int i = 0; i < frames; ++i)
            match->Frame();
        EXPECT_EQ(me->IsAiming(), frames > 1) << frames;
        EXPECT_FLOAT_EQ(me->playerInput->inputMove.x, way) << frames;
        touches->Up(2, PlaceOf(InputThrow::ins) + Vec2(0.0f, 200.0f));
        Run(0.3);
        EXPECT_EQ(me->thrownDiscs.size(), 1u) << frames;
        EXPECT_FALSE(me->IsAiming()) << frames;
    }

    touches->Up(1, stick);
    Run(0.4);
    float rest = me->Position().x;
    Run(0.3);
    EXPECT_NEAR(me->Position().x, rest, 0.3f);
}

TEST_F(MatchControls, CancelledTouchWhileAimingThrowsNoDisc)
{
    for (bool isCutShort : {false, true}) { // whether a fall, for example, has already stopped the aim
        me->Init(Player::Entry::Round);
        me->SetHasDiscs(1);
        Run(0.5);
        touches->Down(2, PlaceOf(InputThrow::ins));
        Run(0.3);
        ASSERT_TRUE(me->IsAiming());
        if (isCutShort)
            me->StopAiming();
        touches->CancelAll();
        Run(0.1);
        EXPECT_FALSE(me->IsAiming());
        EXPECT_EQ(me->HasDiscs(), 1);
        int throws = me->metadata.Throws;
        touches->Down(2, PlaceOf(InputThrow::ins));
        match->Frame();
        touches->Up(2, PlaceOf(InputThrow::ins));
        Run(0.1);
        EXPECT_EQ(me->metadata.Throws, throws + 1);
    }
}

TEST_F(MatchControls, DashPressedShortlyBeforeItsCooldownEndsStillCounts)
{
    Vec2 button = PlaceOf(InputDash::ins);
    auto dash = [&](bool down) { down ? touches->Down(1, button) : touches->Up(1, button); };
    Tap(dash);
    int frames = 0;
    for (Run(0.1); !me->canDash; ++frames)
        match->Frame();

    struct {
        double early;
        bool isPaused; // right after the second press
        int dashes;
    } table[] = {{0.2, false, 2}, {0.3, false, 1}, {0.2, true, 1}};
    for (auto& row : table) {
        Run(1.0);
        int before = me->metadata.Dashes;
        Tap(dash);
        Run(0.1 + frames / 60.0 - row.early);
        ASSERT_FALSE(me->canDash);
        Tap(dash);
        match->Frame();
        if (row.isPaused) {
            InputCancasRoot::Instance()->onClickPause();
            Run(0.5);
            UIManager::Instance().GetMenu<UIMenuPause>(MenuType::Pause)->UIResponse_Continue();
        }
        Run(0.5);
        EXPECT_EQ(me->metadata.Dashes - before, row.dashes) << row.early << " " << row.isPaused;
    }
}

TEST_F(MatchControls, ShortPressOfSeveralFramesCausesOneAction)
{
    auto press = [&](const Component* button, double seconds) {
        touches->Down(1, PlaceOf(button));
        Run(seconds);
        touches->Up(1, PlaceOf(button));
        Run(0.1);
    };
    struct {
        double seconds;
        int dashes, fastDashes; // with the powerup for speed
    } table[] = {{0.2, 1, 1}, {0.5, 2, 3}};
    for (bool isFast : {false, true}) {
        if (isFast)
            me->StartPowerup(PowerupType::MoveFaster);
        for (auto& row : table) {
            me->SetPosition2D({-9.0f, 0.0f});
            me->RotateSnapTo({1.0f, 0.0f});
            const int before = me->metadata.Dashes;
            press(InputDash::ins, row.seconds);
            Run(0.5);
            EXPECT_EQ(me->metadata.Dashes - before, isFast ? row.fastDashes : row.dashes) << row.seconds;
        }
    }
    press(InputAttack::ins, 0.5);
    Run(0.2);
    EXPECT_FALSE(me->IsAttacking()); // no second attack after the release

    me->SetPosition2D({-9.0f, 0.0f});
    me->StartPowerup(PowerupType::TeleportDisc);
    me->SetHasDiscs(2);
    Run(1.0);
    press(InputAttack::ins, 0.1); // uses only one of the two discs, so the other can be thrown
    press(InputThrow::ins, 0.05);
    EXPECT_EQ(me->metadata.Throws, 1);
    Run(0.4);
    const int before = me->metadata.Dashes;
    press(InputDash::ins, 0.1); // teleports to the disc, without a dash from there
    EXPECT_EQ(me->metadata.Teleports, 1);
    EXPECT_EQ(me->metadata.Dashes, before);
}

TEST_F(MatchControls, KeysAndPadsControlTheFighterLikeTouches)
{
    input->PadConnected(7, "pad", "Pad", false);
    match->Frame();
    EXPECT_EQ(match->Game().gameState, GameState::Paused);
    auto start = [&](bool down) { input->PadButtonChanged(7, PadButton::Start, down); };
    auto play = [&] {
        Tap(start);
        Run(0.5); // letting go of the button does not pause again
        return match->Game().gameState == GameState::Playing;
    };
    ASSERT_TRUE(play());
    Tap(start);
    Run(0.5);
    EXPECT_EQ(match->Game().gameState, GameState::Paused);
    ASSERT_TRUE(play());

    EXPECT_GT(Walk([&](float way) { input->PadAxisChanged(7, PadAxis::LeftX, way); }), 2.0f);
    EXPECT_GT(Walk([&](float way) {
                  input->KeyChanged(Key::D, way > 0.0f);
                  input->KeyChanged(Key::A, way < 0.0f);
              }),
              2.0f);

    struct {
        Key key;
        PadButton button;
        std::function<bool()> isDone;
    } table[] = {{Key::Space, PadButton::South, [&] { return me->IsDashing(); }},
                 {Key::J, PadButton::West, [&] { return me->IsAttacking(); }},
                 {Key::K, PadButton::East, [&] { return !me->thrownDiscs.empty(); }}};
    for (auto& row : table) {
        for (bool isPad : {false, true}) {
            me->Init(Player::Entry::Round);
            me->SetHasDiscs(1);
            Run(1.0);
            ASSERT_FALSE(row.isDone());
            auto press = [&](bool down) {
                isPad ? input->PadButtonChanged(7, row.button, down) : input->KeyChanged(row.key, down);
            };
            bool isDone = false;
            press(true);
            for (int i = 0; i < 30; ++i, match->Frame()) {
                if (i == 20)
                    press(false);
                isDone |= row.isDone();
            }
            EXPECT_TRUE(isDone) << int(row.key) << (isPad ? " on a pad" : "");
        }
    }
}

TEST_F(MatchControls, ButtonReleasedAndPressedInOneFrameThrowsTwice)
{
    for (bool isKey : {false, true}) {
        me->Init(Player::Entry::Round);
        me->SetHasDiscs(2);
        Run(1.0);
        const int before = me->metadata.Throws;
        const auto press = [&](bool down) {
            if (isKey)
                input->KeyChanged(Key::K, down);
            else if (down)
                touches->Down(1, PlaceOf(InputThrow::ins));
            else
                touches->Up(1, PlaceOf(InputThrow::ins));
        };
        press(true);
        for (int thrown : {1, 2}) {
            Run(0.3);
            press(false);
            if (thrown == 1)
                press(true);
            Run(0.1);
            EXPECT_EQ(me->metadata.Throws - before, thrown) << isKey;
        }
        Run(0.5);
    }
}

TEST_F(MatchControls, HeldStickStillWorksAfterAPauseAndInTheNextRound)
{
    Vec2 stick = PlaceOf(InputJoyStick::ins());
    touches->Down(1, stick);
    touches->Move(1, stick + Vec2(0.0f, 100.0f));
    match->Frame();
    GameManager& game = match->Game();
    for (bool isPaused : {true, false}) {
        if (isPaused) {
            UIManager::Instance().Pause(nullptr);
            Run(0.5);
            UIManager::Instance().PopMenu(true);
            UIManager::Instance().Unpause();
        } else {
            game.EndRound(false);
            Run(0.5);
            for (int i = 0; i < 3000 && game.gameState != GameState::Playing; ++i)
                match->Frame();
        }
        Run(0.2);
        EXPECT_EQ(game.gameState, GameState::Playing);
        EXPECT_FLOAT_EQ(me->playerInput->inputMove.y, 1.0f) << (isPaused ? "after a pause" : "next round");
    }
}

TEST_F(MatchControls, ThrowButtonHeldAsTheRoundBeginsStartsAnAim)
{
    const Vec2 stick = PlaceOf(InputJoyStick::ins()), button = PlaceOf(InputThrow::ins);
    GameManager& game = match->Game();
    for (bool isEarly : {true, false}) { // pressed before the controls appear, or just after
        game.EndRound(false);
        for (int i = 0; i < 3000 && game.gameState != GameState::TransitionIn; ++i)
            match->Frame();
        if (isEarly)
            touches->Down(2, button);
        for (int i = 0; i < 3000 && !InputThrow::ins->IsActiveAndEnabled(); ++i, match->Frame())
            i % 6 < 3 ? touches->Down(1, stick) : touches->Up(1, stick);
        Run(0.05);
        if (!isEarly)
            touches->Down(2, button);
        Run(1.0);
        EXPECT_TRUE(me->IsAiming()) << isEarly;
        touches->Up(2, button);
        touches->Up(1, stick);
        Run(0.5);
    }
}

TEST_F(MatchControls, ButtonsReactToTouchesAtTheirEdge)
{
    const UIRect& rect = *InputThrow::ins->Get<UIRect>();
    const Vec2 edge = rect.LocalToScreen(rect.LocalArea().low + 0.04f * rect.LocalArea().Size());
    for (int frames : {30, 6, 3, 12}) {
        touches->Down(1, edge);
        match->Frame();
        EXPECT_TRUE(InputThrow::ins->isPressed) << frames;
        Run(0.4);
        touches->Up(1, edge);
        for (int i = 0; i < frames; ++i)
            match->Frame();
    }
}

TEST_F(MatchControls, SecondPlayersThrowHeldAsTheRoundBeginsStartsAnAim)
{
    const Player& guest = AddSecondPlayer();
    match->Game().EndRound(false);
    for (int i = 0; i < 3000 && match->Game().gameState != GameState::TransitionIn; ++i)
        match->Frame();
    input->PadButtonChanged(8, PadButton::East, true);
    Run(4.0);
    EXPECT_TRUE(guest.IsAiming());
}

TEST_F(MatchControls, PadButtonThatEndsAPauseThrowsNoDisc)
{
    const Player& guest = AddSecondPlayer();
    for (GameState state : {GameState::Paused, GameState::Playing}) {
        match->Game().players[1]->SetHasDiscs(1);
        Run(0.5);
        if (state == GameState::Paused)
            Press(8, PadButton::Start);
        Run(0.7);
        ASSERT_EQ(match->Game().gameState, state);
        const int before = guest.metadata.Throws;
        Press(8, PadButton::East);
        Run(0.5);
        EXPECT_EQ(match->Game().gameState, GameState::Playing);
        EXPECT_EQ(guest.metadata.Throws - before, state == GameState::Playing);
    }
}

TEST_F(MatchControls, HeldButtonThatEndsAPauseCausesNoAction)
{
    Player& guest = AddSecondPlayer();
    for (int pad : {7, 8})
        for (PadButton button : {PadButton::South, PadButton::East}) {
            Player& player = pad == 7 ? *me : guest;
            player.SetHasDiscs(1);
            Run(1.0);
            Press(pad, PadButton::Start);
            Run(1.0);
            ASSERT_EQ(match->Game().gameState, GameState::Paused);
            const auto actions = [&player] { return player.metadata.Dashes + player.metadata.Throws; };
            const int before = actions();
            const auto press = [&] {
                input->PadButtonChanged(pad, button, true);
                Run(0.8);
                input->PadButtonChanged(pad, button, false);
                Run(0.3);
            };
            press(); // the first press may only show the focus
            if (match->Game().gameState == GameState::Paused)
                press();
            EXPECT_EQ(match->Game().gameState, GameState::Playing);
            EXPECT_EQ(actions(), before) << pad << " " << int(button);
            press();
            EXPECT_GT(actions(), before) << "the next press must count";
        }
}

TEST_F(MatchControls, ButtonThatClosesANoticeThrowsNoDisc)
{
    Player& guest = AddSecondPlayer();
    GameObject& notice = *Template::Find("Online")->MakeInactive(nullptr).Find("VersionBlocker/Notice");
    notice.SetParent(nullptr);
    for (int pad : {7, 8}) {
        Player& player = pad == 7 ? *me : guest;
        player.SetHasDiscs(1);
        notice.SetActive(true);
        match->world.Get<Selection>().NavigateOver(notice, [&] { notice.SetActive(false); });
        Run(0.5);
        input->PadButtonChanged(pad, PadButton::East, true);
        Run(0.5);
        input->PadButtonChanged(pad, PadButton::East, false);
        Run(0.1);
        EXPECT_FALSE(notice.IsActive()) << pad;
        EXPECT_EQ(player.HasDiscs(), 1) << pad;
    }
}

TEST_F(MatchControls, ThrowHeldAsAPauseEndsStartsAnAim)
{
    const auto back = [&](bool down) { input->KeyChanged(Key::Escape, down); };
    Tap(back);
    Run(0.5);
    ASSERT_EQ(match->Game().gameState, GameState::Paused);
    input->KeyChanged(Key::K, true);
    Run(0.3);
    Tap(back);
    Run(0.5);
    EXPECT_TRUE(me->IsAiming());
}

TEST_F(MatchControls, LosingTheWindowFocusWhileAimingThrowsNoDisc)
{
    Player& guest = AddSecondPlayer();
    guest.SetHasDiscs(1);
    Run(0.5);
    input->PadButtonChanged(8, PadButton::East, true);
    Run(0.3);
    ASSERT_TRUE(guest.IsAiming());
    input->LoseFocus();
    Run(0.1);
    EXPECT_FALSE(guest.IsAiming());
    EXPECT_EQ(guest.HasDiscs(), 1);
}

TEST_F(MatchControls, NoticeWhileAimingThrowsNoDiscAndAimingGoesOn)
{
    Player& guest = AddSecondPlayer();
    UIManager& ui = UIManager::Instance();
    for (int pad : {7, 8}) {
        Player& player = pad == 7 ? *me : guest;
        player.SetHasDiscs(1);
        Run(0.5);
        input->PadButtonChanged(pad, PadButton::East, true);
        Run(0.3);
        ASSERT_TRUE(player.IsAiming()) << pad;
        ui.ShowTips("Maintenance");
        const Vec2 place = player.Position2D();
        input->PadAxisChanged(pad, PadAxis::LeftX, place.x < 0.0f ? 1.0f : -1.0f);
        Run(0.5);
        input->PadAxisChanged(pad, PadAxis::LeftX, 0.0f);
        EXPECT_LT(glm::distance(player.Position2D(), place), 0.1f)
            << "the stick belongs to the notice " << pad;
        EXPECT_EQ(player.HasDiscs(), 1) << pad;
        ui.FindMenu(MenuType::Tips)->UIResponse_Close();
        Run(0.5);
        EXPECT_TRUE(player.IsAiming()) << pad;
        input->PadButtonChanged(pad, PadButton::East, false);
        Run(0.1);
        EXPECT_EQ(player.HasDiscs(), 0) << pad;
    }
}

TEST_F(MatchControls, FightInputDoesNotEndAPauseThatHasJustBegun)
{
    AddSecondPlayer();
    const std::tuple<int, PadButton, std::function<void()>> cases[]{
        {7, PadButton::South, [&] { Press(8, PadButton::Start); }},
        {7, PadButton::Start, [&] { Press(8, PadButton::Start); }}, // this player wanted a pause, too
        {8, PadButton::South, [&] { Tap([&](bool down) { input->KeyChanged(Key::Escape, down); }); }},
        {8, PadButton::South, [] { InputCancasRoot::Instance()->onClickPause(); }},
        {8, PadButton::South, [&] {
             InputCancasRoot::Instance()->onClickPause();
             for (bool inBackground : {true, false}) // a phone call
                 match->world.Get<Screen>().TellBackground(inBackground);
         }}};
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        const auto& [other, button, pause] = each;
        for (int pad : {7, 8}) // both are walking
            input->PadAxisChanged(pad, PadAxis::LeftY, 1.0f);
        for (int dash = 0; dash < 4; ++dash) {
            Press(other, PadButton::South);
            Run(0.1);
        }
        pause();
        Run(0.1);
        input->PadAxisChanged(8, PadAxis::LeftY, 0.0f);
        for (int press = 0; press < 3; ++press) {
            Run(0.05);
            Press(other, button);
        }
        Run(1.0);
        EXPECT_TRUE(UIManager::Instance().IsCurrent(MenuType::Pause));
        input->PadAxisChanged(7, PadAxis::LeftY, 0.0f);
        Press(other, PadButton::Start);
        Run(0.5);
        EXPECT_EQ(match->Game().gameState, GameState::Playing) << "a later press must end the pause";
    }
}

TEST_F(MatchControls, StartPressedToJoinDoesNotEndAPauseThatHasJustBegun)
{
    for (int pad : {7, 8})
        input->PadConnected(pad, "pad", "Pad", false);
    Run(4.0);
    Press(7, PadButton::Start);
    Run(0.5);
    ASSERT_EQ(match->Game().gameState, GameState::Playing);
    InputCancasRoot::Instance()->onClickPause();
    Run(0.1);
    Press(8, PadButton::Start);
    Run(0.5);
    EXPECT_TRUE(UIManager::Instance().IsCurrent(MenuType::Pause));
}

TEST_F(MatchControls, TwoPlayersWhoEndAPauseTogetherDoNotPauseAgain)
{
    AddSecondPlayer();
    Press(8, PadButton::Start);
    Run(1.0);
    input->PadButtonChanged(7, PadButton::South, true);
    Run(0.1);
    Press(8, PadButton::Start);
    Run(0.5);
    EXPECT_EQ(match->Game().gameState, GameState::Playing);
}

TEST_F(MatchControls, StartHeldWhileAnotherPlayerEndsAPauseDoesNotPauseAgain)
{
    AddSecondPlayer();
    for (int pad : {8, 7, 7}) { // into a pause, out of it and into the next
        Press(pad, PadButton::Start);
        Run(1.0);
    }
    ASSERT_EQ(match->Game().gameState, GameState::Paused);
    input->PadButtonChanged(8, PadButton::Start, true);
    Run(0.05);
    Press(7, PadButton::Start);
    input->PadButtonChanged(8, PadButton::Start, false);
    Run(0.5);
    EXPECT_EQ(match->Game().gameState, GameState::Playing);
}

TEST_F(MatchControls, TouchControlsAreOnlyShownToPlayersWhoMayNeedThem)
{
    const auto areShown = [this] {
        match->Frame();
        return InputCancasRoot::Instance()->Throw->Get<CanvasGroup>()->alpha > 0.0f;
    };
    EXPECT_TRUE(areShown());
    for (int time = 0; time < 2; ++time) { // keys work before and after they have hidden the controls
        EXPECT_GT(Walk([&](float way) {
                      input->KeyChanged(Key::D, way > 0.0f);
                      input->KeyChanged(Key::A, way < 0.0f);
                  }),
                  1.0f);
        EXPECT_FALSE(areShown());
    }
    input->lastUsed = InputKind::Mouse;
    EXPECT_TRUE(areShown());
    AddSecondPlayer();
    EXPECT_TRUE(areShown()) << "the first player may be using them while the second one has a pad";
    for (auto [pad, areNeeded] : {std::pair(8, true), {7, false}, {8, false}}) { // 7 is the first player's
        input->PadAxisChanged(pad, PadAxis::LeftX, 1.0f);
        EXPECT_EQ(areShown(), areNeeded);
        input->PadAxisChanged(pad, PadAxis::LeftX, 0.0f);
    }
}

TEST_F(MatchControls, SinglePlayerCanEndAPauseAtOnce)
{
    InputCancasRoot::Instance()->onClickPause();
    Run(0.4);
    Tap([&](bool down) { input->KeyChanged(Key::Escape, down); }); // a phone's back button
    Run(0.1);
    EXPECT_EQ(match->Game().gameState, GameState::Playing);
}

TEST_F(MatchControls, FightInputDoesNotCloseInstructionsThatHaveJustOpened)
{
    GameManager& game = match->Game();
    const auto dash = [&](bool down) { input->KeyChanged(Key::Space, down); };
    input->KeyChanged(Key::W, true);
    Run(0.5);
    game.Start(game.RaiseAndWait(game.events.instructionsNeeded));
    for (int i = 0; i < 3; ++i) {
        Run(0.1);
        Tap(dash);
        input->KeyChanged(Key::W, false);
        // This would move the focus to another button.
        Tap([&](bool down) { input->KeyChanged(Key::A, down); });
    }
    Run(1.0);
    EXPECT_TRUE(UIManager::Instance().IsCurrent(MenuType::Instructions));
    Tap(dash);
    Run(1.0);
    EXPECT_FALSE(UIManager::Instance().IsCurrent(MenuType::Instructions)) << "a later press must close them";
}

TEST_F(MatchControls, OwnFighterIsMarkedAgainAfterAPause)
{
    ASSERT_TRUE(me->playerMe->IsActive() && me->playerTeam->IsActive());
    for (bool isFinger : {true, false}) {
        if (isFinger)
            InputCancasRoot::Instance()->onClickPause();
        else
            Tap([&](bool down) { input->KeyChanged(Key::Escape, down); });
        EXPECT_FALSE(me->playerMe->IsActive() || me->playerTeam->IsActive()) << isFinger;
        Run(0.2);
        UIManager::Instance().GetMenu<UIMenuPause>(MenuType::Pause)->UIResponse_Continue();
        EXPECT_TRUE(me->playerMe->IsActive() && me->playerTeam->IsActive());
        Run(0.2);
    }
}

TEST_F(MatchControls, PlayersAtOneScreenAreMarkedInTheirFightersColours)
{
    const auto expectMarked = [](const Player& player, Color colour) {
        EXPECT_TRUE(player.playerMe->IsActive() && player.playerTeam->IsActive());
        EXPECT_EQ(player.playerMe->Get<PlayerMe>()->inside->color, colour);
        EXPECT_EQ(player.playerTeam->Get<PlayerTeam>()->inside->colour, colour);
    };
    const Color white;
    expectMarked(*me, white);
    Player& guest = AddSecondPlayer();
    EXPECT_NE(me->character->colorDefault, guest.character->colorDefault);
    for (int team : {1, 0}) { // also if both are in the red team
        me->team = guest.team = team;
        match->Game().ShowMarkers(true);
        for (const Player* each : {me, &guest}) {
            EXPECT_NE(each->character->colorDefault, white);
            expectMarked(*each, each->character->colorDefault);
        }
    }
    guest.DropInAI();
    expectMarked(*me, white);
    EXPECT_FALSE(guest.playerMe->IsActive() || guest.playerTeam->IsActive());
}

TEST_F(MatchControls, EmojiChosenOnTheWheelIsShownOverTheFighter)
{
    Component* button = match->world.FindAll<SendEmoji>().front();
    ASSERT_TRUE(me->playerEmoji);
    auto slideTo = [&](Vec2 place) {
        touches->Down(1, PlaceOf(button));
        match->Frame();
        touches->Move(1, place);
        match->Frame();
        touches->Up(1, place);
        match->Frame();
    };
    slideTo({100.0f, 100.0f});
    EXPECT_FALSE(me->playerEmoji->IsActive());
    slideTo(PlaceOf(button->gameObject().Find("Love")->Get<ChoiseEmotion>()));
    EXPECT_TRUE(me->playerEmoji->IsActive());
    EXPECT_TRUE(me->playerEmoji->Find("Love")->IsActive());
    EXPECT_FALSE(button->gameObject().Find("Love")->IsActive());
}

TEST_F(MatchControls, VoiceChatButtonsAreShownOnlyInOnlineMatches)
{
    MicrophoneAndVoice& voice = *InputCancasRoot::Instance()->voice;
    EXPECT_FALSE(voice.voiceBtn->IsActive() || voice.microphoneBtn->IsActive());
    voice.SetState(true);
    match->Frame();
    for (bool isOff : {true, false}) {
        Vec2 place = PlaceOf(voice.microphoneBtn->Get<UIRect>());
        Tap([&](bool down) { down ? touches->Down(1, place) : touches->Up(1, place); });
        match->Frame();
        EXPECT_EQ(voice.closeMicrophone->IsActive(), isOff);
        EXPECT_FALSE(voice.closeVoice->IsActive());
        EXPECT_EQ(StoredSettings::GetInt("enableMicrophone", 1), !isOff);
    }
}

TEST_F(MatchControls, StayClearOfTheNotch)
{
    Screen& screen = match->world.Get<Screen>();
    screen.SetInsets({130.0f, 60.0f, 110.0f, 40.0f});
    match->Frame();
    Vec4 free = screen.SafeArea();
    Component* wheel = match->world.FindAll<SendEmoji>().front();
    for (const Component* control : std::initializer_list<const Component*>{
             InputDash::ins, InputAttack::ins, InputThrow::ins, wheel, InputJoyStick::ins()->mImgBg.Get()}) {
        const UIRect& rect = *control->Get<UIRect>();
        Vec2 low = rect.LocalToScreen(rect.LocalArea().low), high = rect.LocalToScreen(rect.LocalArea().high);
        EXPECT_TRUE(low.x >= free.x && low.y >= free.y && high.x <= free.z && high.y <= free.w)
            << control->gameObject().Name();
    }
}

TEST_F(MatchControls, StickHeldAsAMatchIsLeftWorksInTheNextOne)
{
    Vec2 stick = PlaceOf(InputJoyStick::ins());
    touches->Down(1, stick); // still down when the match is left
    match->Quit();
    Begin();
    touches->Up(1, stick);
    EXPECT_GT(Walk([&](float way) {
                  way != 0.0f ? touches->Down(2, stick) : touches->Up(2, stick);
                  touches->Move(2, stick + Vec2(way * 100.0f, 0.0f));
              }),
              2.0f);
}

// Random touches while the fighter dies, falls, freezes, is revived or gets powerups, and while the match is
// paused or a round ends. After all fingers are lifted, the controls must work in the next round as in the
// first. For other sequences use --gtest_random_seed=1 and higher.
TEST_F(MatchControls, RandomTouchesDoNotAffectTheNextRound)
{
    Random random(uint64_t(GTEST_FLAG_GET(random_seed)) + 1);
    UIManager& ui = UIManager::Instance();
    GameManager& game = match->Game();
    const Vec2 places[] = {PlaceOf(InputJoyStick::ins()),
                           PlaceOf(InputThrow::ins),
                           PlaceOf(InputDash::ins),
                           PlaceOf(InputAttack::ins),
                           {640.0f, 360.0f}};
    auto isPaused = [&] { return As<UIMenuPause>(ui.GetCurrentMenu()) != nullptr; };
    auto resume = [&] { ui.GetMenu<UIMenuPause>(MenuType::Pause)->UIResponse_Continue(); };
    for (int round = 0; round < 60; ++round) {
        SCOPED_TRACE(round);
        std::string history;
        for (int frame = 0; frame < 60; ++frame) {
            int finger = random.Range(1, 4), what = random.Range(0, 60);
            Vec2 place =
                places[random.Range(0, 5)] + Vec2(random.Range(-90.0f, 90.0f), random.Range(-90.0f, 90.0f));
            history += fmt::format(" {}:{}", frame, what);
            if (what < 12 && !isPaused())
                touches->Down(finger, place);
            else if (what < 24)
                touches->Move(finger, place);
            else if (what < 34)
                touches->Up(finger, place);
            else if (what == 34)
                touches->CancelAll();
            else if (what == 35)
                isPaused() ? resume() : InputCancasRoot::Instance()->onClickPause();
            else if (game.gameState == GameState::Playing && !isPaused() && me->IsAlive()) {
                if (what == 36 && random.Range(0, 3) == 0)
                    me->Die(Actor::DeathType::disc);
                else if (what == 37)
                    me->StartFall();
                else if (what == 38)
                    me->Freeze();
                else if (what < 42)
                    me->StartPowerup(PowerupType(1 << random.Range(1, 14)));
            } else if (what == 43 && game.gameState == GameState::Playing && !isPaused()) {
                me->Revive();
            }
            match->Frame();
        }
        SCOPED_TRACE(history);

        for (int finger = 1; finger < 4; ++finger)
            touches->Up(finger, places[4]);
        if (isPaused())
            resume();
        if (game.gameState == GameState::Playing)
            game.EndRound(false);
        for (int i = 0; i < 3000 && !match->IsOver() && game.gameState != GameState::Playing; ++i)
            match->Frame();
        if (match->IsOver()) {
            match->Quit();
            Begin();
        }
        me->ClearPowerups(); // a dash could be a teleport
        Run(0.5);
        ASSERT_EQ(me->playerInput->inputMove, Vec2(0.0f));
        ASSERT_FALSE(me->IsAiming() || me->IsDashing() || me->IsFrozen() || me->IsDead());
        int throws = me->metadata.Throws, dashes = me->metadata.Dashes;
        for (int button : {1, 2}) {
            touches->Down(1, places[button]);
            match->Frame();
            touches->Up(1, places[button]);
            Run(0.3);
        }
        ASSERT_EQ(me->metadata.Throws, throws + 1);
        ASSERT_EQ(me->metadata.Dashes, dashes + 1);
    }
}
