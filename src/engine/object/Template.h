// A template describes an object in content: its components with their field values, and its child objects.
// The game creates copies of it.
//
// A field of type Ref<T> refers to another part of the copy by path. "Appearance/Shield" is relative to the
// object that has the field, "/Appearance" to the root of the copy.
#pragma once

#include "engine/object/GameObject.h"

class Template {
public:
    // Returns the template of that name, or null if there is none.
    static const Template* Find(std::string_view name);

    // Adds a template, or replaces the content of an existing one, so that pointers to it stay valid. Format:
    //     {"tag": "", "layer": "", "active": true, "at": [x, y, z], "turn": degrees or [x, y, z],
    //      "scale": 1 or [x, y, z], "components": [{"type": "", "enabled": true, "fields": {..}}],
    //      "children": [{"name": "", ..}]}
    static const Template& Add(std::string_view name, Value content);
    static void Remove(std::string_view name);
    static std::vector<std::string> AllNames();

    // Creates a copy at this pose relative to the parent. It is active if the template is.
    GameObject& Make(GameObject* parent = nullptr, Vec3 position = Vec3(0.0f),
                     Quat rotation = Quat(1.0f, 0.0f, 0.0f, 0.0f)) const;
    // Creates a copy at the template's own pose.
    GameObject& MakeInPlace(GameObject* parent = nullptr) const;
    GameObject& MakeInactive(GameObject* parent) const;
    // Creates a copy at the top of the scene.
    void MakeIn(Scene& scene) const;

    const std::string& Name() const { return name; }
    const Value& Content() const { return content; }

private:
    GameObject& Build(GameObject* parent, bool inPlace) const;

    std::string name;
    Value content;
    bool isInUse = false;
};

// A field with the name of a template. The template is looked up on use, so its archive can be loaded later.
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
    mutable uint32_t templatesVersion = 0; // when `found` was looked up; changes with each template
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

// Returns the part of the copy that a path in content refers to, or null. For use while a template is copied.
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
