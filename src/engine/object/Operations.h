// OPERATIONS(Type, a, b) at the end of a class lists the methods that content can call by name, as FIELDS
// lists the fields that content can set. Each takes no argument or one:
//
//     class FriendRow : public Component, public Operable {
//         void Invite();
//         void Proceed(int page);
//
//         OPERATIONS(FriendRow, Invite, Proceed)
//     };
//
// OPERATIONS_AFTER(Base, Type, ...) adds to the operations of a base class. If an operation returns a
// Sequence, the sequence is started.
#pragma once

#include "engine/data/Fields.h"
#include "engine/object/Component.h"

#include <tuple>

class GameObject;
class Operable;

struct Operation {
    std::string_view name;
    bool (*takes)(const Value& value);                // whether `call` accepts this value
    bool (*call)(Operable& whom, const Value& value); // false: it doesn't accept the value
};

class Operable {
public:
    virtual const Operation* FindOperation(std::string_view name) const = 0;

protected:
    ~Operable() = default;
};

// The name of the operation that a widget calls when it is used. The widget's own object is searched first,
// then its parents; the first component with an operation of this name is called.
class OperationName {
public:
    OperationName() = default;
    OperationName(std::string_view operation) : name(operation) {}

    // Calls the operation, with the value if it takes one. Logs an error if no component has it.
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

// An operation that takes a Value gets it unchanged from content.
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
