// Who can be played, which hats they wear, and what of it the user has unlocked. Lobby, shop and server know
// a character by its place in the load list.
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
    void InitLoadCharactersOK();       // before they are loaded, once the archives are open
    Sequence LoadCharacterTemplates(); // one that can't be loaded leaves its place empty
    void LoadCharacterFromIndex(int index);
    const Template* GetCharacterTemplate(CharacterType type) const;
    const Template* GetCharacterTemplateFromIndex(int index) const;
    static int getCharacterIndex(CharacterType type); // 0 for one that can't be played
    static std::vector<CharacterType> characterLoadTypes();
    static std::string_view CharacterName(CharacterType type);        // a term
    static std::string HeadOf(int avatar);                            // a picture; 0: nobody's
    static const std::array<std::array<Color, 3>, 6> characterColors; // by slot, then by team

    std::vector<TemplateRef> characters; // by index; empty where one could not be loaded

    // Hats (RosterHats.cpp). Matches unlock them for one character each; those that are bought, which go by
    // name, are for all whom they suit.
    const Hat* GetHat(HatType targetHatType) const;
    bool CanCharacterWearHat(CharacterType characterType, HatType hatType) const;
    bool HasHat(CharacterType characterType, HatType hatType) const; // in either way
    static bool IsHatBought(std::string_view hat);
    static std::string HatTerm(std::string_view hat); // that it is bought is stored by this, too

    // Of unlocked ones alone. Stepping through them passes over those that the character can't wear.
    bool IsHatUnlockedForCharacter(CharacterType characterType, HatType hatType) const;
    int NumHatsUnlockedForCharacter(CharacterType characterType) const;
    HatType GetNextUnlockedHatForCharacter(CharacterType characterType, HatType currentHat) const;
    HatType GetPreviousUnlockedHatForCharacter(CharacterType characterType, HatType currentHat) const;
    HatType GetLastUnlockedHatForCharacter(CharacterType characterType) const;
    int GetUnlockedHatIndex(CharacterType characterType, HatType targetHat) const;
    float GetRatioOfHatsUnlockedForCharacter(CharacterType characterType) const;
    HatType GetRandomLockedHatForCharacter(CharacterType characterType) const;

    std::vector<Hat> hatLibrary; // comes with the characters

    // Unlocks.
    void UnlockHatForCharacter(CharacterType characterType, HatType hatType, bool saveData);
    bool UnlockHat(); // one more, for somebody of the match that has just ended
    bool IsCharacterUnlocked(CharacterType type) const;
    bool UnlockCharacter(bool elementOfChance);
    bool AreAnyCharactersLeftToUnlock() const;
    CharacterType GetRandomLockedCharacter() const { return CharacterType::None; }
    void ClearNextItemsToUnlock();

    std::vector<std::pair<CharacterType, HatType>> nextHatsToUnlock; // shown at the match's end
    std::vector<CharacterType> nextCharactersToUnlock;

private:
    void WelcomeNewcomers();
    void TakeCharacter(size_t index, const Template* loaded);
    std::vector<HatType> WearableHats(CharacterType characterType, HatType worn = HatType::None) const;
    std::vector<CharacterType> HatCandidates() const;
};
