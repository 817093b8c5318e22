// Reads command line options, "--name value", into the fields of a record.
#pragma once

#include "engine/data/Fields.h"

#include <stdexcept>

// Throws an error that lists the known names if an option's value isn't one of them. An empty value is
// allowed. For an option that takes a part of a name, `fits` says whether a known name matches the value.
template <class Names, class Fits = std::equal_to<>>
void CheckName(std::string_view option, std::string_view value, const Names& known, Fits&& fits = {})
{
    if (value.empty() || std::ranges::any_of(known, [&](std::string_view name) { return fits(name, value); }))
        return;
    std::string names;
    for (const std::string_view name : known)
        names += fmt::format("\n  {}", name);
    throw std::runtime_error(fmt::format("{} must name one of these, not '{}':{}", option, value, names));
}

template <HasFields T>
std::string OptionNames(T& options)
{
    std::string names;
    T::VisitFields(options, [&](std::string_view name, auto&) { names += fmt::format(" {}", name); });
    return names;
}

// What a field's value must be, for error messages.
template <class T>
std::string ExpectedValue(T field)
{
    if constexpr (std::is_same_v<T, bool>) {
        return "true or false";
    } else if constexpr (std::is_enum_v<T>) {
        std::string names = "one of";
        for (const auto& [name, value] : NamesOf(field))
            names += fmt::format(" {}", name);
        return names;
    } else {
        return std::is_arithmetic_v<T> ? "a number" : "text in quotes";
    }
}

// Sets one field by name. Throws if there is no such field or it can't take the value.
template <HasFields T>
void SetOption(T& options, std::string_view wanted, const Value& value)
{
    bool isKnown = false;
    T::VisitFields(options, [&](std::string_view name, auto& field) {
        if (name != wanted)
            return;
        isKnown = true;
        if (!ReadValue(value, field))
            // Doesn't show what should be a text: it may be a password that was written without quotes.
            throw std::runtime_error(
                fmt::format("'{}' must be {}{}", name, ExpectedValue(field),
                            std::is_same_v<std::remove_cvref_t<decltype(field)>, std::string>
                                ? ""
                                : ", not " + value.ToJson()));
    });
    if (!isKnown)
        throw std::runtime_error(
            fmt::format("There is no option '{}'. There are:{}", wanted, OptionNames(options)));
}

template <HasFields T>
void ReadOptions(T& options, std::span<const char* const> words)
{
    for (size_t i = 0; i < words.size(); i += 2) {
        const std::string_view word = words[i];
        if (!word.starts_with("--") || i + 1 == words.size())
            throw std::runtime_error(
                fmt::format("'{}' should be an option and its value, --name value. There are:{}", word,
                            OptionNames(options)));

        // For a string, the value is taken as it is. For other fields it is parsed as JSON, such as a number
        // or true, if it can be.
        const std::string_view name = word.substr(2);
        bool isText = false;
        T::VisitFields(options, [&](std::string_view field, auto& value) {
            isText |= field == name && std::is_same_v<std::remove_cvref_t<decltype(value)>, std::string>;
        });
        const std::optional<Value> value = isText ? std::nullopt : Value::FromJson(words[i + 1]);
        SetOption(options, name, value ? *value : Value(std::string_view(words[i + 1])));
    }
}
