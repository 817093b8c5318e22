// SetActive for objects that may be null, since content can leave them out.
#pragma once

#include "engine/object/GameObject.h"

inline void SetActive(GameObject* object, bool active)
{
    if (object)
        object->SetActive(active);
}
