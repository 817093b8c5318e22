// Plays a sound when the button on the same object is clicked.
#pragma once

#include "engine/object/World.h"

class PlayButtonSound : public Component {
public:
    void OnCreated() override;

    std::string eventName;

    FIELDS(PlayButtonSound, eventName)
};
