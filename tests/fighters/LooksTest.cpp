#include "arena/Debris3D.h"
#include "core/Roster.h"
#include "engine/animation/Animator.h"
#include "engine/render/Renderer.h"
#include "engine/render/Shape.h"
#include "engine/ui/Graphic.h"
#include "fighters/characters/CharacterDefault.h"
#include "fighters/characters/CharacterLiquids.h"
#include "fighters/Disguise.h"
#include "fighters/Emoji.h"
#include "fighters/Hat.h"
#include "fighters/PlayerMarkers.h"
#include "tests/fighters/FighterFixture.h"

class Looks : public FighterTest {
protected:
    Looks() { Floor({0, 0}, {200, 200}); }
};

TEST_F(Looks, TheFaceShowsTheStateOnceTheLastExpressionEnds)
{
    struct Case {
        FacialExpression face;
        void (*happens)(Player&);
    };
    const Case cases[] = {
        {FacialExpression::idle, [](Player&) {}},
        {FacialExpression::bamboozled, [](Player& p) { p.StartPowerup(PowerupType::ReverseInputs); }},
        {FacialExpression::retrieving, [](Player& p) { p.Freeze(); }},
        {FacialExpression::panic, [](Player& p) { p.ToggleFire(Actor::FireChange::Lit, true); }},
        {FacialExpression::hurt, [](Player& p) { p.StartPushback({1, 0}, 0.1f, 3.0f); }},
        {FacialExpression::dead, [](Player& p) { p.Die(Actor::DeathType::squished); }},
    };
    Fighter({0, 60});
    Fighter({0, 70});
    float x = -60.0f;
    for (auto& [face, happens] : cases) {
        Player& player = Fighter({x += 15.0f, 0});
        happens(player);
        player.character->SetFacialExpression(FacialExpression::happy, 0.0f);
        Step(2);
        if (face == FacialExpression::idle &&
            player.character->currentFacialExpression == FacialExpression::blink)
            continue;
        EXPECT_EQ(player.character->currentFacialExpression, face);
    }
}

TEST_F(Looks, FightersBlinkEquallyOftenAtAnyFrameRateAndNeverInAPause)
{
    Character& body = *Fighter({0, 0}).character;
    Fighter({50, 0});
    const auto countBlinks = [&](double framesPerSecond) {
        const auto areEyesShut = [&] { return body.currentFacialExpression == FacialExpression::blink; };
        int blinks = 0;
        for (int frame = 0; frame < int(100.0 * framesPerSecond); ++frame) {
            const bool wereShut = areEyesShut();
            world.Frame(1.0 / framesPerSecond);
            blinks += areEyesShut() && !wereShut;
        }
        return blinks;
    };
    body.SetFacialExpression(FacialExpression::happy, 0.0f);
    body.SetFacialExpression(FacialExpression::idle, 0.0f); // it may blink from now on
    GameManager::Instance().Pause();
    EXPECT_EQ(countBlinks(60.0), 0);
    GameManager::Instance().Unpause();
    for (double framesPerSecond : {60.0, 240.0})
        EXPECT_NEAR(countBlinks(framesPerSecond), 40, 15) << framesPerSecond;
}

TEST_F(Looks, ABodyThatFellOffACliffReturnsToItsPlace)
{
    Character& body = *Fighter({0, 0}).character;
    const GameObject& figure = body.anim->gameObject();
    body.Start(body.FallOffCliff());
    Run(0.25f);
    EXPECT_EQ(figure.LocalPosition().z, 0.0f);
    Run(0.45f);
    EXPECT_GT(figure.LocalPosition().z, 3.0f);
    Run(0.2f);
    EXPECT_EQ(figure.LocalPosition(), Vec3(0.0f));
}

TEST_F(Looks, AHatFliesOffAndIsBackInTheNextLife)
{
    Player& player = round->AddFighter({0, 0}, Teams::None, 1, "CarrotChar");
    auto& carrot = *As<CharacterCarrot>(player.character.Get());
    auto isHairShown = [&] { return carrot.hair[0]->IsActive(); };
    for (int type = int(HatType::Crown); type <= 32; ++type) {
        SCOPED_TRACE(type);
        const Hat* hat = Roster::Instance().GetHat(HatType(type));
        ASSERT_TRUE(hat);
        carrot.equippedHat = HatType(type);
        carrot.SetHat();
        ASSERT_TRUE(carrot.currentHatInstance);
        bool isOnHead = hat->hatAttachment == Hat::HatAttachment::HatJoint;
        bool hides = type > 1 && hat->hideHair && isOnHead;
        EXPECT_EQ(isHairShown(), !hides);
        bool isOnHair = carrot.currentHatInstance->LocalPosition().z < -0.5f;
        EXPECT_EQ(isOnHair, isOnHead && !hides) << "otherwise the hair covers the hat";

        carrot.LoseCurrentHat({1, 0});
        EXPECT_FALSE(carrot.currentHatInstance->IsActive());
        ASSERT_TRUE(carrot.currentHatDebrisInstance);
        Run(0.3f);
        EXPECT_GT(carrot.currentHatDebrisInstance->Position().x, 1.0f);
        Debris3D* debris = carrot.currentHatDebrisInstance;
        carrot.Reset();
        EXPECT_TRUE(carrot.currentHatInstance->IsActive());
        EXPECT_FALSE(debris->gameObject().IsActive());
    }
    carrot.RemoveCurrentHat();
    EXPECT_TRUE(isHairShown());
}

TEST_F(Looks, AHatIsHiddenInTheFrameInWhichItIsReplaced)
{
    auto& character = *Template::Find("AvocadoChar")->Make().Get<Character>();
    character.Wear(HatType::Antlers);
    const Ref<GameObject> before = character.currentHatInstance;
    character.Wear(HatType::TopHat);
    EXPECT_TRUE(character.currentHatInstance->IsActive());
    EXPECT_FALSE(before && before->IsActive()) << "both hats would be drawn";
}

TEST_F(Looks, FlatHatsAreNotHiddenByLeavesOrChips)
{
    const auto top = [](const GameObject& object) {
        float z = 0.0f; // up is -z
        for (MeshRenderer* part : object.GetAllInChildren<MeshRenderer>())
            z = std::min(z, part->gameObject().WorldPose().Point(Shape::Named(part->mesh)->low).z);
        return z;
    };
    for (const char* figure : {"CarrotChar", "ChipsChar"}) {
        auto& character = *Template::Find(figure)->Make().Get<Character>();
        const float bodyTop = top(character.gameObject());
        character.AddHat(Hat::Named("Flower").number);
        EXPECT_LT(top(*character.currentHatInstance), bodyTop) << figure;
    }
}

TEST_F(Looks, RamenHairIsAlsoHiddenByEarsAntlersAndAFork)
{
    auto& head = *Template::Find("CarrotChar")->Make().Get<CharacterCarrot>();
    auto& ramen = head.gameObject().Add<CharacterRamen>();
    ramen.hatJoint = head.hatJoint;
    ramen.faceJoint = head.faceJoint;
    GameObject& hair = GameObject::Create("Hair");
    ramen.hair = {&hair};
    for (auto [hat, hides] : {std::pair{HatType::Crown, false},
                              {HatType::Antlers, true},
                              {HatType::CatEars, true},
                              {HatType::Fork, true}}) {
        ramen.AddHat(hat);
        EXPECT_EQ(hair.IsActive(), !hides) << NameOf(hat);
    }
    ramen.RemoveCurrentHat();
    EXPECT_TRUE(hair.IsActive());
}

TEST_F(Looks, ASimpleBodyHoldsItsFirstDiscInTheRightHand)
{
    auto& body = GameObject::Create("Body").Add<CharacterDefault>();
    for (Ref<GameObject>* part : {&body.leftDisc, &body.rightDisc, &body.leftHand, &body.rightHand})
        *part = GameObject::Create("Part");
    for (int discs : {2, 1, 0}) {
        body.SetMeleeDiscs(discs);
        EXPECT_EQ(body.rightDisc->IsActive(), discs > 0);
        EXPECT_EQ(body.leftDisc->IsActive(), discs > 1);
        EXPECT_NE(body.rightDisc->IsActive(), body.rightHand->IsActive());
        EXPECT_NE(body.leftDisc->IsActive(), body.leftHand->IsActive());
    }
}

TEST_F(Looks, TheShadowOfADeadFighterStaysOnTheFloor)
{
    Player& player = Fighter({0, 0});
    Fighter({40, 0});
    Step(2);
    float height = player.shadow->Position().z;
    player.Die(Actor::DeathType::disc);
    Run(1.5f);
    // The shadow must not sink while the game's time stands still, either.
    TimeKeeper::Instance().SetTimeScale(0.0f);
    Run(0.5f);
    EXPECT_NEAR(player.shadow->Position().z, height, 0.01f);
    EXPECT_LT(glm::length(player.shadow->Position2D() - player.character->hipJoint->Position2D()), 0.5f);
}

TEST_F(Looks, ARespawnedFighterIsUprightFromTheFirstFrame)
{
    Player& player = Fighter({0, 0});
    const GameObject& body = player.character->gameObject();
    Run(1.0f);
    const Quat upright = body.Rotation();
    player.Die(Actor::DeathType::disc);
    Run(2.0f);
    EXPECT_LT(std::abs(glm::dot(body.Rotation(), upright)), 0.99f);
    player.Init(Player::Entry::Respawn);
    EXPECT_GT(std::abs(glm::dot(body.Rotation(), upright)), 0.999f);
}

TEST_F(Looks, MarkersDontBlinkWithAnInvulnerableFighter)
{
    Player& player = Fighter({0, 0});
    player.playerType = PlayerType::Human;
    player.setPlayerTeam(true);
    player.Start(player.TemporaryInvulnerability(1.0f));
    int unseen = 0;
    for (int frame = 0; frame < 30; ++frame) {
        Step();
        unseen += !player.character->IsVisible();
        EXPECT_TRUE(player.playerTeam->Get<PlayerTeam>()->sprite->isVisible);
        EXPECT_TRUE(player.playerMe->Get<PlayerMe>()->image->isVisible);
    }
    EXPECT_GT(unseen, 5);
}

TEST_F(Looks, ADeathInDisguiseLeavesTheUsualBody)
{
    Fighter({40, 0});
    for (bool isFrozen : {false, true}) {
        Player& player = Fighter({0, isFrozen ? 20.0f : 0.0f});
        player.StartPowerup(PowerupType::Disguise);
        Run(0.5f);
        ASSERT_TRUE(player.disguise->IsDisguised());
        if (isFrozen)
            player.Freeze();
        player.Die(Actor::DeathType::squished);
        EXPECT_EQ(player.character->IsVisible(), !isFrozen); // a frozen body has shattered
        EXPECT_FALSE(player.shadow->IsActive());             // a flat body has no shadow
    }
}

TEST_F(Looks, AShieldGainedInDisguiseStaysHidden)
{
    Fighter({40, 0});
    Player& player = Fighter({0, 0});
    player.StartPowerup(PowerupType::Disguise);
    Run(0.5f);
    player.StartPowerup(PowerupType::Shield);
    EXPECT_TRUE(player.IsShielded());
    EXPECT_FALSE(player.shield->IsActive());
    player.disguise->BreakDisguise();
    EXPECT_TRUE(player.shield->IsActive());
}

TEST_F(Looks, ABodyFadesIntoTheFloorUntilItIsReset)
{
    Player& player = Fighter({0, 0});
    Fighter({40, 0});
    auto& body = *As<CharacterPlayer>(player.character.Get());
    auto blended = [&] {
        std::pair<float, float> range{1.0f, 0.0f};
        for (Renderer* part : body.colorableBits) // including those of the half that flies off
            if (part) {
                float share = part->GetColor("_FadeColor").a;
                range = {std::min(range.first, share), std::max(range.second, share)};
            }
        return range;
    };
    EXPECT_EQ(blended().second, 0.0f);
    body.Slice({1, 0});
    player.Die(Actor::DeathType::disc);
    Run(0.5f);
    EXPECT_EQ(blended().second, 0.0f); // the body is still falling
    Run(3.0f);
    EXPECT_NEAR(blended().first, 0.5f, 0.01f);
    body.Reset();
    EXPECT_EQ(blended().second, 0.0f);
}

TEST_F(Looks, AnEmojiShowsBrieflyAndInvalidNumbersAreIgnored)
{
    Player& player = Fighter({0, 0});
    for (int bad : {-1, 6, 1 << 30}) {
        player.ShowEmoji(bad);
        EXPECT_FALSE(player.playerEmoji->IsActive());
    }
    auto& bubble = *player.playerEmoji->Get<PlayerEmoji>();
    player.ShowEmoji(0);
    Run(2.0f);
    player.ShowEmoji(3); // restarts the timer
    Run(2.0f);
    EXPECT_TRUE(player.playerEmoji->IsActive());
    EXPECT_FALSE(bubble.emojis[0]->IsActive());
    EXPECT_TRUE(bubble.emojis[3]->IsActive());
    Run(1.4f);
    EXPECT_FALSE(player.playerEmoji->IsActive());
}

TEST_F(Looks, NearbyFightersArePushedBackUnlessBehindAWall)
{
    Wall({-3, 0}, {1, 10});
    Player& player = Fighter({0, 0});
    Player& near = Fighter({4, 0});
    Player& sheltered = Fighter({-6, 0});
    Player& far = Fighter({0, 11});
    player.PushBackNearbyPlayersAndDiscs();
    EXPECT_NEAR(near.pushback.strength / near.pushSpeed, 80.0f, 0.1f);
    EXPECT_TRUE(near.IsStunned());
    EXPECT_EQ(near.killer.Get(), &player);
    EXPECT_EQ(sheltered.killer.Get(), &sheltered);
    EXPECT_EQ(far.pushback.timer, 0.0f);
}

TEST_F(Looks, TheLastFighterStandingPosesUnlessMoving)
{
    Player& player = Fighter({0, 0});
    Player& other = Fighter({10, 0});
    player.Wave();
    EXPECT_EQ(player.showOff.duration, 0.5f);
    Run(1.0f);
    other.Die(Actor::DeathType::squished);
    player.playerInput->inputMove = {0.0f, 1.0f};
    Step(2);
    player.Wave(); // a moving player only waves, without a victory pose
    EXPECT_EQ(player.showOff.duration, 0.5f);
    Run(0.6f);
    player.playerInput->inputMove = Vec2(0.0f);
    Run(0.2f);
    player.Wave();
    EXPECT_EQ(player.showOff.duration, 2.0f);
    EXPECT_LT(player.showOff.direction.y, 0.0f);
}
