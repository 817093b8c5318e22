// The area of the tutorial level where the first player starts. Its name is three letters and a number, as in
// "Pod1". The tutorial points at its child "Center".
#pragma once

class GameObject;

struct SpawnArea {
    int number = 0;
    GameObject* center = nullptr;

    static SpawnArea OfFirstPlayer();
};
