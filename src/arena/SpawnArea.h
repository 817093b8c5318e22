// Where the first player begins. An area is named with three letters and its number, and its part "Center" is
// what a newcomer is pointed to.
#pragma once

class GameObject;

struct SpawnArea {
    int number = 0;
    GameObject* center = nullptr;

    static SpawnArea OfFirstPlayer();
};
