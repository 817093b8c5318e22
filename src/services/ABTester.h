#pragma once

#include "engine/object/GameObject.h"

// Shows one of two groups of objects, chosen at random each time it starts.
class ABTester : public Component {
public:
    void OnStart() override;

    std::vector<Ref<GameObject>> AObjects, BObjects;

    FIELDS(ABTester, AObjects, BObjects)
};
