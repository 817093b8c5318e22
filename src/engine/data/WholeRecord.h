// Whether FIELDS names every member of a plain record. One that it leaves out would never be stored or set,
// and nobody would notice: so whoever stores records asks.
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
extern Record neverMade; // there is nothing to read in it, only fields to count

} // namespace detail

template <HasFields Record>
constexpr bool NamesAllMembers()
{
    int named = 0;
    Record::VisitFields(detail::neverMade<Record>, [&](std::string_view, auto&) { ++named; });
    return named == detail::MemberCount<Record>();
}
