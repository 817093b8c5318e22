#include "ui/widgets/UIPlayer.h"

#include "core/HSBColor.h"
#include "engine/animation/Animator.h"
#include "engine/data/Random.h"
#include "engine/data/StoredSettings.h"
#include "engine/object/ObjectPool.h"
#include "engine/ui/Layout.h"
#include "fighters/characters/CharacterPlayer.h"
#include "online/ServerConfig.h"

COMPONENT(UIPlayer)

void UIPlayer::SetupUIPlayer(int id)
{
    playerID = id;
    GameObject* disc = gameObject().Find("Circle");
    circle = disc ? disc->Get<Image>() : nullptr;
    characterOffset = disc ? disc->Find("CharacterOffset") : nullptr;
    if (const UIRect* place = characterOffset ? characterOffset->Get<UIRect>() : nullptr)
        figurePlace = ToVec3(place->position); // the object's own position isn't set yet
}

void UIPlayer::Reset()
{
    SetTeam(Teams::None);
}

void UIPlayer::Disable()
{
    gameObject().SetActive(false);
}

void UIPlayer::SetTeam(int newTeam)
{
    team = newTeam;
    if (character)
        character->SetTeam(team);
}

void UIPlayer::SetCharacterModel(const Template* newCharacter, int headID)
{
    if (character) {
        if (character->anim)
            character->anim->SetTrigger("Idle"); // otherwise it would finish a wave when it is reused
        ObjectPool::Recycle(character->gameObject());
    }
    character = nullptr;
    if (!newCharacter || !characterOffset)
        return;
    character = ObjectPool::Spawn<CharacterPlayer>(*newCharacter, characterOffset, Vec3(0.0f),
                                                   FromEuler(modelEulerAngles));
    if (!character)
        return;
    character->SetTeam(team); // a figure from the pool has the colour of its last team
    HatType hat = HatType(headID);
    if (playerID == 0) {
        hat = HatType(StoredSettings::GetInt(EquippedHatKey(character->characterType)));
    } else if (!ServerConfig::ins.mRemoteMode) {
        hat = HatType(Random::Effects().Range(0, 32));
        if (hat == HatType::Crown) // reserved for the leading player
            hat = HatType::None;
    }
    character->Wear(hat);
    if (character->characterMode == Character::CharacterMode::Gameplay) {
        character->InitCharacter(Character::CharacterMode::UI);
    } else { // a figure from the pool may be hidden, or look sad
        character->FindParts();
        character->SetIsVisible(true);
        character->SetFacialExpression(character->idleFace, 0.7f);
    }
    UpdateLayout();
}

Color UIPlayer::LightColor() const
{
    if (!character)
        return Color();
    HSBColor light = HSBColor::FromColor(team == Teams::Two   ? character->colorTeamTwo
                                         : team == Teams::One ? character->colorTeamOne
                                                              : character->Color());
    if (light.b > 0.85f) {
        light.s = std::max(light.s - 0.1f, 0.0f);
    } else if (light.b < 0.75f) {
        light.b = 0.95f;
        light.s = std::min(light.s, 0.8f);
    }
    return HSBColor::ToColor(light);
}

std::string UIPlayer::EquippedHatKey(CharacterType type)
{
    return fmt::format("{}_EquipHat", NameOf(type));
}

void UIPlayer::UpdateLayout()
{
    if (character && circle)
        character->UpdateUIScaleAndPosition(circle->Rect().Size().x, figureScale);
}

void UIPlayer::OnLateFrame()
{
    if (!std::exchange(layoutUpdateScheduled, false))
        return;
    if (GameObject* parent = gameObject().Parent())
        if (auto* layout = parent->Get<Layout>())
            layout->Rebuild();
    UpdateLayout();
}
