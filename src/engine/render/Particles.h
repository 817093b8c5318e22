// A particle system throws sparks, dust and drops as its recipe in content says. Stopping lets the live ones
// play out.
#pragma once

#include "engine/object/World.h"

class Particles : public Component {
public:
    EntryName<"effect"> recipe; // set by the template
    bool playsOnEnable = true;
    bool isOnRealTime = false;

    // With the systems on the objects below, unless told otherwise.
    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);
    void Clear(bool withChildren = true);
    bool IsPlaying(bool withChildren = true) const; // or with live particles left

    void Emit(int count);
    // One particle at a world place, the recipe's shape round it: for systems that many share.
    void EmitAt(Vec3 position);

    // Runs so many seconds ahead; from the start when `restart` is set.
    void Simulate(float seconds, bool withChildren = true, bool restart = true);

    // What play changes at run time; each also reaches the systems below when asked to.
    void SetStartColor(std::optional<Color> colour, bool withChildren = false); // none: the recipe's own
    Color StartColor() const;
    void SetStartSize(float factor);
    void SetStartSpeed(float factor);
    void SetStartLifetime(float seconds);
    void SetStartRotation(float degrees);
    void SetStartDelay(float seconds);
    void SetBurst(int count);
    void SetBurst(int least, int most); // anew each time it bursts
    void SetShapeAngle(float degrees);
    void SetShapeScale(Vec3 scale);

    float Duration() const; // of the recipe's main part
    bool IsLooping() const;
    int Count() const;

    // Told where and how fast a particle met the floor, for recipes that ask for it.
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
