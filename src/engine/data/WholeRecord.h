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

template <class Record>
extern Record neverMade; // never defined: only its fields are counted

} // namespace detail

template <HasFields Record>
constexpr bool NamesAllMembers()
{
    int named = 0;
    Record::VisitFields(detail::neverMade<Record>, [&](std::string_view, auto&) { ++named; });
    return named == detail::MemberCount<Record>();
}
