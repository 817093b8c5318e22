// Switches parts that content may leave out.
#pragma once

#include "engine/object/GameObject.h"

inline void SetActive(GameObject* object, bool active)
{
    if (object)
        object->SetActive(active);
}
