#include "engine/physics/Colliders.h"

const GameObject& Colliders::BodyOf(const GameObject& object)
{
    const Body* body = object.GetInParents<Body>();
    return body ? body->gameObject() : object;
}

void Colliders::Add(Collider& collider)
{
    collider.number = ++enableCount;
    enabled.push_back(&collider);
    collider.gameObject().colliders.push_back(&collider);
    Update(collider);
}

void Colliders::Remove(Collider& collider)
{
    std::erase(enabled, &collider);
    GameObject& object = collider.gameObject();
    std::erase(object.colliders, &collider);
    // The object may be destroyed before UpdateMoved runs.
    if (object.colliders.empty() && std::exchange(object.haveCollidersMoved, false))
        std::erase(home.movedColliders, &object);
    EndContacts(collider);
}

void Colliders::Update(Collider& collider)
{
    constexpr float margin = 0.001f; // so that rounding errors never hide a collider from the exact tests
    collider.layer = collider.gameObject().GetLayer();
    collider.body = &BodyOf(collider.gameObject());
    collider.outline = Outline::Of(collider);
    collider.bounds = collider.outline.Bounds();
    collider.bounds.low -= margin;
    collider.bounds.high += margin;
}

void Colliders::UpdateMoved()
{
    for (GameObject* object : home.movedColliders) {
        object->haveCollidersMoved = false;
        for (Collider* collider : object->colliders)
            Update(*collider);
    }
    home.movedColliders.clear();
}
