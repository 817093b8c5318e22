// The hexagonal zone that teams hold to score in king of the hill. It moves to another place after each
// capture.
#pragma once

#include "engine/animation/Animator.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "protocol/Teams.h"

class Hill : public Component {
public:
    enum class HillState { Empty, Contested, Capturing, Captured };

    void OnStart() override;
    void OnFrame() override;

    Sequence Reset(float breakTime); // the hill reappears after `breakTime` seconds of play
    bool IsPosInHex(Vec2 pos) const;
    Vec3 NewTargetPos() const;
    // If another team takes over, the timer starts again with a shorter goal time.
    void SetLastOwner(int team);

    HillState hillState = HillState::Captured;
    float width = 0.0f, height = 18.0f;
    std::array<int, 3> teamMembersInRange{}; // by team
    float hillTimer = 0.0f, hillGoalTime = 0.0f;
    Ref<Animator> hillAnimator;
    Color colorEmpty{1.0f, 1.0f, 1.0f, 0.35f}, colorContested{1.0f, 0.85f, 0.3f, 0.35f};
    Ref<Particles> winParticles;
    Ref<SpriteRenderer> hex, progress;

    FIELDS(Hill, hillAnimator, colorEmpty, colorContested, winParticles, hex, progress)

private:
    void CountMembers();
    void ShowState();
    void Capture();
    int _lastOwner = Teams::None;
};
