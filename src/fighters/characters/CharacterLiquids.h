// Characters filled with a liquid. It pours out when they are cut or crushed, and stains the floor.
#pragma once

#include "fighters/characters/CharacterPieces.h"

// The stains that a liquid leaves on the floor.
struct Spill {
    std::span<const Ref<GameObject>> stains; // objects with the place and size of each stain
    float depth;
    ::Color colour;
    float spreadSeconds;

    void Print(const Actor* actor) const; // does nothing while the actor is alive
};

// Whether the character's colour is now that of its liquid: after its death, until the round ends.
bool ShowsLiquid(const Actor* actor);

// Its pieces always fly in the same directions, no matter from where it is cut.
class CharacterCoffee : public CharacterPieces {
public:
    void OnStart() override;
    void Reset() override;
    ::Color Color() const override;
    void SetIsSquished(bool value) override;
    void Slice(Vec2 sliceVector) override;
    void Faceplant() override;
    virtual void PrintSpillDecals();
    Sequence SpillCoffee();

    std::vector<Vec2> sliceVectors; // directions of the main piece and of each extra one; y is forward
    Ref<GameObject> milkPourPFX, milkSplatPFX;
    std::vector<Ref<GameObject>> milkDecalPositions;
    ::Color coffeeLiquidColor{0.35f, 0.2f, 0.12f};
    float decalOffset = -0.02f; // depth

    FIELDS_AFTER(CharacterPieces, CharacterCoffee, sliceVectors, milkPourPFX, milkSplatPFX,
                 milkDecalPositions, coffeeLiquidColor, decalOffset)

protected:
    virtual const char* SliceSound() const { return "event:/death/sliced_coffee"; }
};

class CharacterHotSauce : public CharacterCoffee {
public:
    void PrintSpillDecals() override;

protected:
    const char* SliceSound() const override { return "event:/death/sliced_hotsauce"; }
};

class CharacterRamen : public CharacterCoffee {
public:
    void PrintSpillDecals() override;
    void AddHat(HatType targetHatType) override;
    void RemoveCurrentHat() override;
    void ShowCurrentHat() override;
    bool ShouldCurrentHatHideHair() const;

    std::vector<Ref<GameObject>> hair;

    FIELDS_AFTER(CharacterCoffee, CharacterRamen, hair)
};

class CharacterMilk : public CharacterPlayer {
public:
    void OnStart() override;
    void Reset() override;
    ::Color Color() const override;
    void SetIsSquished(bool value) override;
    void Slice(Vec2 sliceVector) override;
    void Faceplant() override;
    void PrintSpillDecals();
    Sequence SpillMilk();

    Ref<GameObject> milkPourPFX, milkSplatPFX;
    Ref<GameObject> liquidSurface; // shown while it pours
    std::vector<Ref<GameObject>> milkDecalPositions;

    FIELDS_AFTER(CharacterPlayer, CharacterMilk, milkPourPFX, milkSplatPFX, liquidSurface, milkDecalPositions)

protected:
    virtual ::Color LiquidColor() const { return {0.98f, 0.98f, 0.98f}; }
    virtual ::Color StainColor() const { return {}; }
};

class CharacterDrinks : public CharacterMilk {
public:
    ::Color DrinksLiquidColor{0.95f, 0.55f, 0.2f};

    FIELDS_AFTER(CharacterMilk, CharacterDrinks, DrinksLiquidColor)

protected:
    ::Color LiquidColor() const override { return DrinksLiquidColor; }
    ::Color StainColor() const override { return DrinksLiquidColor; }
};
