// What lets a player who holds that powerup and stands still pass for a piece of scenery.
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
    static constexpr float startDuration = 0.2f; // he must stand still for so long

    void Consider(float passed); // each frame
    bool IsDisguised() const { return isDisguised; }
    void BreakDisguise();
    void End(); // with his life, on every client
    void JiggleDisguise();
    int setDisguised(bool value, int id); // tells nobody; answers the prop shown, or -1

    Ref<Player> player;
    std::vector<Prop> props;  // their order is sent
    Ref<GameObject> obstacle; // is as high as a rock
    float timer = 0.0f;       // so long he has stood still

    FIELDS(Disguise, player, props, obstacle)

private:
    void SetIsDisguised(bool value);
    int Choose() const;
    void Show(int id);

    bool isDisguised = false;
};
