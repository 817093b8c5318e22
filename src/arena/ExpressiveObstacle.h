// A statue with a face. It blinks, winces when it is hit hard, and reacts when a player dies.
#pragma once

#include "arena/InteractiveObstacle.h"
#include "engine/animation/Animator.h"
#include "engine/render/Renderer.h"
#include "fighters/FacialExpression.h"

class ExpressiveObstacle : public InteractiveObstacle {
public:
    static constexpr float winceThreshold = 2025.0f; // squared length of the force

    void OnCreated() override;
    void OnFrame() override;
    void Interact(Vec2 force) override;
    void SetFacialExpression(FacialExpression expression, float duration);
    void ReactToKill(FacialExpression expression);
    void SetFaceSheetOffset(FacialExpression expression);

    Ref<Renderer> faceplate;
    FacialExpression currentFacialExpression = FacialExpression::idle;
    float facialExpressionTimer = 0.0f;
    Ref<Animator> anim;

    FIELDS_AFTER(InteractiveObstacle, ExpressiveObstacle, faceplate, anim)

private:
    Sequence ReactAfterAMoment(FacialExpression expression);
};
