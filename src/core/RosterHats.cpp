// Hats: which ones each character can wear and has unlocked, and which one a finished match unlocks.
#include "core/Roster.h"

#include "core/Chance.h"
#include "core/GameManager.h"
#include "core/Scoreboard.h"
#include "engine/animation/Easing.h"
#include "engine/data/Library.h"
#include "engine/data/StoredSettings.h"
#include "fighters/characters/Character.h"
#include "fighters/Hat.h"
#include "fighters/Player.h"
#include "online/ConfigDyncmicClient.h"
#include "settings/SettingsManager.h"
#include "settings/UnlockedItems.h"

namespace {

UnlockedCharacterHats* FindRecord(CharacterType characterType)
{
    for (UnlockedCharacterHats& record : SettingsManager::Instance().UnlockedItems.unlockedCharacterHats)
        if (record.characterType == characterType)
            return &record;
    return nullptr;
}

template <class List, class Item>
bool Contains(const List& list, const Item& item)
{
    return std::find(list.begin(), list.end(), item) != list.end();
}

CharacterType KindOf(const Player& player)
{
    return player.character ? player.character->characterType : CharacterType::None;
}

} // namespace

std::string_view NameOf(HatType type)
{
    const Hat* hat = Roster::Instance().GetHat(type);
    return hat ? std::string_view(hat->name) : std::string_view();
}

const Hat* Roster::GetHat(HatType targetHatType) const
{
    auto found = std::find_if(hatLibrary.begin(), hatLibrary.end(),
                              [&](const Hat& hat) { return hat.number == targetHatType; });
    return found == hatLibrary.end() ? nullptr : &*found;
}

bool Roster::CanCharacterWearHat(CharacterType characterType, HatType hatType) const
{
    if (hatType == HatType::None)
        return true;
    if (hatType == HatType::Crown) {
        Log::Warning("Don't equip crowns using CanCharacterWearHat() check!");
        return false;
    }
    const Hat* hat = GetHat(hatType);
    return hat && hat->Suits(characterType);
}

bool Roster::HasHat(CharacterType characterType, HatType hatType) const
{
    return IsHatBought(NameOf(hatType)) || IsHatUnlockedForCharacter(characterType, hatType);
}

bool Roster::IsHatBought(std::string_view hat)
{
    return StoredSettings::GetInt(HatTerm(hat)) == 1;
}

std::string Roster::HatTerm(std::string_view hat)
{
    return fmt::format("Goods_{}", hat);
}

// Returns the unlocked hats that the character can wear, beginning with HatType::None. Includes `worn`, if it
// is unlocked, even if the character can't wear it.
std::vector<HatType> Roster::WearableHats(CharacterType characterType, HatType worn) const
{
    std::vector<HatType> hats;
    if (const UnlockedCharacterHats* record = FindRecord(characterType))
        for (int hat : record->unlockedHats)
            if (HatType(hat) == worn || CanCharacterWearHat(characterType, HatType(hat)))
                hats.push_back(HatType(hat));
    return hats;
}

bool Roster::IsHatUnlockedForCharacter(CharacterType characterType, HatType hatType) const
{
    const UnlockedCharacterHats* record = FindRecord(characterType);
    return record && Contains(record->unlockedHats, int(hatType));
}

int Roster::NumHatsUnlockedForCharacter(CharacterType characterType) const
{
    return int(WearableHats(characterType).size());
}

HatType Roster::GetNextUnlockedHatForCharacter(CharacterType characterType, HatType currentHat) const
{
    std::vector<HatType> hats = WearableHats(characterType, currentHat);
    auto at = std::find(hats.begin(), hats.end(), currentHat);
    return at != hats.end() && at + 1 != hats.end() ? at[1] : HatType::None;
}

HatType Roster::GetPreviousUnlockedHatForCharacter(CharacterType characterType, HatType currentHat) const
{
    std::vector<HatType> hats = WearableHats(characterType, currentHat);
    auto at = std::find(hats.rbegin(), hats.rend(), currentHat);
    return at != hats.rend() && at + 1 != hats.rend() ? at[1] : HatType::None;
}

HatType Roster::GetLastUnlockedHatForCharacter(CharacterType characterType) const
{
    std::vector<HatType> hats = WearableHats(characterType);
    return hats.empty() ? HatType::None : hats.back();
}

int Roster::GetUnlockedHatIndex(CharacterType characterType, HatType targetHat) const
{
    std::vector<HatType> hats = WearableHats(characterType, targetHat);
    return int(std::find(hats.begin(), hats.end(), targetHat) - hats.begin());
}

float Roster::GetRatioOfHatsUnlockedForCharacter(CharacterType characterType) const
{
    const UnlockedCharacterHats* record = FindRecord(characterType);
    if (!record || hatLibrary.size() < 2)
        return 0.0f;
    return std::max(0.0f, float(record->unlockedHats.size()) - 1.0f) / float(hatLibrary.size() - 1);
}

HatType Roster::GetRandomLockedHatForCharacter(CharacterType characterType) const
{
    // Until ten different hats have been unlocked, skip those that another character already has.
    const std::vector<int>& known = SettingsManager::Instance().UnlockedItems.hatTypesUnlockedSoFar;
    HatType bought = HatType::None; // a hat that was bought is only given if no other is left
    size_t start = size_t(Random::Effects().Range(0, int(hatLibrary.size())));
    for (size_t i = 0; i < hatLibrary.size(); ++i) {
        HatType hat = hatLibrary[(start + i) % hatLibrary.size()].number;
        if (hat <= HatType::Crown || IsHatUnlockedForCharacter(characterType, hat))
            continue;
        if (known.size() < 10 && Contains(known, int(hat))) {
            Log::Info("Skipping {0} because it has already been unlocked by another character", NameOf(hat));
            continue;
        }
        if (!CanCharacterWearHat(characterType, hat))
            continue;
        if (!IsHatBought(NameOf(hat)))
            return hat;
        bought = hat;
    }
    return bought;
}

void Roster::UnlockHatForCharacter(CharacterType characterType, HatType hatType, bool saveData)
{
    SettingsManager& settings = SettingsManager::Instance();
    UnlockedItems& items = settings.UnlockedItems;
    UnlockedCharacterHats* record = FindRecord(characterType);
    if (!record) {
        Log::Info("Character type {0} not found in save file, adding character type", NameOf(characterType));
        record = &items.unlockedCharacterHats.emplace_back(characterType);
    }
    if (Contains(record->unlockedHats, int(hatType)))
        return;
    record->unlockedHats.push_back(int(hatType));
    if (!Contains(items.hatTypesUnlockedSoFar, int(hatType)))
        items.hatTypesUnlockedSoFar.push_back(int(hatType));
    if (saveData)
        settings.SaveUnlockedItems([](bool isSaved) {
            Log::Info("WARNING - Finished saving unlocked items data with result: {0} ",
                      isSaved ? "True" : "False");
        });
}

bool Roster::UnlockHat()
{
    Log::Info("-------- Unlocking hat logic follows --------");
    std::vector<CharacterType> candidates = HatCandidates();
    for (CharacterType kind : candidates) {
        HatType hat = GetRandomLockedHatForCharacter(kind);
        if (hat == HatType::None)
            continue;
        nextHatsToUnlock.emplace_back(kind, hat);
        UnlockHatForCharacter(kind, hat, true);
        Log::Info("Unlocked {0} for {1}", NameOf(hat), NameOf(kind));
        return true;
    }
    return false;
}

// Returns the characters that may get the next hat, in order of preference: winners and human players, the
// others of the match, then all unlocked ones. Characters of the match that have many hats are often skipped.
std::vector<CharacterType> Roster::HatCandidates() const
{
    SettingsManager& settings = SettingsManager::Instance();
    Random& random = Random::Effects();
    const std::vector<Ref<Player>>& players = GameManager::Instance().players;
    const Scoreboard& scores = Scoreboard::Instance();
    std::vector<CharacterType> candidates;
    auto isSkipped = [&](CharacterType kind, float maxChance) {
        float chance = Easing::EaseOut(GetRatioOfHatsUnlockedForCharacter(kind)) * maxChance;
        bool result = chance > 0.0f && Chance::PercentageTrue(chance, random);
        if (result)
            Log::Info("Skipped {0} based on {1}% chance", NameOf(kind), chance);
        return result;
    };

    size_t count = players.size();
    size_t start = size_t(random.Range(0, settings.numPlayers));
    for (size_t i = 0; i < count; ++i) {
        const Player& player = *players[(start + i) % count];
        bool isHuman = settings.numPlayers > 1 && player.playerType == PlayerType::Human;
        if ((isHuman || scores.IsMatchWinner(player)) && !isSkipped(KindOf(player), 70.0f))
            candidates.push_back(KindOf(player));
    }
    if (random.Range(0, 2) == 0 && candidates.size() > 1) {
        Log::Info("Human players sorted by least number of hats");
        auto fewest = std::min_element(candidates.begin(), candidates.end(), [&](auto a, auto b) {
            return NumHatsUnlockedForCharacter(a) < NumHatsUnlockedForCharacter(b);
        });
        std::rotate(candidates.begin(), fewest, fewest + 1);
    } else {
        Log::Info("Human players sorted randomly");
    }

    start = size_t(random.Range(0, int(count)));
    for (size_t i = 0; i < count; ++i) {
        CharacterType kind = KindOf(*players[(start + i) % count]);
        if (kind != CharacterType::None && !Contains(candidates, kind) && !isSkipped(kind, 75.0f))
            candidates.push_back(kind);
    }

    const std::vector<CharacterType>& unlocked = settings.UnlockedItems.unlockedCharacters;
    start = size_t(random.Range(0, int(unlocked.size())));
    for (size_t i = 0; i < unlocked.size(); ++i) {
        CharacterType kind = unlocked[(start + i) % unlocked.size()];
        if (!Contains(candidates, kind))
            candidates.push_back(kind);
    }
    return candidates;
}

bool Roster::IsCharacterUnlocked(CharacterType type) const
{
    const UnlockedItems& items = SettingsManager::Instance().UnlockedItems;
    return Contains(ConfigDyncmicClient::ins.ADIsOn ? items.nolockedCharacters : items.unlockedCharacters,
                    type);
}

// Unlocks characters that were added to the game since it was last played.
void Roster::UnlockNewCharacters()
{
    UnlockedItems& items = SettingsManager::Instance().UnlockedItems;
    for (CharacterType each : characterLoadTypes())
        if (!FindRecord(each)) {
            items.unlockedCharacterHats.push_back({each});
            items.unlockedCharacters.push_back(each);
        }
}

bool Roster::AreAnyCharactersLeftToUnlock() const
{
    bool areSome = SettingsManager::Instance().UnlockedItems.unlockedCharacters.size() <
                   Library::Names("fighter").size();
    Log::Info(areSome ? "There are still characters left to unlock..." : "All characters have been unlocked");
    return areSome;
}

// Always returns false: matches only unlock hats, and characters are unlocked in the lobby.
bool Roster::UnlockCharacter(bool elementOfChance)
{
    int played = SettingsManager::Instance().UnlockedItems.matchesPlayedSinceLastCharacterUnlock;
    if (!AreAnyCharactersLeftToUnlock())
        Log::Info("No characters left to unlock");
    Log::Info("Chance of unlocking new character: {0}", elementOfChance ? played % 3 * 50 : 100);
    return false;
}

void Roster::ClearNextItemsToUnlock()
{
    nextHatsToUnlock.clear();
    nextCharactersToUnlock.clear();
}
