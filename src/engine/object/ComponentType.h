// Describes a class of components at run time: its name in content, its fields, and which hooks it overrides.
#pragma once

#include "engine/data/ContentRecord.h"
#include "engine/object/Component.h"

// Describes a field that content can set, so that content can be checked before it is used.
struct FieldInfo {
    std::string_view name;
    std::string_view names;                    // kind of the content entry that it names; empty: none
    const ContentRecord& (*inner)() = nullptr; // describes the records in it; null: none
    bool takesValue = true;                    // whether it can read the given value
    bool isPart = false;                       // refers to another part of the template
    bool (*takesPart)(const Component& part) = nullptr; // null: any object is accepted
};

struct ComponentType {
    std::string_view name; // empty for a class without COMPONENT
    int index = 0;
    FrameGroup group = FrameGroup::Others;
    bool hasStep = false, hasFrame = false, hasLate = false, hasTriggers = false;
    std::unique_ptr<Component> (*make)() = nullptr; // null for an abstract class
    void (*read)(Component&, const Value& fields) = nullptr;
    // Calls `visit` for each field, with whether the field can read its value from `fields`.
    void (*list)(const Value& fields, const std::function<void(const FieldInfo&)>& visit) = nullptr;

    static const ComponentType* Find(std::string_view name);
    static std::vector<const ComponentType*> AllNamed();
    static int Count();

    // Registers a class and returns its index. Called once for each class.
    static int Add(ComponentType& type);
};

namespace detail {

template <class T>
ComponentType Describe()
{
    ComponentType type;
    type.group = T::frameGroup;
    type.hasStep = !std::is_same_v<decltype(&T::OnStep), void (Component::*)()>;
    type.hasFrame = !std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>;
    type.hasLate = !std::is_same_v<decltype(&T::OnLateFrame), void (Component::*)()>;
    type.hasTriggers = !std::is_same_v<decltype(&T::OnTriggerEnter), void (Component::*)(Collider&)> ||
                       !std::is_same_v<decltype(&T::OnTriggerStay), void (Component::*)(Collider&)> ||
                       !std::is_same_v<decltype(&T::OnTriggerExit), void (Component::*)(Collider&)>;
    return type;
}

} // namespace detail

template <class T>
ComponentType& TypeOf()
{
    static ComponentType type = detail::Describe<T>();
    static const int index = type.index = ComponentType::Add(type);
    (void)index;
    return type;
}

// Like TypeOf, but the type can also create components. Separate, so that code which only searches for a
// component needn't compile its constructor.
template <class T>
ComponentType& MakeableTypeOf()
{
    ComponentType& type = TypeOf<T>();
    if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
        type.make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
    return type;
}

// Whether the component is of the wanted class. `test` is called once for each pair of classes, then cached.
bool IsKind(const Component& component, int wanted, bool (*test)(const Component&));

template <class T>
T* As(Component* component)
{
    if (!component)
        return nullptr;
    if constexpr (std::is_same_v<T, Component>) {
        return component;
    } else {
        auto test = [](const Component& c) { return dynamic_cast<const T*>(&c) != nullptr; };
        return IsKind(*component, TypeOf<T>().index, test) ? static_cast<T*>(component) : nullptr;
    }
}

template <class T>
void InspectField(const Value&, Ref<T>&, FieldInfo& info)
{
    info.isPart = true;
    if constexpr (std::is_base_of_v<Component, T>)
        info.takesPart = [](const Component& part) { return dynamic_cast<const T*>(&part) != nullptr; };
}

template <class T>
void InspectField(const Value& value, T& field, FieldInfo& info)
{
    info.takesValue = value.IsNone() || ReadValue(value, field);
}

template <class T>
void InspectField(const Value& value, std::vector<T>& field, FieldInfo& info)
{
    T entry{};
    InspectField(Value(), entry, info);
    if (!info.isPart)
        info.takesValue = value.IsNone() || ReadValue(value, field);
}

template <class T>
struct ComponentRegistration {
    explicit ComponentRegistration(std::string_view name)
    {
        ComponentType& type = MakeableTypeOf<T>();
        type.name = name;
        if constexpr (HasFields<T>) {
            type.read = [](Component& component, const Value& fields) {
                ReadFields(fields, static_cast<T&>(component));
            };
            type.list = [](const Value& fields, const std::function<void(const FieldInfo&)>& visit) {
                auto sample = std::make_unique<T>();
                T::VisitFields(*sample, [&](std::string_view name, auto& field) {
                    using Field = std::remove_cvref_t<decltype(field)>;
                    FieldInfo info{name, NamedKind<Field>,
                                   ContentRecord::InnerOf(static_cast<Field*>(nullptr))};
                    InspectField(fields[name], field, info);
                    visit(info);
                });
            };
        }
    }
};

// Makes a class available to content under its name. Belongs in the class's .cpp. FIELDS lists what content
// can set.
#define COMPONENT(Type)                                                                                      \
    namespace {                                                                                              \
    const ComponentRegistration<Type> registrationOf##Type(#Type);                                           \
    }
