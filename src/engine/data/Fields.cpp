#include "engine/data/Fields.h"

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

int HexDigit(char c)
{
    if (c >= '0' && c <= '9')
        return c - '0';
    if (c >= 'a' && c <= 'f')
        return c - 'a' + 10;
    return c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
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
        int high = HexDigit(text[1 + 2 * i]), low = HexDigit(text[2 + 2 * i]);
        if (high < 0 || low < 0)
            return false;
        parts[i] = float(high * 16 + low) / 255.0f;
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
