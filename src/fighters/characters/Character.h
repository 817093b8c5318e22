// The visible body of one food character: colours, face, hat, discs in the hands, and the looks of its
// states. An actor owns it in a match; in the menus it is a figure of its own.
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

    // Prepares the copy of a template, once, after `actor` is set or left empty.
    virtual void InitCharacter(CharacterMode mode);
    // Back to the clean, living look.
    virtual void Reset();
    void OnFrame() override;
    void OnDestroyed() override;

    // The colour that effects, lines and splats take from it.
    virtual ::Color Color() const;
    virtual const std::string& BodyMatNormal() const { return _bodyMatNormal; }
    virtual void UpdateColors() {}

    // The face. A duration of 0 lasts until the next frame's choice.
    void SetFacialExpression(FacialExpression expression, float duration);
    void SetFaceSheetOffset(FacialExpression expression);

    // Looks; setting one shows it.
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
    virtual void Slice(Vec2 sliceVector); // the way in which pieces and hat fly
    virtual void EvaporateSlice() {}
    virtual void FallInHazard() { SetIsVisible(false); }
    Sequence FallOffCliff(); // sinks out of sight, and is back in place

    // The hat.
    void Wear(HatType hat); // choose it
    void SetHat();          // the chosen one, else the crown for the leader, else none
    virtual void AddHat(HatType targetHatType);
    virtual void RemoveCurrentHat();
    virtual void ShowCurrentHat();
    virtual void HideCurrentHat();
    virtual void LoseCurrentHat(Vec2 direction); // knocked off
    void BounceCurrentHat();
    void SquashTallHat(bool squash); // while its wearer hides in plants
    Vec3 GetHatInstancePos() const;  // of the last one worn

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

    std::vector<Ref<Renderer>> colorableBits;      // take the body's material, snow and danger glow
    std::vector<Ref<Renderer>> visibleBits;        // all of them
    std::vector<Ref<Renderer>> meleeDiscRenderers; // right, left
    std::vector<Ref<GameObject>> squishableBits;   // hidden while squished
    Ref<GameObject> bodySquished;
    Ref<Renderer> faceplate;
    Ref<GameObject> leftHandJoint, rightHandJoint, neckJoint, hipJoint, hatJoint, faceJoint;
    Ref<GameObject> leftDisc, rightDisc;

    HatType equippedHat = HatType::None;
    const Hat* currentHat = nullptr; // a record of the library, which lives as long as the game
    Ref<GameObject> currentHatInstance;
    Ref<Debris3D> currentHatDebrisInstance;
    Ref<GameObject> hatDebrisToCome; // it has no life before the hat is first knocked off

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
