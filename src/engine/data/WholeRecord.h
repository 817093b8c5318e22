// Whether FIELDS lists all members of a plain struct. A missing one would silently never be stored or set, so
// code that stores records checks this.
#pragma once

#include "engine/data/Fields.h"

namespace detail {

struct AnyMember {
    template <class T>
    operator T() const;
};

template <class Record, class... Members>
constexpr int MemberCount(Members... members)
{
    if constexpr (requires { Record{members..., AnyMember()}; })
        return MemberCount<Record>(members..., AnyMember());
    else
        return sizeof...(members);
}

// Storage for a record that is never constructed, because only its fields are counted.
template <class Record>
union Unconstructed {
    constexpr Unconstructed() : nothing() {}
    constexpr ~Unconstructed() {}

    char nothing;
    Record record;
};

} // namespace detail

template <HasFields Record>
constexpr bool NamesAllMembers()
{
    int named = 0;
    detail::Unconstructed<Record> storage;
    Record::VisitFields(storage.record, [&](std::string_view, auto&) { ++named; });
    return named == detail::MemberCount<Record>();
}
