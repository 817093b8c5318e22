// Short names that content and code share, compared as numbers: tags, layers and the names of parameters.
#pragma once

#include "engine/Common.h"

// Returns the id of a named parameter of a renderer, an animator or a sound.
constexpr uint32_t NameId(std::string_view name)
{
    uint32_t hash = 2166136261u;
    for (char letter : name)
        hash = (hash ^ uint8_t(letter)) * 16777619u;
    return hash;
}

// These search a short list of pairs, each of a NameId and a value. FindNamed returns null if there is none.
template <class List>
auto* FindNamed(List& values, uint32_t id)
{
    const auto found = std::ranges::find(values, id, [](auto& entry) { return entry.first; });
    return found == values.end() ? nullptr : &found->second;
}
template <class List, class Value>
void SetNamed(List& values, uint32_t id, const Value& value)
{
    if (auto* known = FindNamed(values, id))
        *known = value;
    else
        values.emplace_back(id, value);
}

// The category of an object. Every object has exactly one; "Untagged" is the default.
class Tag {
public:
    Tag() = default;
    explicit Tag(std::string_view name);

    std::string_view Name() const;
    bool operator==(const Tag&) const = default;

private:
    uint16_t index = 0;
};

// One of 32 groups of colliders. Names get their numbers in the order in which they are first used.
class Layer {
public:
    Layer() = default; // "Default"
    explicit Layer(std::string_view name);

    static Layer At(int index);
    std::string_view Name() const;
    int Index() const { return index; }
    bool operator==(const Layer&) const = default;

private:
    int8_t index = 0;
};

// A set of layers.
struct LayerMask {
    uint32_t bits = 0;

    constexpr LayerMask() = default;
    constexpr explicit LayerMask(uint32_t set) : bits(set) {}
    LayerMask(Layer layer) : bits(1u << layer.Index()) {}

    bool Has(Layer layer) const { return bits >> layer.Index() & 1u; }
    explicit operator bool() const { return bits != 0; }
    bool operator==(const LayerMask&) const = default;
    LayerMask operator|(LayerMask other) const { return LayerMask(bits | other.bits); }
    LayerMask operator&(LayerMask other) const { return LayerMask(bits & other.bits); }
    LayerMask operator~() const { return LayerMask(~bits); }
    LayerMask& operator|=(LayerMask other) { return *this = *this | other; }
    LayerMask& operator&=(LayerMask other) { return *this = *this & other; }
};
inline LayerMask operator|(Layer a, Layer b)
{
    return LayerMask(a) | LayerMask(b);
}

// Which pairs of layers report overlaps to trigger hooks. Queries ignore this table. All pairs are off until
// content or a test switches them on.
class LayerMatrix {
public:
    static void Clear();
    static void Meet(Layer a, Layer b);
    static LayerMask MetBy(Layer layer);
};
