#include "engine/render/Particles.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/data/Random.h"
#include "engine/render/Effect.h"
#include "engine/render/RenderWorld.h"
#include "engine/ui/Canvas.h"

COMPONENT(Particles)

namespace {
const ContentKind<Effect> effects("effect");
}

const Effect& Effect::Named(const std::string& name)
{
    static std::unordered_map<std::string, std::unique_ptr<Effect>> known;
    static uint32_t contentVersion = 0;
    auto read = [](const std::string& wanted, Effect& effect) {
        effect = Effect();
        const Value* entry = Library::Find("effect", wanted);
        if (entry)
            ReadFields(*entry, effect);
        effect.Prepare();
        return entry != nullptr;
    };
    if (contentVersion != Library::Changes()) {
        contentVersion = Library::Changes();
        for (const std::string& listed : Library::Names("effect")) // all at once, not during a fight
            if (auto& effect = known[listed]; !effect)
                effect = std::make_unique<Effect>();
        for (auto& [knownName, effect] : known)
            read(knownName, *effect);
    }
    auto& effect = known[name];
    if (!effect) {
        effect = std::make_unique<Effect>();
        if (!read(name, *effect) && !name.empty())
            Log::Warning("There is no effect {0}", name);
    }
    return *effect;
}

void Effect::Prepare()
{
    for (size_t i = 0; i < life.size(); ++i) {
        float t = float(i) / float(life.size() - 1);
        life[i] = {Color(), 1.0f};
        for (size_t k = 0; k < over.size(); ++k) {
            const EffectMoment &here = over[k], &next = over[std::min(k + 1, over.size() - 1)];
            if (k > 0 && t < here.at)
                break;
            float share = next.at > here.at ? (t - here.at) / (next.at - here.at) : 0.0f;
            life[i] = {Lerp(here.colour, next.colour, share), Lerp(here.size, next.size, share)};
        }
    }
}

bool ReadValue(const Value& from, FloatRange& into)
{
    Vec2 both;
    float one = 0.0f;
    if (ReadValue(from, both))
        into = {both.x, both.y};
    else if (ReadValue(from, one))
        into = one;
    else
        return false;
    return true;
}

Value WriteValue(FloatRange from)
{
    return WriteValue(Vec2(from.low, from.high));
}

Particles::Particles() : state(std::make_unique<ParticleState>()) {}
Particles::~Particles() = default;

const Effect& Particles::Recipe() const
{
    if (!state->effect || state->effectName != recipe) {
        state->effectName = recipe;
        state->effect = &Effect::Named(recipe);
    }
    return *state->effect;
}

template <class Action>
void Particles::ForAll(bool withChildren, Action&& action) const
{
    if (!withChildren) {
        action(const_cast<Particles&>(*this));
        return;
    }
    gameObject().ForAllInChildren<Particles>(true, action);
}

void Particles::Play(bool withChildren)
{
    ForAll(withChildren, [](Particles& system) {
        if (!system.IsActiveAndEnabled())
            return;
        ParticleState& at = *system.state;
        if (!at.isPlaying) {
            at.clock = 0.0;
            at.livesUntil = 0.0;
            at.owed = 0.0f;
            at.rounds = 0;
            at.lastPosition = system.Position();
        }
        at.isPlaying = true;
        World::Current().Get<ParticleWorld>().Run(system);
    });
}

void Particles::Stop(bool withChildren)
{
    ForAll(withChildren, [](Particles& system) { system.state->isPlaying = false; });
}

void Particles::Clear(bool withChildren)
{
    ForAll(withChildren, [](Particles& system) {
        system.state->particles.clear();
        system.state->livesUntil = 0.0;
    });
}

bool Particles::IsPlaying(bool withChildren) const
{
    bool any = false;
    ForAll(withChildren, [&](Particles& system) {
        const ParticleState& at = *system.state;
        any = any || (at.index >= 0 && (at.isPlaying || at.clock < at.livesUntil));
    });
    return any;
}

void Particles::Emit(int count)
{
    if (!IsActiveAndEnabled())
        return;
    World::Current().Get<ParticleWorld>().Run(*this);
    ParticleWorld::Emit(*this, count, gameObject().DrawnPose());
}

void Particles::EmitAt(Vec3 position)
{
    if (!IsActiveAndEnabled())
        return;
    World::Current().Get<ParticleWorld>().Run(*this);
    Pose from = gameObject().WorldPose();
    from.position = position;
    ParticleWorld::Emit(*this, 1, from);
}

void Particles::Simulate(float seconds, bool withChildren, bool restart)
{
    ForAll(withChildren, [&](Particles& system) {
        if (restart) {
            system.Stop(false);
            system.Clear(false);
            system.Play(false);
        }
        // In small steps, so that particles are emitted as they would have been in frames.
        for (float left = seconds; left > 0.0f; left -= Clock::Step)
            ParticleWorld::Advance(system, std::min(left, Clock::Step), true);
    });
}

void Particles::SetStartColor(std::optional<Color> colour, bool withChildren)
{
    ForAll(withChildren, [&](Particles& system) { system.state->colour = colour; });
}

Color Particles::StartColor() const
{
    return state->colour.value_or(Recipe().colours.empty() ? Color() : Recipe().colours.front());
}

void Particles::SetStartSize(float factor)
{
    state->size = factor;
}
void Particles::SetStartSpeed(float factor)
{
    state->speed = factor;
}
void Particles::SetStartLifetime(float seconds)
{
    state->lifetime = seconds;
}
void Particles::SetStartRotation(float degrees)
{
    state->turn = degrees;
}
void Particles::SetStartDelay(float seconds)
{
    state->delay = seconds;
}
void Particles::SetBurst(int count)
{
    SetBurst(count, count);
}
void Particles::SetBurst(int least, int most)
{
    state->burst = FloatRange(float(least), float(most));
}
void Particles::SetShapeAngle(float degrees)
{
    state->angle = degrees;
}
void Particles::SetShapeScale(Vec3 scale)
{
    state->extent = scale;
}

float Particles::Duration() const
{
    return Recipe().seconds;
}
bool Particles::IsLooping() const
{
    return Recipe().loop;
}
int Particles::Count() const
{
    return int(state->particles.size());
}

void Particles::OnEnabled()
{
    if (playsOnEnable)
        Play(false);
}

void Particles::OnDisabled()
{
    state->isPlaying = false;
    Clear(false);
    World::Current().Get<ParticleWorld>().Rest(*this);
}

ParticleWorld::ParticleWorld(World& world)
{
    world.At(Stage::Animation, [this, &world] {
        bool isSimulated = world.Get<RenderWorld>().hasPainter;
        for (size_t i = 0; i < running.size(); ++i) {
            Particles& system = *running[i];
            Advance(system, system.isOnRealTime ? world.clock.realDelta : world.clock.delta, isSimulated);
            ParticleState& at = *system.state;
            if (!at.isPlaying && at.clock >= at.livesUntil && at.particles.empty()) {
                Rest(system);
                --i;
            }
        }
    });
}

void ParticleWorld::Run(Particles& system)
{
    if (system.state->index >= 0)
        return;
    system.state->index = int(running.size());
    system.state->isOnCanvas = system.GetInParents<Canvas>() != nullptr;
    running.push_back(&system);
}

void ParticleWorld::Rest(Particles& system)
{
    int& index = system.state->index;
    if (index < 0)
        return;
    running.back()->state->index = index;
    running[size_t(index)] = running.back();
    running.pop_back();
    index = -1;
    system.state->particles = {};
}

namespace {

float Draw(FloatRange range)
{
    return Random::Effects().Range(range.low, range.high);
}

void Move(Particles& system, const Effect& effect, PoolVector<Particle>& particles, float seconds)
{
    float kept = std::max(0.0f, 1.0f - effect.drag * seconds);
    size_t alive = 0;
    for (size_t i = 0; i < particles.size(); ++i) {
        Particle& one = particles[i];
        one.age += seconds;
        if (one.age >= one.lifetime)
            continue;
        one.velocity = (one.velocity + effect.gravity * seconds) * kept;
        if (effect.swirl > 0.0f) {
            float phase = one.age * 5.0f + one.turn * 0.1f;
            one.velocity += Vec3(std::sin(phase), std::cos(phase * 1.3f), 0.0f) * (effect.swirl * seconds);
        }
        one.position += one.velocity * seconds;
        one.turn += one.spin * seconds;
        if (effect.bounce >= 0.0f && one.position.z > effect.floor && one.velocity.z > 0.0f) {
            one.position.z = effect.floor;
            if (system.onFloor)
                system.onFloor(one.position, one.velocity);
            one.velocity *= Vec3(0.6f, 0.6f, -effect.bounce);
        }
        if (alive != i)
            particles[alive] = one;
        ++alive;
    }
    particles.resize(alive);
}

} // namespace

void ParticleWorld::Advance(Particles& system, float seconds, bool isSimulated)
{
    ParticleState& at = *system.state;
    const Effect& effect = system.Recipe();
    if (!at.particles.empty())
        Move(system, effect, at.particles, seconds);
    double before = at.clock;
    at.clock += seconds;
    if (!at.isPlaying)
        return;

    double delay = at.delay.value_or(effect.delay);
    double length = std::max(effect.seconds, 0.01f);
    double emitted = at.clock - delay;
    if (emitted < 0.0)
        return;
    int round = effect.loop ? int(emitted / length) : 0;
    FloatRange burst = at.burst.value_or(effect.burst);
    float count = 0.0f;
    for (; at.rounds <= round; ++at.rounds)
        count +=
            std::round(Random::Effects().Range(burst.low, std::nextafter(burst.high, burst.high + 1.0f)));

    double from = std::max(before, delay), to = effect.loop ? at.clock : std::min(at.clock, delay + length);
    Vec3 position = system.Position();
    Vec3 behind = std::exchange(at.lastPosition, position) - position;
    at.owed +=
        effect.rate * float(std::max(to - from, 0.0)) + effect.perUnit * std::min(glm::length(behind), 5.0f);
    float whole = std::floor(at.owed);
    at.owed -= whole;
    count += whole;
    if (count > 0.0f) {
        if (isSimulated) {
            size_t first = at.particles.size();
            Emit(system, int(count), system.gameObject().DrawnPose());
            // Distributes the new particles along the way, so that the trail of a fast object has no gaps.
            if (effect.perUnit > 0.0f && !effect.isLocal && glm::length(behind) < 5.0f)
                for (size_t i = first; i < at.particles.size(); ++i)
                    at.particles[i].position +=
                        behind * (float(i - first) / float(at.particles.size() - first));
        } else {
            at.livesUntil =
                std::max(at.livesUntil, at.clock + double(at.lifetime.value_or(effect.lifetime.high)));
        }
    }
    if (!effect.loop && emitted >= length)
        at.isPlaying = false;
}

void ParticleWorld::Emit(Particles& system, int count, const Pose& from)
{
    ParticleState& at = *system.state;
    const Effect& effect = system.Recipe();
    at.livesUntil = std::max(at.livesUntil, at.clock + double(at.lifetime.value_or(effect.lifetime.high)));
    if (!World::Current().Get<RenderWorld>().hasPainter)
        return;
    count = std::min(count, effect.most - int(at.particles.size()));
    if (count <= 0)
        return;
    Random& random = Random::Effects();
    Vec3 extent = at.extent.value_or(effect.extent);
    float cone = std::tan(std::min(at.angle.value_or(effect.angle), 85.0f) * DegreesToRadians);
    float scale = std::max(std::abs(from.scale.x), 1e-3f);

    for (int i = 0; i < count; ++i) {
        Vec3 place(0.0f), way(0.0f);
        switch (effect.shape) {
        case EmitterShape::Point:
            way = ToVec3(random.OnCircle());
            break;
        case EmitterShape::Circle:
            place = ToVec3(random.InCircle()) * extent.x;
            way = Normalized(place);
            break;
        case EmitterShape::Ring:
            way = ToVec3(random.OnCircle());
            place = way * extent.x;
            break;
        case EmitterShape::Sphere: {
            float z = random.Range(-1.0f, 1.0f);
            way = ToVec3(random.OnCircle() * std::sqrt(1.0f - z * z), z);
            place = way * extent.x * std::cbrt(random.Unit());
            break;
        }
        case EmitterShape::Cone: { // opens upwards, out of the floor
            Vec2 side = random.InCircle();
            place = ToVec3(side) * extent.x;
            way = Normalized(ToVec3(side * cone, -1.0f));
            break;
        }
        case EmitterShape::Box:
            place = Vec3{random.Range(-1.0f, 1.0f), random.Range(-1.0f, 1.0f), random.Range(-1.0f, 1.0f)} *
                    extent;
            way = {0.0f, 1.0f, 0.0f};
            break;
        }
        if (effect.isFlat)
            way.z = 0.0f;
        Particle& one = at.particles.emplace_back();
        one.velocity = way * Draw(effect.speed) * at.speed;
        if (effect.isLocal) {
            one.position = place;
        } else {
            one.position = from.Point(place);
            one.velocity = from.rotation * one.velocity;
        }
        one.age = 0.0f;
        one.lifetime = std::max(at.lifetime.value_or(Draw(effect.lifetime)), 1e-3f);
        one.size = Draw(effect.size) * at.size * (effect.isLocal ? 1.0f : scale);
        one.turn = at.turn.value_or(Draw(effect.turn));
        one.spin = Draw(effect.spin);
        if (effect.facesOut)
            one.turn = std::atan2(one.velocity.y, one.velocity.x) * RadiansToDegrees - 90.0f;
        const std::vector<Color>& colours = effect.colours;
        one.colour = at.colour         ? *at.colour
                     : colours.empty() ? Color()
                                       : colours[size_t(random.Range(0, int(colours.size())))];
    }
}
