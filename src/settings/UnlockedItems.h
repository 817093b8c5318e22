// What the player has unlocked so far. Stored in "save.data" in this order.
#pragma once

#include "core/CharacterType.h"

struct UnlockedCharacterHats {
    CharacterType characterType = CharacterType::None;
    std::vector<int> unlockedHats{0}; // hat numbers; 0 is no hat

    FIELDS(UnlockedCharacterHats, characterType, unlockedHats)
};

struct UnlockedItems {
    std::vector<UnlockedCharacterHats> unlockedCharacterHats = EachBareheaded();
    std::vector<CharacterType> unlockedCharacters = FirstFighters(); // playable while adverts are off
    std::vector<CharacterType> nolockedCharacters; // won one by one; playable while adverts are on
    int matchesPlayedSinceLastCharacterUnlock = 0;
    int totalMatchesPlayed = 0;
    int totalProgress = 0;                  // each whole 1000 earns one unlock
    std::vector<int> hatTypesUnlockedSoFar; // on any character, each once

    void ResetUnLockedCharactersTime() {} // kept for its callers: nothing is counted by time

    FIELDS(UnlockedItems, unlockedCharacterHats, unlockedCharacters, nolockedCharacters,
           matchesPlayedSinceLastCharacterUnlock, totalMatchesPlayed, totalProgress, hatTypesUnlockedSoFar)

private:
    static std::vector<UnlockedCharacterHats> EachBareheaded();
    static std::vector<CharacterType> FirstFighters();
};
