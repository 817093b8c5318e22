// Copies, which are the fighters of other clients, and the messages about them.
#include "arena/MovingObstacle.h"
#include "bots/PlayerAI.h"
#include "engine/audio/Sound.h"
#include "engine/render/Particles.h"
#include "fighters/characters/Character.h"
#include "fighters/characters/HatDebris.h"
#include "fighters/Disguise.h"
#include "input/RemoteController.h"
#include "online/LoginHelper.h"
#include "online/MsgListener.h"
#include "online/PlayerManager.h"
#include "online/ServerConnection.h"
#include "online/StateAge.h"
#include "online/UserInfo.h"
#include "protocol/Actions.h"
#include "protocol/messages/MatchMessages.h"
#include "protocol/messages/PlayMessages.h"
#include "tests/fighters/FighterFixture.h"
#include "throwables/Disc.h"

class Copies : public FighterTest {
protected:
    Copies()
    {
        Floor({0, 0}, {200, 200});
        ServerConfig::ins.mRemoteMode = true;
        copy.userInfo = User(7);
        copy.isRemote = true;
        copy.gameObject().Add<RemoteController>();
        Run(0.1f);
    }
    ~Copies() override { ServerConfig::ins.mRemoteMode = false; }

    static std::shared_ptr<UserInfo> User(int64_t id)
    {
        auto user = std::make_shared<UserInfo>();
        user->UserID = id;
        return user;
    }
    void Hear(const FighterAction& action, int64_t userId = 7)
    {
        C2C_Actor_Brocast message;
        message.UserID = userId;
        action.Write(message);
        MsgListener::SendMessage(ListenerType::C2C_Actor_Brocast, message);
    }
    // By default the killer is 99, a player who isn't known on this client.
    void HearDeath(int64_t killer = 99, ServerKillerType how = ServerKillerType::Melee3)
    {
        MsgListener::SendMessage(ListenerType::MP2C_Actor_Kill,
                                 MP2C_Actor_Kill{{}, killer, 7, int(how), {}, {}});
    }
    // Delivers the server's message about who holds the golden disc.
    void HearHolder(int64_t userId, bool holds = true)
    {
        MsgListener::SendMessage(ListenerType::C2C_Actor_SwitchGoldState,
                                 C2C_Actor_SwitchGoldState{{}, userId, holds, 0});
    }
    void HearDash(Vec2 from) { Hear(Action::Dash{{from, {0, 1}, {0, 1}}}); }

    Player& copy = Fighter({0, 0}, 0, 0);
};

TEST_F(Copies, DashOneAfterTheOtherFromWhereTheirOwnersDid)
{
    for (float x : {0.0f, 20.0f, 40.0f})
        HearDash({x, 0});
    for (float x : {0.0f, 20.0f, 40.0f}) {
        Run(0.1f);
        EXPECT_TRUE(copy.IsDashing());
        EXPECT_NEAR(copy.Position().x, x, 0.1f);
        Run(0.15f);
    }
}

TEST_F(Copies, GoOnAfterADashThatCannotBe)
{
    const int sounds = world.Get<Sounds>().CountInstances();
    Hear(Action::IsFrozen{true});
    EXPECT_GT(world.Get<Sounds>().CountInstances(), sounds) << "one hears him freeze";
    HearDash({10, 0}); // ignored, as the copy is frozen: it only shakes
    Run(0.1f);
    EXPECT_FALSE(copy.IsDashing());
    Hear(Action::IsFrozen{false});
    HearDash({20, 0});
    Run(0.1f);
    EXPECT_TRUE(copy.IsDashing());
}

TEST_F(Copies, SinkWithTheirIceAsTheirOwnersDo)
{
    copy.SetPosition2D({300, 0});
    copy.character->Wear(HatType::TopHat);
    Hear(Action::IsFrozen{true});
    HearDeath(7, ServerKillerType::Fall);
    EXPECT_TRUE(copy.IsDead());
    EXPECT_TRUE(world.FindAll<HatDebris>().empty()) << "only shattered ice throws off a hat";
    Hear(Action::IsFrozen{false}); // reported by the owner's client later
    for (const Particles* effect : copy.gameObject().GetAllInChildren<Particles>())
        EXPECT_FALSE(effect->recipe == "IceChips" && effect->IsPlaying());
}

TEST_F(Copies, BurnNoLongerThanTheyLiveThoughTheirOwnersSleep)
{
    Hear(Action::IsFire{true});
    ASSERT_TRUE(copy.isOnFire);
    HearDeath(7, ServerKillerType::Fire);
    EXPECT_FALSE(copy.isOnFire);
}

TEST_F(Copies, ThrowWhateverThisClientThinksOfTheirHands)
{
    Hear(Action::Throw{{{0, 0}, {1, 0}, {1, 0}}, {1, 0}, 0.5f, 33});
    ASSERT_EQ(copy.thrownDiscs.size(), 1u);
    EXPECT_EQ(copy.thrownDiscs[0]->discId, 33);
    EXPECT_TRUE(copy.thrownDiscs[0]->isRemote);
}

TEST_F(Copies, SwingAndThrowAsTheirOwnersDoWhateverHoldsThemBackHere)
{
    copy.SetHasDiscs(1);
    copy.StartPushback({-1, 0}, 0.2f, 2.0f);
    Run(0.1f);
    Hear(Action::Attack{{{5, 0}, {0, 1}, {1, 0}}});
    EXPECT_TRUE(copy.IsAttacking());
    EXPECT_NEAR(copy.gameObject().Up2D().x, 1.0f, 0.01f);
    Run(0.1f);
    EXPECT_GT(copy.Position2D().x, 6.0f);

    copy.StartPushback({-1, 0}, 0.2f, 2.0f);
    Hear(Action::Throw{{{5, 0}, {1, 0}, {0, -1}}, {5, -1}, 0.5f, 33, 40.0f});
    ASSERT_EQ(copy.thrownDiscs.size(), 1u);
    EXPECT_NEAR(copy.thrownDiscs[0]->throwDirection.y, -1.0f, 0.01f);
    EXPECT_EQ(copy.thrownDiscs[0]->spinAngle, 40.0f);
}

TEST_F(Copies, AreHeardToThrowAsHardAsTheirOwnersDo)
{
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    float loudest[2]{};
    for (int power : {0, 1}) {
        Run(2.0f);
        sounds.RenderLoopback(1.0f);
        Hear(Action::Throw{{{0, 0}, {1, 0}, {1, 0}}, {1, 0}, float(power), 33 + power});
        for (float sample : sounds.RenderLoopback(0.3f))
            loudest[power] = std::max(loudest[power], std::abs(sample));
    }
    EXPECT_GT(loudest[1], 1.3f * loudest[0]);
}

// The report that the owner took a piece arrives after the copy has died and respawned.
TEST_F(Copies, LeaveNoPieceLyingThatTheirOwnerHasTakenThoughTheyHaveDiedSince)
{
    const auto& discs = GameManager::Instance().activeDiscs;
    Hear(Action::MiniThrow{0, 33, {34, 35, 36}, {0, 1}, {0, 20, 0}});
    ASSERT_EQ(discs.size(), 3u);
    copy.Init(Player::Entry::Respawn);
    Hear(Action::ThrowPickedUp{PickType::PickedUp, 35, Projectile::Movement::Dropped, true, 0, {0, 20, 0}});
    EXPECT_EQ(discs.size(), 2u);
}

// Discs without limit would overload this client, and this match has no golden disc.
TEST_F(Copies, OfAClientThatWasTamperedWithBringNoDiscsWithoutEnd)
{
    const auto& discs = GameManager::Instance().activeDiscs;
    for (int disc = 1; disc < 200; ++disc) {
        Hear(Action::Throw{{{5, 0}, {1, 0}, {0, -1}}, {5, -1}, 0.5f, disc});
        Hear(Action::SpawnGoldenDisc{200 + disc, {0, 5, 0}});
    }
    EXPECT_GT(discs.size(), 5u);
    EXPECT_LE(discs.size(), 40u);
    EXPECT_TRUE(
        std::none_of(discs.begin(), discs.end(), [](const Disc* disc) { return disc->isGoldenDisc; }));
}

// The attacker's client shows the victim at a slightly different place than the victim's own client does.
TEST_F(Copies, KillWhomTheirOwnersSawThemStrikeUnlessTheyPlainlyMissHere)
{
    Player& victim = Fighter({0, 0}, 0, 0);
    victim.userInfo = std::make_shared<UserInfo>();
    victim.userInfo->RoomIndex = 3;
    victim.isFocus = false;
    const struct {
        Vec2 at;
        bool swings, dashes, dies;
    } table[] = {
        {{4, 1.5f}, true, false, true},
        {{4, 1.5f}, true, true, false},
        {{4, 1.5f}, false, false, false},
        {{5, 1.5f}, true, false, false},
    };
    for (const auto& row : table) {
        Run(2.0f);
        copy.SetHasDiscs(1);
        victim.setForcePosition(Deep(row.at, Actor::zPos));
        if (row.dashes)
            victim.Dash(Vec2(0, 1));
        if (row.swings)
            Hear(Action::Attack{{{0, 0}, {0, 1}, {0, 1}}});
        Hear(Action::Strike{3});
        EXPECT_EQ(victim.IsDying(), row.dies) << row.at.x;
    }
}

TEST_F(Copies, DisarmOnceWhomTheirOwnersSawThemShove)
{
    Player& victim = Fighter({0, 0}, 0, 2);
    victim.userInfo = std::make_shared<UserInfo>();
    victim.userInfo->RoomIndex = 3;
    victim.isFocus = false;
    Player& other = Fighter({0, 20}, 0, 2); // stands beside the victim
    other.userInfo = std::make_shared<UserInfo>();
    other.userInfo->RoomIndex = 4;
    other.isFocus = false;
    for (Vec2 at : {Vec2(-1.6f, 4), Vec2(3.2f, 4)}) { // here the shove also hits the victim, or just misses
        Run(2.0f);
        copy.SetHasDiscs(0);
        victim.SetHasDiscs(2);
        other.SetHasDiscs(2);
        victim.setForcePosition(Deep(at, Actor::zPos));
        other.setForcePosition({at.x > 0.0f ? 0.0f : 1.6f, 4, Actor::zPos});
        Hear(Action::Attack{{{0, 0}, {0, 1}, {0, 1}}});
        Run(at.x > 0.0f ? 0.35f : 0.1f);
        EXPECT_EQ(victim.HasDiscs(), at.x > 0.0f ? 2 : 1) << at.x;
        copy.SetHasDiscs(1); // the attacker has caught a disc since
        Hear(Action::Strike{3});
        Hear(Action::Strike{4});
        EXPECT_EQ(victim.HasDiscs(), 1) << at.x;
        EXPECT_EQ(other.HasDiscs(), 1) << at.x;
    }
}

TEST_F(Copies, PushWhomTheirOwnersSawThemDashInto)
{
    Player& victim = Fighter({0, 0}, 0, 1);
    victim.userInfo = std::make_shared<UserInfo>();
    victim.userInfo->RoomIndex = 3;
    victim.isFocus = false;
    for (float x : {3.0f, 6.0f}) { // here the dash just misses the victim, or misses by far
        Run(2.0f);
        victim.setForcePosition({x, 4, Actor::zPos});
        copy.SetHasDiscs(1);
        Hear(Action::Attack{{{0, -20}, {0, 1}, {0, 1}}}); // this swing may last longer here
        Run(0.35f);
        HearDash({0, 0});
        Run(0.1f);
        EXPECT_FALSE(victim.IsStunned()) << x;
        Hear(Action::Strike{3});
        EXPECT_EQ(victim.IsStunned(), x < 4.0f) << x;
    }
    Run(2.0f);
    victim.setForcePosition({0, 4, Actor::zPos});
    HearDash({0, 0});
    while (!victim.IsStunned())
        Step();
    const float left = victim.pushback.timer;
    Hear(Action::Strike{3});
    EXPECT_LE(victim.pushback.timer, left) << "he has felt it here";
}

TEST_F(Copies, ShowTheirFaceWhenTheyFreeze)
{
    copy.RotateSnapTo({0, 1});
    Hear(Action::IsFrozen{true});
    EXPECT_TRUE(copy.IsFrozen());
    EXPECT_LT(copy.gameObject().Up2D().y, -0.2f);
}

TEST_F(Copies, LeaveNoIceWhereTheyDieWhileTheirOwnersSleep)
{
    Fighter({20, 0}).userInfo = User(8);
    Hear(Action::IsFrozen{true});
    HearDeath(8);
    EXPECT_TRUE(copy.IsDead());
    EXPECT_FALSE(copy.IsFrozen());
    Hear(Action::IsFrozen{true}); // sent before the owner's client learned of the death
    Hear(Action::IsFire{true, false});
    EXPECT_FALSE(copy.IsFrozen() || copy.isOnFire);
}

// An absent client can't report that a block crushes its fighter or that the floor is gone, so others must.
TEST_F(Copies, AreNoGhostsWhileTheirOwnersSleep)
{
    copy.setPlayerPosition(copy.Position());
    auto push = [this] {
        Wall({4, 0}, {2, 8});
        GameObject& block = Wall({-5, 0}, {2, 8});
        block.SetTag(Tags::MovingObstacle);
        auto& moving = block.Add<MovingObstacle>();
        Step();
        moving.SetEnabled(false);
        moving.movementState = MovingObstacle::MovementState::Moving;
        for (; block.Position2D().x < 1.5f; Step())
            block.SetPosition2D({block.Position2D().x + 0.1f, 0});
        Run(0.3f);
    };
    ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
    LoginHelper::gate = std::make_shared<ServerConnection>();
    for (bool isAway : {false, true}) {
        MsgListener::SendMessage(ListenerType::C2C_Actor_SwitchFouces,
                                 C2C_Actor_SwitchFouces{{}, 7, !isAway});
        LoginHelper::gate->outgoing.clear();
        push();
        struct Server : Connection {
            bool isReported = false;
            void OnMessage(const MessageKind& kind, const void*) override
            {
                isReported |= &kind == &MessageKind::Of<C2MP_Actor_Killed>();
            }
        } server;
        server.Receive(std::exchange(LoginHelper::gate->outgoing, {}));
        EXPECT_EQ(server.isReported, isAway);
    }
    LoginHelper::gate = nullptr;
    ServerConfig::ins = {};
}

TEST_F(Copies, HoldNoMoreDiscsThanTheirOwnersClientsSay)
{
    copy.SetHasDiscs(1);
    // The owner's client already had one on its way, so this adds none.
    Hear(Action::SelectPower{PowerupType::ExtraDisc});
    EXPECT_TRUE(copy.HasPowerup(PowerupType::ExtraDisc));
    EXPECT_EQ(copy.HasDiscs(), 1);
}

// The same player on two clients: `own` is the fighter on the player's own client, `copy` the one on another
// client, which receives the messages about it at Arrive().
class BothScreens : public Copies {
protected:
    BothScreens()
    {
        ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
        LoginHelper::gate = std::make_shared<ServerConnection>();
        own.userInfo = copy.userInfo;
    }
    ~BothScreens() override
    {
        LoginHelper::gate = nullptr;
        ServerConfig::ins = {};
    }

    void Grant(PowerupType power)
    {
        C2C_PowerUpGet report{{}, 7, 1, power};
        MsgListener::SendMessage(ListenerType::C2C_PowerUpGet, report);
    }
    // Makes StateAge measure this age for the positions that other clients send.
    void LetStatesAge(float seconds)
    {
        for (int i = 0; i < 60; ++i) {
            const float somewhere = own.Position().x + float(i + 1);
            StateAge::Told({somewhere, 0});
            Run(seconds);
            MP2C_Actor_SyncPR_Ntt states;
            states.SyncGamerDatas.push_back({7, GamerData{somewhere, 0}});
            StateAge::Heard(states);
        }
    }
    void Arrive() { LoginHelper::gate->Receive(std::exchange(LoginHelper::gate->outgoing, {})); }

    Player& own = Fighter({20, 0}, 0, 0);
};

TEST_F(BothScreens, ShowAShieldThatFollowsABrokenOne)
{
    own.isFocus = false; // the player's client is present
    const auto breaks = [this] {
        own.ShieldTakesDamage();
        own.SendBrocastMsg(Action::Shield{ShieldHit::Explosion});
    };
    const auto freezes = [this] { own.Freeze(); };
    const struct {
        std::function<void()> endShield;
        float heldUp; // seconds
        bool losesNextOne;
    } table[] = {{freezes, 0, false}, {freezes, 0, true}, {freezes, 3, false},
                 {breaks, 0, false},  {breaks, 0, true},  {breaks, 3, false}};
    for (const auto& row : table) {
        SCOPED_TRACE(&row - table);
        Grant(PowerupType::Shield);
        Arrive();
        ASSERT_TRUE(own.IsShielded() && copy.IsShielded());
        row.endShield();
        Run(row.heldUp);
        Grant(PowerupType::Shield); // arrives before the own client's report about the old shield
        EXPECT_TRUE(own.IsShielded());
        if (row.losesNextOne)
            breaks();
        Arrive();
        EXPECT_EQ(own.IsShielded(), !row.losesNextOne);
        EXPECT_EQ(copy.IsShielded(), !row.losesNextOne);
        own.Init(Player::Entry::Match);
        copy.Init(Player::Entry::Match);
    }
}

// The victim moves on while the message about the strike is on its way.
TEST_F(BothScreens, CountABlowWhereItsVictimStoodOpenToItAMomentAgo)
{
    own.userInfo = User(8);
    own.userInfo->RoomIndex = 3;
    own.isFocus = false;
    LetStatesAge(0.2f);
    const struct {
        int steps; // frames since the victim began to move away
        bool wasInvulnerable, dies;
    } table[] = {{10, false, true}, {10, true, false}, {15, false, false}};
    for (const auto& row : table) {
        copy.SetHasDiscs(1);
        own.setForcePosition({4, 1.5f, Actor::zPos});
        Run(2.0f);
        if (row.wasInvulnerable)
            own.SetIsInvulnerable(true);
        for (int i = 0; i < row.steps; ++i) {
            own.setForcePosition(own.Position() + Vec3(0.25f, 0, 0));
            Step();
        }
        if (row.wasInvulnerable)
            own.SetIsInvulnerable(false);
        Hear(Action::Attack{{{0, 0}, {0, 1}, {0, 1}}});
        Hear(Action::Strike{3});
        EXPECT_EQ(own.IsDying(), row.dies) << row.steps;
    }
    LetStatesAge(0.0f);
}

// The server's message about the death arrives before the messages that the player's client sent just
// earlier.
TEST_F(BothScreens, KeepAShieldThatSomebodyWasGivenAfterHeDied)
{
    for (const FighterAction& before :
         {FighterAction(Action::IsFrozen{true}), FighterAction(Action::Shield{ShieldHit::Explosion})}) {
        Grant(PowerupType::Shield);
        HearDeath();
        ASSERT_TRUE(copy.IsDead() && !copy.HasPowerup(PowerupType::Shield));
        Grant(PowerupType::Shield);
        EXPECT_FALSE(copy.IsShielded()) << "a body takes no blows for the next life";
        Hear(before);
        EXPECT_TRUE(copy.HasPowerup(PowerupType::Shield));
        copy.Init(Player::Entry::Match);
    }
}

TEST_F(BothScreens, TakeTheShieldFromWhoWasGivenItBeforeHeHeardOfHisDeath)
{
    own.GetKilled(nullptr, {ServerKillerType::Fire});
    Grant(PowerupType::Shield);
    HearDeath();
    Arrive();
    EXPECT_FALSE(own.HasPowerup(PowerupType::Shield));
    EXPECT_FALSE(copy.HasPowerup(PowerupType::Shield));
}

TEST_F(BothScreens, LoseTheShieldOfWhoFreezesAsTheRoundEnds)
{
    Grant(PowerupType::Shield);
    own.Freeze();
    round->game->gameState = GameState::Menu; // as on a client that has already left the arena
    Arrive();
    EXPECT_FALSE(copy.HasPowerup(PowerupType::Shield));
    EXPECT_FALSE(copy.IsFrozen());
}

TEST_F(BothScreens, LetDiscsComeToRestInOnePlace)
{
    own.SetHasDiscs(1);
    own.GetDisarmed({30, 10, 0});
    Disc& dropped = *round->game->activeDiscs.back();
    Arrive();
    ASSERT_EQ(round->game->activeDiscs.size(), 2u);
    Disc& shown = *round->game->activeDiscs.back();
    shown.velocity *= 0.3f; // as if something had slowed it down on this client only
    for (int i = 0; i < 240; ++i) {
        Step();
        Arrive();
    }
    EXPECT_FALSE(dropped.DiscOwner());
    EXPECT_LT(glm::distance(dropped.Position2D(), shown.Position2D()), 0.1f);
    Wall({0, 10}, {200, 2}); // between the copy and its new position, which it must still reach
    dropped.SetPosition2D({0, 20});
    for (int i = 0; i < 60; ++i) {
        Step();
        Arrive();
    }
    EXPECT_NEAR(shown.Position2D().y, 20, 0.1f);
    LetStatesAge(0.2f);
    dropped.SetPosition2D({1, 20}); // as if a block had pushed it aside
    for (int i = 0; i < 20; ++i) {
        Step();
        Arrive();
    }
    EXPECT_NEAR(shown.Position2D().x, 1, 0.5f);
    LetStatesAge(0.0f);
    for (int i = 0; i < 120; ++i) { // as if a moving floor carried it away
        dropped.SetPosition2D(dropped.Position2D() + Vec2(0.07f, 0.0f));
        Step();
        Arrive();
    }
    EXPECT_LT(glm::distance(dropped.Position2D(), shown.Position2D()), 0.7f);
}

// The connection stalls for longer than a disc waits for messages about it.
TEST_F(BothScreens, AgreeWhoseADiscIsThatLayDownUnheard)
{
    for (int heard : {10, 30}) { // frames between the loss of the disc and the stall
        SCOPED_TRACE(heard);
        own.SetHasDiscs(1);
        own.GetDisarmed({30, 10, 0});
        Disc& dropped = *round->game->activeDiscs.back();
        Arrive();
        Disc& shown = *round->game->activeDiscs.back();
        ASSERT_NE(&dropped, &shown);
        for (int i = 0; i < heard; ++i) {
            Step();
            Arrive();
        }
        Run(1.5f);
        Arrive();
        Run(0.5f);
        Arrive();
        Run(0.5f);
        EXPECT_EQ(shown.movement, Disc::Movement::Dropped);
        EXPECT_FALSE(dropped.DiscOwner());
        EXPECT_FALSE(shown.DiscOwner());
        dropped.GetPickedUp(false, true);
        shown.GetPickedUp(false, true);
    }
}

// The server counts the copy's owner as the holder first, and then the own player.
TEST_F(BothScreens, LeaveTheGoldenDiscToWhoTookItLast)
{
    round->settings->matchType = MatchType::GoldenDisc;
    own.userInfo = User(8);
    own.SetHasDiscs(1);
    own.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    own.GetDisarmed({30, 10, 0});
    const Ref<Disc> golden = round->game->activeDiscs.back();
    HearHolder(7);
    Hear(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, golden->Position()});
    HearHolder(8);
    Hear(Action::DropDisc{DropType::Died, Vec3(0), {{44, true, Vec3(0), Vec3(0)}}});
    EXPECT_EQ(copy.HasGoldenDisc(), Player::HoldingGoldenDisc::No);
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    EXPECT_EQ(round->game->activeDiscs.back(), golden);
}

// Both players took the golden disc at the same moment, and the server decides for the copy's owner. On this
// client the copy threw a plain disc instead, which its owner has now caught.
TEST_F(BothScreens, LoseTheGoldenDiscThatLiesWhereAnotherHoldsIt)
{
    round->settings->matchType = MatchType::GoldenDisc;
    own.userInfo = User(8);
    own.SetHasDiscs(1);
    own.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    HearHolder(8);
    own.GetDisarmed({30, 10, 0});
    Hear(Action::Throw{{{0, 0}, {1, 0}, {1, 0}}, {1, 0}, 0.5f, 33});
    ASSERT_EQ(round->game->activeDiscs.size(), 2u);
    HearHolder(7);
    Hear(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Throwing, false, 0,
                               copy.thrownDiscs[0]->Position()});
    EXPECT_TRUE(round->game->activeDiscs.empty());
}

// The own player took the golden disc at the same moment as another player, and threw it before the server's
// message that it is the other's.
TEST_F(BothScreens, LoseTheGoldenDiscOfWhoWasTooLate)
{
    round->settings->matchType = MatchType::GoldenDisc;
    Player& other = Fighter({40, 0}, 0, 0);
    other.userInfo = User(8);
    other.isRemote = true;
    own.SetHasDiscs(own.attacksLeft = 1);
    own.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    ASSERT_TRUE(own.ThrowDisc());
    Arrive();
    ASSERT_EQ(round->game->activeDiscs.size(), 2u);
    own.thrownGoldenDisc->StartFreeform(0.0f, false);
    HearHolder(8);
    Hear(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, Vec3(0)}, 8);
    Arrive();
    EXPECT_TRUE(round->game->activeDiscs.empty());
}

// Other clients, for which the own player still holds the golden disc, ignore the message about a new one,
// too.
TEST_F(BothScreens, KeepTheGoldenDiscThatIsThrownAsANewOneIsToldOf)
{
    round->settings->matchType = MatchType::GoldenDisc;
    own.userInfo = User(8);
    own.SetHasDiscs(own.attacksLeft = 1);
    own.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    HearHolder(8);
    ASSERT_TRUE(own.ThrowDisc());
    const Ref<Disc> thrown = own.thrownGoldenDisc;
    Hear(Action::SpawnGoldenDisc{45, Vec3(0)});
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    EXPECT_EQ(round->game->activeDiscs[0], thrown);
}

TEST_F(BothScreens, ShowNobodyAimingWhomADashHasStopped)
{
    own.SetHasDiscs(1);
    for (int frame = 0; frame < 30; ++frame, Step())
        own.Aim();
    Player& dasher = Fighter({16, 0});
    dasher.Dash(Vec2(1, 0));
    Run(0.2f);
    ASSERT_TRUE(own.IsStunned());
    Arrive(); // on the other client, the dash missed the player
    EXPECT_FALSE(copy.IsAiming());
}

TEST_F(BothScreens, BringADiscThatWasDueAsItsOwnerSeemedToDie)
{
    for (bool dies : {false, true}) {
        own.Init(Player::Entry::Match);
        own.RespawnDisc(0.1f, 1);
        ASSERT_TRUE(own.GetKilled(nullptr, {ServerKillerType::Fire}));
        Run(0.2f); // while the server's message is on its way
        if (dies) {
            HearDeath();
            ASSERT_TRUE(own.IsDead());
            own.Revive();
        }
        Run(2.5f);
        EXPECT_EQ(own.HasDiscs(), 1) << dies;
    }
}

TEST_F(BothScreens, LetAJumpSaveWhoFallsOnce)
{
    own.StartPowerup(PowerupType::TeleportDisc);
    enum class Fall { NotYetHeard, First, Second };
    for (Fall fall : {Fall::NotYetHeard, Fall::First, Fall::Second}) {
        own.Init(Player::Entry::Respawn);
        own.SetHasDiscs(own.attacksLeft = 1);
        ASSERT_TRUE(own.ThrowDisc());
        own.setForcePosition({150, 0, Actor::zPos});
        Step();
        if (fall != Fall::NotYetHeard)
            Arrive();
        EXPECT_EQ(own.isFalling, fall != Fall::NotYetHeard);
        own.fallsSaved = fall == Fall::Second;
        // Bots call Teleport() directly.
        const bool jumps = fall == Fall::NotYetHeard ? own.Teleport() : own.Dash();
        EXPECT_EQ(jumps, fall != Fall::Second);
        Arrive();
        EXPECT_EQ(own.isFalling, fall == Fall::Second);
        EXPECT_EQ(copy.isFalling, own.isFalling);
    }
}

TEST_F(BothScreens, LetNobodyDashOutOfAPitWhoHasFallenIn)
{
    own.setForcePosition({150, 0, Actor::zPos});
    Step();
    Arrive();
    Run(1.0f); // while the server's message about the death is on its way
    EXPECT_FALSE(own.IsDead());
    EXPECT_FALSE(own.Dash());
}

TEST_F(BothScreens, LetNobodyFallThroughGroundThatHeHasReached)
{
    own.fallsSaved = 1;
    own.setForcePosition({150, 0, Actor::zPos});
    Step();
    own.setForcePosition({50, 0, Actor::zPos});
    Arrive();
    EXPECT_FALSE(own.isFalling);
    Arrive();
    EXPECT_FALSE(copy.isFalling);
}

TEST_F(BothScreens, ShowADiscWithThePowersThatItWasThrownWith)
{
    own.SetHasDiscs(own.attacksLeft = 1);
    ASSERT_TRUE(own.ThrowDisc());
    Grant(PowerupType::MultiDisc); // arrives before the message about the throw
    Arrive();
    ASSERT_EQ(copy.thrownDiscs.size(), 1u);
    EXPECT_EQ(copy.thrownDiscs[0]->discPowerup, PowerupType::None);
}

// On the owner's client, somebody may have deflected the disc in flight.
TEST_F(Copies, KeepADiscWholeUntilTheirOwnersSayThatItHasBurst)
{
    Hear(Action::Throw{{{0, 0}, {1, 0}, {1, 0}}, {1, 0}, 0.5f, 33, 0.0f, PowerupType::MultiDisc});
    Run(1);
    ASSERT_EQ(copy.thrownDiscs.size(), 1u);
    EXPECT_FALSE(copy.thrownDiscs[0]->isMiniDisc);
    Hear(Action::MiniThrow{PowerupType::MultiDisc, 33, {34, 35, 36, 37, 38}, {1, 0}, {9, 0, 0}});
    EXPECT_EQ(copy.miniDiscsRequired, 5);
    EXPECT_EQ(copy.thrownDiscs.size(), 6u);
}

TEST_F(Copies, PassDiscsToAMateWhoHasRunOnSince)
{
    Player& mate = Fighter({20, 0}, 0, 0);
    mate.userInfo = User(8);
    const Vec3 at{14, 0, 0};
    Wall({13, 0}, {2.6f, 4}); // a block that has moved here since and pushes the disc aside
    Hear(Action::DropDisc{DropType::Died, Vec3(0), {{33, false, Vec3(0), at}}});
    Hear(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, at}, 8);
    EXPECT_EQ(mate.HasDiscs(), 1);
    EXPECT_TRUE(round->game->activeDiscs.empty());
}

TEST_F(Copies, TakeThePlainDiscThatSharesItsNumberWithTheGoldenOne)
{
    round->settings->matchType = MatchType::GoldenDisc;
    const Vec3 at{14, 0, 0};
    Hear(Action::SpawnGoldenDisc{33, {-14, 0, 0}});
    Player& other = Fighter({20, 0}, 0, 0);
    other.ServerDropDisc(33, Vec3(0), at, false);
    for (int i = 0; i < 2; ++i) { // the second time, the plain disc is already gone
        Hear(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, at});
        EXPECT_EQ(copy.HasGoldenDisc(), Player::HoldingGoldenDisc::No);
    }
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    EXPECT_TRUE(round->game->activeDiscs[0]->isGoldenDisc);
}

TEST_F(Copies, TakeTheDiscThatLiesThereNotTheirOwnOfThatNumber)
{
    const Vec3 at{14, 0, 0};
    Fighter({20, 0}, 0, 0).ServerDropDisc(33, Vec3(0), at, false);
    Hear(Action::Throw{{{0, 0}, {-1, 0}, {-1, 0}}, {-1, 0}, 0.5f, 33});
    Hear(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 1, at});
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    EXPECT_EQ(round->game->activeDiscs[0]->owner, &copy);
}

TEST_F(Copies, FallAlthoughADashFromBeforeIsStillToCome)
{
    for (float x : {0.0f, 20.0f, 40.0f})
        HearDash({x, 0});
    Run(0.1f);
    Hear(Action::Fall{{{50, 0}, {0, 1}, {0, 1}}});
    Run(0.3f);
    EXPECT_TRUE(copy.isFalling);
    HearDash({50, 0});
    Run(0.1f);
    EXPECT_FALSE(copy.isFalling);

    Hear(Action::Fall{{{150, 0}, {0, 1}, {0, 1}}});
    Run(1.0f); // at the bottom, but alive until the server reports the death
    HearDash({50, 0});
    Run(0.1f);
    EXPECT_TRUE(copy.IsAlive());
}

// Other clients receive the fall before the dash or jump, so for them the player is saved.
TEST_F(Copies, FallNoMoreOnceTheirOwnersHaveDashedOrJumped)
{
    enum class Way { Dash, Jump, None };
    copy.isRemote = false;
    for (Way out : {Way::Dash, Way::Jump, Way::None}) {
        copy.setForcePosition({150, 0, Actor::zPos});
        Run(0.1f);
        EXPECT_FALSE(copy.isFalling);
        if (out == Way::Jump) {
            copy.StartPowerup(PowerupType::TeleportDisc);
            copy.SetHasDiscs(copy.attacksLeft = 1);
            ASSERT_TRUE(copy.ThrowDisc());
            copy.thrownDiscs[0]->SetPosition2D({0, 0});
        }
        if (out != Way::None)
            copy.Dash();
        Hear(Action::Fall{{{150, 0}, {0, 1}, {0, 1}}});
        EXPECT_EQ(copy.isFalling, out == Way::None);
        Run(0.5f);
    }
}

TEST_F(Copies, FallNoMoreIfIceCatchesTheirOwnersAfterTheDash)
{
    Hear(Action::Fall{{{150, 0}, {0, 1}, {0, 1}}});
    EXPECT_TRUE(copy.isFalling);
    HearDash({0, 0});
    Hear(Action::IsFrozen{true}); // arrives together with the dash
    Run(0.1f);
    EXPECT_FALSE(copy.isFalling);
    EXPECT_TRUE(copy.IsFrozen());
}

// On clients where the ice hasn't thawed yet, the teammate's hit kills the player. So the ice must last here,
// too.
TEST_F(Copies, KeepTheIceThatAMateHasBrokenUntilTheServersWord)
{
    copy.isRemote = false;
    copy.Freeze();
    Run(Actor::freezeDuration - 0.1f);
    copy.GetKilled(nullptr, {ServerKillerType::Melee2});
    Run(0.3f);
    copy.SyncDeathState(nullptr, {ServerKillerType::Melee2});
    EXPECT_TRUE(copy.IsDead());
}

// Other clients would only learn of it when the player is already dead there.
TEST_F(Copies, NeitherThrowNorTakeDiscsOnceTheServerHasBeenToldOfTheirDeath)
{
    copy.isRemote = false;
    for (bool isDying : {false, true}) {
        copy.SetHasDiscs(copy.attacksLeft = 1);
        if (isDying) {
            copy.GetKilled(nullptr, {ServerKillerType::Fire});
            Run(1.2f); // a slow connection in both directions
        }
        copy.ThrowDisc();
        EXPECT_EQ(copy.HasDiscs(), int(isDying));
        copy.SetHasDiscs(0);
        copy.PickUpDisc();
        EXPECT_EQ(copy.HasDiscs(), int(!isDying));
    }
}

// Two players took the golden disc at the same moment, and the other one lost theirs at once.
TEST_F(Copies, HaveTheOneGoldenDiscWhateverItsNumberIsHere)
{
    Player& other = Fighter({20, 0}, 0, 0);
    other.userInfo = User(8);
    other.isRemote = true;
    const Vec3 at{14, 0, 0};
    Hear(Action::ThrowState{43, DiscMovement::Dropped, false, at, 1}, 8);
    EXPECT_TRUE(round->game->activeDiscs.empty()) << "nobody plays for it";
    round->settings->matchType = MatchType::GoldenDisc;
    const Action::DropDisc loss{DropType::Died, Vec3(0), {{44, true, Vec3(0), at}}};
    Hear(loss, 8);
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    HearHolder(7);
    Hear(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, Vec3(0)});
    EXPECT_TRUE(round->game->activeDiscs.empty());
    Hear(loss, 8);
    Hear(Action::SpawnGoldenDisc{45, at}, 8);
    EXPECT_TRUE(round->game->activeDiscs.empty());
    EXPECT_EQ(copy.HasGoldenDisc(), Player::HoldingGoldenDisc::IsHolding);

    // The message about where the disc is dropped follows, but the other client doesn't know yet that it was
    // taken.
    HearDeath();
    Hear(Action::ThrowState{44, DiscMovement::Dropped, false, at, 1}, 8);
    EXPECT_TRUE(round->game->activeDiscs.empty());
}

// The player dropped the golden disc on dying, but the message about a new one arrived first.
TEST_F(Copies, LeaveNoSecondGoldenDisc)
{
    round->settings->matchType = MatchType::GoldenDisc;
    const Vec3 at{14, 0, 0};
    HearHolder(7);
    HearDeath();
    Hear(Action::SpawnGoldenDisc{45, at});
    Hear(Action::DropDisc{DropType::Died, Vec3(0), {{44, true, Vec3(0), Vec3(0)}}});
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    Disc& disc = *round->game->activeDiscs[0];
    EXPECT_EQ(disc.discId, 45);
    Hear(Action::ThrowState{45, DiscMovement::Free, false, at}); // the first state; the next one is delayed
    Run(1);
    EXPECT_NEAR(disc.Position2D().x, at.x, 0.1f);
}

TEST_F(Copies, BeginARoundAsThemselves)
{
    Hear(Action::PowerupDisguise{true, 1});
    EXPECT_TRUE(copy.disguise->IsDisguised());
    copy.Init(Player::Entry::Round); // the message that ended the disguise came while this client was loading
    EXPECT_FALSE(copy.disguise->IsDisguised());
}

TEST_F(Copies, WhoDieInDisguiseShowTheirBodyOnlyIfOneIsLeft)
{
    for (const auto& [kind, isBodyLeft] :
         {std::pair(Actor::DeathType::disc, true), std::pair(Actor::DeathType::outofbounds, false)}) {
        Hear(Action::PowerupDisguise{true, 1});
        ASSERT_FALSE(copy.character->IsVisible());
        copy.Die(kind);
        EXPECT_FALSE(copy.disguise->IsDisguised());
        for (bool isDisguised : {true, false}) { // sent before the owner's client learned of the death
            Hear(Action::PowerupDisguise{isDisguised, isDisguised ? 1 : -1});
            EXPECT_EQ(copy.character->IsVisible(), isBodyLeft);
        }
        copy.Init(Player::Entry::Respawn);
        Run(3.0f);
    }
}

TEST_F(Copies, LeaveTheGoldenDiscToTheHost)
{
    round->settings->matchType = MatchType::GoldenDisc;
    ServerConfig& online = ServerConfig::ins;
    online.mConnect = online.mLogin = true;
    online.mHostUserId = 7;
    copy.isRemote = false; // the host's own player
    GamerInfo me;
    me.UserID = 7;
    PlayerManager::Instance().setMyPlayer(me);
    LoginHelper::gate = std::make_shared<ServerConnection>();
    auto hasSpawned = [&] {
        struct Server : Connection {
            bool hasSpawned = false;
            void OnMessage(const MessageKind& kind, const void* message) override
            {
                hasSpawned |= &kind == &MessageKind::Of<C2C_Actor_Brocast>() &&
                              static_cast<const C2C_Actor_Brocast*>(message)->Type ==
                                  int(BrocastType::SyncSpawnGoldenDisc);
            }
        } server;
        server.Receive(std::exchange(LoginHelper::gate->outgoing, {}));
        return server.hasSpawned;
    };
    copy.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    HearHolder(7);
    Run(6);
    EXPECT_FALSE(hasSpawned());
    copy.SetHasGoldenDisc(Player::HoldingGoldenDisc::No); // the client that should spawn a new one has left
    HearHolder(7, false);
    Run(3);
    EXPECT_FALSE(hasSpawned());
    Run(6); // after some time to look for a free place
    EXPECT_TRUE(hasSpawned());
    Hear(Action::SpawnGoldenDisc{33, {-200, 0, 0}});
    round->game->activeDiscs[0]->isRemote = true; // a copy whose owner's client is gone
    Run(9);
    EXPECT_TRUE(hasSpawned());
    Hear(Action::SpawnGoldenDisc{34, {0, 5, 0}});
    EXPECT_EQ(round->game->activeDiscs.size(), 1u);
    LoginHelper::gate = nullptr;
    PlayerManager::Instance().ClearPlayer();
    online = {};
}

// A client that stalled receives all these messages at once.
TEST_F(Copies, AreBackAsSoonAsTheirOwnersAre)
{
    round->settings->matchType = MatchType::GoldenDisc;
    for (int discs : {0, 1}) {
        HearDeath();
        MsgListener::SendMessage(ListenerType::MP2C_Actor_Revive, MP2C_Actor_Revive{{}, 7});
        Hear(Action::Rivive{{5, 0, Actor::zPos}});
        Hear(Action::ThrowPickedUp{PickType::Exploded, 0, DiscMovement::Dropped, false, discs, Vec3(0)});
        EXPECT_TRUE(copy.IsAlive());
        EXPECT_EQ(copy.Position2D(), Vec2(5, 0));
    }
    HearHolder(7);
    Run(5);
    EXPECT_EQ(copy.HasDiscs(), 1);
    EXPECT_EQ(copy.HasGoldenDisc(), Player::HoldingGoldenDisc::IsHolding);
}

TEST_F(Copies, StayWhereTheyHaveRisenThoughWordsOfWhereTheyLayStillCome)
{
    const auto hearPlace = [](float x) {
        MP2C_Actor_SyncPR_Ntt states;
        states.SyncGamerDatas.push_back({0, GamerData{x, 0}});
        MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncPR_Ntt, states);
    };
    HearDeath();
    hearPlace(0);
    round->game->PutBackInPlay(copy, {20, 0, Actor::zPos});
    for (float told : {0.0f, -20.0f}) { // the place of death, then a new one after the respawn
        hearPlace(told);
        EXPECT_EQ(copy.Position().x, told == 0.0f ? 20.0f : told);
    }
}

TEST_F(Copies, RiseInNobodyWhoRisesAtTheSameMoment)
{
    round->settings->matchType = MatchType::GoldenDisc;
    for (float x : {-20.0f, 20.0f}) {
        GameObject& point = GameObject::Create("Point", &round->level->gameObject());
        point.SetPosition2D({x, 0});
        round->level->playerSpawnPoints.push_back(point);
    }
    Player& own = Fighter({0, 0});
    own.userInfo = User(8);
    own.userInfo->RoomIndex = 1; // higher than the copy's, so this player gives way
    HearDeath();
    MsgListener::SendMessage(ListenerType::MP2C_Actor_Revive, MP2C_Actor_Revive{{}, 7});
    round->game->PutBackInPlay(own, {-20, 0, Actor::zPos});
    Hear(Action::Rivive{{-20, 0, Actor::zPos}});
    Run(0.1f);
    EXPECT_EQ(copy.Position2D(), Vec2(-20, 0));
    EXPECT_EQ(own.Position2D(), Vec2(20, 0));
}

TEST_F(Copies, OfAClientThatWasTamperedWithKeepNobodyFromPlay)
{
    round->settings->matchType = MatchType::GoldenDisc;
    Player& own = Fighter({0, 0});
    own.userInfo = User(8);
    own.userInfo->RoomIndex = 1;
    round->game->PutBackInPlay(own, {0, 0, Actor::zPos});
    for (int i = 0; i < 10; ++i) {
        copy.SetPosition2D(own.Position2D());
        Hear(Action::Rivive{own.Position()});
        Run(0.5f);
    }
    EXPECT_FALSE(own.isSpawningIn);
}

TEST_F(Copies, HaveTheirDiscWhoeverPlaysThem)
{
    RemoteController& control = *copy.Get<RemoteController>();
    auto discs = [this] { return size_t(copy.HasDiscs()) + copy.thrownDiscs.size(); };
    control.SetIsHost(true); // the previous host had a disc on its way for it
    Run(1);
    control.SetIsHost(false);
    Run(2);
    EXPECT_EQ(discs(), 0u); // now the next host has to provide one
    control.SetIsHost(true);
    Run(2);
    EXPECT_EQ(discs(), 1u);
}

// A client that stalled learns that it is no longer the host, while the fighter still attacks or its bot
// aims.
TEST_F(Copies, DoNothingByThemselvesOnceAnotherClientPlaysThem)
{
    RemoteController& control = *copy.Get<RemoteController>();
    for (bool isBot : {false, true}) {
        control.SetIsHost(true);
        Run(0.5f);
        copy.SetHasDiscs(1);
        Run(0.1f);
        copy.playerInput->inputAttack = !isBot;
        copy.Get<PlayerAI>()->inputTimer = 1.0f;
        if (isBot) {
            ASSERT_TRUE(copy.Get<PlayerAI>()->AimDisc(0.5f));
            Run(0.3f);
        }
        control.SetIsHost(false);
        Step(3);
        EXPECT_FALSE(copy.IsAttacking());
        Run(1);
        EXPECT_TRUE(copy.thrownDiscs.empty());
    }
}

TEST_F(Copies, LoseTheirShieldToABlowWhereTheirPlayerSeesIt)
{
    copy.isFocus = false; // the client that plays the copy is present
    for (bool isHost : {false, true}) {
        copy.Get<RemoteController>()->SetIsHost(isHost);
        copy.StartPowerup(PowerupType::Shield);
        Player& attacker = Fighter({-2.6f, 0});
        attacker.RotateSnapTo({1, 0});
        attacker.Attack();
        Run(0.3f);
        EXPECT_EQ(copy.IsShielded(), !isHost);
        attacker.SetPosition2D({50, 0});
    }
}

TEST_F(Copies, DieOnceAlsoByAKillerWhoIsNotHere)
{
    HearDeath();
    EXPECT_TRUE(copy.IsDead());
    Hear(Action::FallEnd{}); // arrives too late
    EXPECT_TRUE(copy.IsDead());

    copy.Init(Player::Entry::Respawn);
    Player& winner = Fighter({5, 0});
    winner.userInfo = User(8);
    for (int i = 0; i < 2; ++i) // clients that join late get the message again
        HearDeath(8, ServerKillerType::Melee1);
    EXPECT_EQ(winner.numRecentKills, 1);
}
