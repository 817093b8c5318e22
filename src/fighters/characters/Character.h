// The visible body of a food character: colours, face, hat, discs in the hands, and the looks of its states.
// In a match it belongs to an Actor; menus show it without one.
#pragma once

#include "core/CharacterType.h"
#include "core/HatType.h"
#include "engine/object/Template.h"
#include "fighters/FacialExpression.h"

class Actor;
class Animator;
class Debris3D;
class Player;
class Renderer;
struct Hat;

class Character : public Component {
public:
    enum class CharacterMode { Gameplay, UI };

    // Prepares a new copy of a template. Call it once, and set `actor` before if there is one.
    virtual void InitCharacter(CharacterMode mode);
    // Finds the animator and the renderers. Call it again when a figure is reused: these references became
    // null when it went back to its pool.
    void FindParts();
    // Resets to the normal look of a living character.
    virtual void Reset();
    void OnFrame() override;
    void OnDestroyed() override;

    // The colour of its effects, impact lines and splats.
    virtual ::Color Color() const;
    virtual const std::string& BodyMatNormal() const { return _bodyMatNormal; }
    virtual void UpdateColors() {}

    // The face. The duration is in seconds; 0 lasts only until the next frame.
    void SetFacialExpression(FacialExpression expression, float duration);
    void SetFaceSheetOffset(FacialExpression expression);

    // Looks. The setters also show them.
    bool IsVisible() const { return _isVisible; }
    void SetIsVisible(bool value);
    virtual bool IsSliced() const { return _isSliced; }
    virtual void SetIsSliced(bool value);
    virtual float DangerEffect() const { return _dangerEffect; }
    virtual void SetDangerEffect(float value) { _dangerEffect = value; }
    virtual bool IsBurnt() const { return _isBurnt; }
    virtual void SetIsBurnt(bool value);
    bool IsSlimed() const { return _isSlimed; }
    void SetIsSlimed(bool value);
    virtual bool IsHoldingGoldenDisc() const { return _hasGoldenDisc; }
    virtual void SetIsHoldingGoldenDisc(bool value) { _hasGoldenDisc = value; }
    virtual bool IsSquished() const { return _isSquished; }
    virtual void SetIsSquished(bool value);
    virtual void SetMeleeDiscs(int /*numDiscs*/) {}
    virtual void SetMiniDiscs(int /*numGhostDiscs*/) {}

    // Deaths.
    virtual void Slice(Vec2 sliceVector); // direction in which pieces and hat fly
    virtual void EvaporateSlice() {}
    virtual void FallInHazard() { SetIsVisible(false); }
    Sequence FallOffCliff(); // sinks out of sight, then returns to its place

    // The hat.
    void Wear(HatType hat); // selects a hat and shows it
    void SetHat();          // shows the selected hat, else the crown for the leader, else none
    virtual void AddHat(HatType targetHatType);
    virtual void RemoveCurrentHat();
    virtual void ShowCurrentHat();
    virtual void HideCurrentHat();
    virtual void LoseCurrentHat(Vec2 direction); // lets it fly off
    void BounceCurrentHat();
    void SquashTallHat(bool squash); // while its wearer hides in plants
    Vec3 GetHatInstancePos() const;  // of the current hat, or the last one

    // Menu figures.
    void UpdateUIScaleAndPosition(float parentWidth, float relativeScale);
    float GetBodyHeight() const; // on screen, in pixels
    static Vec2 WorldToGUIPoint(Vec3 world);

    CharacterMode characterMode = CharacterMode::Gameplay;
    CharacterType characterType = CharacterType::None;
    Ref<Actor> actor;
    Ref<Animator> anim;
    EntryName<"controller"> animControllerGameplay, animControllerUI;

    Vec3 characterOffset{0.4f, 0.0f, 0.0f};
    Vec3 shadowOffset{0.0f};
    float shadowScale = 1.0f;
    float hipJointPosZ = 0.889f;
    float groundSlamDelayOnSpawn = 0.4333f;
    float slicedFaceplantDelay = 0.75f;

    FacialExpression idleFace = FacialExpression::content;
    FacialExpression blinkFace = FacialExpression::blinkcontent;
    FacialExpression victoryFace = FacialExpression::happy;
    FacialExpression spawnFace = FacialExpression::aggressive;
    FacialExpression currentFacialExpression = FacialExpression::idle;
    float facialExpressionTimer = 0.0f;

    ::Color colorDefault, colorTeamOne, colorTeamTwo;
    EntryName<"material"> _bodyMatNormal, bodyMatBurnt;
    EntryName<"sprite"> lobbySpriteIdle, lobbySpriteHappy, scoresSpriteIdle;

    std::vector<Ref<Renderer>> colorableBits;      // parts with the body's material, snow and danger glow
    std::vector<Ref<Renderer>> visibleBits;        // all renderers
    std::vector<Ref<Renderer>> meleeDiscRenderers; // right, left
    std::vector<Ref<GameObject>> squishableBits;   // hidden while squished
    Ref<GameObject> bodySquished;
    Ref<Renderer> faceplate;
    Ref<GameObject> leftHandJoint, rightHandJoint, neckJoint, hipJoint, hatJoint, faceJoint;
    Ref<GameObject> leftDisc, rightDisc;

    HatType equippedHat = HatType::None;
    const Hat* currentHat = nullptr; // points into Roster's hatLibrary, which exists for the whole game
    Ref<GameObject> currentHatInstance;
    Ref<Debris3D> currentHatDebrisInstance;
    Ref<GameObject> preparedHatDebris; // inactive, made in advance

    FIELDS(Character, characterType, animControllerGameplay, animControllerUI, characterOffset, shadowOffset,
           shadowScale, hipJointPosZ, groundSlamDelayOnSpawn, slicedFaceplantDelay, idleFace, blinkFace,
           victoryFace, spawnFace, colorDefault, colorTeamOne, colorTeamTwo, _bodyMatNormal, bodyMatBurnt,
           lobbySpriteIdle, lobbySpriteHappy, scoresSpriteIdle, colorableBits, squishableBits, bodySquished,
           faceplate, leftHandJoint, rightHandJoint, neckJoint, hipJoint, hatJoint, faceJoint, leftDisc,
           rightDisc)

protected:
    void PaintBody(const std::string& material);
    FacialExpression FaceFor(const Player& player) const;

    bool _isVisible = false, _isSliced = false, _isBurnt = false, _isSlimed = false;
    bool _hasGoldenDisc = false, _isSquished = false;
    float _dangerEffect = 0.0f;
    Vec3 lastHatPosition{0.0f};
};
