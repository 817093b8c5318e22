#include "fighters/characters/CharacterDefault.h"

#include "core/ColorManager.h"
#include "core/GameManager.h"
#include "core/Roster.h"
#include "engine/render/Renderer.h"
#include "fighters/Player.h"
#include "input/LocalController.h"
#include "settings/SettingsManager.h"

COMPONENT(CharacterDefault)

void CharacterDefault::UpdateColors()
{
    if (!actor || actor->characterID < 0 || size_t(actor->characterID) >= Roster::characterColors.size())
        return;
    ::Color colour = Roster::characterColors[size_t(actor->characterID)][Teams::Index(actor->team)];
    constexpr float glow = 0.19f;
    for (Renderer* bit : renderers) {
        if (!bit)
            continue;
        if (bit->material == "m_disc") {
            bit->SetColor("_Color", colour);
            bit->SetColor("_EmissionColor", {colour.r * glow, colour.g * glow, colour.b * glow, colour.a});
        } else if (bit->material == "m_char") {
            bit->SetColor("_Color", {colour.r - 0.2f, colour.g - 0.2f, colour.b - 0.2f, colour.a - 1.0f});
        } else if (bit->material == "Sprites-Default" || bit->material == "Fade") {
            bit->SetColor("_Color", colour);
        } else if (bit->material == "Shield") {
            bit->SetColor("_Color", colour.WithAlpha(0.25f));
        }
    }
    UpdateHeadbandColor(false);
}

void CharacterDefault::UpdateHeadbandColor(bool isAI)
{
    ::Color colour{0.075f, 0.075f, 0.075f};
    if (isAI || !actor || !actor->Get<LocalController>())
        colour = {0.7f, 0.7f, 0.7f};
    else if (SettingsManager::Instance().teamMatch)
        colour = ColorManager::Instance().teamColors[Teams::Index(actor->team)];
    for (Renderer* bit : renderers)
        if (bit && bit->material == "m_headband")
            bit->SetColor("_Color", colour);
}

void CharacterDefault::SetMeleeDiscs(int numDiscs)
{
    if (numDiscs < 0 || numDiscs > 2)
        return;
    auto show = [](GameObject* object, bool active) {
        if (object)
            object->SetActive(active);
    };
    show(rightDisc, numDiscs >= 1);
    show(rightHand, numDiscs < 1);
    show(leftDisc, numDiscs == 2);
    show(leftHand, numDiscs < 2);
}

void CharacterDefault::SetIsBurnt(bool value)
{
    Character::SetIsBurnt(value);
    if (value)
        SetIsVisible(false);
}

void CharacterDefault::SetIsSquished(bool value)
{
    Character::SetIsSquished(value);
    if (value)
        SetIsVisible(false);
}

void CharacterDefault::Slice(Vec2 sliceVector)
{
    Character::Slice(sliceVector);
    SetIsVisible(false);
}
