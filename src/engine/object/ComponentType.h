// Describes a class of components at run time: its name in content, its fields, and which hooks it overrides.
#pragma once

#include "engine/data/ContentRecord.h"
#include "engine/object/Component.h"
#include "engine/object/MemoryPool.h"

struct ComponentType {
    std::string_view name; // empty for a class without COMPONENT
    int index = 0;
    FrameGroup group = FrameGroup::Others;
    bool hasStep = false, hasFrame = false, hasLate = false;
    std::unique_ptr<Component> (*make)() = nullptr; // null for an abstract class
    void (*read)(Component&, const Value& fields) = nullptr;
    const ContentRecord& (*fields)() = nullptr; // describes what content can set; null: nothing
    // Whether its components are also of another class, by that one's index: 1 yes, -1 no, 0 not tested yet.
    mutable PoolVector<int8_t> kinds;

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
struct ComponentRegistration {
    explicit ComponentRegistration(std::string_view name)
    {
        ComponentType& type = MakeableTypeOf<T>();
        type.name = name;
        if constexpr (HasFields<T>) {
            type.read = [](Component& component, const Value& fields) {
                ReadFields(fields, static_cast<T&>(component));
            };
            type.fields = &ContentRecord::Of<T>;
        }
    }
};

// Makes a class available to content under its name. Belongs in the class's .cpp. FIELDS lists what content
// can set.
#define COMPONENT(Type)                                                                                      \
    namespace {                                                                                              \
    const ComponentRegistration<Type> registrationOf##Type(#Type);                                           \
    }
