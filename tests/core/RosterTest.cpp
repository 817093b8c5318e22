#include "engine/data/Log.h"
#include "engine/data/StoredSettings.h"
#include "online/ConfigDyncmicClient.h"
#include "settings/UnlockedItems.h"
#include "tests/core/MatchFixture.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

using PlayableCharacters = MatchTest;

TEST_F(PlayableCharacters, AreFoundByTheirIndex)
{
    const int places = int(Roster::characterLoadTypes().size());
    EXPECT_GE(places, 20);
    EXPECT_EQ(Roster::getCharacterIndex(CharacterType::Chocolates), 19);
    EXPECT_EQ(Roster::getCharacterIndex(CharacterType::Burger), 0); // isn't playable
    EXPECT_EQ(Roster::CharacterName(CharacterType::Paddlepop), "character_icecream");
    Log::Capture log;
    EXPECT_FALSE(roster.GetCharacterTemplate(CharacterType::Ramen));
    EXPECT_FALSE(roster.GetCharacterTemplateFromIndex(places));
    EXPECT_EQ(log.Count(Log::Level::Error), 2);
}

TEST_F(PlayableCharacters, WithAnInvalidTemplateAreLeftOut)
{
    const Value whole = Template::Find("ChipsChar")->Content();
    Template::Add("ChipsChar", Value::Record());
    Log::Capture log;
    roster.LoadCharacterFromIndex(0);
    EXPECT_TRUE(log.Contains("ChipsChar can't be loaded"));
    EXPECT_FALSE(roster.GetCharacterTemplateFromIndex(0));
    Template::Add("ChipsChar", whole);
    roster.LoadCharacterFromIndex(0);
    EXPECT_TRUE(roster.GetCharacterTemplateFromIndex(0));
}

TEST_F(PlayableCharacters, AddedInANewVersionCanBePlayedAtOnce)
{
    UnlockedItems& stored = settings.UnlockedItems;
    std::erase_if(stored.unlockedCharacterHats,
                  [](const auto& record) { return record.characterType == CharacterType::Milk; });
    std::erase(stored.unlockedCharacters, CharacterType::Milk);
    roster.InitLoadCharactersOK();
    ConfigDyncmicClient::ins.ADIsOn = false; // otherwise adverts unlock characters
    EXPECT_TRUE(roster.IsCharacterUnlocked(CharacterType::Milk));
}

// A small hat library, with nothing unlocked.
struct Hats : MatchTest {
    Hats()
    {
        roster.hatLibrary.clear();
        for (HatType type : {HatType::None, HatType::Crown, HatType::Chef, HatType::Bow, HatType::Halo})
            roster.hatLibrary.emplace_back().number = type;
        roster.hatLibrary.back().bannedCharacters = {CharacterType::Donut};
        settings.UnlockedItems = {};
        settings.UnlockedItems.unlockedCharacterHats.clear();
    }
};

TEST_F(Hats, AreListedInTheOrderOfTheirUnlocks)
{
    for (HatType hat : {HatType::Halo, HatType::Chef, HatType::Bow, HatType::Chef})
        roster.UnlockHatForCharacter(CharacterType::Donut, hat, false);
    EXPECT_EQ(roster.NumHatsUnlockedForCharacter(CharacterType::Donut), 3); // includes None, not the halo
    EXPECT_EQ(roster.GetNextUnlockedHatForCharacter(CharacterType::Donut, HatType::None), HatType::Chef);
    EXPECT_EQ(roster.GetNextUnlockedHatForCharacter(CharacterType::Donut, HatType::Bow), HatType::None);
    EXPECT_EQ(roster.GetPreviousUnlockedHatForCharacter(CharacterType::Donut, HatType::Bow), HatType::Chef);
    EXPECT_EQ(roster.GetPreviousUnlockedHatForCharacter(CharacterType::Donut, HatType::Chef), HatType::None);
    EXPECT_EQ(roster.GetLastUnlockedHatForCharacter(CharacterType::Donut), HatType::Bow);
    EXPECT_EQ(roster.GetUnlockedHatIndex(CharacterType::Donut, HatType::Bow), 2);
    EXPECT_EQ(roster.GetUnlockedHatIndex(CharacterType::Donut, HatType::Halo), 1); // None comes first
    EXPECT_FLOAT_EQ(roster.GetRatioOfHatsUnlockedForCharacter(CharacterType::Donut), 0.75f);
    EXPECT_FALSE(roster.CanCharacterWearHat(CharacterType::Donut, HatType::Crown));
}

TEST_F(Hats, TheFirstHatOfACharacterIsSaved)
{
    roster.UnlockHatForCharacter(CharacterType::Milk, HatType::Chef, true);
    settings.UnlockedItems = {};
    settings.LoadUnlockedItems();
    EXPECT_TRUE(roster.IsHatUnlockedForCharacter(CharacterType::Milk, HatType::Chef));
    EXPECT_THAT(settings.UnlockedItems.hatTypesUnlockedSoFar, ElementsAre(int(HatType::Chef)));
}

TEST_F(Hats, EachUnlockGivesANewKindUntilTenAreKnown)
{
    roster.UnlockHatForCharacter(CharacterType::Milk, HatType::Chef, false);
    for (int i = 0; i < 50; ++i)
        EXPECT_NE(roster.GetRandomLockedHatForCharacter(CharacterType::Eggplant), HatType::Chef);
}

TEST_F(Hats, ThatACharacterCantWearArentUnlockedForIt)
{
    for (HatType hat : {HatType::Chef, HatType::Bow})
        roster.UnlockHatForCharacter(CharacterType::Donut, hat, false);
    EXPECT_EQ(roster.GetRandomLockedHatForCharacter(CharacterType::Donut), HatType::None);
    EXPECT_EQ(roster.GetRandomLockedHatForCharacter(CharacterType::Milk), HatType::Halo);
}

TEST_F(Hats, ThatWereBoughtAreUnlockedLast)
{
    roster.hatLibrary[2].name = "Chef";
    StoredSettings::SetInt(Roster::HatTerm("Chef"), 1);
    for (int i = 0; i < 50; ++i)
        EXPECT_NE(roster.GetRandomLockedHatForCharacter(CharacterType::Milk), HatType::Chef);
    for (HatType hat : {HatType::Bow, HatType::Halo})
        roster.UnlockHatForCharacter(CharacterType::Milk, hat, false);
    EXPECT_EQ(roster.GetRandomLockedHatForCharacter(CharacterType::Milk), HatType::Chef);
}

TEST_F(Hats, AreUnlockedUntilNoneIsLeft)
{
    settings.UnlockedItems.unlockedCharacters = {CharacterType::Milk, CharacterType::Donut};
    int unlocked = 0;
    while (unlocked < 20 && roster.UnlockHat())
        ++unlocked;
    EXPECT_EQ(unlocked, 3); // each of the three hats for one character only
    EXPECT_EQ(roster.nextHatsToUnlock.size(), 3u);
    EXPECT_FALSE(roster.UnlockHat());
}

TEST(Unlocks, AreStillThereAfterARestart)
{
    {
        auto before = MatchTest::Open();
        Roster::Instance().UnlockHatForCharacter(CharacterType::Milk, HatType::Chef, true);
    }
    auto restarted = MatchTest::Open();
    EXPECT_TRUE(Roster::Instance().IsHatUnlockedForCharacter(CharacterType::Milk, HatType::Chef));
}

} // namespace
