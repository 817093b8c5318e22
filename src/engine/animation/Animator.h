// Plays animation clips on an object, depending on its parameters (see Clip.h). It is harmless to set a
// parameter that the controller doesn't have.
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

    // Sets which controller of content it uses. A character has one for the match and one for menus.
    void SetController(std::string_view name);

    // Calls the receiver for each event of the clips, such as "Footstep", or "PlaySound" with its text, as
    // long as a Ref to the listener is valid. Each listener has one receiver: another call replaces it.
    using Receiver = std::function<void(std::string_view event, std::string_view text)>;
    void Listen(const Component& listener, Receiver receiver);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    EntryName<"controller"> controller; // set by the template
    // In real time it also moves while the game is paused, as figures in menus do.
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

// Advances all animators of the world.
class Animation : public Service {
public:
    explicit Animation(World& world);

private:
    friend class Animator;
    World& world;
    std::vector<Animator*> playing; // in the order in which they were enabled; may contain null
};
