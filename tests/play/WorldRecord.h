// Records everything that players could notice at a moment, as text: what is drawn and where, what a fighter
// can touch, how many sounds there are, and the next random numbers. Two records of the same match must be
// equal, whatever was played before. New components need no line here, unless they draw in a new way.
#pragma once

#include "core/GameManager.h"
#include "engine/audio/Mixer.h"
#include "engine/data/Random.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/render/Particles.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "fighters/Player.h"

#include <gtest/gtest.h>

class WorldRecord {
public:
    WorldRecord() // of the current world
    {
        std::vector<const GameObject*> roots;
        for (Component* component : World::Current().FindAll<Component>()) {
            const GameObject* root = &component->gameObject().Root();
            if (std::find(roots.begin(), roots.end(), root) == roots.end())
                roots.push_back(root);
        }
        for (const GameObject* root : roots)
            Add(*root, root->Name(), 1.0f);
        for (const Player* player : GameManager::Instance().players) {
            text.clear();
            PlayerMetadata::VisitFields(
                player->metadata, [this](std::string_view name, const auto& value) { Write(name, value); });
            things.emplace_back(fmt::format("Statistics of player {}", player->playerID), text);
        }
        // Without footsteps: if two fighters step in the same frame, it varies which sound lasts longer.
        for (const std::string& sound : Mixer::Here().ListPlaying())
            if (sound != "event:/combat/footstep")
                things.emplace_back(sound.starts_with("event:/music/gameplay") ? "gameplay music" : sound,
                                    "");
        const auto next = [](Random generator) { return generator.Next(); };
        things.emplace_back("Random numbers", fmt::format("synced={}\tlocal={}\t", next(Random::Synced()),
                                                          next(Random::Local())));
        std::sort(things.begin(), things.end());
    }

    void Write(std::FILE* to, const std::string& when) const
    {
        fmt::print(to, "{}\n", when);
        for (const auto& [path, look] : things)
            fmt::print(to, "{}\n{}\n", path, look);
        fmt::print(to, "\n");
    }
    WorldRecord(std::FILE* from, const std::string& when) // one that was written
    {
        EXPECT_EQ(ReadLine(from), when);
        for (std::string path; !(path = ReadLine(from)).empty();)
            things.emplace_back(path, ReadLine(from));
    }

    // Returns what is different here, in one line for each object.
    std::string Compare(const WorldRecord& expected) const
    {
        std::string text;
        auto a = things.begin(), b = expected.things.begin();
        while (a != things.end() || b != expected.things.end()) {
            if (b == expected.things.end() || (a != things.end() && a->first < b->first)) {
                text += fmt::format("{} is unexpected\n", (a++)->first);
            } else if (a == things.end() || b->first < a->first) {
                text += fmt::format("{} is missing\n", (b++)->first);
            } else {
                if (a->second != b->second)
                    text += fmt::format("{}:{}\n", a->first, CompareValues(a->second, b->second));
                ++a;
                ++b;
            }
        }
        return text;
    }

private:
    static std::string ReadLine(std::FILE* from)
    {
        std::string line;
        for (int letter; (letter = std::fgetc(from)) != EOF && letter != '\n';)
            line += char(letter);
        return line;
    }
    static std::string CompareValues(std::string_view now, std::string_view expected)
    {
        std::string text;
        while (!now.empty() || !expected.empty()) {
            const std::string_view a = now.substr(0, now.find('\t')),
                                   b = expected.substr(0, expected.find('\t'));
            if (a != b)
                text += fmt::format(" {} instead of {};", a, b);
            now.remove_prefix(std::min(now.size(), a.size() + 1));
            expected.remove_prefix(std::min(expected.size(), b.size() + 1));
        }
        return text;
    }

    // What may look different each time:
    static bool IsDecoration(const GameObject& object)
    {
        static constexpr std::string_view names[] = {
            "Backdrop", "Spinner",       "CharacterOffset", // move all the time in menus
            "Trunk",    "Banner",        "Award1",
            "Award2",   "Award3",        // drawn with random numbers that menus use, too
            "VFXRico",  "ImpactLineMini" // have the colour of either of two discs that hit each other
        };
        return std::find(std::begin(names), std::end(names), object.Name()) != std::end(names);
    }

    void Add(const GameObject& object, const std::string& path, float alpha)
    {
        if (const auto* canvas = object.Get<Canvas>(); canvas && !canvas->IsEnabled())
            return;
        if (const auto* group = object.Get<CanvasGroup>(); group && group->IsEnabled())
            alpha *= group->alpha;
        const Vec3 scale = object.Scale();
        if (!object.IsActive() || IsDecoration(object) || alpha <= 0.0f || scale.x == 0.0f || scale.y == 0.0f)
            return;
        if (const auto* rect = object.Get<UIRect>())
            rect->UpdatePosition(); // usually done when it is drawn
        text.clear();
        for (Component* component : object.Components())
            if (component && component->IsEnabled())
                Describe(*component);
        if (!text.empty()) {
            const std::string look = std::exchange(text, {});
            const Pose& pose = object.WorldPose();
            Write("at", pose.position);   // first, so that objects with the same path are sorted by position
            if (object.Name() != "Plate") // a disc, which is round and may begin to spin at any angle
                Write("turned", ToEuler(pose.rotation));
            Write("scale", scale);
            if (alpha < 1.0f)
                Write("alpha", alpha);
            things.emplace_back(path, text + look);
        }
        for (int i = 0; i < object.ChildCount(); ++i)
            Add(object.Child(i), path + "/" + object.Child(i).Name(), alpha);
    }

    void Describe(Component& component)
    {
        if (auto* renderer = As<Renderer>(&component)) {
            if (!renderer->isVisible || renderer->GetColor().a <= 0.0f)
                return;
            for (std::string_view property : {"_Color", "_EmissionColor", "_FadeColor", "_IllumColor"})
                Write(property, renderer->GetColor(property));
        }
        if (auto* graphic = As<Graphic>(&component);
            graphic && (!graphic->isVisible || graphic->color.a <= 0.0f))
            return;
        if (auto* particles = As<Particles>(&component); particles && particles->IsPlaying(false))
            Write("particles", particles->StartColor());
        if (As<Collider>(&component))
            Write("layer", component.gameObject().GetLayer().Name());
        WriteFields<SpriteRenderer, MeshRenderer, LineRenderer, Image, Text, Camera, BoxCollider,
                    CircleCollider>(component);
    }

    template <class... Types>
    void WriteFields(Component& component)
    {
        const auto write = [&]<class T>(const T* known) {
            if (known)
                T::VisitFields(*known, [this](std::string_view name, const auto& value) {
                    this->Write(name, value); // otherwise clang warns that `this` isn't used
                });
        };
        (write(As<Types>(&component)), ...);
    }

    template <class T>
    void Write(std::string_view name, const T& value)
    {
        if constexpr (std::is_convertible_v<const T&, std::string_view>)
            text += fmt::format("{}=\"{}\"\t", name, std::string_view(value));
        else if constexpr (std::is_enum_v<T>)
            text += fmt::format("{}={}\t", name, int(value));
        else if constexpr (std::is_arithmetic_v<T>)
            text += fmt::format("{}={:.4}\t", name, float(value));
        else if constexpr (std::is_same_v<T, Color>)
            text += fmt::format("{}={:.3f},{:.3f},{:.3f},{:.3f}\t", name, value.r, value.g, value.b, value.a);
        else if constexpr (std::is_same_v<T, Vec2>)
            text += fmt::format("{}={:.4},{:.4}\t", name, value.x, value.y);
        else if constexpr (std::is_same_v<T, Vec3>)
            text += fmt::format("{}={:.4},{:.4},{:.4}\t", name, value.x, value.y, value.z);
        else
            for (const auto& each : value)
                Write(name, each);
    }

    // The path of each object, and what it looks like. Sorted, since it doesn't matter which copy of a pool
    // is which.
    std::vector<std::pair<std::string, std::string>> things;
    std::string text; // of the current object
};
