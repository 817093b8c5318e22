#include "engine/data/Log.h"
#include "tests/core/MatchFixture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

using Roster = MatchTest;

TEST_F(Roster, KnowsACharacterByItsPlace)
{
    EXPECT_EQ(GameManager::characterLoadTypes().size(), 20u);
    EXPECT_EQ(GameManager::getCharacterIndex(CharacterType::Chocolates), 19);
    EXPECT_EQ(GameManager::getCharacterIndex(CharacterType::Burger), 0); // can't be played
    EXPECT_EQ(GameManager::CharacterName(CharacterType::Paddlepop), "character_icecream");
    Log::Capture log;
    EXPECT_FALSE(game.GetCharacterTemplate(CharacterType::Ramen));
    EXPECT_FALSE(game.GetCharacterTemplateFromIndex(20));
    EXPECT_EQ(log.Count(Log::Level::Error), 2);
}

TEST_F(Roster, LeavesOutACharacterThatIsNone)
{
    const Value whole = Template::Find("ChipsChar")->Content();
    Template::Add("ChipsChar", Value::Record());
    Log::Capture log;
    game.LoadCharacterFromIndex(0);
    EXPECT_TRUE(log.Contains("ChipsChar can't be loaded"));
    EXPECT_FALSE(game.GetCharacterTemplateFromIndex(0));
    Template::Add("ChipsChar", whole);
    game.LoadCharacterFromIndex(0);
    EXPECT_TRUE(game.GetCharacterTemplateFromIndex(0));
}

// A small library of its own, and nothing unlocked.
struct Hats : MatchTest {
    Hats()
    {
        game.hatLibrary.clear();
        for (HatType type : {HatType::None, HatType::Crown, HatType::Chef, HatType::Bow, HatType::Halo})
            game.hatLibrary.emplace_back().hatType = type;
        game.hatLibrary.back().bannedCharacters = {CharacterType::Donut};
        settings.UnlockedItems = {};
        settings.UnlockedItems.unlockedCharacterHats.clear();
    }
};

TEST_F(Hats, FollowInTheOrderOfTheirUnlocks)
{
    for (HatType hat : {HatType::Halo, HatType::Chef, HatType::Bow, HatType::Chef})
        game.UnlockHatForCharacter(CharacterType::Donut, hat, false);
    EXPECT_EQ(game.NumHatsUnlockedForCharacter(CharacterType::Donut), 3); // none, and not the banned halo
    EXPECT_EQ(game.GetNextUnlockedHatForCharacter(CharacterType::Donut, HatType::None), HatType::Chef);
    EXPECT_EQ(game.GetNextUnlockedHatForCharacter(CharacterType::Donut, HatType::Bow), HatType::None);
    EXPECT_EQ(game.GetPreviousUnlockedHatForCharacter(CharacterType::Donut, HatType::Bow), HatType::Chef);
    EXPECT_EQ(game.GetPreviousUnlockedHatForCharacter(CharacterType::Donut, HatType::Chef), HatType::None);
    EXPECT_EQ(game.GetLastUnlockedHatForCharacter(CharacterType::Donut), HatType::Bow);
    EXPECT_EQ(game.GetUnlockedHatIndex(CharacterType::Donut, HatType::Bow), 2);
    EXPECT_EQ(game.GetUnlockedHatIndex(CharacterType::Donut, HatType::Halo), 1); // none comes before it
    EXPECT_FLOAT_EQ(game.GetRatioOfHatsUnlockedForCharacter(CharacterType::Donut), 0.75f);
    EXPECT_FALSE(game.CanCharacterWearHat(CharacterType::Donut, HatType::Crown));
}

TEST_F(Hats, TheFirstOfANewCharacterIsKeptLikeAnyOther)
{
    game.UnlockHatForCharacter(CharacterType::Milk, HatType::Chef, true);
    settings.UnlockedItems = {};
    settings.LoadUnlockedItems();
    EXPECT_TRUE(game.IsHatUnlockedForCharacter(CharacterType::Milk, HatType::Chef));
    EXPECT_THAT(settings.UnlockedItems.hatTypesUnlockedSoFar, ElementsAre(int(HatType::Chef)));
}

TEST_F(Hats, EachUnlockShowsANewKindUntilTenAreKnown)
{
    game.UnlockHatForCharacter(CharacterType::Milk, HatType::Chef, false);
    for (int i = 0; i < 50; ++i)
        EXPECT_NE(game.GetRandomLockedHatForCharacter(CharacterType::Eggplant), HatType::Chef);
}

TEST_F(Hats, AreUnlockedUntilNoneIsLeft)
{
    settings.UnlockedItems.unlockedCharacters = {CharacterType::Milk, CharacterType::Donut};
    int unlocked = 0;
    while (unlocked < 20 && game.UnlockHat())
        ++unlocked;
    EXPECT_EQ(unlocked, 3); // three kinds, each for one character
    EXPECT_EQ(game.nextHatsToUnlock.size(), 3u);
    EXPECT_FALSE(game.UnlockHat());
}

TEST(Unlocks, AreStillThereAfterARestart)
{
    MatchTest::Open()->Game().UnlockHatForCharacter(CharacterType::Milk, HatType::Chef, true);
    auto restarted = MatchTest::Open();
    EXPECT_TRUE(restarted->Game().IsHatUnlockedForCharacter(CharacterType::Milk, HatType::Chef));
}

} // namespace
