// The disguise powerup: a player who stands still looks like a piece of scenery.
#pragma once

#include "engine/object/World.h"
#include "fighters/DisguiseType.h"

class Player;

class Disguise : public Component {
public:
    struct Prop {
        DisguiseType type = DisguiseType::None;
        Ref<GameObject> object;

        FIELDS(Prop, type, object)
    };
    static constexpr float startDuration = 0.2f; // seconds of standing still before the disguise begins

    void Consider(float passed); // called in each frame; begins or ends the disguise
    bool IsDisguised() const { return isDisguised; }
    void BreakDisguise();
    void End(); // at death or reset, on all clients
    void JiggleDisguise();
    int setDisguised(bool value, int id); // without sending it; returns the shown prop, or -1

    Ref<Player> player;
    std::vector<Prop> props;  // messages refer to them by index
    Ref<GameObject> obstacle; // its height determines where a rock is placed
    float timer = 0.0f;       // seconds that the player has stood still

    FIELDS(Disguise, player, props, obstacle)

private:
    void SetIsDisguised(bool value);
    int Choose() const;
    void Show(int id);

    bool isDisguised = false;
};
