#include "engine/data/Fields.h"

#include <charconv>

namespace {

template <class V>
bool ReadNumbers(const Value& from, V& into)
{
    if (!from.Is(Value::Kind::List) || from.Items().size() != size_t(V::length()))
        return false;
    V read;
    for (int i = 0; i < V::length(); ++i) {
        if (!from.Items()[size_t(i)].Is(Value::Kind::Number))
            return false;
        read[i] = float(from.Items()[size_t(i)].number);
    }
    into = read;
    return true;
}

template <class V>
Value WriteNumbers(const V& vector)
{
    Value out = Value::List();
    for (int i = 0; i < V::length(); ++i)
        out.Add(Value(vector[i]));
    return out;
}

} // namespace

bool ReadValue(const Value& from, Vec2& into)
{
    return ReadNumbers(from, into);
}
bool ReadValue(const Value& from, Vec3& into)
{
    // A position may be written with two numbers: z then stays unchanged.
    Vec2 flat;
    if (ReadNumbers(from, flat)) {
        into = {flat.x, flat.y, into.z};
        return true;
    }
    return ReadNumbers(from, into);
}
bool ReadValue(const Value& from, Vec4& into)
{
    return ReadNumbers(from, into);
}

bool ReadValue(const Value& from, Color& into)
{
    if (from.Is(Value::Kind::List)) {
        Vec4 all(0.0f, 0.0f, 0.0f, 1.0f);
        Vec3 opaque;
        if (from.Items().size() == 3 && ReadNumbers(from, opaque))
            all = Vec4(opaque, 1.0f);
        else if (!ReadNumbers(from, all))
            return false;
        into = {all.x, all.y, all.z, all.w};
        return true;
    }
    const std::string& text = from.AsText();
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#')
        return false;
    float parts[4] = {0.0f, 0.0f, 0.0f, 1.0f};
    for (size_t i = 0; i < (text.size() - 1) / 2; ++i) {
        const char *first = &text[1 + 2 * i], *end = first + 2;
        unsigned part = 0;
        if (std::from_chars(first, end, part, 16).ptr != end)
            return false;
        parts[i] = float(part) / 255.0f;
    }
    into = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

Value WriteValue(Vec2 vector)
{
    return WriteNumbers(vector);
}
Value WriteValue(Vec3 vector)
{
    return WriteNumbers(vector);
}
Value WriteValue(Vec4 vector)
{
    return WriteNumbers(vector);
}
Value WriteValue(Color c)
{
    return WriteNumbers(Vec4(c.r, c.g, c.b, c.a));
}
