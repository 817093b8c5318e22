// A simpler body, whose colour depends on its actor's characterID and team.
#pragma once

#include "fighters/characters/Character.h"

class CharacterDefault : public Character {
public:
    void UpdateColors() override;
    void UpdateHeadbandColor(bool isAI);
    void SetMeleeDiscs(int numDiscs) override;
    void SetIsBurnt(bool value) override;
    void SetIsSquished(bool value) override;
    void Slice(Vec2 sliceVector) override;

    Ref<GameObject> leftHand, rightHand; // hands without a disc
    std::vector<Ref<Renderer>> renderers;

    FIELDS_AFTER(Character, CharacterDefault, leftHand, rightHand, renderers)
};
