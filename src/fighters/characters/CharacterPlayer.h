// The body of playable characters, with team colours, discs in the hands, a danger glow, and loose pieces.
#pragma once

#include "fighters/characters/Character.h"
#include "protocol/Teams.h"

class DeathSlice;
class Player;

class CharacterPlayer : public Character {
public:
    void InitCharacter(CharacterMode mode) override;
    void Reset() override;
    void OnFrame() override;

    void SetTeam(int newTeam);
    const std::string& BodyMatNormal() const override;
    ::Color DiscColor() const; // also used for discs in flight
    void UpdateColors() override;

    void SetIsSliced(bool value) override;
    void SetIsSquished(bool value) override;
    void SetDangerEffect(float value) override;
    void SetIsBurnt(bool value) override;
    void SetIsHoldingGoldenDisc(bool value) override;
    void SetMeleeDiscs(int numDiscs) override;
    void SetMiniDiscs(int numGhostDiscs) override; // 1: a ghost disc in the right hand, 2: left

    void Slice(Vec2 sliceVector) override;
    void EvaporateSlice() override;
    void FallInHazard() override;
    virtual void Faceplant();
    Sequence DelayFaceplant();

    static constexpr ::Color dangerColor{1.0f, 0.1f, 0.1f, 1.0f};

    Ref<Player> player;
    int team = Teams::None;
    std::vector<Ref<GameObject>> bodyNormal, bodySliced;
    Ref<DeathSlice> deathSlice; // the main piece that flies off
    Vec3 deathSliceInitPos{0.0f};
    EntryName<"material"> _bodyMatTeamOne, _bodyMatTeamTwo;
    ::Color _discColor;
    TemplateRef uiShadowTemplate;
    Ref<GameObject> uiShadow;
    Ref<GameObject> blow; // effect where it is cut or crushed

    FIELDS_AFTER(Character, CharacterPlayer, bodyNormal, bodySliced, deathSlice, _bodyMatTeamOne,
                 _bodyMatTeamTwo, _discColor, uiShadowTemplate, blow)

protected:
    void ShowBlow(Vec3 at);
    void PaintDisc(size_t hand, ::Color colour, bool isGolden = false); // hand 0 is the right one
    void PrepareSlice(DeathSlice& piece);
    static void EvaporatePiece(DeathSlice* piece);
    void ShowPiece(DeathSlice* piece);
};
