// Follows another client's player: what he did there happens here, one action after the other.
#pragma once

#include "engine/object/World.h"

class Player;

class RemoteController : public Component {
public:
    static constexpr FrameGroup frameGroup = FrameGroup::Controllers;

    void ResetOperationQueue() {}

    Ref<Player> player;
};
