// Controllers and clips are read from content once and shared. An animator looks up the parts that its clips
// name when it first needs them, and stores their rest pose. Each frame it adds up the effects of all playing
// clips, and writes only the parts that have moved.
#include "engine/animation/Animator.h"

#include "engine/animation/Clip.h"
#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/ui/UIRect.h"

#include <map>

namespace {

const ContentKind<Controller> controllers("controller");
const ContentKind<AnimationClip> clips("clip");

struct Parameter {
    uint32_t name; // its NameId
    float value = 0.0f;
    bool isTrigger = false;
};

// A controller prepared for use: its names are resolved to indexes into its own lists.
struct PreparedController {
    struct Track {
        const ClipPart* part;
        int index; // in `parts`
    };
    struct Play {
        AnimationClip clip;
        std::vector<Track> tracks;
        std::vector<int> whilst, unless, mutes;
        int on = -1, until = -1, weight = -1, speed = -1, phase = -1;
        float fade = 0.0f;
    };
    std::vector<std::string> parameters;
    std::vector<std::string> parts;
    std::vector<Play> plays;

    int Parameter(const std::string& name)
    {
        if (name.empty())
            return -1;
        return IndexIn(parameters, name);
    }
    static int IndexIn(std::vector<std::string>& names, const std::string& name)
    {
        auto found = std::find(names.begin(), names.end(), name);
        if (found == names.end())
            found = names.insert(names.end(), name);
        return int(found - names.begin());
    }
};

std::shared_ptr<const PreparedController> Prepare(const std::string& name)
{
    auto prepared = std::make_shared<PreparedController>();
    const Value* content = Library::Find("controller", name);
    if (!content) {
        if (!name.empty())
            Log::Warning("There is no controller named {0}", name);
        return prepared;
    }
    Controller controller;
    ReadFields(*content, controller);
    const Value& entries = (*content)["play"];
    for (size_t i = 0; i < controller.play.size(); ++i) {
        ControllerPlay& entry = controller.play[i];
        ReadValue(entries[i]["while"], entry.whilst);
        const Value* clip = Library::Find("clip", entry.name);
        if (!clip)
            Log::Warning("{0}: there is no clip named {1}", name, entry.name);
        PreparedController::Play& play = prepared->plays.emplace_back();
        if (clip)
            ReadFields(*clip, play.clip);
        play.clip.seconds = std::max(play.clip.seconds, 0.01f);
        play.on = prepared->Parameter(entry.on);
        play.until = prepared->Parameter(entry.until);
        play.weight = prepared->Parameter(entry.weight);
        play.speed = prepared->Parameter(entry.speed);
        play.phase = prepared->Parameter(entry.phase);
        play.fade = std::max(entry.fade, 0.0001f);
        for (auto& parameter : entry.whilst)
            play.whilst.push_back(prepared->Parameter(parameter));
        for (auto& parameter : entry.unless)
            play.unless.push_back(prepared->Parameter(parameter));
    }
    for (size_t i = 0; i < controller.play.size(); ++i) {
        PreparedController::Play& play = prepared->plays[i];
        for (const ClipPart& part : play.clip.part)
            play.tracks.push_back({&part, PreparedController::IndexIn(prepared->parts, part.name)});
        for (size_t other = 0; other < controller.play.size(); ++other)
            for (auto& muted : controller.play[i].mutes)
                if (muted == controller.play[other].name && other != i)
                    play.mutes.push_back(int(other));
    }
    return prepared;
}

std::shared_ptr<const PreparedController> PreparedFor(const std::string& name)
{
    static std::map<std::string, std::shared_ptr<const PreparedController>> known;
    static uint32_t contentVersion = 0;
    if (const uint32_t now = Library::Changes("controller") + Library::Changes("clip");
        contentVersion != now) {
        known.clear();
        contentVersion = now;
        for (const std::string& listed : Library::Names("controller")) // all at once, not during a fight
            known[listed] = Prepare(listed);
    }
    auto& prepared = known[name];
    if (!prepared)
        prepared = Prepare(name);
    return prepared;
}

GameObject* PartBelow(GameObject& root, const std::string& name)
{
    if (GameObject* direct = root.Find(name))
        return direct;
    GameObject* found = nullptr;
    root.VisitTree(true, [&](const GameObject& at) {
        if (at.Name() == name)
            found = const_cast<GameObject*>(&at);
        return found != nullptr;
    });
    return found;
}

float StrengthAt(const ClipPart& part, float round)
{
    if (part.wave != 0.0f)
        return std::sin((round * part.wave + part.phase) * 2.0f * Pi);
    return part.keys.IsEmpty() ? 1.0f : part.keys.At(round);
}

} // namespace

struct AnimatorState {
    struct Part {
        Ref<GameObject> object;
        Pose rest;
        bool isMoved = false;
    };
    struct PlayState {
        float time = 0.0f; // seconds into the clip
        float strength = 0.0f;
        bool isOn = false;
    };
    struct Listener {
        Ref<const Component> who;
        Animator::Receiver receiver;
    };

    void Use(const std::string& controller);
    void FindParts(GameObject& root);
    void Advance(float seconds, bool isHidden = false);
    void EndTriggeredClips();
    void PoseParts();
    void Tell(const ClipEvent& event);

    float& Value(uint32_t name, bool isTrigger = false);
    float Read(int index) const { return parameters[size_t(index)].value; }

    std::string controller;
    std::shared_ptr<const PreparedController> prepared;
    PoolVector<Parameter> parameters; // those of the controller, then others that were set
    PoolVector<PlayState> states;
    PoolVector<Part> parts;
    PoolVector<Listener> listeners;
    bool hasFoundParts = false;
};

void AnimatorState::Use(const std::string& name)
{
    controller = name;
    prepared = PreparedFor(name);
    PoolVector<Parameter> before = std::exchange(parameters, {});
    for (const std::string& parameter : prepared->parameters)
        parameters.push_back({NameId(parameter)});
    for (Parameter& old : before)
        Value(old.name, old.isTrigger) = old.value;
    states.assign(prepared->plays.size(), {});
    for (Part& part : parts)
        if (part.object && part.isMoved) {
            part.object->SetLocalPosition(part.rest.position);
            part.object->SetLocalRotation(part.rest.rotation);
            part.object->SetLocalScale(part.rest.scale);
        }
    parts.clear();
    hasFoundParts = false;
}

float& AnimatorState::Value(uint32_t name, bool isTrigger)
{
    for (Parameter& parameter : parameters) {
        if (parameter.name == name) {
            parameter.isTrigger |= isTrigger;
            return parameter.value;
        }
    }
    return parameters.emplace_back(Parameter{name, 0.0f, isTrigger}).value;
}

void AnimatorState::FindParts(GameObject& root)
{
    hasFoundParts = true;
    parts.resize(prepared->parts.size());
    for (size_t i = 0; i < parts.size(); ++i) {
        parts[i].object = PartBelow(root, prepared->parts[i]);
        GameObject* object = parts[i].object;
        if (!object)
            continue;
        if (const UIRect* rect = object->Get<UIRect>())
            rect->UpdatePosition(); // its position is only updated when it is drawn
        parts[i].rest = {object->LocalPosition(), object->LocalRotation(), object->LocalScale()};
    }
}

void AnimatorState::Tell(const ClipEvent& event)
{
    for (size_t i = 0; i < listeners.size(); ++i)
        if (listeners[i].who)
            listeners[i].receiver(event.name, event.text);
}

// With `isHidden`, clips don't fade in or out, but get their new strength at once.
void AnimatorState::Advance(float seconds, bool isHidden)
{
    std::shared_ptr<const PreparedController> playing = prepared; // an event may change the controller
    for (size_t i = 0; i < playing->plays.size() && playing == prepared; ++i) {
        const PreparedController::Play& play = playing->plays[i];
        PlayState& state = states[i];

        bool mayPlay =
            std::all_of(play.whilst.begin(), play.whilst.end(), [this](int p) { return Read(p) != 0.0f; }) &&
            std::none_of(play.unless.begin(), play.unless.end(), [this](int p) { return Read(p) != 0.0f; });
        if (play.on >= 0) {
            if (Read(play.on) != 0.0f && mayPlay) {
                state.isOn = true;
                state.time = 0.0f;
            }
            if (play.until >= 0 && Read(play.until) != 0.0f)
                state.isOn = false;
            mayPlay = mayPlay && state.isOn;
        }
        float wanted = !mayPlay ? 0.0f : play.weight >= 0 ? std::clamp(Read(play.weight), 0.0f, 1.0f) : 1.0f;
        float reach = isHidden ? 1.0f : seconds / play.fade;
        state.strength += std::clamp(wanted - state.strength, -reach, reach);
        if (state.strength <= 0.0f && wanted <= 0.0f) {
            state.strength = 0.0f;
            if (play.on < 0)
                state.time = 0.0f;
            continue;
        }

        float before = state.time / play.clip.seconds;
        state.time += seconds * (play.speed >= 0 ? Read(play.speed) : 1.0f);
        float after = state.time / play.clip.seconds;
        for (const ClipEvent& event : play.clip.event) {
            bool isDue = (before <= event.at && event.at < after) ||
                         (play.clip.loop && after >= 1.0f && event.at < after - 1.0f);
            if (isDue && mayPlay)
                Tell(event);
        }
        if (playing != prepared)
            return;
        if (play.clip.loop)
            state.time = std::fmod(state.time, play.clip.seconds);
        else if (after >= 1.0f && play.on >= 0 && play.until < 0)
            state.isOn = false;
    }
    for (Parameter& parameter : parameters)
        if (parameter.isTrigger)
            parameter.value = 0.0f;
}

// Ends all clips that a trigger has started, except those that last until another trigger.
void AnimatorState::EndTriggeredClips()
{
    Advance(0.0f);
    for (size_t i = 0; i < states.size(); ++i) {
        const PreparedController::Play& play = prepared->plays[i];
        if (play.on < 0)
            continue;
        states[i].isOn &= play.until >= 0;
        states[i].strength = states[i].isOn ? 1.0f : 0.0f;
    }
}

void AnimatorState::PoseParts()
{
    struct Offset {
        Vec3 move{0.0f}, turn{0.0f}, grow{0.0f};
        bool any = false;
    };
    static std::vector<Offset> offsets;
    offsets.assign(parts.size(), {});
    static std::vector<float> weights;
    weights.assign(states.size(), 1.0f);
    for (size_t i = 0; i < states.size(); ++i)
        for (int muted : prepared->plays[i].mutes)
            weights[size_t(muted)] *= 1.0f - states[i].strength;

    for (size_t i = 0; i < states.size(); ++i) {
        const PreparedController::Play& play = prepared->plays[i];
        float strength = states[i].strength * weights[i];
        if (strength <= 0.001f)
            continue;
        float round = std::min(states[i].time / play.clip.seconds, 1.0f);
        if (play.phase >= 0)
            round = std::fmod(round + Read(play.phase), 1.0f);
        for (const PreparedController::Track& track : play.tracks) {
            float share = strength * StrengthAt(*track.part, round);
            Offset& offset = offsets[size_t(track.index)];
            offset.move += track.part->move * share;
            offset.turn += track.part->turn * share;
            offset.grow += track.part->grow * share;
            offset.any = true;
        }
    }
    for (size_t i = 0; i < parts.size(); ++i) {
        Part& part = parts[i];
        GameObject* object = part.object;
        if (!object || (!offsets[i].any && !part.isMoved))
            continue;
        part.isMoved = offsets[i].any;
        object->SetLocalPosition(part.rest.position + offsets[i].move);
        object->SetLocalRotation(part.rest.rotation * FromEuler(offsets[i].turn));
        object->SetLocalScale(part.rest.scale * (Vec3(1.0f) + offsets[i].grow));
    }
}

Animator::Animator() : state(std::make_unique<AnimatorState>()) {}
Animator::~Animator() = default;

void Animator::OnCreated()
{
    state->Use(controller);
}

void Animator::OnDisabled()
{
    auto& playing = World::Current().Get<Animation>().playing;
    std::replace(playing.begin(), playing.end(), this, static_cast<Animator*>(nullptr));
    state->EndTriggeredClips();
}

void Animator::SetFloat(std::string_view name, float value)
{
    state->Value(NameId(name)) = value;
}
void Animator::SetInt(std::string_view name, int value)
{
    state->Value(NameId(name)) = float(value);
}
void Animator::SetBool(std::string_view name, bool value)
{
    state->Value(NameId(name)) = value ? 1.0f : 0.0f;
}
void Animator::SetTrigger(std::string_view name)
{
    state->Value(NameId(name), true) = 1.0f;
}
void Animator::ResetTrigger(std::string_view name)
{
    state->Value(NameId(name), true) = 0.0f;
}

void Animator::SetSpeed(float factor)
{
    speed = std::max(factor, 0.0f);
}

void Animator::SetController(std::string_view name)
{
    controller = name;
    state->Use(controller);
}

void Animator::Listen(const Component& listener, Receiver receiver)
{
    std::erase_if(state->listeners, [&](auto& known) { return !known.who || known.who == &listener; });
    state->listeners.push_back({&listener, std::move(receiver)});
}

void Animator::Advance(const Clock& clock)
{
    if (state->prepared->plays.empty())
        return;
    float seconds = (isOnRealTime ? clock.realDelta : clock.delta) * speed;
    state->Advance(seconds);
    if (!state->hasFoundParts) {
        // References to its own parts must survive when a pooled copy is reused.
        const uint32_t outer = std::exchange(RefCounters::binding, refCounters->copy);
        state->FindParts(gameObject());
        RefCounters::binding = outer;
    }
    state->PoseParts();
}

COMPONENT(Animator)

Animation::Animation(World& home) : world(home)
{
    world.At(Stage::Animation, [this] {
        size_t count = playing.size();
        for (size_t i = 0; i < count; ++i)
            if (Animator* animator = playing[i])
                animator->Advance(world.clock);
        std::erase(playing, nullptr);
    });
}

void Animator::OnEnabled()
{
    state->Advance(0.0f, true);
    World::Current().Get<Animation>().playing.push_back(this);
}
