#include "fighters/characters/CharacterPieces.h"

#include "engine/data/Random.h"
#include "engine/render/Renderer.h"
#include "fighters/characters/DeathSlice.h"
#include "fighters/Hat.h"

COMPONENT(CharacterBanana)
COMPONENT(CharacterBurger)
COMPONENT(CharacterCarrot)

void ShowHair(const std::vector<Ref<GameObject>>& hair, bool show)
{
    for (GameObject* strand : hair)
        if (strand)
            strand->SetActive(show);
}

void CharacterPieces::InitCharacter(CharacterMode mode)
{
    extraSlicesInitPos.clear();
    for (DeathSlice* piece : extraSlices)
        extraSlicesInitPos.push_back(piece ? piece->gameObject().LocalPosition() : Vec3(0.0f));
    CharacterPlayer::InitCharacter(mode);
    if (actor)
        for (DeathSlice* piece : extraSlices)
            if (piece)
                PrepareSlice(*piece);
}

void CharacterPieces::Reset()
{
    CharacterPlayer::Reset();
    for (size_t i = 0; i < extraSlices.size() && i < extraSlicesInitPos.size(); ++i)
        if (DeathSlice* piece = extraSlices[i]) {
            piece->Reset();
            piece->gameObject().SetLocalPosition(extraSlicesInitPos[i]);
        }
}

void CharacterPieces::EvaporateSlice()
{
    CharacterPlayer::EvaporateSlice();
    for (DeathSlice* piece : extraSlices)
        EvaporatePiece(piece);
}

void CharacterPieces::FallInHazard()
{
    CharacterPlayer::FallInHazard();
    for (DeathSlice* piece : extraSlices)
        ShowPiece(piece);
}

void CharacterBanana::Slice(Vec2 sliceVector)
{
    CharacterPlayer::Slice(sliceVector);
    Random& random = Random::Effects();
    float turn = random.Range(0, 100) <= 50 ? 5.0f : -5.0f;
    int count = int(extraSlices.size());
    Vec2 way = sliceVector;
    for (int i = 0; i < count; ++i) {
        int omitted = random.Range(0, 100) > 50 ? 1 : 0;
        if (i >= count - omitted)
            break;
        way = Rotated(way, turn * float(i + 1));
        if (DeathSlice* piece = extraSlices[size_t(i)])
            piece->Slice(way);
    }
}

bool CharacterCarrot::ShouldCurrentHatHideHair() const
{
    return !hair.empty() && currentHat && currentHat->number > HatType::Crown &&
           currentHat->hatAttachment == Hat::HatAttachment::HatJoint && currentHat->hideHair;
}

void CharacterCarrot::AddHat(HatType targetHatType)
{
    CharacterBanana::AddHat(targetHatType);
    const bool hidesHair = ShouldCurrentHatHideHair();
    ShowHair(hair, !hidesHair);
    if (currentHat && currentHat->hatAttachment == Hat::HatAttachment::HatJoint && !hidesHair)
        currentHatInstance->SetLocalPosition({0.0f, 0.0f, -hairHeight});
}

void CharacterCarrot::RemoveCurrentHat()
{
    CharacterBanana::RemoveCurrentHat();
    ShowHair(hair, true);
}

void CharacterCarrot::ShowCurrentHat()
{
    CharacterBanana::ShowCurrentHat();
    ShowHair(hair, !ShouldCurrentHatHideHair());
}
