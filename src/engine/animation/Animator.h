// Plays an object's clips as its parameters say. What an animator lacks is harmless to set.
#pragma once

#include "engine/object/World.h"

class Animator : public Component {
public:
    void SetFloat(std::string_view name, float value);
    void SetInt(std::string_view name, int value);
    void SetBool(std::string_view name, bool value);
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);

    void SetSpeed(float factor);

    // On real time it also moves while the game stands still, as menu figures do.
    void RunOnRealTime(bool real) { isOnRealTime = real; }

    // Which set of clips it plays, by name in content: a character has one for play and one for menus.
    void SetController(std::string_view name);

    // Clips call out by name, "Footstep" or "PlaySound" with its text; the components of this object and of
    // its parents that listen are told.
    using Receiver = std::function<void(std::string_view event, std::string_view text)>;
    void Listen(const Component& listener, Receiver receiver);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    EntryName<"controller"> controller; // set by the template
    bool isOnRealTime = false;

    FIELDS(Animator, controller, isOnRealTime)

private:
    friend class Animation;
    void Advance(const Clock& clock);

    float speed = 1.0f;
    std::unique_ptr<struct AnimatorState> state;

public:
    Animator();
    ~Animator() override;
};

// Moves all animators of the world.
class Animation : public Service {
public:
    explicit Animation(World& world);

private:
    friend class Animator;
    World& world;
    std::vector<Animator*> playing; // in the order in which they were switched on; may hold holes
};
