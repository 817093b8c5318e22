// The recipe of a particle system, in content:
//
//     effect Splash sprite=drop burst=14 lifetime=0.3,0.6 speed=4,9 size=0.2,0.5 shape=Cone gravity=0,0,18
//         over at=0 colour=#ffffff size=0.6     # over each particle's life
//         over at=1 colour=#ffffff00 size=0
//
// Pairs are ranges, from which each particle gets a random value. Directions and gravity are in world
// coordinates; -z is up.
#pragma once

#include "engine/data/Fields.h"
#include "engine/render/Particles.h"

enum class EmitterShape : uint8_t { Point, Circle, Ring, Sphere, Cone, Box };
ENUM_NAMES(EmitterShape, Point, Circle, Ring, Sphere, Cone, Box)

// A range for random values. A single number is a fixed value.
struct FloatRange {
    float low = 0.0f, high = 0.0f;
    FloatRange() = default;
    FloatRange(float both) : low(both), high(both) {}
    FloatRange(float from, float to) : low(from), high(to) {}
};
bool ReadValue(const Value& from, FloatRange& into);
Value WriteValue(FloatRange from);

struct EffectMoment {
    float at = 0.0f; // time in the particle's life, 0 to 1
    Color colour;    // multiplied by its initial one
    float size = 1.0f;

    FIELDS(EffectMoment, at, colour, size)
};

struct Effect {
    float seconds = 1.0f; // how long it emits
    bool loop = false;
    float delay = 0.0f;
    float rate = 0.0f;      // particles per second
    float perUnit = 0.0f;   // particles for each unit that the object moves
    FloatRange burst{0.0f}; // at the start, and at each start of a loop
    int most = 500;
    FloatRange lifetime{0.5f};
    FloatRange speed{0.0f};
    FloatRange size{0.5f};
    FloatRange turn{0.0f};               // initial rotation in degrees
    FloatRange spin{0.0f};               // degrees per second
    std::vector<Color> colours{Color()}; // each particle gets a random one
    EmitterShape shape = EmitterShape::Point;
    Vec3 extent{0.5f};     // of the shape: its radius in x, or half the size of its box
    float angle = 25.0f;   // of the cone, from its axis to its edge
    bool isFlat = false;   // flies along the floor only
    bool facesOut = false; // rotated in the direction of its flight
    Vec3 gravity{0.0f};
    float drag = 0.0f;     // fraction of the speed lost per second
    float swirl = 0.0f;    // strength of its wavy movement
    float stretch = 0.0f;  // extra length for each unit per second of speed
    bool isLocal = false;  // moves along with the object
    bool liesFlat = false; // lies on the floor instead of facing the camera
    float bounce = -1.0f;  // 0 to 1: bounces off the floor; below 0: falls through it
    float floor = 0.0f;    // z of the floor for `bounce`
    EntryName<"sprite"> sprite = "dot";
    float glow = 0.0f; // 1: adds its light, 0: covers what is behind
    int order = 0;
    std::vector<EffectMoment> over;

    FIELDS(Effect, seconds, loop, delay, rate, perUnit, burst, most, lifetime, speed, size, turn, spin,
           colours, shape, extent, angle, isFlat, facesOut, gravity, drag, swirl, stretch, isLocal, liesFlat,
           bounce, floor, sprite, glow, order, over)

    static const Effect& Named(const std::string& name); // always the same reference for a name

    // Returns the factors for colour and size at an age, 0 to 1.
    const std::pair<Color, float>& Over(float age) const
    {
        return life[size_t(std::clamp(age, 0.0f, 1.0f) * 32.0f)];
    }
    void Prepare();

private:
    std::array<std::pair<Color, float>, 33> life;
};

struct Particle {
    Vec3 position, velocity;
    float age, lifetime;
    float size, turn, spin;
    Color colour;
};

struct ParticleState {
    const Effect* effect = nullptr;
    std::string effectName;
    PoolVector<Particle> particles;
    bool isPlaying = false;  // emits, or will after its delay
    double clock = 0.0;      // seconds since it began to play
    double livesUntil = 0.0; // when the last particle ends, on the same clock; also correct without a Painter
    float owed = 0.0f;       // fraction of a particle that is due
    int rounds = 0;          // number of bursts so far
    Vec3 lastPosition{0.0f};
    int index = -1; // in ParticleWorld::running; -1: not running
    bool isOnCanvas = false;

    // Values of the recipe that were overridden.
    std::optional<Color> colour;
    float size = 1.0f, speed = 1.0f;
    std::optional<float> lifetime, turn, delay, angle;
    std::optional<FloatRange> burst;
    std::optional<Vec3> extent;
};

// Advances all running systems in the frame's animation stage.
class ParticleWorld : public Service {
public:
    explicit ParticleWorld(World& world);

    void Run(Particles& system);
    void Rest(Particles& system);
    // Without `isSimulated`, creates no particles, but still computes when the last one would end.
    static void Advance(Particles& system, float seconds, bool isSimulated);
    static void Emit(Particles& system, int count, const Pose& from);
    static const ParticleState& StateOf(const Particles& system) { return *system.state; }

    PoolVector<Particles*> running;
};
