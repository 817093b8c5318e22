// Makes a button smaller while a finger presses it.
#pragma once

#include "engine/ui/Control.h"

class UIButtonScale : public ControlPart {
public:
    Vec3 clickDownScale{0.9f};
    Vec3 normalScale{1.0f};

    void OnPress(bool isDown) override;
    void OnDisabled() override { gameObject().SetLocalScale(normalScale); }

    FIELDS(UIButtonScale, clickDownScale, normalScale)
};
