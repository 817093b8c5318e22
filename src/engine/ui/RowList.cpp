#include "engine/ui/RowList.h"

#include "engine/ui/Selection.h"

COMPONENT(RowList)

void RowList::Show(int newCount, Fill fill)
{
    count = std::max(newCount, 0);
    fillRow = std::move(fill);
    // Rows keep their index, so that a finger or the keyboard focus stays on them.
    for (Row& made : rows)
        if (made.index >= count)
            made.index = -1;
        else if (made.index >= 0 && made.object)
            PutRow(made, made.index);
    UIRect& own = *Get<UIRect>();
    int lines = (count + std::max(columns, 1) - 1) / std::max(columns, 1);
    own.size.y = lines > 0 ? float(lines) * (height + spacing) - spacing : 0.0f;
    Place();
}

void RowList::RemoveEntry(int index)
{
    if (index >= FindFocus())
        return;
    for (Row& made : rows)
        if (made.index == index)
            made.index = -1;
        else if (made.index > index)
            --made.index;
}

void RowList::Refresh()
{
    for (Row& made : rows)
        if (made.index >= 0 && made.object)
            fillRow(*made.object, made.index);
}

GameObject* RowList::FindRow(int index) const
{
    for (const Row& made : rows)
        if (made.index == index)
            return made.object;
    return nullptr;
}

int RowList::FindFocus() const
{
    const Selection& selection = World::Current().Get<Selection>();
    const GameObject* focus = selection.ShowsFocus() ? selection.Selected() : nullptr;
    for (const Row& made : rows)
        if (focus && made.object && focus->IsUnder(*made.object))
            return made.index;
    return -1;
}

void RowList::PutRow(Row& made, int index)
{
    made.index = index;
    UIRect& rect = *made.object->Get<UIRect>();
    int across = std::max(columns, 1), column = index % across;
    rect.pivot = {0.5f, 1.0f};
    rect.anchorMin = {float(column) / float(across), 1.0f};
    rect.anchorMax = {float(column + 1) / float(across), 1.0f};
    rect.size = {across > 1 ? -spacing : 0.0f, height};
    rect.position = {0.0f, -float(index / across) * (height + spacing)};
    made.object->SetActive(true);
    fillRow(*made.object, index);
}

void RowList::Place()
{
    if (!fillRow || !row)
        return;
    const ScrollView* view = GetInParents<ScrollView>();
    const UIRect* own = Get<UIRect>();
    float offset = 0.0f, window = own->Size().y;
    if (view) {
        offset = (1.0f - view->Position()) * view->ScrollRange();
        window = view->Get<UIRect>()->Size().y;
    }
    const int across = std::max(columns, 1);
    const float pitch = height + spacing;
    int first = std::clamp(int(std::floor(offset / pitch)) * across, 0, count);
    int last = std::clamp((int(std::floor((offset + window) / pitch)) + 1) * across, first, count);

    // The lines next to the focus must exist before they are visible, so that keys can reach them.
    const int focus = FindFocus();
    const int above = focus < 0 ? 0 : std::max(focus - across, 0);
    const int below = focus < 0 ? 0 : std::min(focus + across + 1, count);

    for (Row& made : rows)
        if ((made.index < first || made.index >= last) && (made.index < above || made.index >= below))
            made.index = -1;
    for (const auto& [from, to] : {std::pair{first, last}, {above, below}})
        for (int index = from; index < to; ++index) {
            if (std::any_of(rows.begin(), rows.end(), [=](const Row& made) { return made.index == index; }))
                continue;
            auto spare =
                std::find_if(rows.begin(), rows.end(), [](const Row& made) { return made.index < 0; });
            if (spare == rows.end())
                spare = rows.insert(rows.end(), {row->MakeInactive(&gameObject()), -1});
            PutRow(*spare, index);
        }
    for (Row& made : rows)
        if (made.index < 0 && made.object)
            made.object->SetActive(false);
}
