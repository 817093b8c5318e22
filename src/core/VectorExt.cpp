#include "core/VectorExt.h"

#include "engine/physics/Physics.h"
#include "engine/time/Clock.h"

Vec2 VectorExt::AddForce(Vec2 amount, ForceMode2D forceMode, float mass)
{
    Vec2 change = amount / mass;
    return forceMode == ForceMode2D::Impulse ? change : change * Clock::Step;
}

Vec2 VectorExt::ClosestPointOnBoxColliderEdge(Vec2 position, const BoxCollider& box)
{
    const GameObject& object = box.gameObject();
    Vec2 centre = object.Position2D();
    Vec2 half = box.size * Flat(object.LocalScale()) * 0.5f;
    Vec2 at = Rotated(position - centre, -object.Angle());

    if (std::abs(at.x) <= half.x && std::abs(at.y) <= half.y) {
        // Inside the box, take the nearest side; of several equally near ones, the first in this list.
        const std::pair<float, Vec2> sides[] = {{at.x + half.x, {-half.x, at.y}},
                                                {half.x - at.x, {half.x, at.y}},
                                                {half.y - at.y, {at.x, half.y}},
                                                {at.y + half.y, {at.x, -half.y}}};
        at = std::min_element(std::begin(sides), std::end(sides), [](auto& a, auto& b) {
                 return a.first < b.first;
             })->second;
    } else {
        at = glm::clamp(at, -half, half);
    }
    return centre + Rotated(at, object.Angle());
}
