// The playable characters, the hats that they can wear, and which of both the user has unlocked. Lobby, shop
// and server identify a character by its index in characterLoadTypes().
#pragma once

#include "core/CharacterType.h"
#include "core/HatType.h"
#include "engine/object/Singleton.h"
#include "engine/object/Template.h"

struct Hat;

class Roster : public Singleton<Roster> {
public:
    Roster();
    ~Roster() override;

    // Characters (Roster.cpp).
    void InitLoadCharactersOK();       // call it when the archives are open, before loading characters
    Sequence LoadCharacterTemplates(); // a character that can't be loaded stays null
    void LoadCharacterFromIndex(int index);
    const Template* GetCharacterTemplate(CharacterType type) const;
    const Template* GetCharacterTemplateFromIndex(int index) const;
    static int getCharacterIndex(CharacterType type); // 0 if the character isn't playable
    static std::vector<CharacterType> characterLoadTypes();
    static std::string_view CharacterName(CharacterType type);        // localization term
    static std::string HeadOf(int avatar);                            // sprite; avatars count from 1
    static const std::array<std::array<Color, 3>, 6> characterColors; // by Actor::characterID, then by team

    std::vector<TemplateRef> characters; // by index; null if it couldn't be loaded

    // Hats (RosterHats.cpp). A match unlocks a hat for one character. A hat that was bought is identified by
    // name, and available to all characters that can wear it.
    const Hat* GetHat(HatType targetHatType) const;
    bool CanCharacterWearHat(CharacterType characterType, HatType hatType) const;
    bool HasHat(CharacterType characterType, HatType hatType) const; // unlocked or bought
    static bool IsHatBought(std::string_view hat);
    static std::string HatTerm(std::string_view hat); // localization term, and the key that stores a purchase

    // These only consider hats that matches have unlocked, not bought ones. Next, previous and last skip hats
    // that the character can't wear.
    bool IsHatUnlockedForCharacter(CharacterType characterType, HatType hatType) const;
    int NumHatsUnlockedForCharacter(CharacterType characterType) const;
    HatType GetNextUnlockedHatForCharacter(CharacterType characterType, HatType currentHat) const;
    HatType GetPreviousUnlockedHatForCharacter(CharacterType characterType, HatType currentHat) const;
    HatType GetLastUnlockedHatForCharacter(CharacterType characterType) const;
    int GetUnlockedHatIndex(CharacterType characterType, HatType targetHat) const;
    float GetRatioOfHatsUnlockedForCharacter(CharacterType characterType) const;
    HatType GetRandomLockedHatForCharacter(CharacterType characterType) const;

    std::vector<Hat> hatLibrary; // filled by InitLoadCharactersOK

    // Unlocks.
    void UnlockHatForCharacter(CharacterType characterType, HatType hatType, bool saveData);
    bool UnlockHat(); // unlocks one, preferably for a character of the last match
    bool IsCharacterUnlocked(CharacterType type) const;
    bool UnlockCharacter(bool elementOfChance);
    bool AreAnyCharactersLeftToUnlock() const;
    CharacterType GetRandomLockedCharacter() const { return CharacterType::None; }
    void ClearNextItemsToUnlock();

    std::vector<std::pair<CharacterType, HatType>> nextHatsToUnlock; // to show at the end of the match
    std::vector<CharacterType> nextCharactersToUnlock;

private:
    void UnlockNewCharacters();
    void StoreCharacter(size_t index, const Template* loaded);
    std::vector<HatType> WearableHats(CharacterType characterType, HatType worn = HatType::None) const;
    std::vector<CharacterType> HatCandidates() const;
};
