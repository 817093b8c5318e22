// FIELDS(Type, a, b, c) at the end of a class lists its fields. They can then be stored as JSON, set by
// content, and found by name.
//
//     struct MatchSettings {
//         int goal = 16;
//         MatchLength length = MatchLength::Medium;
//
//         FIELDS(MatchSettings, goal, length)
//     };
//
// FIELDS_AFTER(Base, Type, ...) adds to the fields of a base class. Enums are stored as integers. If content
// should use the names of an enum, list them with ENUM_NAMES(Type, A, B, C) beside it, or declare the enum
// with NAMED_ENUM(Type, A, B, C) if its values count from 0.
#pragma once

#include "engine/data/EntryName.h"
#include "engine/data/Value.h"

#define FIELDS_EXPAND(...) FIELDS_EXPAND4(FIELDS_EXPAND4(FIELDS_EXPAND4(FIELDS_EXPAND4(__VA_ARGS__))))
#define FIELDS_EXPAND4(...) FIELDS_EXPAND3(FIELDS_EXPAND3(FIELDS_EXPAND3(FIELDS_EXPAND3(__VA_ARGS__))))
#define FIELDS_EXPAND3(...) FIELDS_EXPAND2(FIELDS_EXPAND2(FIELDS_EXPAND2(FIELDS_EXPAND2(__VA_ARGS__))))
#define FIELDS_EXPAND2(...) FIELDS_EXPAND1(FIELDS_EXPAND1(FIELDS_EXPAND1(FIELDS_EXPAND1(__VA_ARGS__))))
#define FIELDS_EXPAND1(...) __VA_ARGS__
#define FIELDS_PARENS ()
#define FIELDS_EACH(do, ...) __VA_OPT__(FIELDS_EXPAND(FIELDS_EACH_STEP(do, __VA_ARGS__)))
#define FIELDS_EACH_STEP(do, first, ...)                                                                     \
    do                                                                                                       \
    (first) __VA_OPT__(FIELDS_EACH_AGAIN FIELDS_PARENS(do, __VA_ARGS__))
#define FIELDS_EACH_AGAIN() FIELDS_EACH_STEP

#define FIELDS_VISIT(field) visit(std::string_view(#field), self.field);
#define FIELDS(Type, ...)                                                                                    \
public:                                                                                                      \
    template <class Self, class Visit>                                                                       \
    static constexpr void VisitFields([[maybe_unused]] Self& self, [[maybe_unused]] Visit&& visit)           \
    {                                                                                                        \
        FIELDS_EACH(FIELDS_VISIT, __VA_ARGS__)                                                               \
    }
#define FIELDS_AFTER(Base, Type, ...)                                                                        \
public:                                                                                                      \
    template <class Self, class Visit>                                                                       \
    static constexpr void VisitFields(Self& self, Visit&& visit)                                             \
    {                                                                                                        \
        Base::VisitFields(self, visit);                                                                      \
        FIELDS_EACH(FIELDS_VISIT, __VA_ARGS__)                                                               \
    }

#define ENUM_NAMES_ENTRY(name) {#name, int64_t(EnumWithNames::name)},
#define ENUM_NAMES(Type, ...)                                                                                \
    inline std::span<const std::pair<std::string_view, int64_t>> NamesOf(Type)                               \
    {                                                                                                        \
        using EnumWithNames = Type;                                                                          \
        static const std::pair<std::string_view, int64_t> names[] = {                                        \
            FIELDS_EACH(ENUM_NAMES_ENTRY, __VA_ARGS__)};                                                     \
        return names;                                                                                        \
    }

#define NAMED_ENUM(Type, ...)                                                                                \
    enum class Type : int { __VA_ARGS__ };                                                                   \
    ENUM_NAMES(Type, __VA_ARGS__)

template <class T>
concept HasFields = requires(T& record) { T::VisitFields(record, [](std::string_view, auto&) {}); };

template <class T>
concept HasNames = requires(T value) { NamesOf(value); };

// Returns the name of a value; empty if ENUM_NAMES doesn't list it.
template <HasNames T>
std::string_view NameOf(T value)
{
    for (auto& [name, number] : NamesOf(value))
        if (number == int64_t(value))
            return name;
    return {};
}

template <class T>
void ReadFields(const Value& from, T& into);

// ReadValue returns whether the value could be read. If not, `into` stays unchanged, but a list takes those
// entries that could be read.
inline bool ReadValue(const Value& from, bool& into)
{
    if (!from.Is(Value::Kind::Bool) && !from.Is(Value::Kind::Number))
        return false;
    into = from.AsBool();
    return true;
}

template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
bool ReadValue(const Value& from, T& into)
{
    if (!from.Is(Value::Kind::Number) && !from.Is(Value::Kind::Bool))
        return false;
    if constexpr (std::is_floating_point_v<T>) {
        into = T(from.number);
    } else {
        double whole = std::trunc(from.number);
        if (!(whole >= double(std::numeric_limits<T>::min()) &&
              whole <= double(std::numeric_limits<T>::max())))
            return false;
        into = T(whole);
    }
    return true;
}

template <class T>
    requires std::is_enum_v<T>
bool ReadValue(const Value& from, T& into)
{
    if constexpr (HasNames<T>) {
        if (from.Is(Value::Kind::Text)) {
            for (auto& [name, number] : NamesOf(into)) {
                if (name == from.AsText()) {
                    into = T(number);
                    return true;
                }
            }
            return false;
        }
    }
    std::underlying_type_t<T> number{};
    if (!ReadValue(from, number))
        return false;
    into = T(number);
    return true;
}

inline bool ReadValue(const Value& from, std::string& into)
{
    if (!from.Is(Value::Kind::Text))
        return false;
    into = from.AsText();
    return true;
}

// Vectors are lists of numbers; a colour may also be written as "#rrggbb" or "#rrggbbaa".
bool ReadValue(const Value& from, Vec2& into);
bool ReadValue(const Value& from, Vec3& into);
bool ReadValue(const Value& from, Vec4& into);
bool ReadValue(const Value& from, Color& into);

template <HasFields T>
bool ReadValue(const Value& from, T& into)
{
    if (!from.Is(Value::Kind::Record))
        return false;
    ReadFields(from, into);
    return true;
}

template <class T>
bool ReadValue(const Value& from, std::vector<T>& into)
{
    // In content, a list with a single entry looks like that entry.
    if (!from.Is(Value::Kind::List)) {
        T entry{};
        if (!ReadValue(from, entry))
            return false;
        into.assign(1, std::move(entry));
        return true;
    }
    into.clear();
    for (const Value& item : from.Items()) {
        T entry{};
        if (ReadValue(item, entry))
            into.push_back(std::move(entry));
    }
    return into.size() == from.Items().size();
}

template <class T, size_t N>
bool ReadValue(const Value& from, std::array<T, N>& into)
{
    if (!from.Is(Value::Kind::List) || from.Items().size() > N)
        return false;
    bool all = true;
    for (size_t i = 0; i < from.Items().size(); ++i)
        all = ReadValue(from.Items()[i], into[i]) && all;
    return all;
}

template <class T>
Value WriteFields(const T& record);

inline Value WriteValue(bool flag)
{
    return Value(flag);
}
inline Value WriteValue(const std::string& text)
{
    return Value(text);
}
Value WriteValue(Vec2 vector);
Value WriteValue(Vec3 vector);
Value WriteValue(Vec4 vector);
Value WriteValue(Color colour);

template <class T>
    requires(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
Value WriteValue(T number)
{
    if constexpr (std::is_floating_point_v<T>)
        return Value(number);
    else
        return Value(int64_t(number));
}

template <class T>
    requires std::is_enum_v<T>
Value WriteValue(T value)
{
    return Value(int64_t(value));
}

template <HasFields T>
Value WriteValue(const T& record)
{
    return WriteFields(record);
}

template <class T>
Value WriteValue(const std::vector<T>& list)
{
    Value out = Value::List();
    for (const T& entry : list)
        out.Add(WriteValue(entry));
    return out;
}

template <class T, size_t N>
Value WriteValue(const std::array<T, N>& list)
{
    Value out = Value::List();
    for (const T& entry : list)
        out.Add(WriteValue(entry));
    return out;
}

// Sets the fields that `from` has. Missing ones keep their value, and unknown ones are ignored.
template <class T>
void ReadFields(const Value& from, T& into)
{
    T::VisitFields(into, [&](std::string_view name, auto& field) {
        const Value& value = from[name];
        if (!value.IsNone())
            ReadValue(value, field);
    });
}

template <class T>
Value WriteFields(const T& record)
{
    std::vector<Value::Member> members;
    T::VisitFields(record, [&](std::string_view name, auto& field) {
        members.emplace_back(std::string(name), WriteValue(field));
    });
    return Value::Record(std::move(members));
}

// Returns a field by name as a number; nothing if there is no such field or it isn't a number.
template <class T>
std::optional<float> FieldAsFloat(const T& record, std::string_view wanted)
{
    std::optional<float> found;
    T::VisitFields(record, [&](std::string_view name, auto& field) {
        if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(field)>>) {
            if (name == wanted)
                found = float(field);
        }
    });
    return found;
}
