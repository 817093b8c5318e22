// Controllers and clips are read from content once and shared. An animator searches the parts that its clips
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
struct Score {
    struct Track {
        const ClipPart* says;
        int part;
    };
    struct Voice {
        AnimationClip clip;
        std::vector<Track> tracks;
        std::vector<int> whilst, unless, mutes;
        int on = -1, until = -1, weight = -1, speed = -1, phase = -1;
        float fade = 0.0f;
    };
    std::vector<std::string> parameters;
    std::vector<std::string> parts;
    std::vector<Voice> voices;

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

std::shared_ptr<const Score> Compose(const std::string& name)
{
    auto score = std::make_shared<Score>();
    const Value* entry = Library::Find("controller", name);
    if (!entry) {
        if (!name.empty())
            Log::Warning("There is no controller named {0}", name);
        return score;
    }
    Controller controller;
    ReadFields(*entry, controller);
    const Value& plays = (*entry)["play"];
    for (size_t i = 0; i < controller.play.size(); ++i) {
        ControllerPlay& play = controller.play[i];
        ReadValue(plays[i]["while"], play.whilst);
        const Value* clip = Library::Find("clip", play.name);
        if (!clip)
            Log::Warning("{0}: there is no clip named {1}", name, play.name);
        Score::Voice& voice = score->voices.emplace_back();
        if (clip)
            ReadFields(*clip, voice.clip);
        voice.clip.seconds = std::max(voice.clip.seconds, 0.01f);
        voice.on = score->Parameter(play.on);
        voice.until = score->Parameter(play.until);
        voice.weight = score->Parameter(play.weight);
        voice.speed = score->Parameter(play.speed);
        voice.phase = score->Parameter(play.phase);
        voice.fade = std::max(play.fade, 0.0001f);
        for (auto& asked : play.whilst)
            voice.whilst.push_back(score->Parameter(asked));
        for (auto& asked : play.unless)
            voice.unless.push_back(score->Parameter(asked));
    }
    for (size_t i = 0; i < controller.play.size(); ++i) {
        Score::Voice& voice = score->voices[i];
        for (const ClipPart& part : voice.clip.part)
            voice.tracks.push_back({&part, Score::IndexIn(score->parts, part.name)});
        for (size_t other = 0; other < controller.play.size(); ++other)
            for (auto& muted : controller.play[i].mutes)
                if (muted == controller.play[other].name && other != i)
                    voice.mutes.push_back(int(other));
    }
    return score;
}

std::shared_ptr<const Score> ScoreFor(const std::string& name)
{
    static std::map<std::string, std::shared_ptr<const Score>> known;
    static uint32_t knownIn = 0;
    if (const uint32_t now = Library::Changes("controller") + Library::Changes("clip"); knownIn != now) {
        known.clear();
        knownIn = now;
        for (const std::string& listed : Library::Names("controller")) // all at once, not during a fight
            known[listed] = Compose(listed);
    }
    auto& score = known[name];
    if (!score)
        score = Compose(name);
    return score;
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
        bool isBent = false;
    };
    struct Voice {
        float time = 0.0f; // seconds into the clip
        float strength = 0.0f;
        bool isOn = false;
    };
    struct Listener {
        Ref<const Component> who;
        Animator::Receiver tell;
    };

    void Use(const std::string& controller);
    void FindParts(GameObject& root);
    void Advance(float seconds, bool isHidden = false);
    void EndMoves();
    void Pose();
    void Tell(const ClipEvent& event);

    float& Value(uint32_t name, bool isTrigger = false);
    float Read(int index) const { return parameters[size_t(index)].value; }

    std::string controller;
    std::shared_ptr<const Score> score;
    KeptVector<Parameter> parameters; // those of the controller, then others that were set
    KeptVector<Voice> voices;
    KeptVector<Part> parts;
    KeptVector<Listener> listeners;
    bool hasFoundParts = false;
};

void AnimatorState::Use(const std::string& name)
{
    controller = name;
    score = ScoreFor(name);
    KeptVector<Parameter> before = std::exchange(parameters, {});
    for (const std::string& parameter : score->parameters)
        parameters.push_back({NameId(parameter)});
    for (Parameter& old : before)
        Value(old.name, old.isTrigger) = old.value;
    voices.assign(score->voices.size(), {});
    for (Part& part : parts)
        if (part.object && part.isBent) {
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
    parts.resize(score->parts.size());
    for (size_t i = 0; i < parts.size(); ++i) {
        parts[i].object = PartBelow(root, score->parts[i]);
        GameObject* object = parts[i].object;
        if (!object)
            continue;
        if (const UIRect* rect = object->Get<UIRect>())
            rect->Settle(); // its position is only updated when it is drawn
        parts[i].rest = {object->LocalPosition(), object->LocalRotation(), object->LocalScale()};
    }
}

void AnimatorState::Tell(const ClipEvent& event)
{
    for (size_t i = 0; i < listeners.size(); ++i)
        if (listeners[i].who)
            listeners[i].tell(event.name, event.text);
}

// With `isHidden`, clips don't fade in or out, but get their new strength at once.
void AnimatorState::Advance(float seconds, bool isHidden)
{
    std::shared_ptr<const Score> playing = score; // an event may change the controller
    for (size_t i = 0; i < playing->voices.size() && playing == score; ++i) {
        const Score::Voice& says = playing->voices[i];
        Voice& voice = voices[i];

        bool mayPlay =
            std::all_of(says.whilst.begin(), says.whilst.end(), [this](int p) { return Read(p) != 0.0f; }) &&
            std::none_of(says.unless.begin(), says.unless.end(), [this](int p) { return Read(p) != 0.0f; });
        if (says.on >= 0) {
            if (Read(says.on) != 0.0f && mayPlay) {
                voice.isOn = true;
                voice.time = 0.0f;
            }
            if (says.until >= 0 && Read(says.until) != 0.0f)
                voice.isOn = false;
            mayPlay = mayPlay && voice.isOn;
        }
        float wanted = !mayPlay ? 0.0f : says.weight >= 0 ? std::clamp(Read(says.weight), 0.0f, 1.0f) : 1.0f;
        float reach = isHidden ? 1.0f : seconds / says.fade;
        voice.strength += std::clamp(wanted - voice.strength, -reach, reach);
        if (voice.strength <= 0.0f && wanted <= 0.0f) {
            voice.strength = 0.0f;
            if (says.on < 0)
                voice.time = 0.0f;
            continue;
        }

        float before = voice.time / says.clip.seconds;
        voice.time += seconds * (says.speed >= 0 ? Read(says.speed) : 1.0f);
        float after = voice.time / says.clip.seconds;
        for (const ClipEvent& event : says.clip.event) {
            bool isDue = (before <= event.at && event.at < after) ||
                         (says.clip.loop && after >= 1.0f && event.at < after - 1.0f);
            if (isDue && mayPlay)
                Tell(event);
        }
        if (playing != score)
            return;
        if (says.clip.loop)
            voice.time = std::fmod(voice.time, says.clip.seconds);
        else if (after >= 1.0f && says.on >= 0 && says.until < 0)
            voice.isOn = false;
    }
    for (Parameter& parameter : parameters)
        if (parameter.isTrigger)
            parameter.value = 0.0f;
}

// Ends all clips that a trigger has started, except those that last until another trigger.
void AnimatorState::EndMoves()
{
    Advance(0.0f);
    for (size_t i = 0; i < voices.size(); ++i) {
        const Score::Voice& says = score->voices[i];
        if (says.on < 0)
            continue;
        voices[i].isOn &= says.until >= 0;
        voices[i].strength = voices[i].isOn ? 1.0f : 0.0f;
    }
}

void AnimatorState::Pose()
{
    struct Bend {
        Vec3 move{0.0f}, turn{0.0f}, grow{0.0f};
        bool any = false;
    };
    static std::vector<Bend> bends;
    bends.assign(parts.size(), {});
    static std::vector<float> loudness;
    loudness.assign(voices.size(), 1.0f);
    for (size_t i = 0; i < voices.size(); ++i)
        for (int muted : score->voices[i].mutes)
            loudness[size_t(muted)] *= 1.0f - voices[i].strength;

    for (size_t i = 0; i < voices.size(); ++i) {
        const Score::Voice& says = score->voices[i];
        float strength = voices[i].strength * loudness[i];
        if (strength <= 0.001f)
            continue;
        float round = std::min(voices[i].time / says.clip.seconds, 1.0f);
        if (says.phase >= 0)
            round = std::fmod(round + Read(says.phase), 1.0f);
        for (const Score::Track& track : says.tracks) {
            float share = strength * StrengthAt(*track.says, round);
            Bend& bend = bends[size_t(track.part)];
            bend.move += track.says->move * share;
            bend.turn += track.says->turn * share;
            bend.grow += track.says->grow * share;
            bend.any = true;
        }
    }
    for (size_t i = 0; i < parts.size(); ++i) {
        Part& part = parts[i];
        GameObject* object = part.object;
        if (!object || (!bends[i].any && !part.isBent))
            continue;
        part.isBent = bends[i].any;
        object->SetLocalPosition(part.rest.position + bends[i].move);
        object->SetLocalRotation(part.rest.rotation * FromEuler(bends[i].turn));
        object->SetLocalScale(part.rest.scale * (Vec3(1.0f) + bends[i].grow));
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
    state->EndMoves();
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
    if (state->score->voices.empty())
        return;
    float seconds = (isOnRealTime ? clock.realDelta : clock.delta) * speed;
    state->Advance(seconds);
    if (!state->hasFoundParts)
        state->FindParts(gameObject());
    state->Pose();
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
