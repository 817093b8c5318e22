// Characters that lose more than one piece when they are cut.
#pragma once

#include "fighters/characters/CharacterPlayer.h"

class CharacterPieces : public CharacterPlayer {
public:
    void InitCharacter(CharacterMode mode) override;
    void Reset() override;
    void EvaporateSlice() override;
    void FallInHazard() override;

    std::vector<Ref<DeathSlice>> extraSlices; // besides deathSlice
    std::vector<Vec3> extraSlicesInitPos;

    FIELDS_AFTER(CharacterPlayer, CharacterPieces, extraSlices)
};

// Its pieces spread out when it is cut. The last one is sometimes left out.
class CharacterBanana : public CharacterPieces {
public:
    void Slice(Vec2 sliceVector) override;
};

class CharacterBurger : public CharacterBanana {};

// Some hats hide its leaves.
class CharacterCarrot : public CharacterBanana {
public:
    void AddHat(HatType targetHatType) override;
    void RemoveCurrentHat() override;
    void ShowCurrentHat() override;
    bool ShouldCurrentHatHideHair() const;

    std::vector<Ref<GameObject>> hair;
    float hairHeight = 0.0f; // other hats are moved up by this, so that the leaves don't hide them

    FIELDS_AFTER(CharacterBanana, CharacterCarrot, hair, hairHeight)
};

void ShowHair(const std::vector<Ref<GameObject>>& hair, bool show);
