// A long list in a scroll view. Only the rows in sight exist, and those beside the focus of keys: others come
// back at the other end, filled anew, so a thousand scroll like ten. It stands on the scroll view's content.
//
//     RowList row=FriendRow height=120 spacing=12
#pragma once

#include "engine/ui/ScrollView.h"

class RowList : public Component {
public:
    TemplateRef row;
    float height = 100.0f; // of a row, whose template stretches across
    float spacing = 0.0f;
    int columns = 1;

    // Called for each row that comes into sight, and for those in sight when all are shown anew.
    using Fill = std::function<void(GameObject& row, int index)>;
    void Show(int count, Fill fill);
    void Refresh(); // fills the rows in sight again
    // Who stands there goes: tell so before all are shown without him, and keys stay with whom they were on.
    void Leave(int index);
    int Count() const { return count; }

    GameObject* FindRow(int index) const; // none while it is out of sight

    void OnFrame() override { Place(); }

    FIELDS(RowList, row, height, spacing, columns)

private:
    struct Row {
        Ref<GameObject> object;
        int index; // -1: waits for its next use
    };
    void Place();
    int FindFocus() const; // of keys; -1: it is elsewhere
    void PutRow(Row& made, int index);

    std::vector<Row> rows;
    Fill fillRow;
    int count = 0;
};
