// A string that holds the name of a content entry: `EntryName<"sprite"> portrait`. The content builder
// reports names for which there is no entry.
#pragma once

#include "engine/Common.h"

template <size_t Length>
struct KindOfEntry {
    constexpr KindOfEntry(const char (&text)[Length]) { std::copy_n(text, Length, letters); }
    char letters[Length];
};

template <KindOfEntry kind>
class EntryName : public std::string {
public:
    using std::string::string;
    using std::string::operator=;
    EntryName() = default;
    EntryName(std::string name) : std::string(std::move(name)) {}
};

// The kind of the entries that a field of this type names; empty if it names none.
template <class T>
constexpr std::string_view NamedKind;
template <KindOfEntry kind>
constexpr std::string_view NamedKind<EntryName<kind>> = kind.letters;
template <class T>
constexpr std::string_view NamedKind<std::vector<T>> = NamedKind<T>;
template <class T, size_t Size>
constexpr std::string_view NamedKind<std::array<T, Size>> = NamedKind<T>;
