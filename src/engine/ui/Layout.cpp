#include "engine/ui/Layout.h"

COMPONENT(Layout)
COMPONENT(LayoutItem)
COMPONENT(FitText)

namespace {

void Mix(uint64_t& hash, uint64_t value)
{
    hash = (hash ^ value) * 0x100000001b3u;
}
void Mix(uint64_t& hash, Vec2 value)
{
    Mix(hash,
        uint64_t(std::lround(value.x * 16.0f)) << 32 ^ uint64_t(uint32_t(std::lround(value.y * 16.0f))));
}

} // namespace

std::vector<Layout::Item> Layout::Items() const
{
    std::vector<Item> items;
    for (int i = 0; i < gameObject().ChildCount(); ++i) {
        const GameObject& child = gameObject().Child(i);
        UIRect* rect = child.Get<UIRect>();
        const LayoutItem* item = child.Get<LayoutItem>();
        if (!rect || !child.IsSelfActive() || (item && item->isIgnored))
            continue;
        bool isStretched = rect->anchorMin != rect->anchorMax;
        items.push_back({rect, item ? item->share : 0.0f, isStretched ? rect->Size() : rect->size});
    }
    return items;
}

uint64_t Layout::Signature() const
{
    uint64_t hash = 0xcbf29ce484222325u;
    if (const UIRect* own = Get<UIRect>())
        Mix(hash, own->Size());
    Mix(hash, spacing);
    Mix(hash, Vec2(padding.x, padding.y));
    Mix(hash, Vec2(padding.z, padding.w));
    for (const Item& item : Items()) {
        Mix(hash, reinterpret_cast<uintptr_t>(item.rect));
        Mix(hash, item.size);
    }
    return hash | 1u;
}

void Layout::OnLateFrame()
{
    if (Signature() != seen)
        Rebuild();
}

void Layout::Rebuild()
{
    UIRect* own = Get<UIRect>();
    if (!own)
        return;
    std::vector<Item> items = Items();
    const int along = flow == Flow::Column ? 1 : 0, across = 1 - along;
    const int perLine = flow == Flow::Grid ? std::max(columns, 1) : std::max(int(items.size()), 1);
    const int lines = (int(items.size()) + perLine - 1) / perLine;
    const Vec2 around(padding.x + padding.z, padding.y + padding.w);

    // All cells of a grid have the size of its first child.
    Vec2 cell = items.empty() ? Vec2(0.0f) : items[0].size;
    Vec2 needed(0.0f);
    float shares = 0.0f;
    if (flow == Flow::Grid) {
        needed = cell * Vec2(float(std::min(perLine, int(items.size()))), float(lines)) +
                 spacing * glm::max(Vec2(float(perLine), float(lines)) - 1.0f, Vec2(0.0f));
    } else {
        for (const Item& item : items) {
            needed[along] += item.size[along] + (&item == &items[0] ? 0.0f : spacing[along]);
            needed[across] = std::max(needed[across], item.size[across]);
            shares += item.share;
        }
    }
    if (fits && own->anchorMin[along] == own->anchorMax[along])
        own->size[along] = needed[along] + around[along];
    if (fits && flow == Flow::Grid && own->anchorMin.y == own->anchorMax.y)
        own->size.y = needed.y + around.y;

    // Positions are measured from the upper left corner, y down.
    const Vec2 room = own->Size() - around;
    const float left = shares > 0.0f ? std::max(room[along] - needed[along], 0.0f) : 0.0f;
    if (left > 0.0f)
        needed[along] = room[along];
    const Vec2 aligned(align == Align::Left    ? 0.0f
                       : align == Align::Right ? room.x - needed.x
                                               : (room.x - needed.x) * 0.5f,
                       alignUp == AlignUp::Top      ? 0.0f
                       : alignUp == AlignUp::Bottom ? room.y - needed.y
                                                    : (room.y - needed.y) * 0.5f);
    Vec2 at = Vec2(padding.x, padding.w) + aligned;
    for (size_t i = 0; i < items.size(); ++i) {
        Item& item = items[i];
        Vec2 corner = at;
        if (flow == Flow::Grid) {
            corner += (cell + spacing) * Vec2(float(int(i) % perLine), float(int(i) / perLine));
        } else {
            if (left > 0.0f)
                item.size[along] += left * item.share / shares;
            if (stretches) {
                item.size[across] = room[across];
                corner[across] = across == 0 ? padding.x : padding.w;
            } else {
                int side = across == 0 ? int(align) : int(alignUp); // both enums begin with left or top
                corner[across] += (needed[across] - item.size[across]) * 0.5f * float(side);
            }
            at[along] += item.size[along] + spacing[along];
        }
        UIRect& rect = *item.rect;
        rect.anchorMin = rect.anchorMax = {0.0f, 1.0f};
        rect.size = item.size;
        rect.position = {corner.x + item.size.x * rect.pivot.x,
                         -corner.y - item.size.y * (1.0f - rect.pivot.y)};
    }
    seen = Signature();
}

void FitText::OnFrame()
{
    if (const Text* text = Get<Text>(); text && text->text != fitted)
        Fit();
}

void FitText::Fit()
{
    Text* text = Get<Text>();
    if (!text)
        return;
    fitted = text->text;
    UIRect& rect = text->Rect();
    float width = std::max(text->PreferredWidth() * 1.002f, narrowest);
    rect.size.x = (widest > 0.0f ? std::min(width, widest) : width) + room.x;
    if (lowest > 0.0f)
        rect.size.y = std::max(text->PreferredHeight() + room.y, lowest);
}
