// Characters that come apart in more than one piece.
#pragma once

#include "fighters/characters/CharacterPlayer.h"

class CharacterPieces : public CharacterPlayer {
public:
    void InitCharacter(CharacterMode mode) override;
    void Reset() override;
    void EvaporateSlice() override;
    void FallInHazard() override;

    std::vector<Ref<DeathSlice>> extraSlices; // beside the main one
    std::vector<Vec3> extraSlicesInitPos;

    FIELDS_AFTER(CharacterPlayer, CharacterPieces, extraSlices)
};

// Its slices fan out; the last one may stay.
class CharacterBanana : public CharacterPieces {
public:
    void Slice(Vec2 sliceVector) override;
};

class CharacterBurger : public CharacterBanana {};

// Its leaves make room for a hat.
class CharacterCarrot : public CharacterBanana {
public:
    void AddHat(HatType targetHatType) override;
    void RemoveCurrentHat() override;
    void ShowCurrentHat() override;
    bool ShouldCurrentHatHideHair() const;

    std::vector<Ref<GameObject>> hair;
    float hairHeight = 0.0f; // hats that don't hide it sit on top, or it would hide them

    FIELDS_AFTER(CharacterBanana, CharacterCarrot, hair, hairHeight)
};

void ShowHair(const std::vector<Ref<GameObject>>& hair, bool show);
