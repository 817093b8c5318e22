#include "arena/DecalManager.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/CharacterLiquids.h"
#include "fighters/characters/DeathSlice.h"
#include "settings/MatchSettings.h"
#include "tests/fighters/FighterFixture.h"

class CharacterBodies : public FighterTest {
protected:
    CharacterBodies() { Floor({0, 0}, {200, 200}); }

    static std::vector<std::string> Figures()
    {
        std::vector<std::string> names = Template::AllNames();
        std::erase_if(names, [](const std::string& name) { return !name.ends_with("Char"); });
        return names;
    }
    static std::vector<DeathSlice*> PiecesOf(CharacterPlayer& body)
    {
        std::vector<DeathSlice*> pieces{body.deathSlice};
        if (auto* more = As<CharacterPieces>(&body))
            pieces.insert(pieces.end(), more->extraSlices.begin(), more->extraSlices.end());
        return pieces;
    }
};

TEST_F(CharacterBodies, EveryBodyComesApartAndIsWholeAgainAtTheNextSpawn)
{
    std::vector<std::string> figures = Figures();
    ASSERT_GE(figures.size(), 20u);
    for (const std::string& figure : figures) {
        SCOPED_TRACE(figure);
        Player& player = round->AddFighter({0, 0}, Teams::None, 1, figure.c_str());
        auto& body = *As<CharacterPlayer>(player.character.Get());
        std::vector<DeathSlice*> pieces = PiecesOf(body);
        std::vector<Vec3> places;
        for (DeathSlice* piece : pieces) {
            ASSERT_TRUE(piece);
            EXPECT_FALSE(piece->gameObject().IsActive());
            places.push_back(piece->gameObject().LocalPosition());
        }
        player.team = Teams::One;
        player.SetAppearanceColors(body.Color());
        for (DeathSlice* piece : pieces)
            EXPECT_EQ(piece->GetInChildren<Renderer>(true)->material, body._bodyMatTeamOne);
        for (int life = 0; life < 2; ++life) {
            player.character->Slice({1, 0});
            player.Die(Actor::DeathType::disc);
            Run(0.7f);
            EXPECT_TRUE(body.bodySliced[0]->IsActive());
            EXPECT_FALSE(body.bodyNormal[0]->IsActive());
            EXPECT_TRUE(pieces[0]->gameObject().IsActive());
            EXPECT_GT(glm::length(pieces[0]->Position2D()), 2.0f);

            body.FallInHazard();
            for (DeathSlice* piece : pieces)
                EXPECT_TRUE(piece->GetInChildren<Renderer>(true)->isVisible);

            player.SetPosition2D({0, 0});
            player.Init(Player::Entry::Respawn);
            Run(1.0f);
            EXPECT_TRUE(body.bodyNormal[0]->IsActive());
            for (size_t i = 0; i < pieces.size(); ++i) {
                EXPECT_FALSE(pieces[i]->gameObject().IsActive());
                EXPECT_LT(glm::distance(pieces[i]->gameObject().LocalPosition(), places[i]), 0.001f);
            }
        }
        player.SetPosition2D({0, 60});
        player.SetIsInvulnerable(true);
    }
}

TEST_F(CharacterBodies, LeaveNoObjectsBehindWhenDestroyed)
{
    Player& watcher = Fighter({0, 40});
    (void)watcher;
    Run(0.2f);
    for (const std::string& figure : Figures()) {
        SCOPED_TRACE(figure);
        int before = world.ObjectCount();
        Player& player = round->AddFighter({0, 0}, Teams::None, 1, figure.c_str());
        player.character->Slice({1, 0});
        Run(0.2f);
        round->game->players.pop_back();
        player.gameObject().Destroy();
        Run(0.2f);
        EXPECT_EQ(world.ObjectCount(), before);
    }
}

TEST_F(CharacterBodies, CoffeePiecesFlyInTheirOwnDirectionsWhateverTheCut)
{
    Player& player = round->AddFighter({0, 0}, Teams::None, 1, "CoffeeChar");
    player.RotateSnapTo({1, 0});
    Step(2);
    auto& cup = *As<CharacterCoffee>(player.character.Get());
    cup.sliceVectors = {{0, 1}, {-1, 0}};
    cup.Slice({0, -1}); // the cut's direction makes no difference
    Run(0.3f);
    Vec2 lid = Normalized(cup.deathSlice->Position2D()),
         handle = Normalized(cup.extraSlices[0]->Position2D());
    EXPECT_GT(lid.x, 0.95f);
    EXPECT_GT(handle.y, 0.9f);
}

TEST_F(CharacterBodies, LiquidDisappearsAfterTheBodyIsSliced)
{
    for (const char* figure : {"MilkChar", "DrinksChar"}) {
        auto& body = *As<CharacterMilk>(round->AddFighter({0, 0}, Teams::None, 1, figure).character.Get());
        ASSERT_TRUE(body.liquidSurface);
        body.Slice({1, 0});
        Run(0.4f);
        EXPECT_TRUE(body.liquidSurface->IsActive());
        Run(0.3f);
        EXPECT_FALSE(body.liquidSurface->IsActive());
    }
}

TEST_F(CharacterBodies, MilkStainsDryUpOnlyInTeamMatchesWithRevivals)
{
    Player& player = round->AddFighter({0, 0}, Teams::None, 1, "MilkChar");
    auto& body = *As<CharacterMilk>(player.character.Get());
    player.Die(Actor::DeathType::disc);
    DecalManager& stains = DecalManager::Instance();
    round->settings->MatchSettings.teamRevives = true;
    for (bool isTeamMatch : {false, true}) {
        stains.CleanUpDecals();
        round->settings->teamMatch = isTeamMatch;
        for (int spill = 0; spill < 50; ++spill) // more stains than the pool holds
            body.PrintSpillDecals();
        Run(25.0f);
        EXPECT_EQ(stains.activeDecals.size(), isTeamMatch ? 0u : 150u);
    }
}

TEST_F(CharacterBodies, SpillOnlyOnceWhenCrushed)
{
    DecalManager& stains = DecalManager::Instance();
    for (const char* figure : {"CoffeeChar", "MilkChar"}) {
        Player& player = round->AddFighter({0, 0}, Teams::None, 1, figure);
        player.Die(Actor::DeathType::squished);
        EXPECT_FALSE(stains.activeDecals.empty());
        stains.CleanUpDecals();
        player.Evaporate();
        player.DisableActor();
        EXPECT_TRUE(stains.activeDecals.empty()) << figure;
    }
}

TEST_F(CharacterBodies, HaveTheirOwnShadowOnlyInMenus)
{
    auto& body = *Template::Find("ChipsChar")->Make().Get<CharacterPlayer>();
    body.InitCharacter(Character::CharacterMode::UI);
    ASSERT_TRUE(body.uiShadow);
    EXPECT_TRUE(body.uiShadow->IsActive());
    body.InitCharacter(Character::CharacterMode::Gameplay);
    EXPECT_FALSE(body.uiShadow->IsActive());
}
