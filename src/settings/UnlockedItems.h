// What the player has unlocked so far. Stored in "save.data", in the order of the fields.
#pragma once

#include "core/CharacterType.h"

struct UnlockedCharacterHats {
    CharacterType characterType = CharacterType::None;
    std::vector<int> unlockedHats{0}; // hat numbers; 0 is no hat

    FIELDS(UnlockedCharacterHats, characterType, unlockedHats)
};

struct UnlockedItems {
    std::vector<UnlockedCharacterHats> unlockedCharacterHats = CharactersWithoutHats();
    std::vector<CharacterType> unlockedCharacters =
        InitialCharacters();                       // can be played while adverts are off
    std::vector<CharacterType> nolockedCharacters; // unlocked one by one; can be played while adverts are on
    int matchesPlayedSinceLastCharacterUnlock = 0;
    int totalMatchesPlayed = 0;
    int totalProgress = 0;                  // each full 1000 unlocks one item
    std::vector<int> hatTypesUnlockedSoFar; // for any character, each only once

    void ResetUnLockedCharactersTime() {} // does nothing: no character is unlocked for a limited time

    FIELDS(UnlockedItems, unlockedCharacterHats, unlockedCharacters, nolockedCharacters,
           matchesPlayedSinceLastCharacterUnlock, totalMatchesPlayed, totalProgress, hatTypesUnlockedSoFar)

private:
    static std::vector<UnlockedCharacterHats> CharactersWithoutHats();
    static std::vector<CharacterType> InitialCharacters();
};
