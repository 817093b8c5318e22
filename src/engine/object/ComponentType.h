// What the engine knows of a class of components: its name in content, its fields, and which hooks it has.
#pragma once

#include "engine/data/ContentRecord.h"
#include "engine/object/Component.h"

// What content can put into one field, for whoever checks content before it is used.
struct FieldInfo {
    std::string_view name;
    std::string_view names;                             // the kind of entries that it names; empty: none
    const ContentRecord& (*inner)() = nullptr;          // of the records in it; none for others
    bool takesValue = true;                             // it can read what content says
    bool isPart = false;                                // it means another part of the template
    bool (*takesPart)(const Component& part) = nullptr; // none: any object will do
};

struct ComponentType {
    std::string_view name; // empty until a COMPONENT names it
    int index = 0;
    FrameGroup group = FrameGroup::Rest;
    bool hasStep = false, hasFrame = false, hasLate = false, hasTriggers = false;
    std::unique_ptr<Component> (*make)() = nullptr; // none for an abstract class
    void (*read)(Component&, const Value& fields) = nullptr;
    // Tells of each field, and whether it could take its value from these.
    void (*list)(const Value& fields, const std::function<void(const FieldInfo&)>& tell) = nullptr;

    static const ComponentType* Find(std::string_view name);
    static std::vector<const ComponentType*> AllNamed();
    static int Count();

    // Registers a description; called once for each class.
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

// The same, ready to make one. Apart, so that whoever only looks for a component doesn't compile how it is
// built.
template <class T>
ComponentType& MakeableTypeOf()
{
    ComponentType& type = TypeOf<T>();
    if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>)
        type.make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
    return type;
}

// Whether components of one class are of another too; found out once for each pair.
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
            type.list = [](const Value& fields, const std::function<void(const FieldInfo&)>& tell) {
                auto sample = std::make_unique<T>();
                T::VisitFields(*sample, [&](std::string_view name, auto& field) {
                    using Field = std::remove_cvref_t<decltype(field)>;
                    FieldInfo info{name, NamedKind<Field>,
                                   ContentRecord::InnerOf(static_cast<Field*>(nullptr))};
                    InspectField(fields[name], field, info);
                    tell(info);
                });
            };
        }
    }
};

// Names a class for content. In the class's .cpp, with its fields in FIELDS.
#define COMPONENT(Type)                                                                                      \
    namespace {                                                                                              \
    const ComponentRegistration<Type> registrationOf##Type(#Type);                                           \
    }
