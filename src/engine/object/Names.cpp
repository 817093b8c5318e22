#include "engine/object/Names.h"

#include "engine/data/Log.h"

#include <deque>

namespace {

struct NameTable {
    std::deque<std::string> names;

    size_t IndexOf(std::string_view name)
    {
        for (size_t i = 0; i < names.size(); ++i)
            if (names[i] == name)
                return i;
        names.emplace_back(name);
        return names.size() - 1;
    }
};

NameTable& Tags()
{
    static NameTable table{{"Untagged"}};
    return table;
}

NameTable& LayerNames()
{
    static NameTable table{{"Default"}};
    return table;
}

std::array<LayerMask, 32> matrix;

} // namespace

Tag::Tag(std::string_view name) : index(uint16_t(Tags().IndexOf(name))) {}
std::string_view Tag::Name() const
{
    return Tags().names[index];
}

Layer::Layer(std::string_view name)
{
    size_t found = LayerNames().IndexOf(name);
    if (found < 32) {
        index = int8_t(found);
    } else {
        Log::Error("There are already 32 layers, so {0} counts as the layer Default", name);
        LayerNames().names.pop_back();
    }
}

Layer Layer::At(int index)
{
    Layer layer;
    layer.index = int8_t(std::clamp(index, 0, int(LayerNames().names.size()) - 1));
    return layer;
}

std::string_view Layer::Name() const
{
    return LayerNames().names[size_t(index)];
}

void LayerMatrix::Clear()
{
    matrix.fill(LayerMask());
}

void LayerMatrix::Meet(Layer a, Layer b)
{
    matrix[size_t(a.Index())] |= b;
    matrix[size_t(b.Index())] |= a;
}

LayerMask LayerMatrix::MetBy(Layer layer)
{
    return matrix[size_t(layer.Index())];
}
