// A particle system for sparks, dust and drops, with a recipe from content (see Effect.h). When it is
// stopped, existing particles remain until their end.
#pragma once

#include "engine/object/World.h"

class Particles : public Component {
public:
    EntryName<"effect"> recipe; // set by the template
    bool playsOnEnable = true;
    bool isOnRealTime = false;

    // These include the systems on child objects by default.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);
    void Clear(bool withChildren = true);
    bool IsPlaying(bool withChildren = true) const; // also while particles are left

    void Emit(int count);
    // Emits one particle at a position in the world, or in the recipe's shape round it. For
    // systems that are shared.
    void EmitAt(Vec3 position);

    // Advances the system by this many seconds, from the start if `restart` is set.
    void Simulate(float seconds, bool withChildren = true, bool restart = true);

    // These override values of the recipe.
    void SetStartColor(std::optional<Color> colour, bool withChildren = false); // nothing: the recipe's own
    Color StartColor() const;
    void SetStartSize(float factor);
    void SetStartSpeed(float factor);
    void SetStartLifetime(float seconds);
    void SetStartRotation(float degrees);
    void SetStartDelay(float seconds);
    void SetBurst(int count);
    void SetBurst(int least, int most); // random for each burst
    void SetShapeAngle(float degrees);
    void SetShapeScale(Vec3 scale);

    float Duration() const; // seconds for which it emits, in each loop
    bool IsLooping() const;
    int Count() const;

    // Called when a particle hits the floor, for recipes with `bounce`.
    std::function<void(Vec3 position, Vec3 velocity)> onFloor;

    void OnEnabled() override;
    void OnDisabled() override;

    FIELDS(Particles, recipe, playsOnEnable, isOnRealTime)

    Particles();
    ~Particles() override;

private:
    friend class ParticleWorld;
    template <class Action>
    void ForAll(bool withChildren, Action&& action) const;
    const struct Effect& Recipe() const;

    std::unique_ptr<struct ParticleState> state;
};
