// A blob of slime with small ones around it. Over a pit it serves as floor, until a moving floor touches it.
#pragma once

#include "engine/animation/Easing.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"

class Player;

class SlimeCell : public Component {
public:
    void OnCreated() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;

    void Init(float lifetime, Player* slimeOwner);
    void ExtinguishImmediately();
    void RemoveCell(); // returns it to its pool

    float lifetime = 0.0f;
    bool isActive = true;
    Ref<Player> slimeOwner;
    Ref<GameObject> bigSlime;
    std::vector<Ref<GameObject>> miniSlimes;
    std::vector<Vec3> miniSlimeScales;
    Color colorDefault{0.6f, 0.9f, 0.4f}, colorFloor{0.45f, 0.75f, 0.35f};
    std::vector<Ref<SpriteRenderer>> renderers;
    Curve growthCurve;
    float appearTimer = 0.0f;
    Ref<CircleCollider> collider;
    float colliderRadius = 0.0f;
    bool isFloor = false;

    FIELDS(SlimeCell, bigSlime, miniSlimes, colorDefault, colorFloor, renderers, growthCurve, collider)

private:
    void ScatterMiniSlimes();
    void FindFloor();
    void CutPlants();
    void Paint(Color colour);
    Sequence Extinguish();
};
