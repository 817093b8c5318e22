// Copies, which are the fighters of other clients, and the messages about them.
#include "arena/MovingObstacle.h"
#include "arena/ParticleManager.h"
#include "bots/PlayerAI.h"
#include "engine/audio/Mixer.h"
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
#include "settings/QualityManager.h"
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
    void Receive(const FighterAction& action, int64_t userId = 7)
    {
        C2C_Actor_Brocast message;
        message.UserID = userId;
        action.Write(message);
        MsgListener::SendMessage(ListenerType::C2C_Actor_Brocast, message);
    }
    // By default the killer is 99, a player who isn't known on this client.
    void ReceiveDeath(int64_t killer = 99, ServerKillerType how = ServerKillerType::Melee3)
    {
        MsgListener::SendMessage(ListenerType::MP2C_Actor_Kill,
                                 MP2C_Actor_Kill{{}, killer, 7, int(how), {}, {}});
    }
    // Delivers the server's message about who holds the golden disc.
    void ReceiveHolder(int64_t userId, bool holds = true)
    {
        MsgListener::SendMessage(ListenerType::C2C_Actor_SwitchGoldState,
                                 C2C_Actor_SwitchGoldState{{}, userId, holds, 0});
    }
    void ReceiveDash(Vec2 from) { Receive(Action::Dash{{from, {0, 1}, {0, 1}}}); }

    Player& copy = Fighter({0, 0}, Teams::None, 0);
};

TEST_F(Copies, DashInSequenceFromTheReceivedPositions)
{
    for (float x : {0.0f, 20.0f, 40.0f})
        ReceiveDash({x, 0});
    for (float x : {0.0f, 20.0f, 40.0f}) {
        Run(0.1f);
        EXPECT_TRUE(copy.IsDashing());
        EXPECT_NEAR(copy.Position().x, x, 0.1f);
        Run(0.15f);
    }
}

TEST_F(Copies, CanDashAgainAfterADashWasIgnored)
{
    const int sounds = world.Get<Sounds>().CountInstances();
    Receive(Action::IsFrozen{true});
    EXPECT_GT(world.Get<Sounds>().CountInstances(), sounds) << "freezing makes a sound";
    ReceiveDash({10, 0}); // ignored, as the copy is frozen: it only shakes
    Run(0.1f);
    EXPECT_FALSE(copy.IsDashing());
    Receive(Action::IsFrozen{false});
    ReceiveDash({20, 0});
    Run(0.1f);
    EXPECT_TRUE(copy.IsDashing());
}

TEST_F(Copies, DontShatterWhenTheyFallIntoAPitFrozen)
{
    copy.SetPosition2D({300, 0});
    copy.character->Wear(HatType::TopHat);
    Receive(Action::IsFrozen{true});
    ReceiveDeath(7, ServerKillerType::Fall);
    EXPECT_TRUE(copy.IsDead());
    EXPECT_TRUE(world.FindAll<HatDebris>().empty()) << "only shattered ice throws off a hat";
    Receive(Action::IsFrozen{false}); // reported by the owner's client later
    for (const Particles* effect : copy.gameObject().GetAllInChildren<Particles>())
        EXPECT_FALSE(effect->recipe == "IceChips" && effect->IsPlaying());
}

TEST_F(Copies, StopBurningWhenTheyDie)
{
    Receive(Action::IsFire{true});
    ASSERT_TRUE(copy.isOnFire);
    ReceiveDeath(7, ServerKillerType::Fire);
    EXPECT_FALSE(copy.isOnFire);
}

TEST_F(Copies, ThrowEvenIfTheyHoldNoDiscOnThisClient)
{
    Receive(Action::Throw{{{0, 0}, {1, 0}, {1, 0}}, {1, 0}, 0.5f, 33});
    ASSERT_EQ(copy.thrownDiscs.size(), 1u);
    EXPECT_EQ(copy.thrownDiscs[0]->discId, 33);
    EXPECT_TRUE(copy.thrownDiscs[0]->isRemote);
}

TEST_F(Copies, AttackAndThrowEvenWhilePushedBackOnThisClient)
{
    copy.SetHasDiscs(1);
    copy.StartPushback({-1, 0}, 0.2f, 2.0f);
    Run(0.1f);
    Receive(Action::Attack{{{5, 0}, {0, 1}, {1, 0}}});
    EXPECT_TRUE(copy.IsAttacking());
    EXPECT_NEAR(copy.gameObject().Up2D().x, 1.0f, 0.01f);
    Run(0.1f);
    EXPECT_GT(copy.Position2D().x, 6.0f);

    copy.StartPushback({-1, 0}, 0.2f, 2.0f);
    Receive(Action::Throw{{{5, 0}, {1, 0}, {0, -1}}, {5, -1}, 0.5f, 33, 40.0f});
    ASSERT_EQ(copy.thrownDiscs.size(), 1u);
    EXPECT_NEAR(copy.thrownDiscs[0]->throwDirection.y, -1.0f, 0.01f);
    EXPECT_EQ(copy.thrownDiscs[0]->spinAngle, 40.0f);
}

TEST_F(Copies, MakeLouderSoundsForHarderThrows)
{
    Sounds& sounds = world.Get<Sounds>();
    ASSERT_TRUE(sounds.OpenLoopback());
    float loudest[2]{};
    for (int power : {0, 1}) {
        Run(2.0f);
        sounds.RenderLoopback(1.0f);
        Receive(Action::Throw{{{0, 0}, {1, 0}, {1, 0}}, {1, 0}, float(power), 33 + power});
        for (float sample : sounds.RenderLoopback(0.3f))
            loudest[power] = std::max(loudest[power], std::abs(sample));
    }
    EXPECT_GT(loudest[1], 1.3f * loudest[0]);
}

// The report that the owner took a piece arrives after the copy has died and respawned.
TEST_F(Copies, RemoveACollectedDiscPieceAlsoAfterARespawn)
{
    const auto& discs = GameManager::Instance().activeDiscs;
    Receive(Action::MiniThrow{0, 33, {34, 35, 36}, {0, 1}, {0, 20, 0}});
    ASSERT_EQ(discs.size(), 3u);
    copy.Init(Player::Entry::Respawn);
    Receive(
        Action::ThrowPickedUp{PickType::PickedUp, 35, Projectile::Movement::Dropped, true, 0, {0, 20, 0}});
    EXPECT_EQ(discs.size(), 2u);
}

// Discs without limit would overload this client, and this match has no golden disc.
TEST_F(Copies, OfATamperedClientCantCreateUnlimitedDiscs)
{
    const auto& discs = GameManager::Instance().activeDiscs;
    for (int disc = 1; disc < 200; ++disc) {
        Receive(Action::Throw{{{5, 0}, {1, 0}, {0, -1}}, {5, -1}, 0.5f, disc});
        Receive(Action::SpawnGoldenDisc{200 + disc, {0, 5, 0}});
    }
    EXPECT_GT(discs.size(), 5u);
    EXPECT_LE(discs.size(), 40u);
    EXPECT_TRUE(
        std::none_of(discs.begin(), discs.end(), [](const Disc* disc) { return disc->isGoldenDisc; }));
}

// The attacker's client shows the victim at a slightly different place than the victim's own client does.
TEST_F(Copies, KillTheVictimOfAReportedHitUnlessItClearlyMissedHere)
{
    Player& victim = Fighter({0, 0}, Teams::None, 0);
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
        victim.setForcePosition(ToVec3(row.at, Actor::zPos));
        if (row.dashes)
            victim.Dash(Vec2(0, 1));
        if (row.swings)
            Receive(Action::Attack{{{0, 0}, {0, 1}, {0, 1}}});
        Receive(Action::Strike{3});
        EXPECT_EQ(victim.IsDying(), row.dies) << row.at.x;
    }
}

TEST_F(Copies, DisarmTheVictimOfAReportedShoveOnlyOnce)
{
    Player& victim = Fighter({0, 0}, Teams::None, 2);
    victim.userInfo = std::make_shared<UserInfo>();
    victim.userInfo->RoomIndex = 3;
    victim.isFocus = false;
    Player& other = Fighter({0, 20}, Teams::None, 2); // stands beside the victim
    other.userInfo = std::make_shared<UserInfo>();
    other.userInfo->RoomIndex = 4;
    other.isFocus = false;
    for (Vec2 at : {Vec2(-1.6f, 4), Vec2(3.2f, 4)}) { // here the shove also hits the victim, or just misses
        Run(2.0f);
        copy.SetHasDiscs(0);
        victim.SetHasDiscs(2);
        other.SetHasDiscs(2);
        victim.setForcePosition(ToVec3(at, Actor::zPos));
        other.setForcePosition({at.x > 0.0f ? 0.0f : 1.6f, 4, Actor::zPos});
        Receive(Action::Attack{{{0, 0}, {0, 1}, {0, 1}}});
        Run(at.x > 0.0f ? 0.35f : 0.1f);
        EXPECT_EQ(victim.HasDiscs(), at.x > 0.0f ? 2 : 1) << at.x;
        copy.SetHasDiscs(1); // the attacker has caught a disc since
        Receive(Action::Strike{3});
        Receive(Action::Strike{4});
        EXPECT_EQ(victim.HasDiscs(), 1) << at.x;
        EXPECT_EQ(other.HasDiscs(), 1) << at.x;
    }
}

TEST_F(Copies, PushTheVictimOfAReportedDash)
{
    Player& victim = Fighter({0, 0}, Teams::None, 1);
    victim.userInfo = std::make_shared<UserInfo>();
    victim.userInfo->RoomIndex = 3;
    victim.isFocus = false;
    for (float x : {3.0f, 6.0f}) { // here the dash just misses the victim, or misses by far
        Run(2.0f);
        victim.setForcePosition({x, 4, Actor::zPos});
        copy.SetHasDiscs(1);
        Receive(Action::Attack{{{0, -20}, {0, 1}, {0, 1}}}); // may not be over here when the dash begins
        Run(0.35f);
        ReceiveDash({0, 0});
        Run(0.1f);
        EXPECT_FALSE(victim.IsStunned()) << x;
        Receive(Action::Strike{3});
        EXPECT_EQ(victim.IsStunned(), x < 4.0f) << x;
    }
    Run(2.0f);
    victim.setForcePosition({0, 4, Actor::zPos});
    ReceiveDash({0, 0});
    while (!victim.IsStunned())
        Step();
    const float left = victim.pushback.timer;
    Receive(Action::Strike{3});
    EXPECT_LE(victim.pushback.timer, left) << "this client has already applied the push";
}

TEST_F(Copies, FaceTheCameraWhenTheyFreeze)
{
    copy.RotateSnapTo({0, 1});
    Receive(Action::IsFrozen{true});
    EXPECT_TRUE(copy.IsFrozen());
    EXPECT_LT(copy.gameObject().Up2D().y, -0.2f);
}

TEST_F(Copies, AreNeitherFrozenNorBurningAfterTheirDeath)
{
    Fighter({20, 0}).userInfo = User(8);
    Receive(Action::IsFrozen{true});
    ReceiveDeath(8);
    EXPECT_TRUE(copy.IsDead());
    EXPECT_FALSE(copy.IsFrozen());
    Receive(Action::IsFrozen{true}); // sent before the owner's client learned of the death
    Receive(Action::IsFire{true, false});
    EXPECT_FALSE(copy.IsFrozen() || copy.isOnFire);
}

// An absent client can't report that a block crushes its fighter or that the floor is gone, so others must.
TEST_F(Copies, AreReportedAsCrushedIfTheirOwnersClientIsAbsent)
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

TEST_F(Copies, PushOthersAwayWhenTheyTakeTheGoldenDisc)
{
    round->settings->matchType = MatchType::GoldenDisc;
    Player& neighbour = Fighter({6, 0}, Teams::None, 0);
    for (bool isInArena : {false, true}) {
        if (isInArena)
            Receive(Action::SpawnGoldenDisc{45, {0, 0, 0}});
        ReceiveHolder(7);
        EXPECT_EQ(neighbour.IsStunned(), isInArena);
        copy.SetHasGoldenDisc(Player::HoldingGoldenDisc::No);
    }
}

TEST_F(Copies, GetNoDiscThatTheirOwnersClientDidntReport)
{
    copy.SetHasDiscs(1);
    // The owner's client already had one on its way, so this adds none.
    Receive(Action::SelectPower{PowerupType::ExtraDisc});
    EXPECT_TRUE(copy.HasPowerup(PowerupType::ExtraDisc));
    EXPECT_EQ(copy.HasDiscs(), 1);
}

// The same player on two clients: `own` is the fighter on the player's own client, `copy` the one on another
// client, which receives the messages about it at DeliverMessages().
class OwnerAndCopy : public Copies {
protected:
    OwnerAndCopy()
    {
        ServerConfig::ins.mConnect = ServerConfig::ins.mLogin = true;
        LoginHelper::gate = std::make_shared<ServerConnection>();
        own.userInfo = copy.userInfo;
    }
    ~OwnerAndCopy() override
    {
        LoginHelper::gate = nullptr;
        ServerConfig::ins = {};
    }

    void Grant(PowerupType power)
    {
        C2C_PowerUpGet report{{}, 7, 1, power};
        MsgListener::SendMessage(ListenerType::C2C_PowerUpGet, report);
    }
    // Makes StateAge measure `seconds` as the age of the positions that other clients send.
    void DelayStates(float seconds)
    {
        for (int i = 0; i < 60; ++i) {
            const float somewhere = own.Position().x + float(i + 1);
            StateAge::OnPositionSent({somewhere, 0});
            Run(seconds);
            MP2C_Actor_SyncPR_Ntt states;
            states.SyncGamerDatas.push_back({7, GamerData{somewhere, 0}});
            StateAge::OnStatesReceived(states);
        }
    }
    void DeliverMessages() { LoginHelper::gate->Receive(std::exchange(LoginHelper::gate->outgoing, {})); }

    Player& own = Fighter({20, 0}, Teams::None, 0);
};

TEST_F(OwnerAndCopy, ShowANewShieldAfterABrokenOne)
{
    own.isFocus = false; // the player's client is present
    const auto breaks = [this] {
        own.ShieldTakesDamage();
        own.SendBrocastMsg(Action::Shield{ShieldHit::Explosion});
    };
    const auto freezes = [this] { own.Freeze(); };
    const struct {
        std::function<void()> endShield;
        float delay; // seconds until the next shield
        bool losesNextOne;
    } table[] = {{freezes, 0, false}, {freezes, 0, true}, {freezes, 3, false},
                 {breaks, 0, false},  {breaks, 0, true},  {breaks, 3, false}};
    for (const auto& row : table) {
        SCOPED_TRACE(&row - table);
        Grant(PowerupType::Shield);
        DeliverMessages();
        ASSERT_TRUE(own.IsShielded() && copy.IsShielded());
        row.endShield();
        Run(row.delay);
        Grant(PowerupType::Shield); // arrives before the owner's report that the old shield is lost
        EXPECT_TRUE(own.IsShielded());
        if (row.losesNextOne)
            breaks();
        DeliverMessages();
        EXPECT_EQ(own.IsShielded(), !row.losesNextOne);
        EXPECT_EQ(copy.IsShielded(), !row.losesNextOne);
        own.Init(Player::Entry::Match);
        copy.Init(Player::Entry::Match);
    }
}

// The victim moves on while the message about the strike is on its way.
TEST_F(OwnerAndCopy, AcceptAHitWhereTheVictimStoodAMomentAgo)
{
    own.userInfo = User(8);
    own.userInfo->RoomIndex = 3;
    own.isFocus = false;
    DelayStates(0.2f);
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
        Receive(Action::Attack{{{0, 0}, {0, 1}, {0, 1}}});
        Receive(Action::Strike{3});
        EXPECT_EQ(own.IsDying(), row.dies) << row.steps;
    }
    DelayStates(0.0f);
}

// The server's message about the death arrives before the messages that the player's client sent just
// earlier.
TEST_F(OwnerAndCopy, KeepAShieldThatWasGrantedAfterTheDeath)
{
    for (const FighterAction& before :
         {FighterAction(Action::IsFrozen{true}), FighterAction(Action::Shield{ShieldHit::Explosion})}) {
        Grant(PowerupType::Shield);
        ReceiveDeath();
        ASSERT_TRUE(copy.IsDead() && !copy.HasPowerup(PowerupType::Shield));
        Grant(PowerupType::Shield);
        EXPECT_FALSE(copy.IsShielded()) << "the shield isn't active before the respawn";
        Receive(before);
        EXPECT_TRUE(copy.HasPowerup(PowerupType::Shield));
        copy.Init(Player::Entry::Match);
    }
}

TEST_F(OwnerAndCopy, LoseAShieldGrantedBeforeTheDeathWasConfirmed)
{
    own.GetKilled(nullptr, {ServerKillerType::Fire});
    Grant(PowerupType::Shield);
    ReceiveDeath();
    DeliverMessages();
    EXPECT_FALSE(own.HasPowerup(PowerupType::Shield));
    EXPECT_FALSE(copy.HasPowerup(PowerupType::Shield));
}

TEST_F(OwnerAndCopy, LoseTheShieldOfAPlayerWhoFreezesAsTheRoundEnds)
{
    Grant(PowerupType::Shield);
    own.Freeze();
    round->game->gameState = GameState::Menu; // as on a client that has already left the arena
    DeliverMessages();
    EXPECT_FALSE(copy.HasPowerup(PowerupType::Shield));
    EXPECT_FALSE(copy.IsFrozen());
    Step();
    EXPECT_EQ(std::ranges::count(Mixer::Here().ListPlaying(), std::string("event:/powerups/shield_off")), 1)
        << "only the owner's client plays the sound";
}

TEST_F(OwnerAndCopy, ShowADroppedDiscAtTheSamePlace)
{
    own.SetHasDiscs(1);
    own.GetDisarmed({30, 10, 0});
    Disc& dropped = *round->game->activeDiscs.back();
    DeliverMessages();
    ASSERT_EQ(round->game->activeDiscs.size(), 2u);
    Disc& shown = *round->game->activeDiscs.back();
    shown.velocity *= 0.3f; // as if something had slowed it down on this client only
    for (int i = 0; i < 240; ++i) {
        Step();
        DeliverMessages();
    }
    EXPECT_FALSE(dropped.DiscOwner());
    EXPECT_LT(glm::distance(dropped.Position2D(), shown.Position2D()), 0.1f);
    Wall({0, 10}, {200, 2}); // between the disc's copy and its new position, which it must still reach
    dropped.SetPosition2D({0, 20});
    for (int i = 0; i < 60; ++i) {
        Step();
        DeliverMessages();
    }
    EXPECT_NEAR(shown.Position2D().y, 20, 0.1f);
    DelayStates(0.2f);
    dropped.SetPosition2D({1, 20}); // as if a block had pushed it aside
    for (int i = 0; i < 20; ++i) {
        Step();
        DeliverMessages();
    }
    EXPECT_NEAR(shown.Position2D().x, 1, 0.5f);
    DelayStates(0.0f);
    for (int i = 0; i < 120; ++i) { // as if a moving floor carried it away
        dropped.SetPosition2D(dropped.Position2D() + Vec2(0.07f, 0.0f));
        Step();
        DeliverMessages();
    }
    EXPECT_LT(glm::distance(dropped.Position2D(), shown.Position2D()), 0.7f);
}

// The connection stalls for longer than a disc waits for messages about it.
TEST_F(OwnerAndCopy, AgreeOnTheOwnerOfADiscThatLandsDuringAStall)
{
    for (int framesBeforeStall : {10, 30}) { // frames between the loss of the disc and the stall
        SCOPED_TRACE(framesBeforeStall);
        own.SetHasDiscs(1);
        own.GetDisarmed({30, 10, 0});
        Disc& dropped = *round->game->activeDiscs.back();
        DeliverMessages();
        Disc& shown = *round->game->activeDiscs.back();
        ASSERT_NE(&dropped, &shown);
        for (int i = 0; i < framesBeforeStall; ++i) {
            Step();
            DeliverMessages();
        }
        Run(1.5f);
        DeliverMessages();
        Run(0.5f);
        DeliverMessages();
        Run(0.5f);
        EXPECT_EQ(shown.movement, Disc::Movement::Dropped);
        EXPECT_FALSE(dropped.DiscOwner());
        EXPECT_FALSE(shown.DiscOwner());
        dropped.GetPickedUp(false, true);
        shown.GetPickedUp(false, true);
    }
}

// In the server's order, the copy's owner takes the disc first, and then this client's player.
TEST_F(OwnerAndCopy, LeaveTheGoldenDiscToThePlayerWhoTookItLast)
{
    round->settings->matchType = MatchType::GoldenDisc;
    own.userInfo = User(8);
    own.SetHasDiscs(1);
    own.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    own.GetDisarmed({30, 10, 0});
    const Ref<Disc> golden = round->game->activeDiscs.back();
    ReceiveHolder(7);
    Receive(
        Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, golden->Position()});
    ReceiveHolder(8);
    Receive(Action::DropDisc{DropType::Died, Vec3(0), {{44, true, Vec3(0), Vec3(0)}}});
    EXPECT_EQ(copy.HasGoldenDisc(), Player::HoldingGoldenDisc::No);
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    EXPECT_EQ(round->game->activeDiscs.back(), golden);
}

// Both players took the golden disc at the same moment, and the server decides for the copy's owner. On this
// client the copy threw a plain disc instead, which its owner has now caught.
TEST_F(OwnerAndCopy, RemoveADroppedGoldenDiscThatAnotherPlayerHolds)
{
    round->settings->matchType = MatchType::GoldenDisc;
    own.userInfo = User(8);
    own.SetHasDiscs(1);
    own.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    ReceiveHolder(8);
    own.GetDisarmed({30, 10, 0});
    Receive(Action::Throw{{{0, 0}, {1, 0}, {1, 0}}, {1, 0}, 0.5f, 33});
    ASSERT_EQ(round->game->activeDiscs.size(), 2u);
    ReceiveHolder(7);
    Receive(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Throwing, false, 0,
                                  copy.thrownDiscs[0]->Position()});
    EXPECT_TRUE(round->game->activeDiscs.empty());
}

// This client's player took the golden disc at the same moment as another player, and threw it before the
// server's message that the other player holds it.
TEST_F(OwnerAndCopy, RemoveAThrownGoldenDiscThatAnotherPlayerHolds)
{
    round->settings->matchType = MatchType::GoldenDisc;
    Player& other = Fighter({40, 0}, Teams::None, 0);
    other.userInfo = User(8);
    other.isRemote = true;
    own.SetHasDiscs(own.attacksLeft = 1);
    own.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    ASSERT_TRUE(own.ThrowDisc());
    DeliverMessages();
    ASSERT_EQ(round->game->activeDiscs.size(), 2u);
    own.thrownGoldenDisc->StartFreeform(0.0f, false);
    ReceiveHolder(8);
    Receive(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, Vec3(0)}, 8);
    DeliverMessages();
    EXPECT_TRUE(round->game->activeDiscs.empty());
}

// Clients on which this player still holds the golden disc also ignore the message about a new one.
TEST_F(OwnerAndCopy, KeepAThrownGoldenDiscWhenANewOneIsAnnounced)
{
    round->settings->matchType = MatchType::GoldenDisc;
    own.userInfo = User(8);
    own.SetHasDiscs(own.attacksLeft = 1);
    own.SetHasGoldenDisc(Player::HoldingGoldenDisc::IsHolding);
    ReceiveHolder(8);
    ASSERT_TRUE(own.ThrowDisc());
    const Ref<Disc> thrown = own.thrownGoldenDisc;
    Receive(Action::SpawnGoldenDisc{45, Vec3(0)});
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    EXPECT_EQ(round->game->activeDiscs[0], thrown);
}

// The two clients may have different frame rates.
TEST_F(OwnerAndCopy, ShowTheSameAimAtAnyFrameRate)
{
    const auto marker = [](const Player& player) {
        return player.gameObject().Find("Appearance/AimAssistant")->LocalPosition().y;
    };
    size_t usual = 0; // bytes sent at 60 frames per second
    for (int rate : {60, 20, 360}) {
        SCOPED_TRACE(rate);
        own.SetHasDiscs(1);
        for (int frame = 0; frame < rate * 4 / 5; ++frame) {
            own.Aim();
            world.Frame(1.0 / rate);
        }
        const size_t sent = LoginHelper::gate->outgoing.size();
        if (rate == 60)
            usual = sent;
        EXPECT_LT(sent, usual + usual / 10);
        world.Frame(0.002);
        DeliverMessages();
        EXPECT_NEAR(marker(copy), marker(own), 0.4f);
        own.StopAiming();
        DeliverMessages();
    }
}

TEST_F(OwnerAndCopy, StopAimingWhenADashStunsThePlayer)
{
    own.SetHasDiscs(1);
    for (int frame = 0; frame < 30; ++frame, Step())
        own.Aim();
    Player& dasher = Fighter({16, 0});
    dasher.Dash(Vec2(1, 0));
    Run(0.2f);
    ASSERT_TRUE(own.IsStunned());
    DeliverMessages(); // on the other client, the dash missed the player
    EXPECT_FALSE(copy.IsAiming());
}

TEST_F(OwnerAndCopy, AreStunnedTogether)
{
    copy.isFocus = false;                   // the owner's client is present
    own.StartPushback({30, 0}, 0.2f, 0.5f); // by something that missed the copy
    DeliverMessages();
    EXPECT_TRUE(copy.IsStunned());
    Run(0.6f);
    EXPECT_FALSE(copy.IsStunned());
    copy.StartPushback({30, 0}, 0.2f, 0.5f); // by something that missed the owner
    EXPECT_FALSE(copy.IsStunned());

    own.StartPushback({30, 0}, 0.2f, 0.5f);
    Run(0.6f);
    ASSERT_TRUE(own.Dash());
    DeliverMessages(); // a slow connection has held up both messages
    Step();
    EXPECT_TRUE(copy.IsDashing());
    EXPECT_FALSE(copy.IsStunned());
}

TEST_F(OwnerAndCopy, StayStunnedWhileTheyBreakTheIce)
{
    copy.isFocus = false; // the owner's client is present
    own.Freeze();
    own.StartPushback({30, 0}, 0.2f, 0.5f);
    DeliverMessages();
    const Vec2 place = copy.Position2D();
    EXPECT_FALSE(own.Dash()); // only breaks the ice
    DeliverMessages();
    EXPECT_GT(copy.ice.chipTimer, 0.0f);
    EXPECT_TRUE(copy.IsStunned());
    EXPECT_EQ(copy.Position2D(), place) << "it slides by itself, and the message is old";
}

TEST_F(OwnerAndCopy, EndAWaveWhenTheyDash)
{
    copy.isFocus = false; // the owner's client is present
    own.Wave();
    Run(0.6f);
    ASSERT_TRUE(own.Dash());
    DeliverMessages(); // a slow connection has held up both messages
    Step();
    EXPECT_TRUE(copy.IsDashing());
    EXPECT_FALSE(copy.isShowingOff);
}

TEST_F(OwnerAndCopy, SteerADiscTogether)
{
    copy.isFocus = false; // the owner's client is present
    Grant(PowerupType::ControlledDisc);
    own.SetHasDiscs(own.attacksLeft = 1);
    own.ThrowDisc();
    for (int frame = 0; frame < 20; ++frame, Step())
        own.Aim();
    DeliverMessages();
    for (int frame = 0; frame < 3; ++frame, Step()) {
        own.Aim();
        for (const Player* player : {&own, &copy})
            EXPECT_EQ(player->thrownDiscs.at(0)->movement, Disc::Movement::Controlled);
    }
}

TEST_F(OwnerAndCopy, PushOthersAwayWhenAHumanTakesThemOver)
{
    Player& neighbour = Fighter({6, 0}); // of the copy
    own.userInfo->isBot = true;
    own.DropInPlayer();
    EXPECT_FALSE(neighbour.IsStunned());
    DeliverMessages();
    EXPECT_TRUE(neighbour.IsStunned());
}

TEST_F(OwnerAndCopy, ShowWhenTheyCallADiscBack)
{
    copy.isFocus = false; // the owner's client is present
    own.SetHasDiscs(own.attacksLeft = 1);
    own.ThrowDisc();
    for (bool calls : {true, false}) {
        for (int frame = 0; frame < 6; ++frame, Step())
            calls ? own.Aim() : own.StopAiming();
        DeliverMessages();
        Step();
        for (const Player* player : {&own, &copy}) {
            const auto effects = player->gameObject().GetAllInChildren<Particles>();
            EXPECT_EQ(std::ranges::count(effects, "Recall", &Particles::recipe), calls ? 1 : 0);
        }
    }
}

TEST_F(OwnerAndCopy, AreSilentAboutARecallAfterTheRound)
{
    copy.isFocus = false; // the owner's client is present
    own.SetHasDiscs(own.attacksLeft = 1);
    own.ThrowDisc();
    for (int frame = 0; frame < 6; ++frame, Step())
        own.Aim();
    DeliverMessages();
    const auto countLoops = [] {
        return std::ranges::count(Mixer::Here().ListPlaying(), std::string("event:/combat/retrieve"));
    };
    Step();
    EXPECT_EQ(countLoops(), 2);
    round->game->gameState = GameState::TransitionOut;
    Run(1.0f);
    EXPECT_EQ(countLoops(), 0);
}

TEST_F(OwnerAndCopy, AskTeammatesToReviveThem)
{
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Normal);
    ReceiveDeath();
    Run(2.0f); // the death slows time down
    own.EmitSkullParticle();
    DeliverMessages();
    Step();
    for (const Player* player : {&own, &copy})
        EXPECT_TRUE(player->gameObject().Find("Skull")->Get<Particles>()->IsPlaying());
}

TEST_F(OwnerAndCopy, RespawnADiscThatWasDueWhileADeathWasReported)
{
    for (bool dies : {false, true}) {
        own.Init(Player::Entry::Match);
        own.RespawnDisc(0.1f, 1);
        ASSERT_TRUE(own.GetKilled(nullptr, {ServerKillerType::Fire}));
        Run(0.2f); // while the server's message is on its way
        if (dies) {
            ReceiveDeath();
            ASSERT_TRUE(own.IsDead());
            own.Revive();
        }
        Run(2.5f);
        EXPECT_EQ(own.HasDiscs(), 1) << dies;
    }
}

TEST_F(OwnerAndCopy, LetATeleportSaveAFallingPlayerOnlyOnce)
{
    own.StartPowerup(PowerupType::TeleportDisc);
    enum class Fall { NotYetReceived, First, Second };
    for (Fall fall : {Fall::NotYetReceived, Fall::First, Fall::Second}) {
        own.Init(Player::Entry::Respawn);
        own.SetHasDiscs(own.attacksLeft = 1);
        ASSERT_TRUE(own.ThrowDisc());
        own.setForcePosition({150, 0, Actor::zPos});
        Step();
        if (fall != Fall::NotYetReceived)
            DeliverMessages();
        EXPECT_EQ(own.isFalling, fall != Fall::NotYetReceived);
        own.fallsSaved = fall == Fall::Second;
        // Bots call Teleport() directly.
        const bool jumps = fall == Fall::NotYetReceived ? own.Teleport() : own.Dash();
        EXPECT_EQ(jumps, fall != Fall::Second);
        DeliverMessages();
        EXPECT_EQ(own.isFalling, fall == Fall::Second);
        EXPECT_EQ(copy.isFalling, own.isFalling);
    }
}

TEST_F(OwnerAndCopy, DontAllowADashOnceThePlayerIsDeepInAPit)
{
    own.setForcePosition({150, 0, Actor::zPos});
    Step();
    DeliverMessages();
    Run(1.0f); // while the server's message about the death is on its way
    EXPECT_FALSE(own.IsDead());
    EXPECT_FALSE(own.Dash());
}

TEST_F(OwnerAndCopy, EndTheFallOfAPlayerWhoHasReachedTheGround)
{
    own.fallsSaved = 1;
    own.setForcePosition({150, 0, Actor::zPos});
    Step();
    own.setForcePosition({50, 0, Actor::zPos});
    DeliverMessages();
    EXPECT_FALSE(own.isFalling);
    DeliverMessages();
    EXPECT_FALSE(copy.isFalling);
}

TEST_F(OwnerAndCopy, ShowADiscWithThePowerupsThatItWasThrownWith)
{
    own.SetHasDiscs(own.attacksLeft = 1);
    ASSERT_TRUE(own.ThrowDisc());
    Grant(PowerupType::MultiDisc); // arrives before the message about the throw
    DeliverMessages();
    ASSERT_EQ(copy.thrownDiscs.size(), 1u);
    EXPECT_EQ(copy.thrownDiscs[0]->discPowerup, PowerupType::None);
}

// On the owner's client, somebody may have deflected the disc in flight.
TEST_F(Copies, KeepADiscWholeUntilItsBurstIsReported)
{
    Receive(Action::Throw{{{0, 0}, {1, 0}, {1, 0}}, {1, 0}, 0.5f, 33, 0.0f, PowerupType::MultiDisc});
    Run(1);
    ASSERT_EQ(copy.thrownDiscs.size(), 1u);
    EXPECT_FALSE(copy.thrownDiscs[0]->isMiniDisc);
    Receive(Action::MiniThrow{PowerupType::MultiDisc, 33, {34, 35, 36, 37, 38}, {1, 0}, {9, 0, 0}});
    EXPECT_EQ(copy.miniDiscsRequired, 5);
    EXPECT_EQ(copy.thrownDiscs.size(), 6u);
}

TEST_F(Copies, LetATeammateTakeADiscThatHasMovedOnThisClient)
{
    Player& mate = Fighter({20, 0}, Teams::None, 0);
    mate.userInfo = User(8);
    const Vec3 at{14, 0, 0};
    Wall({13, 0}, {2.6f, 4}); // a block that has moved here since and pushes the disc aside
    Receive(Action::DropDisc{DropType::Died, Vec3(0), {{33, false, Vec3(0), at}}});
    Receive(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, at}, 8);
    EXPECT_EQ(mate.HasDiscs(), 1);
    EXPECT_TRUE(round->game->activeDiscs.empty());
}

TEST_F(Copies, TakeAPlainDiscThatHasTheSameIdAsTheGoldenOne)
{
    round->settings->matchType = MatchType::GoldenDisc;
    const Vec3 at{14, 0, 0};
    Receive(Action::SpawnGoldenDisc{33, {-14, 0, 0}});
    Player& other = Fighter({20, 0}, Teams::None, 0);
    other.ServerDropDisc(33, Vec3(0), at, false);
    for (int i = 0; i < 2; ++i) { // the second time, the plain disc is already gone
        Receive(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, at});
        EXPECT_EQ(copy.HasGoldenDisc(), Player::HoldingGoldenDisc::No);
    }
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    EXPECT_TRUE(round->game->activeDiscs[0]->isGoldenDisc);
}

TEST_F(Copies, TakeTheDiscAtTheReportedPlaceNotTheirOwnWithThatId)
{
    const Vec3 at{14, 0, 0};
    Fighter({20, 0}, Teams::None, 0).ServerDropDisc(33, Vec3(0), at, false);
    Receive(Action::Throw{{{0, 0}, {-1, 0}, {-1, 0}}, {-1, 0}, 0.5f, 33});
    Receive(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 1, at});
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    EXPECT_EQ(round->game->activeDiscs[0]->owner, &copy);
}

TEST_F(Copies, FallAlthoughEarlierDashesAreStillQueued)
{
    for (float x : {0.0f, 20.0f, 40.0f})
        ReceiveDash({x, 0});
    Run(0.1f);
    Receive(Action::Fall{{{50, 0}, {0, 1}, {0, 1}}});
    Run(0.3f);
    EXPECT_TRUE(copy.isFalling);
    ReceiveDash({50, 0});
    Run(0.1f);
    EXPECT_FALSE(copy.isFalling);

    Receive(Action::Fall{{{150, 0}, {0, 1}, {0, 1}}});
    Run(1.0f); // at the bottom, but alive until the server reports the death
    ReceiveDash({50, 0});
    Run(0.1f);
    EXPECT_TRUE(copy.IsAlive());
}

// Other clients receive the fall before the dash or jump, so for them the player is saved.
TEST_F(Copies, DontFallOnceADashOrATeleportHasSavedThem)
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
        Receive(Action::Fall{{{150, 0}, {0, 1}, {0, 1}}});
        EXPECT_EQ(copy.isFalling, out == Way::None);
        Run(0.5f);
    }
}

TEST_F(Copies, StopFallingAfterADashEvenIfTheyFreezeAtOnce)
{
    Receive(Action::Fall{{{150, 0}, {0, 1}, {0, 1}}});
    EXPECT_TRUE(copy.isFalling);
    ReceiveDash({0, 0});
    Receive(Action::IsFrozen{true}); // arrives together with the dash
    Run(0.1f);
    EXPECT_FALSE(copy.isFalling);
    EXPECT_TRUE(copy.IsFrozen());
}

// The teammate's hit was reported while the player was frozen. When the server confirms it, it must kill them
// on all clients, although the ice would have thawed by then.
TEST_F(Copies, StayFrozenUntilTheServerConfirmsATeammatesHit)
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
TEST_F(Copies, CantThrowOrTakeDiscsAfterTheirDeathWasReported)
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
TEST_F(Copies, HoldTheOnlyGoldenDiscEvenIfItsIdDiffersHere)
{
    Player& other = Fighter({20, 0}, Teams::None, 0);
    other.userInfo = User(8);
    other.isRemote = true;
    const Vec3 at{14, 0, 0};
    Receive(Action::ThrowState{43, DiscMovement::Dropped, false, at, 1}, 8);
    EXPECT_TRUE(round->game->activeDiscs.empty()) << "this match has no golden disc";
    round->settings->matchType = MatchType::GoldenDisc;
    const Action::DropDisc loss{DropType::Died, Vec3(0), {{44, true, Vec3(0), at}}};
    Receive(loss, 8);
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    ReceiveHolder(7);
    Receive(Action::ThrowPickedUp{PickType::PickedUp, 33, DiscMovement::Dropped, false, 0, Vec3(0)});
    EXPECT_TRUE(round->game->activeDiscs.empty());
    Receive(loss, 8);
    Receive(Action::SpawnGoldenDisc{45, at}, 8);
    EXPECT_TRUE(round->game->activeDiscs.empty());
    EXPECT_EQ(copy.HasGoldenDisc(), Player::HoldingGoldenDisc::IsHolding);

    // The message about where the disc is dropped follows, but the other client doesn't know yet that it was
    // taken.
    ReceiveDeath();
    Receive(Action::ThrowState{44, DiscMovement::Dropped, false, at, 1}, 8);
    EXPECT_TRUE(round->game->activeDiscs.empty());
}

// The player dropped the golden disc on dying, but the message about a new one arrived first.
TEST_F(Copies, LeaveNoSecondGoldenDisc)
{
    round->settings->matchType = MatchType::GoldenDisc;
    const Vec3 at{14, 0, 0};
    ReceiveHolder(7);
    ReceiveDeath();
    Receive(Action::SpawnGoldenDisc{45, at});
    Receive(Action::DropDisc{DropType::Died, Vec3(0), {{44, true, Vec3(0), Vec3(0)}}});
    ASSERT_EQ(round->game->activeDiscs.size(), 1u);
    Disc& disc = *round->game->activeDiscs[0];
    EXPECT_EQ(disc.discId, 45);
    // This is the first state, and the next one is delayed.
    Receive(Action::ThrowState{45, DiscMovement::Free, false, at});
    Run(1);
    EXPECT_NEAR(disc.Position2D().x, at.x, 0.1f);
}

TEST_F(Copies, StartARoundWithoutADisguise)
{
    Receive(Action::PowerupDisguise{true, 1});
    EXPECT_TRUE(copy.disguise->IsDisguised());
    copy.Init(Player::Entry::Round); // the message that ended the disguise came while this client was loading
    EXPECT_FALSE(copy.disguise->IsDisguised());
}

TEST_F(Copies, ThatDieInDisguiseShowTheirBodyOnlyIfOneIsLeft)
{
    for (const auto& [kind, isBodyLeft] :
         {std::pair(Actor::DeathType::disc, true), std::pair(Actor::DeathType::outofbounds, false)}) {
        Receive(Action::PowerupDisguise{true, 1});
        ASSERT_FALSE(copy.character->IsVisible());
        copy.Die(kind);
        EXPECT_FALSE(copy.disguise->IsDisguised());
        for (bool isDisguised : {true, false}) { // sent before the owner's client learned of the death
            Receive(Action::PowerupDisguise{isDisguised, isDisguised ? 1 : -1});
            EXPECT_EQ(copy.character->IsVisible(), isBodyLeft);
        }
        copy.Init(Player::Entry::Respawn);
        Run(3.0f);
    }
}

TEST_F(Copies, LetTheHostReplaceALostGoldenDisc)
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
    ReceiveHolder(7);
    Run(6);
    EXPECT_FALSE(hasSpawned());
    copy.SetHasGoldenDisc(Player::HoldingGoldenDisc::No); // the client that should spawn a new one has left
    ReceiveHolder(7, false);
    Run(3);
    EXPECT_FALSE(hasSpawned());
    Run(6); // after some time to look for a free place
    EXPECT_TRUE(hasSpawned());
    Receive(Action::SpawnGoldenDisc{33, {-200, 0, 0}});
    round->game->activeDiscs[0]->isRemote = true; // a copy whose owner's client is gone
    Run(9);
    EXPECT_TRUE(hasSpawned());
    Receive(Action::SpawnGoldenDisc{34, {0, 5, 0}});
    EXPECT_EQ(round->game->activeDiscs.size(), 1u);
    LoginHelper::gate = nullptr;
    PlayerManager::Instance().ClearPlayer();
    online = {};
}

TEST_F(Copies, ShowOnceWhereTheGoldenDiscWasLost)
{
    QualityLevelSettings::ApplyQualitySettings(QualityLevelSettings::Level::Normal);
    round->settings->matchType = MatchType::GoldenDisc;
    const auto countBursts = [] {
        return std::ranges::count_if(ParticleManager::Instance().activeParticles,
                                     [](const Particles* effect) { return effect && !effect->IsLooping(); });
    };
    for (const Vec3& at : {Vec3(0, 5, 0), Vec3(-200, 0, 0)}) { // on the floor, and in a pit
        Receive(Action::SpawnGoldenDisc{33, at});
        Run(2.5f);
        EXPECT_EQ(countBursts(), 0) << at.x;
        Receive(Action::ThrowPickedUp{PickType::GoldenReset, 33, DiscMovement::Dropped, false, 0, at});
        EXPECT_TRUE(round->game->activeDiscs.empty());
        EXPECT_EQ(countBursts(), 1) << at.x;
    }
}

// A client that stalled receives all these messages at once.
TEST_F(Copies, RespawnWhenAllMessagesArriveAtOnce)
{
    round->settings->matchType = MatchType::GoldenDisc;
    for (int discs : {0, 1}) {
        ReceiveDeath();
        MsgListener::SendMessage(ListenerType::MP2C_Actor_Revive, MP2C_Actor_Revive{{}, 7});
        Receive(Action::Rivive{{5, 0, Actor::zPos}});
        Receive(Action::ThrowPickedUp{PickType::Exploded, 0, DiscMovement::Dropped, false, discs, Vec3(0)});
        EXPECT_TRUE(copy.IsAlive());
        EXPECT_EQ(copy.Position2D(), Vec2(5, 0));
    }
    ReceiveHolder(7);
    Run(5);
    EXPECT_EQ(copy.HasDiscs(), 1);
    EXPECT_EQ(copy.HasGoldenDisc(), Player::HoldingGoldenDisc::IsHolding);
}

TEST_F(Copies, IgnoreTheirOldPositionAfterARespawn)
{
    const auto receivePosition = [](float x) {
        MP2C_Actor_SyncPR_Ntt states;
        states.SyncGamerDatas.push_back({0, GamerData{x, 0}});
        MsgListener::SendMessage(ListenerType::MP2C_Actor_SyncPR_Ntt, states);
    };
    ReceiveDeath();
    receivePosition(0);
    round->game->PutBackInPlay(copy, {20, 0, Actor::zPos});
    for (float place : {0.0f, -20.0f}) { // the place of death, then a new one after the respawn
        receivePosition(place);
        EXPECT_EQ(copy.Position().x, place == 0.0f ? 20.0f : place);
    }
}

TEST_F(Copies, DontRespawnInsideAnotherRespawningPlayer)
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
    ReceiveDeath();
    MsgListener::SendMessage(ListenerType::MP2C_Actor_Revive, MP2C_Actor_Revive{{}, 7});
    round->game->PutBackInPlay(own, {-20, 0, Actor::zPos});
    Receive(Action::Rivive{{-20, 0, Actor::zPos}});
    Run(0.1f);
    EXPECT_EQ(copy.Position2D(), Vec2(-20, 0));
    EXPECT_EQ(own.Position2D(), Vec2(20, 0));
}

TEST_F(Copies, OfATamperedClientCantKeepOthersFromRespawning)
{
    round->settings->matchType = MatchType::GoldenDisc;
    Player& own = Fighter({0, 0});
    own.userInfo = User(8);
    own.userInfo->RoomIndex = 1;
    round->game->PutBackInPlay(own, {0, 0, Actor::zPos});
    for (int i = 0; i < 10; ++i) {
        copy.SetPosition2D(own.Position2D());
        Receive(Action::Rivive{own.Position()});
        Run(0.5f);
    }
    EXPECT_FALSE(own.isSpawningIn);
}

TEST_F(Copies, GetTheirDiscAlsoAfterTheHostHasChanged)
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
TEST_F(Copies, StopActingWhenAnotherClientBecomesTheHost)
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

// The server ignores a disc that a former host's bot throws or drops before that client knows that it was
// replaced, so the others don't have it.
TEST_F(Copies, KeepOnlyConfirmedDiscsWhenAnotherClientBecomesTheHost)
{
    using Golden = Player::HoldingGoldenDisc;
    round->settings->matchType = MatchType::GoldenDisc;
    RemoteController& control = *copy.Get<RemoteController>();
    enum class Event { Disarmed, DisarmedAndConfirmed, Died };
    for (Event event : {Event::Disarmed, Event::DisarmedAndConfirmed, Event::Died}) {
        control.SetIsHost(true);
        copy.SetHasDiscs(1);
        copy.SetHasGoldenDisc(Golden::IsHolding);
        ReceiveHolder(7);
        if (event == Event::Died)
            ReceiveDeath();
        else
            copy.DropDisc({0, 1, 0}, DropType::Disarmed);
        ASSERT_EQ(round->game->activeDiscs.size(), 1u);
        const Disc& disc = *round->game->activeDiscs.front();
        const bool isConfirmed = event == Event::DisarmedAndConfirmed;
        if (isConfirmed)
            Receive(Action::DropDisc{DropType::Disarmed, {}, {{disc.discId, true, {}, disc.Position()}}});
        control.SetIsHost(false);
        copy.RemoveUnconfirmedDiscs();
        EXPECT_EQ(round->game->activeDiscs.size(), isConfirmed ? 1u : 0u);
        EXPECT_EQ(copy.HasGoldenDisc(), event == Event::Disarmed ? Golden::IsHolding
                                        : isConfirmed            ? Golden::IsDropped
                                                                 : Golden::No);
        if (isConfirmed)
            round->game->activeDiscs.front()->GetPickedUp(true, true);
    }
}

TEST_F(Copies, LoseTheirShieldToAHitOnlyOnTheClientThatPlaysThem)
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

TEST_F(Copies, DieOnlyOnceAlsoIfTheKillerIsUnknown)
{
    ReceiveDeath();
    EXPECT_TRUE(copy.IsDead());
    Receive(Action::FallEnd{}); // arrives too late
    EXPECT_TRUE(copy.IsDead());

    copy.Init(Player::Entry::Respawn);
    Player& winner = Fighter({5, 0});
    winner.userInfo = User(8);
    for (int i = 0; i < 2; ++i) // clients that join late get the message again
        ReceiveDeath(8, ServerKillerType::Melee1);
    EXPECT_EQ(winner.numRecentKills, 1);
}
