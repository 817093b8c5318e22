// Encodes and decodes messages in the format of Protocol Buffers, by their lists of fields. Fields with
// default values aren't written, lists of numbers are packed, and the reader skips fields that it doesn't
// know or whose wire type is unexpected.
//
// Only MessageDescription.h includes this. All other code uses MessageKind.
#pragma once

#include "protocol/messages/Message.h"

#include <protozero/pbf_reader.hpp>
#include <protozero/pbf_writer.hpp>

namespace MessageCodec {

// Visits each field with its number: first the struct's own, then those of its base.
template <class Record, class Visit>
void VisitNumbered(Record& record, Visit&& visit)
{
    int number = 1;
    if constexpr (requires { Record::firstField; })
        number = Record::firstField;
    Record::VisitFields(record, [&](std::string_view name, auto& field) { visit(number++, name, field); });
    if constexpr (requires { Record::VisitCarried(record, visit); })
        Record::VisitCarried(record,
                             [&](int own, std::string_view name, auto& field) { visit(own, name, field); });
}

// Sets all fields to 0 or empty. The message's own lists and strings keep their memory for reuse.
template <class T>
void Reset(T& field)
{
    if constexpr (HasFields<T>)
        VisitNumbered(field, [](int, std::string_view, auto& inner) { Reset(inner); });
    else if constexpr (std::is_arithmetic_v<T>)
        field = 0;
    else
        field.clear();
}

using Writer = protozero::pbf_writer;
using Reader = protozero::pbf_reader;
using Wire = protozero::pbf_wire_type;

template <HasFields T>
void Write(std::string& to, const T& record);

inline void Write(std::string& to, int number, int value)
{
    if (value != 0)
        Writer(to).add_int32(uint32_t(number), value);
}
inline void Write(std::string& to, int number, int64_t value)
{
    if (value != 0)
        Writer(to).add_int64(uint32_t(number), value);
}
inline void Write(std::string& to, int number, float value)
{
    if (value != 0)
        Writer(to).add_float(uint32_t(number), value);
}
inline void Write(std::string& to, int number, double value)
{
    if (value != 0)
        Writer(to).add_double(uint32_t(number), value);
}
inline void Write(std::string& to, int number, const std::string& text)
{
    if (!text.empty())
        Writer(to).add_string(uint32_t(number), text);
}
inline void Write(std::string& to, int number, const std::vector<int>& list)
{
    Writer(to).add_packed_int32(uint32_t(number), list.begin(), list.end());
}
inline void Write(std::string& to, int number, const std::vector<int64_t>& list)
{
    Writer(to).add_packed_int64(uint32_t(number), list.begin(), list.end());
}
inline void Write(std::string& to, int number, const std::vector<float>& list)
{
    Writer(to).add_packed_float(uint32_t(number), list.begin(), list.end());
}
template <HasFields T>
void Write(std::string& to, int number, const T& record)
{
    const size_t before = to.size();
    {
        Writer outer(to);
        Writer inner(outer, uint32_t(number)); // adds the length when it is destroyed
        Write(to, record);
    }
    // protozero drops an empty struct, but one that has only default values must be sent too.
    if (to.size() == before)
        Writer(to).add_message(uint32_t(number), std::string());
}
template <HasFields T>
void Write(std::string& to, int number, const Nested<T>& nested)
{
    if (nested)
        Write(to, number, *nested);
}
template <HasFields T>
void Write(std::string& to, int number, const std::vector<T>& list)
{
    for (const T& record : list)
        Write(to, number, record);
}

template <HasFields T>
void Write(std::string& to, const T& record)
{
    VisitNumbered(record, [&](int number, std::string_view, auto& field) { Write(to, number, field); });
}

template <HasFields T>
void Read(Reader from, T& record);

// These read the current field. They return false if its wire type is unexpected.
template <class T>
    requires std::is_arithmetic_v<T>
bool ReadField(Reader& from, T& value)
{
    constexpr Wire expected = std::is_same_v<T, float>    ? Wire::fixed32
                              : std::is_same_v<T, double> ? Wire::fixed64
                                                          : Wire::varint;
    if (from.wire_type() != expected)
        return false;
    if constexpr (std::is_same_v<T, float>)
        value = from.get_float();
    else if constexpr (std::is_same_v<T, double>)
        value = from.get_double();
    else if constexpr (std::is_same_v<T, int>)
        value = from.get_int32();
    else
        value = from.get_int64();
    return true;
}
inline bool ReadField(Reader& from, std::string& text)
{
    if (from.wire_type() != Wire::length_delimited)
        return false;
    protozero::data_view bytes = from.get_view();
    text.assign(bytes.data(), bytes.size());
    return true;
}
template <HasFields T>
bool ReadField(Reader& from, Nested<T>& nested)
{
    if (from.wire_type() != Wire::length_delimited)
        return false;
    Read(from.get_message(), nested.Edit());
    return true;
}
template <class T>
bool ReadField(Reader& from, std::vector<T>& list)
{
    if constexpr (HasFields<T>) {
        if (from.wire_type() != Wire::length_delimited)
            return false;
        Read(from.get_message(), list.emplace_back());
    } else if (from.wire_type() == Wire::length_delimited) {
        auto append = [&](auto packed) { list.insert(list.end(), packed.begin(), packed.end()); };
        if constexpr (std::is_same_v<T, float>)
            append(from.get_packed_float());
        else if constexpr (std::is_same_v<T, int>)
            append(from.get_packed_int32());
        else
            append(from.get_packed_int64());
    } else { // one entry of a list that isn't packed
        T entry{};
        if (!ReadField(from, entry))
            return false;
        list.push_back(entry);
    }
    return true;
}

template <HasFields T>
void Read(Reader from, T& record)
{
    while (from.next()) {
        bool isTaken = false;
        VisitNumbered(record, [&](int number, std::string_view, auto& field) {
            if (!isTaken && number == int(from.tag()))
                isTaken = ReadField(from, field);
        });
        if (!isTaken)
            from.skip();
    }
}

// Formats a message for the log, without keys and passwords.
template <HasFields T>
std::string Dump(const T& record);

template <class T>
std::string DumpField(const T& field)
{
    if constexpr (HasFields<T>)
        return Dump(field);
    else if constexpr (std::is_integral_v<T>)
        return std::to_string(field); // all digits: JSON would round long ids
    else
        return WriteValue(field).ToJson();
}
template <class T>
std::string DumpField(const Nested<T>& nested)
{
    return nested ? Dump(*nested) : "none";
}
template <class T>
std::string DumpField(const std::vector<T>& list)
{
    std::string text;
    for (const T& entry : list)
        text += (text.empty() ? "" : ", ") + DumpField(entry);
    return "[" + text + "]";
}

template <HasFields T>
std::string Dump(const T& record)
{
    std::string text;
    VisitNumbered(record, [&](int, std::string_view name, auto& field) {
        bool isSecret = name == "Key" || name == "Password";
        text +=
            fmt::format("{}{}: {}", text.empty() ? "" : ", ", name, isSecret ? "(hidden)" : DumpField(field));
    });
    return "{" + text + "}";
}

} // namespace MessageCodec
