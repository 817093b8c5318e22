#include "arena/InteractiveObstacle.h"

COMPONENT(InteractiveObstacle)

std::string_view InteractiveObstacle::RicochetSound() const
{
    switch (obstacleMaterial) {
    case ObstacleMaterial::Wood:
        return "event:/environment/disc_rico_wood";
    case ObstacleMaterial::Bamboo:
        return "event:/environment/disc_rico_bamboo";
    case ObstacleMaterial::Tree:
        return "event:/environment/disc_rico_tree";
    default:
        return "event:/environment/disc_rico_stone";
    }
}
