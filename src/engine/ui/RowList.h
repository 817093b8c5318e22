// A long list in a scroll view, on whose content it is placed. Only the visible rows exist, and those next to
// the keyboard focus. Rows that scroll out of sight are reused for new ones, so the length of the list
// doesn't matter.
//
//     RowList row=FriendRow height=120 spacing=12
#pragma once

#include "engine/ui/ScrollView.h"

class RowList : public Component {
public:
    TemplateRef row;
    float height = 100.0f; // of a row; its width is that of the column
    float spacing = 0.0f;
    int columns = 1;

    // Called for each row that becomes visible, and by Show for those that are already.
    using Fill = std::function<void(GameObject& row, int index)>;
    void Show(int count, Fill fill);
    void Refresh(); // calls Fill again for the existing rows
    // Call this before Show when the entry at this index was removed. The focus then stays on the
    // entry that it was on.
    void RemoveEntry(int index);
    int Count() const { return count; }

    GameObject* FindRow(int index) const; // null while it isn't visible

    void OnFrame() override { Place(); }

    FIELDS(RowList, row, height, spacing, columns)

private:
    struct Row {
        Ref<GameObject> object;
        int index; // -1: free for reuse
    };
    void Place();
    int FindFocus() const; // the row with the keyboard focus, or -1
    void PutRow(Row& made, int index);

    std::vector<Row> rows;
    Fill fillRow;
    int count = 0;
};
