// Overlays above matches and menus: titles, toasts, notices and the loading circle.
#include "arena/Camera3D.h"
#include "engine/device/Screen.h"
#include "engine/input/InputMapping.h"
#include "engine/input/TextInput.h"
#include "engine/render/Camera.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Selection.h"
#include "engine/ui/TextField.h"
#include "engine/ui/UIRect.h"
#include "fighters/AlertBar.h"
#include "fighters/Disguise.h"
#include "fighters/PlayerMarkers.h"
#include "online/ServerConfig.h"
#include "online/UserInfo.h"
#include "settings/GameOptions.h"
#include "settings/MatchSettings.h"
#include "tests/core/MatchFixture.h"
#include "tests/play/Person.h"
#include "throwables/PowerupBar.h"
#include "ui/framework/MenuType.h"
#include "ui/framework/UILoadingOverlay.h"
#include "ui/framework/UIManager.h"
#include "ui/framework/UIMenuAlert.h"
#include "ui/framework/UIMenuRoundTitles.h"
#include "ui/framework/UIMenuTips.h"
#include "ui/framework/UIMenuToast.h"
#include "ui/lobby/UIMenuLobby.h"
#include "ui/screens/UIMenuInstructions.h"
#include "ui/screens/UIMenuMain.h"

namespace {

struct Overlays : ScriptedMatch {
    UIManager& ui = UIManager::Instance();
    bool Shows(MenuType type) { return ui.IsOverlayMenu(ui.FindMenu(type)); }

    // Shows a player's name and powerup icons, as in an online match.
    void ShowNameAndPowerups(size_t player)
    {
        Player& named = *game.players[player];
        named.userInfo = std::make_shared<UserInfo>();
        named.userInfo->UserName = "Somebody";
        named.playerName->SetActive(true);
        game.powerupBars[player]->Init(named, true);
    }
    // Moves the names and powerup icons to where they stay, while the match stands still.
    void PlaceNamesAndPowerups()
    {
        for (int frame = 0; frame < 60; ++frame) {
            for (PowerupBar* powerups : game.powerupBars)
                powerups->OnLateFrame();
            world.FindAll<PlayerNames>()[0]->OnLateFrame();
        }
    }
};

TEST_F(Overlays, AToastWithoutButtonsClosesByItselfAndCancelsOnce)
{
    int cancelled = 0;
    ui.ShowToast(ToastType::Tips2, "Not yet", 3.0f, {}, [&] { ++cancelled; });
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby)); // the toast has no buttons
    Run(2.9);
    EXPECT_TRUE(Shows(MenuType::Toast));
    Run(0.5);
    EXPECT_FALSE(Shows(MenuType::Toast));
    EXPECT_EQ(cancelled, 1);
}

TEST_F(Overlays, ANewToastIsntMovedByTheAnimationOfTheLastOne)
{
    ui.ShowToast(ToastType::Tips2, "Not yet", 3.0f);
    auto& toast = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
    const UIRect& card = *toast.toastObjs[size_t(ToastType::Tips2)]->Get<UIRect>();
    const float rest = card.position.y;
    Run(2.0);
    EXPECT_GT(card.position.y, rest);
    ui.ShowToast(ToastType::Tips2, "Nor now", 3.0f);
    Run(0.8);
    EXPECT_EQ(card.position.y, rest);
}

TEST_F(Overlays, AQuestionStaysAndItsAnswerMayAskTheNext)
{
    int answers = 0;
    auto ask = [&] { ui.ShowToast(ToastType::Tips3, "Really?", -1.0f, [&] { ++answers; }); };
    ui.ShowToast(ToastType::Tips3, "Stop following?", -1.0f, [&] {
        ++answers;
        ask();
    });
    EXPECT_TRUE(ui.IsCurrent(MenuType::Toast));
    Run(20.0);
    auto& toast = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
    toast.onClickOK();
    Run(1.0);
    EXPECT_TRUE(Shows(MenuType::Toast)); // the second question
    toast.onClickOK();
    toast.onClickOK();
    Run(0.3);
    EXPECT_FALSE(Shows(MenuType::Toast));
    EXPECT_EQ(answers, 2);
}

TEST_F(Overlays, OneKeyPressAnswersAnyToastWithButtons)
{
    Person keys(world, Person::By::Keys);
    keys.Push(Way::Down);
    int answers = 0;
    for (ToastType type : {ToastType::InviteGame, ToastType::IdolTips, ToastType::Tips3}) {
        ui.ShowToast(type, "Yes?", 60.0f, [&] { ++answers; });
        Run(1.0);
        keys.Push(Way::None);
        Run(1.0);
    }
    EXPECT_EQ(answers, 3);
}

TEST_F(Overlays, AToastDoesntRememberTheLastAnswer)
{
    Person finger(world, Person::By::Finger), keys(world, Person::By::Keys);
    for (int question = 0; question < 2; ++question) {
        ui.ShowToast(ToastType::Tips3, "Yes?", -1.0f);
        Run(1.0);
        keys.Push(Way::Down); // shows the focus
        const GameObject* focus = world.Get<Selection>().Selected();
        EXPECT_EQ(focus ? focus->Name() : "none", "Ok") << question;
        EXPECT_TRUE(finger.Press("Close"));
        Run(1.0);
    }
}

TEST_F(Overlays, TouchesBesideAToastsButtonsDontReachTheMenuBehindIt)
{
    for (ToastType type : {ToastType::InviteGame, ToastType::IdolTips}) {
        ui.ShowToast(type, "Yes?", 60.0f);
        Run(1.0);
        const auto& toast = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
        const GameObject& card = toast.toastObjs[size_t(type)]->gameObject();
        EXPECT_EQ(world.Get<Touches>().FindAt(MiddleOf(card)), card.Get<Touchable>());
    }
}

TEST_F(Overlays, ToastsFromOtherPlayersLeaveTheArenaVisible)
{
    for (ToastType type : {ToastType::InviteGame, ToastType::LinkTips, ToastType::IdolTips}) {
        ui.ShowToast(type, "Hi", 60.0f);
        Run(1.0);
        const auto& toast = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
        const UIRect& card = *toast.toastObjs[size_t(type)]->Get<UIRect>();
        const float height = world.Get<Screen>().Size().y;
        EXPECT_GT(card.LocalToScreen(card.LocalArea().low).y, 0.84f * height) << int(type);
    }
}

TEST_F(Overlays, AnAnswerCountsUntilTheToastCloses)
{
    int answers = 0;
    const auto waitForTheEnd = [&] {
        ui.ShowToast(ToastType::InviteGame, "Join us?", 3.0f, [&] { ++answers; });
        Run(2.95);
    };
    waitForTheEnd();
    const auto& toast = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
    const Vec2 yes = MiddleOf(*toast.toastObjs[size_t(ToastType::InviteGame)]->GetInChildren<Button>());
    world.Get<Touches>().Down(0, yes);
    Run(0.1);
    world.Get<Touches>().Up(0, yes);
    Run(1.0);
    EXPECT_EQ(answers, 1);

    Person keys(world, Person::By::Keys);
    keys.Push(Way::Down);
    waitForTheEnd();
    keys.Push(Way::None);
    EXPECT_EQ(answers, 2);
}

TEST_F(Overlays, ASecondTapDoesNotAcceptTheNextInvitation)
{
    std::string accepted;
    const auto invite = [&](const char* who) {
        ui.ShowToast(ToastType::InviteGame, who, 60.0f, [&accepted, who] { accepted += who; });
    };
    invite("Ann");
    Run(1.0);
    const auto& toast = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
    const Vec2 yes = MiddleOf(*toast.toastObjs[size_t(ToastType::InviteGame)]->GetInChildren<Button>());
    const auto tap = [&] {
        world.Get<Touches>().Down(0, yes);
        Run(0.05);
        world.Get<Touches>().Up(0, yes);
        Run(0.05);
    };
    tap();
    invite("Ben");
    Run(0.15); // the new toast has reached its full size by then
    tap();
    Run(1.0);
    EXPECT_EQ(accepted, "Ann");
    tap();
    EXPECT_EQ(accepted, "AnnBen");

    // A key pressed before the player can have seen an invitation doesn't accept it.
    Run(1.0);
    Person keys(world, Person::By::Keys);
    keys.Push(Way::Down);
    invite("Cid");
    Run(0.4);
    keys.Push(Way::None);
    EXPECT_EQ(accepted, "AnnBen");
    keys.Push(Way::None);
    EXPECT_EQ(accepted, "AnnBenCid");

    // A key pressed for the previous invitation doesn't accept the next one.
    invite("Dan");
    Run(1.0);
    InputMapping& input = world.Get<InputMapping>();
    input.KeyChanged(Key::Return, true);
    Run(0.05);
    input.KeyChanged(Key::Return, false);
    invite("Eve");
    Run(1.0);
    EXPECT_EQ(accepted, "AnnBenCid");
}

TEST_F(Overlays, AnInvitationReturnsAfterNoticesForTheRestOfItsTime)
{
    std::string accepted;
    auto& toast = *ui.GetMenu<UIMenuToast>(MenuType::Toast);
    const auto invite = [&](const char* who) {
        ui.ShowToast(ToastType::InviteGame, who, 10.0f, [&accepted, who] { accepted += who; });
        Run(4.0);
    };
    const auto isShown = [&](const char* who) {
        const UIToastItem& card = *toast.toastObjs[size_t(ToastType::InviteGame)];
        return Shows(MenuType::Toast) && card.gameObject().IsActive() && card.text->text == who;
    };
    const auto showNotices = [&] {
        ui.ShowToast(ToastType::Tips2, "Locked", 3.0f);
        Run(1.0);
        ui.ShowToast(ToastType::Tips2, "Still locked", 3.0f);
        Run(0.1);
    };
    invite("Ann");
    showNotices();
    EXPECT_FALSE(isShown("Ann"));
    EXPECT_TRUE(UIMenuToast::IsInvitationOpen()) << "other players' toasts must wait";
    Run(3.3);
    EXPECT_TRUE(isShown("Ann"));
    Run(5.0);
    EXPECT_TRUE(isShown("Ann"));
    showNotices();
    Run(3.3);
    EXPECT_TRUE(isShown("Ann")) << "there must be enough time to answer it";
    toast.onClickOK();
    EXPECT_EQ(accepted, "Ann");
    showNotices();
    Run(3.3);
    EXPECT_FALSE(Shows(MenuType::Toast)) << "it has been answered";

    invite("Ann");
    showNotices();
    invite("Ben");
    EXPECT_TRUE(isShown("Ben")) << "the next invitation replaces the first";
    showNotices();
    ui.RemoveAllOverlayMenu(true); // as when the player joins a party
    showNotices();
    Run(3.3);
    EXPECT_FALSE(Shows(MenuType::Toast));
}

TEST_F(Overlays, AButtonPressedAsAToastAppearsStillWorks)
{
    Person keys(world, Person::By::Keys);
    keys.Push(Way::Down);
    world.Get<Selection>().Select(&keys.FindControl("Options")->gameObject(), By::Keys);
    Run(0.5);
    InputMapping& input = world.Get<InputMapping>();
    input.KeyChanged(Key::Return, true);
    Run(0.05);
    input.KeyChanged(Key::Return, false);
    ui.ShowToast(ToastType::InviteGame, "Join us?", 60.0f);
    Run(0.5);
    EXPECT_TRUE(Shows(MenuType::Options));
}

TEST_F(Overlays, DashingDoesntAcceptAnInvitation)
{
    int answers = 0;
    const auto invite = [&] { ui.ShowToast(ToastType::InviteGame, "Join us?", 60.0f, [&] { ++answers; }); };
    const auto pressOn = [&](int presses = 4) {
        for (int i = 0; i < 2 * presses; ++i) {
            world.Get<InputMapping>().KeyChanged(Key::Space, i % 2 == 0);
            Run(0.2);
        }
    };
    invite();
    MatchPlan plan;
    plan.hasHuman = true;
    plan.includeTutorial = false;
    runner->Begin(plan); // the invitation stays open
    while (!GameManager::IsPlaying())
        pressOn(); // the player keeps pressing the key
    invite();
    pressOn();
    EXPECT_EQ(answers, 0);
    EXPECT_TRUE(Shows(MenuType::Toast));
    ui.Pause(nullptr);
    Run(0.1);
    pressOn();
    EXPECT_EQ(answers, 1);

    ui.ClosePause();
    invite();
    settings.matchScoreGoal = 1;
    for (int victim = 1; victim < int(game.players.size()); ++victim)
        Kill(0, victim);
    while (!ui.IsMenu(ui.FindMenu(MenuType::MatchEnd)))
        pressOn(1); // skips the scores, then presses once more
    pressOn(1);
    EXPECT_EQ(answers, 1);
}

TEST_F(Overlays, OpenQuestionsButNotInvitationsCloseWhenAMatchStarts)
{
    for (ToastType type : {ToastType::Tips3, ToastType::LimtGameHelp, ToastType::InviteGame}) {
        ui.ShowToast(type, "Really?", -1.0f);
        Begin({});
        EXPECT_EQ(Shows(MenuType::Toast), type == ToastType::InviteGame);
        runner->Leave();
    }
}

TEST_F(Overlays, ANoticeClosesBeforeItsCallbackRuns)
{
    bool wasGone = false;
    ui.ShowTips("The connection is lost", [&] { wasGone = !Shows(MenuType::Tips); });
    EXPECT_TRUE(ui.IsCurrent(MenuType::Tips));
    ui.GetMenu(MenuType::Tips)->UIResponse_Close();
    EXPECT_TRUE(wasGone);
}

TEST_F(Overlays, DashingClosesANoticeOnlyAfterAMoment)
{
    Begin({});
    const auto dashFor = [this](double seconds) {
        for (bool isDown = true; seconds > 0.0; seconds -= 0.1, isDown = !isDown) {
            world.Get<InputMapping>().KeyChanged(Key::Space, isDown);
            Run(0.1);
        }
    };
    for (bool isRoundOver : {false, true}) {
        if (isRoundOver) {
            game.EndRound(true);
            RunUntil([&] { return ui.IsCurrent(MenuType::RoundEnd); });
        }
        bool isClosed = false;
        const auto showNotice = [&] { ui.ShowTips("The connection is lost", [&] { isClosed = true; }); };
        showNotice();
        dashFor(0.75);
        EXPECT_FALSE(isClosed) << isRoundOver;
        for (int i = 0; i < 5 && !isClosed; ++i) {
            showNotice(); // again, as for each message that can't be sent
            dashFor(0.2);
        }
        EXPECT_TRUE(isClosed) << isRoundOver;
    }
}

TEST_F(Overlays, MenusGetTheKeysBackAfterTheControllerBanner)
{
    Selection& selection = world.Get<Selection>();
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(1, "first", "First pad", false);
    Run(0.1);
    EXPECT_TRUE(Shows(MenuType::Alert));
    EXPECT_FALSE(selection.AcceptsKeys());
    Run(2.0);
    EXPECT_FALSE(Shows(MenuType::Alert));
    EXPECT_TRUE(selection.AcceptsKeys());

    input.PadDisconnected(1);
    Run(0.1);
    EXPECT_FALSE(selection.AcceptsKeys());
    ui.QuitMatch(true, 0);
    EXPECT_TRUE(selection.AcceptsKeys());
}

TEST_F(Overlays, APauseStopsTheRoundTitles)
{
    MatchPlan plan;
    plan.hasHuman = true;
    plan.includeTutorial = false;
    runner->Begin(plan);
    RunUntil([&] { return ui.IsCurrent(MenuType::RoundTitles); });
    auto& titles = *ui.GetMenu<UIMenuRoundTitles>(MenuType::RoundTitles);
    double opened = world.clock.real;
    Run(0.5);
    ui.Pause(nullptr);
    Run(10.0);
    EXPECT_TRUE(titles.titlesShowing);
    EXPECT_EQ(game.gameState, GameState::Paused);
    ui.PopMenu(true);
    ui.Unpause();
    RunTo(GameState::Playing);
    EXPECT_NEAR(world.clock.real - opened, 10.0 + 1.15 + 0.2, 0.2);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Game));
}

TEST_F(Overlays, ARoundCanBePausedAtAnyMomentOfItsOpening)
{
    MatchPlan plan;
    plan.hasHuman = true;
    plan.includeTutorial = false;
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(1, "abc", "Pad", false);
    for (double moment = 0.1; moment < 5.0; moment += 0.5) {
        for (bool byPad : {true, false}) {
            SCOPED_TRACE(moment);
            runner->Begin(plan);
            RunTo(GameState::TransitionIn);
            Run(moment);
            for (bool isDown : {true, false}) {
                if (byPad)
                    input.PadButtonChanged(1, PadButton::Start, isDown);
                else
                    input.KeyChanged(Key::Escape, isDown);
                Run(0.1);
            }
            ASSERT_TRUE(ui.IsCurrent(MenuType::Pause)) << byPad;
            Run(5.0);
            EXPECT_EQ(game.gameState, GameState::Paused);
            ui.GetCurrentMenu()->OnBack();
            RunTo(GameState::Playing);
            runner->Leave();
        }
    }
}

TEST_F(Overlays, AQuickSecondPressDoesntReopenThePauseMenu)
{
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(1, "abc", "Pad", false);
    Run(5.0);
    for (bool byPad : {true, false}) {
        if (!ui.IsCurrent(MenuType::Pause))
            ui.Pause(nullptr);
        Run(1.0);
        for (bool isDown : {true, false, true, false}) {
            if (byPad)
                input.PadButtonChanged(1, PadButton::Start, isDown);
            else
                input.KeyChanged(Key::Escape, isDown);
            Run(0.06);
        }
        Run(0.5);
        EXPECT_EQ(game.gameState, GameState::Playing) << byPad;
    }
}

TEST_F(Overlays, APauseCanBeEndedByTouchDespiteAnInvitation)
{
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    ui.ShowToast(ToastType::InviteGame, "Join us?", 60.0f);
    Run(0.5);
    ui.Pause(nullptr);
    Run(0.4);
    const Vec2 place = MiddleOf(*ui.GetMenu(MenuType::Pause)->gameObject().Find("Wrapper/Continue"));
    world.Get<Touches>().Down(0, place);
    Run(0.05);
    world.Get<Touches>().Up(0, place);
    Run(0.1);
    EXPECT_EQ(game.gameState, GameState::Playing);
}

TEST_F(Overlays, APauseDoesntRevealADisguisedPlayer)
{
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    EXPECT_TRUE(At(0).playerMe->IsActive());
    At(0).StartPowerup(PowerupType::Disguise);
    RunUntil([&] { return At(0).disguise->IsDisguised(); });
    ui.Pause(nullptr);
    ui.GetCurrentMenu()->OnBack();
    EXPECT_FALSE(At(0).playerMe->IsActive());
}

TEST_F(Overlays, AlertsAndPowerupIconsFollowFightersWhileTheCameraShakes)
{
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    Player& me = At(0);
    PowerupBar& powers = *game.powerupBars[0];
    powers.SetIsDisplayed(true);
    me.alertBar->ShowAlert(AlertBar::AlertType::DoubleKill, 0.0f, 0.0f);
    Camera3D::Instance().Shake(0.4f, 0.4f);
    world.Get<InputMapping>().KeyChanged(Key::D, true);
    for (int frame = 0; frame < 50; ++frame) {
        world.Frame(0.007);
        const float fighter = Camera::Main()->WorldToScreen(me.gameObject().DrawnPose().position).x;
        EXPECT_NEAR(me.alertBar->Get<UIRect>()->LocalToScreen(Vec2(0.0f)).x, fighter, 0.1f);
        EXPECT_NEAR(powers.Get<UIRect>()->LocalToScreen(Vec2(0.0f)).x, fighter, 0.1f);
    }
}

TEST_F(Overlays, ThePlayersArrowDoesntCoverAClock)
{
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    At(0).StartPowerup(PowerupType::ReverseInputs);
    Run(0.2);
    ASSERT_TRUE(At(0).ShownClock());
    const UIRect& arrow = At(0).playerMe->Get<PlayerMe>()->image->Rect();
    const Vec3 clock = At(0).ShownClock()->gameObject().DrawnPose().position;
    EXPECT_GT(arrow.position.y - arrow.size.y, arrow.GetCanvas()->WorldToCanvas(clock).y);
    Run(6.5);
    EXPECT_LT(arrow.position.y - arrow.size.y, arrow.GetCanvas()->WorldToCanvas(clock).y);
}

TEST_F(Overlays, ThePlayersArrowFollowsAFallingFighter)
{
    MatchPlan plan;
    plan.hasHuman = true;
    plan.level = "Cloud_Buffet";
    Begin(plan);
    At(0).StartPowerup(PowerupType::ReverseInputs);
    Run(0.2);
    At(0).SetPosition(Vec3(0.0f)); // over a pit
    RunUntil([&] { return At(0).isFalling; });
    const Image& image = *At(0).playerMe->Get<PlayerMe>()->image;
    const UIRect& arrow = image.Rect();
    const Vec2 before = arrow.position, size = arrow.size;
    Run(0.3);
    EXPECT_TRUE(image.isVisible);
    Run(0.3);
    ASSERT_TRUE(At(0).isFalling);
    EXPECT_LT(arrow.position.y, before.y - 50.0f);
    EXPECT_EQ(arrow.size, size);
    EXPECT_FALSE(image.isVisible) << "the floor hides the fighter by now";
}

TEST_F(Overlays, NamesOfAdjacentFightersDontOverlap)
{
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    for (int i : {1, 2, 3})
        At(i).SetPosition(At(0).Position() + Vec3(0.5f, 0.2f, 0.0f) * float(i));
    Run(0.05);
    ServerConfig::ins.mRemoteMode = true;
    std::vector<PlayerName*> names;
    for (int i : {0, 1, 2, 3}) {
        At(i).userInfo = std::make_shared<UserInfo>();
        At(i).userInfo->UserName = "Somebody";
        At(i).playerName->SetActive(true);
        names.push_back(At(i).playerName->Get<PlayerName>());
    }
    for (int frame = 0; frame < 60; ++frame)
        world.FindAll<PlayerNames>()[0]->OnLateFrame();
    ServerConfig::ins = {};
    EXPECT_GT(names[0]->nameText->Rect().position.y,
              At(0).playerMe->Get<PlayerMe>()->image->Rect().position.y + 15.0f)
        << "the name must be above the player's arrow";
    for (size_t i : {1, 2, 3})
        EXPECT_GT(names[i]->nameText->Rect().position.y, names[i - 1]->nameText->Rect().position.y + 30.0f);
}

TEST_F(Overlays, ThePlayersNameIsAboveTheirPowerupIcons)
{
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    ServerConfig::ins.mRemoteMode = true;
    ShowNameAndPowerups(0);
    PlaceNamesAndPowerups();
    ServerConfig::ins = {};
    const float name = At(0).playerName->Get<PlayerName>()->nameText->Rect().position.y;
    const float icons = game.powerupBars[0]->IconsHeight();
    EXPECT_GT(name, icons + 40.0f);
    EXPECT_LT(name, icons + 60.0f);
}

// On a tablet the arena is drawn smaller, but names and icons aren't, so they come closer to each other.
TEST_F(Overlays, PowerupIconsDontCoverNamesOnAnyScreen)
{
    MatchPlan plan;
    plan.fighters = 6;
    plan.hasHuman = true;
    Begin(plan);
    ServerConfig::ins.mRemoteMode = true;
    for (const Vec2& screen : {Vec2(1280.0f, 590.0f), Vec2(1280.0f, 720.0f), Vec2(1024.0f, 768.0f)}) {
        world.Get<Screen>().Resize(screen);
        Run(0.1);
        for (size_t i = 0; i < game.players.size(); ++i)
            ShowNameAndPowerups(i);
        PlaceNamesAndPowerups();
        for (size_t i = 0; i < game.players.size(); ++i) {
            const float name = game.players[i]->playerName->Get<PlayerName>()->nameText->Rect().position.y;
            EXPECT_GT(std::abs(name - game.powerupBars[i]->IconsHeight()), 39.0f) << i << ", " << screen.y;
        }
    }
    ServerConfig::ins = {};
}

// Each fighter that lands shakes the camera.
TEST_F(Overlays, NamesKeepTheirPlacesOverFightersWhileTheCameraShakes)
{
    MatchPlan plan;
    plan.fighters = 6;
    plan.hasHuman = true;
    Begin(plan);
    ServerConfig::ins.mRemoteMode = true;
    GameObject& camera = Camera::Main()->gameObject();
    const Vec3 rest = camera.Position();
    for (float height = 560.0f; height < 820.0f; height += 2.0f) {
        world.Get<Screen>().Resize({1280.0f, height});
        Run(0.1);
        for (size_t i = 0; i < game.players.size(); ++i) {
            game.players[i]->playerName->SetActive(true);
            game.powerupBars[i]->Init(*game.players[i], true);
        }
        std::vector<float> lifts(game.players.size());
        for (int frame = 0; frame < 100; ++frame) {
            camera.SetPosition(rest + Vec3(0.0f, frame % 2 ? 0.1f : -0.1f, frame % 2 ? 0.2f : -0.2f));
            world.FindAll<PlayerNames>()[0]->OnLateFrame();
            for (PowerupBar* powers : game.powerupBars)
                powers->OnLateFrame();
            for (size_t i = 0; i < lifts.size(); ++i) {
                const float lift = game.players[i]->playerName->Get<PlayerName>()->lift;
                ASSERT_TRUE(frame < 60 || std::abs(lift - lifts[i]) < 1.0f) << i << ", " << height;
                lifts[i] = lift;
            }
        }
        camera.SetPosition(rest);
    }
    ServerConfig::ins = {};
}

TEST_F(Overlays, InstructionsPauseTheMatchAndFitTheDeviceInUse)
{
    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    InputMapping& input = world.Get<InputMapping>();
    const auto tap = [&](Key key) {
        input.KeyChanged(key, true);
        Run(0.05);
        input.KeyChanged(key, false);
        Run(0.3);
    };
    tap(Key::I);
    ASSERT_TRUE(ui.IsCurrent(MenuType::Instructions));
    EXPECT_EQ(game.gameState, GameState::Paused);
    ui.ShowToast(ToastType::Tips2, "Not yet", 1.0f);
    RunUntil([&] { return !Shows(MenuType::Toast); });
    EXPECT_EQ(ui.GetCurrentMenu()->canvasGroup->alpha, 1.0f); // the menu isn't opened again

    const GameObject& prompt = *ui.GetCurrentMenu()->gameObject().Find("Wrapper/Dash/Prompt");
    const GameObject &cap = *prompt.Find("Key"), &glyph = *prompt.Find("Glyph");
    EXPECT_TRUE(cap.IsActive());
    EXPECT_EQ(cap.Find("Name")->Get<Text>()->text, "SPACE");
    input.PadConnected(1, "pad", "A pad", false);
    input.PadButtonChanged(1, PadButton::Left, true);
    Run(2.5); // until the banner about the pad is gone
    EXPECT_FALSE(cap.IsActive());
    EXPECT_TRUE(glyph.IsActive());
    EXPECT_EQ(glyph.Get<Image>()->sprite, "pad-south");
    input.lastUsed = InputKind::Fingers;
    Run(0.1);
    EXPECT_FALSE(cap.IsActive() || glyph.IsActive());

    // With a mouse, players fight with the keyboard but click on buttons, so these show no keys.
    UIMenuBase& credits = *ui.GetMenu(MenuType::Credits);
    ui.AddOverlayMenu(&credits);
    const GameObject& wayBack = *credits.gameObject().Find("Wrapper/BTN_BACK/Prompt/Key");
    for (InputKind used : {InputKind::Keys, InputKind::Mouse}) {
        input.lastUsed = used;
        Run(0.1);
        EXPECT_TRUE(cap.IsActive());
        EXPECT_EQ(wayBack.IsActive(), used == InputKind::Keys);
    }
    ui.RemoveOverlayMenu(&credits, true);

    tap(Key::Escape);
    EXPECT_EQ(game.gameState, GameState::Playing);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Game));
    for (MenuType shown : {MenuType::Instructions, MenuType::Game}) { // the same key opens and closes them
        tap(Key::I);
        Run(0.5);
        EXPECT_TRUE(ui.IsCurrent(shown));
    }
}

TEST_F(Overlays, APauseDoesntDelayTheStartOfAnOnlineRound)
{
    MatchPlan plan;
    plan.hasHuman = true;
    plan.includeTutorial = false;
    runner->Begin(plan);
    RunUntil([&] { return ui.IsCurrent(MenuType::RoundTitles); });
    ServerConfig::ins.mRemoteMode = true;
    ui.Pause(nullptr);
    RunTo(GameState::Playing, 2.0); // the round begins in time, as it does for the other players
    Run(0.1);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Pause));
    ServerConfig::ins.mRemoteMode = false;
}

TEST_F(Overlays, TheEndOfAnOnlineRoundClosesPauseAndInstructions)
{
    for (MenuType type : {MenuType::Pause, MenuType::Instructions}) {
        Begin({});
        ServerConfig::ins.mRemoteMode = true;
        if (type == MenuType::Pause)
            ui.Pause(nullptr);
        else
            UIMenuInstructions::Open()->UIResponse_Continue(); // it takes a moment to close
        EXPECT_TRUE(ui.IsCurrent(type));
        EXPECT_EQ(game.gameState, GameState::Playing);
        game.EndRound(true);
        // If it stayed below others, it could never be opened again.
        EXPECT_FALSE(ui.IsMenu(ui.FindMenu(type)));
        ServerConfig::ins.mRemoteMode = false;
        Run(0.5);
        EXPECT_EQ(ui.shakeRoot->LocalScale(), Vec3(1.0f));
        runner->Leave();
    }
}

TEST_F(Overlays, LeavingDuringTheLoadingCircleCancelsTheMatch)
{
    auto fillLobby = [&] {
        auto& lobby = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby);
        lobby.ResetAllPlayers();
        ServerConfig::ins.mRemoteMode = false;
        lobby.AddBot(nullptr);
        lobby.AddBot(nullptr);
    };
    // At these times the loading circle grows, it covers the screen, and the match is being created.
    for (double later : {0.1, 0.45, 0.6}) {
        fillLobby();
        ui.WaitForMatchStartThenClose(nullptr, false);
        Run(later);
        ui.QuitMatch(false, 0);
        fillLobby(); // the cancelled match must not begin with these fighters
        Run(3.0);
        EXPECT_EQ(game.gameState, GameState::Menu);
        EXPECT_TRUE(game.players.empty());
        EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
        EXPECT_EQ(ui.GetNumMenusInStack(), 1);
        EXPECT_FALSE(ui.uiLoadingOverlay->canvas->IsEnabled());
    }
    fillLobby();
    ui.WaitForMatchStartThenClose(nullptr, false);
    RunTo(GameState::Playing);
    EXPECT_FALSE(ui.uiLoadingOverlay->canvas->IsEnabled());
}

TEST_F(Overlays, ConventionModeShowsADemoMatchUntilAPress)
{
    settings.GameOptions.conventionMode = true;
    settings.LoadModifiedMatchSettings();
    settings.ChangeRules().victoryConditionDeathMatch = VictoryCondition::Survival;
    ui.PopAllMenus();
    ui.PushMenu(*ui.GetMenu(MenuType::Main), true);
    Run(19.0);
    EXPECT_FALSE(settings.showcaseMode);
    RunTo(GameState::Playing);
    EXPECT_EQ(game.players.size(), 4u);
    world.Get<InputMapping>().KeyChanged(Key::Space, true);
    Run(0.1);
    EXPECT_FALSE(settings.showcaseMode);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_EQ(settings.GetVictoryCondition(), VictoryCondition::Survival)
        << "the player's own rules must be back";

    world.Get<InputMapping>().KeyChanged(Key::Space, false);
    ui.StartShowcase();
    RunTo(GameState::Playing);
    world.Get<Touches>().Down(0, {200.0f, 200.0f}); // a phone has no keys
    Run(0.1);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
}

// Otherwise the screen at an exhibition would wait for a player who has gone.
TEST_F(Overlays, ConventionModeShowsDemoMatchesWhereverAPlayerHasLeft)
{
    settings.GameOptions.conventionMode = true;
    const auto beginMatch = [&] {
        MatchPlan plan;
        plan.hasHuman = true;
        Begin(plan);
    };
    const std::pair<const char*, std::function<void()>> places[]{
        {"lobby", [] {}},
        {"options", [&] { ui.AddOverlayMenu(ui.GetMenu(MenuType::Options)); }},
        {"match", beginMatch},
        {"pause",
         [&] {
             beginMatch();
             ui.Pause(nullptr);
         }},
        {"tutorial",
         [&] {
             settings.GameOptions.teachMode = true;
             ui.Start(ui.StartTeach());
             RunTo(GameState::Playing);
         }},
    };
    for (const auto& [place, open] : places) {
        SCOPED_TRACE(place);
        open();
        RunUntil([&] { return settings.showcaseMode; }, 65.0);
        RunTo(GameState::Playing);
        EXPECT_EQ(game.players.size(), 4u);
        ui.ExitShowcase();
    }
}

// They press nothing for a while.
TEST_F(Overlays, ConventionModeLetsPlayersTypeBrowseAndWatch)
{
    settings.GameOptions.conventionMode = true;
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(1, "pad", "A pad", false);
    Run(5.0);
    TextField& name = *ui.GetMenu<UIMenuLobby>(MenuType::Lobby)->nameInput;
    name.BeginEditWithKeyboard();
    for (int letter = 0; letter < 6; ++letter) {
        world.Get<TextInput>().Type("a");
        Run(5.0);
    }
    EXPECT_FALSE(settings.showcaseMode) << "types a name";
    name.EndEdit();
    for (int move = 0; move < 6; ++move) {
        input.PadAxisChanged(1, PadAxis::LeftX, move % 2 ? -1.0f : 1.0f);
        Run(0.2);
        input.PadAxisChanged(1, PadAxis::LeftX, 0.0f);
        Run(5.0);
    }
    EXPECT_FALSE(settings.showcaseMode) << "looks at buttons with a stick";

    MatchPlan plan;
    plan.hasHuman = true;
    Begin(plan);
    Kill(1, 0);
    Run(65.0);
    EXPECT_FALSE(settings.showcaseMode) << "is dead until the next round";
}

TEST_F(Overlays, OnlyAPlayerWhoComesInterruptsADemoMatch)
{
    InputMapping& input = world.Get<InputMapping>();
    input.PadConnected(1, "pad", "A pad", false);
    Run(5.0);
    ui.StartShowcase();
    RunTo(GameState::Playing);
    EXPECT_FALSE(ui.FindMenu(MenuType::Game)->IsOpen()) << "nobody needs the touch controls";
    ui.ShowToast(ToastType::IdolTips, "I follow you", 10.0f);
    input.PadDisconnected(1); // it switches itself off
    Run(0.5);
    EXPECT_FALSE(Shows(MenuType::Toast) || Shows(MenuType::Alert));
    EXPECT_EQ(game.gameState, GameState::Playing);
    input.PadConnected(2, "pad", "A pad", false);
    Run(0.5);
    EXPECT_FALSE(settings.showcaseMode);
    EXPECT_TRUE(ui.IsMenu(ui.FindMenu(MenuType::Lobby)));
}

TEST_F(Overlays, PressingStartAsADemoMatchBeginsCancelsIt)
{
    ui.PopAllMenus();
    auto* main = ui.GetMenu<UIMenuMain>(MenuType::Main);
    ui.PushMenu(*main, true);
    ui.StartShowcase();
    Run(0.1);
    main->UIResponse_Start();
    Run(2.0);
    EXPECT_TRUE(ui.IsCurrent(MenuType::Lobby));
    EXPECT_FALSE(settings.showcaseMode) << "any press would end the player's match";
}

// A demo match is paused, for example, when a pad is connected.
TEST_F(Overlays, APausedDemoMatchCanBeResumedOrLeft)
{
    ui.StartShowcase();
    RunTo(GameState::Playing);
    ui.Pause(nullptr);
    Run(1.0);
    for (bool isDown : {true, false}) {
        world.Get<InputMapping>().KeyChanged(Key::Escape, isDown);
        Run(0.1);
    }
    EXPECT_EQ(game.gameState, GameState::Playing);
    ui.Pause(nullptr);
    ui.QuitMatch(true, 1);
    EXPECT_FALSE(settings.showcaseMode) << "any press would end the next match";
}

} // namespace
