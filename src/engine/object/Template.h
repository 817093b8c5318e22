// A template is a ready-made object that content describes: its components with their values, and its parts.
// Copies are made from it by name.
//
// A part refers to another by path, "Appearance/Shield" from the object that says it or "/Appearance" from
// the copy's root; a field of type Ref<T> then holds the T found there.
#pragma once

#include "engine/object/GameObject.h"

class Template {
public:
    // The template of that name; none when no archive in use has it.
    static const Template* Find(std::string_view name);

    // Makes or replaces a template. Whoever holds it sees the new content.
    //   {"tag": "", "layer": "", "active": true, "at": [x, y, z], "turn": degrees or [x, y, z], "scale": 1 or
    //   [..],
    //    "components": [{"type": "", "enabled": true, "fields": {..}}], "children": [{"name": "", ..}]}
    static const Template& Add(std::string_view name, Value content);
    static void Remove(std::string_view name);
    static std::vector<std::string> AllNames();

    // A copy under the parent, at this place under it, as active as the template is.
    GameObject& Make(GameObject* parent = nullptr, Vec3 position = Vec3(0.0f),
                     Quat rotation = Quat(1.0f, 0.0f, 0.0f, 0.0f)) const;
    // A copy with the place that the template itself gives.
    GameObject& MakeInPlace(GameObject* parent = nullptr) const;
    GameObject& MakeInactive(GameObject* parent) const;
    // The template's parts, each at the top of the scene.
    void MakeIn(Scene& scene) const;

    const std::string& Name() const { return name; }
    const Value& Content() const { return content; }

private:
    GameObject& Build(GameObject* parent, bool inPlace) const;

    std::string name;
    Value content;
    bool isInUse = false;
};

// How a field names a template in content. The template may come later, with another archive.
class TemplateRef {
public:
    TemplateRef() = default;
    TemplateRef(std::string_view templateName) : name(templateName) {}
    TemplateRef(const char* templateName) : name(templateName) {}
    TemplateRef(const Template* of) : name(of ? of->Name() : std::string()) {}

    operator const Template*() const { return Get(); }
    const Template* operator->() const { return Get(); }
    const Template* Get() const;
    const std::string& Name() const { return name; }

private:
    std::string name;
    mutable const Template* found = nullptr;
    mutable uint32_t foundIn = 0;
};

inline bool ReadValue(const Value& from, TemplateRef& into)
{
    if (!from.Is(Value::Kind::Text))
        return false;
    into = TemplateRef(std::string_view(from.AsText()));
    return true;
}
inline Value WriteValue(const TemplateRef& from)
{
    return Value(from.Name());
}

template <>
inline constexpr std::string_view NamedKind<TemplateRef> = "template";
template <>
inline constexpr std::string_view NamedKind<LayerMask> = "layer";

// The object that a path in content means; only while a template is being made.
GameObject* PartNamed(const Value& path);

template <class T>
bool ReadValue(const Value& from, Ref<T>& into)
{
    GameObject* part = PartNamed(from);
    if (!part)
        return false;
    if constexpr (std::is_same_v<T, GameObject>)
        into = part;
    else
        into = part->Get<T>();
    return into;
}
template <class T>
Value WriteValue(const Ref<T>&)
{
    return Value();
}

bool ReadValue(const Value& from, Tag& into);
bool ReadValue(const Value& from, Layer& into);
bool ReadValue(const Value& from, LayerMask& into); // a name, or a list of names
Value WriteValue(Tag tag);
Value WriteValue(Layer layer);
Value WriteValue(LayerMask mask);
