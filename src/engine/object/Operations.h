// OPERATIONS(Type, a, b) at the end of a class lists what content may ask it to do, as FIELDS lists its
// values. Each takes nothing or one value:
//
//     class FriendRow : public Component, public Operable {
//         void Invite();
//         void Proceed(int page);
//
//         OPERATIONS(FriendRow, Invite, Proceed)
//     };
//
// OPERATIONS_AFTER(Base, Type, ...) adds to those of a base class. One that answers a Sequence is started.
#pragma once

#include "engine/data/Fields.h"
#include "engine/object/Component.h"

#include <tuple>

class GameObject;
class Operable;

struct Operation {
    std::string_view name;
    bool (*takes)(const Value& value);                // could be called with it
    bool (*call)(Operable& whom, const Value& value); // false: not with this value
};

class Operable {
public:
    virtual const Operation* FindOperation(std::string_view name) const = 0;

protected:
    ~Operable() = default;
};

// What a widget does when it is used: an operation of the nearest component that has one of that name, on the
// widget's own object or above it.
class OperationName {
public:
    OperationName() = default;
    OperationName(std::string_view operation) : name(operation) {}

    // Does it, with the value if it takes one. A name that nobody has is logged.
    void Do(GameObject& from, const Value& value = Value()) const;

    const std::string& Name() const { return name; }

private:
    std::string name;
};

template <>
inline constexpr std::string_view NamedKind<OperationName> = "operation";

inline bool ReadValue(const Value& from, OperationName& into)
{
    if (!from.Is(Value::Kind::Text))
        return false;
    into = OperationName(std::string_view(from.AsText()));
    return true;
}
inline Value WriteValue(const OperationName& from)
{
    return Value(from.Name());
}

// What is given to an operation stays as content says it.
inline bool ReadValue(const Value& from, Value& into)
{
    into = from;
    return true;
}
inline Value WriteValue(const Value& value)
{
    return value;
}

namespace detail {

template <class Type, class Result, class... Arguments>
struct Method {
    static_assert(sizeof...(Arguments) <= 1, "an operation takes one value at most");
    using Values = std::tuple<std::remove_cvref_t<Arguments>...>;

    static bool Read([[maybe_unused]] const Value& value, [[maybe_unused]] Values& into)
    {
        if constexpr (sizeof...(Arguments) == 0)
            return true;
        else
            return ReadValue(value, std::get<0>(into));
    }
    static bool Takes(const Value& value)
    {
        Values read{};
        return Read(value, read);
    }
    template <class Listed, auto Called>
    static bool Call(Operable& whom, const Value& value)
    {
        Listed& self = static_cast<Listed&>(whom);
        Values read{};
        if (!Read(value, read))
            return false;
        auto run = [&](auto&... values) -> Result { return (self.*Called)(values...); };
        if constexpr (std::is_same_v<Result, Sequence>)
            self.Start(std::apply(run, read));
        else
            std::apply(run, read);
        return true;
    }
};

template <class Type, class Result, class... Arguments>
Method<Type, Result, Arguments...> MethodOf(Result (Type::*)(Arguments...));
template <class Type, class Result, class... Arguments>
Method<Type, Result, Arguments...> MethodOf(Result (Type::*)(Arguments...) const);

template <class Listed, auto Called>
constexpr Operation Describe(std::string_view name)
{
    using Method = decltype(MethodOf(Called));
    return {name, Method::Takes, Method::template Call<Listed, Called>};
}

} // namespace detail

#define OPERATIONS_ENTRY(operation) detail::Describe<Self, &Self::operation>(#operation),
#define OPERATIONS_FIND(Type, otherwise, ...)                                                                \
public:                                                                                                      \
    const Operation* FindOperation(std::string_view wanted) const override                                   \
    {                                                                                                        \
        using Self = Type;                                                                                   \
        static constexpr Operation all[] = {FIELDS_EACH(OPERATIONS_ENTRY, __VA_ARGS__)};                     \
        for (const Operation& operation : all)                                                               \
            if (operation.name == wanted)                                                                    \
                return &operation;                                                                           \
        return otherwise;                                                                                    \
    }
#define OPERATIONS(Type, ...) OPERATIONS_FIND(Type, nullptr, __VA_ARGS__)
#define OPERATIONS_AFTER(Base, Type, ...) OPERATIONS_FIND(Type, Base::FindOperation(wanted), __VA_ARGS__)
