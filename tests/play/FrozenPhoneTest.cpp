// A phone freezes before it has sent a message that the others need. They must be able to play on without it,
// and the phone itself must catch up later.
#include "arena/InteractiveObstacle.h"
#include "arena/Level.h"
#include "arena/LevelManager.h"
#include "arena/MovingDoor.h"
#include "arena/Switch.h"
#include "bots/PlayerAI.h"
#include "online/LoginHelper.h"
#include "tests/play/QuickMatch.h"
#include "throwables/Disc.h"
#include "throwables/Powerup.h"

namespace {

Vec2 FindPit()
{
    const LevelManager& levels = LevelManager::Instance();
    for (float x = -24.0f; x < 24.0f; x += 0.5f)
        for (float y = -14.0f; y < 14.0f; y += 0.5f)
            if (levels.IsPointOnHazard({x, y}))
                return {x, y};
    throw std::runtime_error("There is no pit");
}

// Freezes the phone that simulates the fighter at `place`, just as that fighter falls into a pit. Whichever
// phone or bot takes over must finish the death.
void FreezeDuringFall(int place, double seconds)
{
    const auto ann = [=](PersonsPhone& phone) {
        BeginMatch(phone);
        Player& victim = FighterAt(phone, place);
        const Vec2 pit = FindPit();
        ASSERT_TRUE(phone.Until(
            [&] {
                victim.SetPosition2D(pit);
                return victim.isFalling;
            },
            10.0));
        phone.Freeze(seconds);
    };
    const auto ben = [=](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone);
        const Player& victim = FighterAt(phone, place);
        ASSERT_TRUE(phone.Until([&] { return victim.isFalling; }, 15.0));
        EXPECT_TRUE(phone.Until(
            [&] {
                Player& own = phone.match.getMyPlayer();
                own.SetIsInvulnerable(true);
                own.physicsCollider->SetEnabled(false); // so that no bot pushes this player into the pit
                return victim.IsDead();
            },
            seconds + 10.0))
            << "the falling fighter must die, or the round can't end";
    };
    Phones(QuickMatches).Play({ann, ben});
}

} // namespace

TEST(FrozenPhone, FallingBotStillDies)
{
    FreezeDuringFall(2, 8.0);
}

TEST(FrozenPhone, FallingPlayerStillDies)
{
    FreezeDuringFall(0, 17.0); // so long that a bot takes over the player
}

TEST(FrozenPhone, AimingBotStopsAiming)
{
    constexpr int place = 3;
    const auto hold = [](Player& bot) { // only has an effect where the bot is simulated
        if (auto* brain = bot.Get<PlayerAI>())
            brain->SetEnabled(false);
    };
    const auto ann = [&](PersonsPhone& phone) {
        BeginMatch(phone);
        Player& bot = FighterAt(phone, place);
        hold(bot);
        ASSERT_TRUE(phone.Until([&] {
            bot.Aim({});
            return bot.IsAiming() && phone.HasSignal("seen");
        }));
        phone.Freeze(8.0);
    };
    const auto ben = [&](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone);
        phone.Until([&] {
            hold(FighterAt(phone, place));
            return phone.HasSignal("done");
        });
    };
    const auto cid = [&](PersonsPhone& phone) {
        phone.Wait(0.2);
        BeginMatch(phone);
        const Player& bot = FighterAt(phone, place);
        ASSERT_TRUE(phone.Until([&] { return bot.IsAiming(); }));
        phone.Signal("seen");
        EXPECT_TRUE(phone.Until([&] { return !bot.IsAiming(); }, 7.0));
        phone.Signal("done");
    };
    Phones([](Settings& settings) { settings.roomSize = 4; }).Play({ann, ben, cid});
}

// A disc that stayed in flight would kill everybody who touches it, though it no longer moves.
TEST(FrozenPhone, FlyingDiscStillDrops)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone);
        Player& own = phone.match.getMyPlayer();
        ASSERT_TRUE(phone.Until([&] {
            own.attacksLeft = own.HasDiscs();
            return own.ThrowDisc();
        }));
        phone.Wait(0.1);
        phone.Freeze(8.0);
    };
    const auto ben = [](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone);
        const Player& thrower = FighterAt(phone, 0);
        ASSERT_TRUE(phone.Until([&] { return !thrower.thrownDiscs.empty(); }));
        const Ref<Disc> disc = thrower.thrownDiscs.front();
        EXPECT_TRUE(phone.Until([&] { return !disc || disc->movement == Disc::Movement::Dropped; }, 4.0));
    };
    Phones(QuickMatches).Play({ann, ben});
}

// Ben dies and comes back on the other phones, while on Ann's the round hasn't begun.
TEST(FrozenPhone, ShowsARevivedFighterAsAliveAfterwards)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone, GameMode::golden, GameState::TransitionIn);
        phone.Freeze(10.0);
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("back"); }));
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        phone.Wait(2.0);
        const Player& ben = FighterAt(phone, 1);
        EXPECT_TRUE(ben.IsAlive());
        EXPECT_TRUE(ben.physicsCollider->IsEnabled());
    };
    const auto ben = [](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone, GameMode::golden);
        Player& own = phone.match.getMyPlayer();
        const Vec2 pit = FindPit();
        ASSERT_TRUE(phone.Until([&] {
            if (!own.IsDead())
                own.SetPosition2D(pit);
            return own.IsDead();
        }));
        ASSERT_TRUE(phone.Until([&] { return own.IsAlive(); }));
        phone.Signal("back");
        phone.Until([&] {
            own.SetIsInvulnerable(true);
            return false;
        });
    };
    Phones(QuickMatches).Play({ann, ben});
}

TEST(FrozenPhone, ShowsAFighterKilledMeanwhileAsDead)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone, GameMode::golden, GameState::TransitionIn);
        phone.Freeze(6.0);
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EXPECT_TRUE(phone.Until([&] { return FighterAt(phone, 1).IsDead(); }, 0.3));
        phone.Signal("seen");
    };
    const auto ben = [](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone, GameMode::golden);
        Player& own = phone.match.getMyPlayer();
        own.SetIsInvulnerable(true);
        phone.Wait(5.25);
        own.GetKilled(nullptr, {ServerKillerType::Outofbounds});
        phone.Until([&] { return phone.HasSignal("seen"); });
    };
    Phones(QuickMatches).Play({ann, ben});
}

TEST(FrozenPhone, DoesNotPreventTheDeathsOfOtherFighters)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone, GameMode::team, GameState::TransitionIn);
        phone.Freeze(10.0);
        EXPECT_TRUE(phone.Until([&] { return phone.IsPlaying() && FighterAt(phone, 1).IsDead(); }, 5.0));
        phone.Signal("seen");
    };
    const auto ben = [](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone);
        Player& own = phone.match.getMyPlayer();
        own.GetKilled(nullptr, {ServerKillerType::Outofbounds});
        EXPECT_TRUE(phone.Until([&] { return own.IsDead(); }, 1.0));
        phone.Until([&] { return phone.HasSignal("seen"); });
    };
    Phones([](Settings& settings) { settings.loadLimit = 2.0f; }).Play({ann, ben});
}

// The other players begin the round without the frozen phone, and change the arena meanwhile.
TEST(FrozenPhone, ShowsChangesOfTheArenaMadeMeanwhile)
{
    const auto begin = [](PersonsPhone& phone, GameState until) {
        std::erase_if(LevelManager::Instance().levelAssets,
                      [](const LevelAsset& asset) { return !asset.path.ends_with("Cookie_Safe"); });
        BeginMatch(phone, GameMode::death, until);
    };
    const auto look = [] {
        const Level& level = *LevelManager::Instance().level;
        std::string text;
        for (const InteractiveObstacle* crate : level.allInteractiveObstacles)
            text += crate->gameObject().IsActive() ? "a crate, " : "splinters, ";
        for (const ::Switch* lever : level.allSwitches)
            for (const MovingDoor* door : lever->movingDoors)
                text += door->isClosed ? "a shut door, " : "an open door, ";
        return text;
    };
    const auto ann = [&](PersonsPhone& phone) {
        begin(phone, GameState::Loading);
        phone.Freeze(10.0);
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EXPECT_TRUE(phone.HasSignal(look())) << look();
        phone.Signal("seen");
    };
    const auto ben = [&](PersonsPhone& phone) {
        phone.Wait(0.1);
        begin(phone, GameState::Playing);
        Player& own = phone.match.getMyPlayer();
        const Level& level = *LevelManager::Instance().level;
        InteractiveObstacle& crate = *level.allInteractiveObstacles.front();
        crate.Interact({1.0f, 0.0f});
        own.SendBrocastMsg(Action::DestructableObstacle{crate.Id, false, {1.0f, 0.0f}});
        level.allSwitches.front()->Activate(&own, false);
        phone.Signal(look());
        phone.Until([&] { return phone.HasSignal("seen"); });
    };
    Phones([](Settings& settings) {
        QuickMatches(settings);
        settings.roomSize = 2;
        settings.loadLimit = 2.0f;
    }).Play({ann, ben});
}

TEST(FrozenPhone, ShowsWhereTheGoldenDiscIsAfterwards)
{
    const auto find = [](PersonsPhone& phone) -> std::string {
        for (const Player* player : phone.match.players)
            if (player->HasGoldenDisc() == Player::HoldingGoldenDisc::IsHolding)
                return player->userInfo->UserName + " holds it";
        return phone.match.IsGoldenDiscInPlay() ? "it lies there" : "it is gone";
    };
    const auto ann = [&](PersonsPhone& phone) {
        BeginMatch(phone, GameMode::golden, GameState::Loading);
        phone.Freeze(10.0);
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        phone.Wait(0.5);
        EXPECT_TRUE(phone.HasSignal(find(phone))) << find(phone);
        phone.Signal("seen");
    };
    for (const bool isTaken : {false, true}) {
        const auto ben = [&](PersonsPhone& phone) {
            phone.Wait(0.1);
            BeginMatch(phone, GameMode::golden);
            ASSERT_TRUE(phone.Until([&] { return phone.match.IsGoldenDiscInPlay(); }));
            if (isTaken)
                phone.match.getMyPlayer().PickUpDisc(phone.match.activeDiscs.front()->projectileCollider);
            phone.Signal(find(phone));
            phone.Until([&] { return phone.HasSignal("seen"); });
        };
        Phones([](Settings& settings) {
            QuickMatches(settings);
            settings.roomSize = 2;
            settings.loadLimit = 2.0f;
            settings.goldenGoal = 60;
        }).Play({ann, ben});
    }
}

TEST(FrozenPhone, ShowsPowerupsTakenMeanwhile)
{
    const auto powers = [](PersonsPhone& phone) {
        std::string text = "they have:";
        for (int place = 0; place < 2; ++place)
            text += fmt::format(" {}", FighterAt(phone, place).activePowerup);
        for (const GameObject* powerup : phone.match.spawnedPowerups)
            text += fmt::format(", one lies at {:.1f}", powerup->Position().x);
        return text + ".";
    };
    const auto ann = [&](PersonsPhone& phone) {
        BeginMatch(phone, GameMode::death, GameState::Loading);
        phone.Freeze(10.0);
        ASSERT_TRUE(phone.Until([&] { return phone.IsPlaying(); }));
        EXPECT_TRUE(phone.HasSignal(powers(phone))) << powers(phone);
        EXPECT_TRUE(phone.Until([&] { return FighterAt(phone, 1).HasWeapon(); }, 1.0))
            << "the fighter must have a disc here, too";
        phone.Signal("seen");
    };
    const auto ben = [&](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone, GameMode::death);
        Player& own = phone.match.getMyPlayer();
        own.SetIsInvulnerable(true);
        const auto& lying = phone.match.spawnedPowerups;
        ASSERT_TRUE(phone.Until([&] {
            for (GameObject* powerup : lying)
                own.SetPosition2D(powerup->Position2D());
            return own.activePowerup != 0;
        }));
        ASSERT_TRUE(phone.Until([&] { return lying.empty() && own.HasWeapon(); }));
        ASSERT_TRUE(phone.Until([&] { return !lying.empty(); })) << "the next powerup must appear";
        phone.Signal(powers(phone));
        phone.Until([&] { return phone.HasSignal("seen"); });
    };
    Phones([](Settings& settings) {
        QuickMatches(settings);
        settings.roomSize = 2;
        settings.loadLimit = 2.0f;
        settings.powerupsFromRound = 1;
        settings.powerupInterval = 2.0f;
    }).Play({ann, ben});
}

// A powerup falls into a pit. Only the host reports to the server that it is lost, but the host is frozen.
TEST(FrozenPhone, PowerupInAPitIsStillRemoved)
{
    const auto begin = [](PersonsPhone& phone) {
        BeginMatch(phone);
        ASSERT_TRUE(phone.Until([&] { return !phone.match.spawnedPowerups.empty(); }, 30.0));
    };
    const auto ann = [&](PersonsPhone& phone) {
        begin(phone);
        phone.Freeze(7.0);
        phone.Until([&] { return phone.HasSignal("done"); });
    };
    const auto ben = [&](PersonsPhone& phone) {
        phone.Wait(0.1);
        begin(phone);
        phone.Wait(1.0);
        Ref<GameObject> lost = phone.match.spawnedPowerups.front();
        ASSERT_TRUE(lost);
        lost->Get<Powerup>()->FallInHazard();
        EXPECT_TRUE(phone.Until([&] { return !lost; }, 15.0))
            << "the powerup must be removed, or the server sends no other";
        phone.Signal("done");
    };
    Phones([](Settings& settings) {
        QuickMatches(settings);
        settings.roomSize = 2;
        settings.powerupsFromRound = 1;
        settings.powerupInterval = 2.0f;
    }).Play({ann, ben});
}

// The arena begins to shrink while Ben's phone is in the background, a second before it returns. The phone
// must count that second only, and not the whole time of its absence.
TEST(FrozenPhone, ShowsTheArenaAsFarShrunkAsOthersDo)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone);
        ASSERT_TRUE(phone.Until([&] { return phone.match.activePowerup; }));
        phone.Signal("soon");
        phone.Wait(2.0);
        LoginHelper::SendPowerUpGet(phone.match.getMyPlayer().userInfo->UserID, 1, Powerups::ShrinkingBounds);
        phone.Until([&] { return phone.HasSignal("seen"); });
    };
    const auto ben = [](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone);
        ASSERT_TRUE(phone.Until([&] { return phone.HasSignal("soon"); }));
        phone.PutAway(3.0);
        const LevelManager& levels = LevelManager::Instance();
        ASSERT_TRUE(phone.Until([&] { return levels.isLevelBoundaryShrinking; }, 0.5));
        EXPECT_LT(levels.levelBoundaryShrinkTimer, 1.5f);
        phone.Signal("seen");
    };
    Phones([](Settings& settings) {
        QuickMatches(settings);
        settings.roomSize = 2;
        settings.powerupsFromRound = 1;
        settings.powerupInterval = 1.0f;
    }).Play({ann, ben});
}

// The other players finish the match before the frozen phone has loaded the arena.
TEST(FrozenPhone, ReachesTheLastScreenOfItsMatch)
{
    const auto ann = [](PersonsPhone& phone) {
        BeginMatch(phone, GameMode::death);
        EndRound(phone);
        EXPECT_TRUE(phone.Until([&] { return phone.Shows(MenuType::MatchEnd); }));
    };
    const auto ben = [](PersonsPhone& phone) {
        phone.Wait(0.1);
        BeginMatch(phone, GameMode::death, GameState::Loading);
        phone.Freeze(12.0);
        EXPECT_TRUE(phone.Until([&] { return phone.Shows(MenuType::MatchEnd); }));
    };
    Phones([](Settings& settings) {
        QuickMatches(settings);
        settings.roomSize = 4;
        settings.loadLimit = 2.0f;
    }).Play({ann, ben});
}
