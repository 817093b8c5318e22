// A value whose type is only known at run time, as read from JSON or a content source. Records keep the order
// of their members. Before you replace a value by one of its own parts, copy that part.
#pragma once

#include "engine/Common.h"

class Value {
public:
    enum class Kind : uint8_t { None, Bool, Number, Text, List, Record };
    using Member = std::pair<std::string, Value>;

    Value() noexcept {} // not defaulted: clang would then refuse vectors of Member within this class
    Value(bool flag) : kind(Kind::Bool), number(flag) {}
    Value(int32_t whole) : kind(Kind::Number), isWhole(true), number(whole) {}
    Value(int64_t whole) : kind(Kind::Number), isWhole(true), number(double(whole)) {}
    Value(uint32_t whole) : kind(Kind::Number), isWhole(true), number(whole) {}
    Value(float real) : kind(Kind::Number), isFloat(true), number(real) {}
    Value(double real) : kind(Kind::Number), number(real) {}
    Value(std::string words) : kind(Kind::Text), text(std::move(words)) {}
    Value(std::string_view words) : Value(std::string(words)) {}
    Value(const char* words) : Value(std::string(words)) {}

    static Value List(std::vector<Value> entries = {});
    static Value Record(std::vector<Member> entries = {});

    // Parses a JSON text. If it is invalid, returns nothing and sets `error` to where and why.
    static std::optional<Value> FromJson(std::string_view json, std::string* error = nullptr);

    // Returns JSON in member order, ASCII only. It is compact, or with line breaks if `indent` is above 0.
    std::string ToJson(int indent = 0) const;

    bool Is(Kind wanted) const { return kind == wanted; }
    bool IsNone() const { return kind == Kind::None; }

    bool AsBool(bool otherwise = false) const;
    double AsNumber(double otherwise = 0.0) const;
    // Clamped to the range of an int, since the conversion would otherwise be undefined behaviour.
    int AsInt(int otherwise = 0) const;
    const std::string& AsText() const& { return text; } // empty unless it is a text

    // Returns a member by name; a None value if there is none.
    const Value& operator[](std::string_view name) const&;
    bool Has(std::string_view name) const;
    Value& Set(std::string_view name, Value value);

    // Returns an entry by index; a None value beyond the end.
    const Value& operator[](size_t index) const&;
    size_t Size() const { return kind == Kind::Record ? Members().size() : Items().size(); }
    Value& Add(Value value);

    // The entries of a list and the members of a record. Empty for all other kinds.
    const std::vector<Value>& Items() const& { return items; }
    const std::vector<Member>& Members() const& { return members; }
    std::vector<Value>& Items() & { return items; }
    std::vector<Member>& Members() & { return members; }

    // On a temporary these return copies, which outlive it.
    std::string AsText() const&& { return AsText(); }
    Value operator[](std::string_view name) const&& { return (*this)[name]; }
    Value operator[](size_t index) const&& { return (*this)[index]; }
    std::vector<Value> Items() const&& { return Items(); }
    std::vector<Member> Members() const&& { return Members(); }

    Kind kind = Kind::None;
    bool isWhole = false;
    bool isFloat = false; // written with the digits that a 32-bit float needs
    double number = 0.0;

private:
    std::string text;
    std::vector<Value> items;
    std::vector<Member> members;
};
