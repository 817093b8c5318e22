// Arranges an object's children in a row, a column or a grid. Once a frame it checks whether their sizes or
// their order have changed, and only then moves them. So children can be animated in between.
#pragma once

#include "engine/ui/Graphic.h"

enum class Flow : uint8_t { Row, Column, Grid };
ENUM_NAMES(Flow, Row, Column, Grid)

class Layout : public Component {
public:
    Flow flow = Flow::Column;
    int columns = 1; // of a grid, which is filled from its upper left
    Vec2 spacing{0.0f};
    Vec4 padding{0.0f}; // left, bottom, right, top
    Align align = Align::Middle;
    AlignUp alignUp = AlignUp::Middle;
    bool fits = false;      // its own size follows that of the children, along the flow
    bool stretches = false; // children are stretched across the flow

    void Rebuild(); // at once, for callers that read positions in the same frame
    void OnEnabled() override { seen = 0; }
    void OnLateFrame() override;

    FIELDS(Layout, flow, columns, spacing, padding, align, alignUp, fits, stretches)

private:
    struct Item {
        UIRect* rect;
        float share;
        Vec2 size;
    };
    std::vector<Item> Items() const;
    uint64_t Signature() const;

    uint64_t seen = 0;
};

// Settings of a child for the Layout of its parent.
class LayoutItem : public Component {
public:
    bool isIgnored = false; // the layout doesn't move it
    float share = 0.0f;     // weight for distributing the room that is left along the flow

    FIELDS(LayoutItem, isIgnored, share)
};

// Fits the rectangle's width to the Text on the same object. With `lowest`, also its height.
class FitText : public Component {
public:
    Vec2 room{0.0f};     // added to the text's width and height
    float widest = 0.0f; // maximum, from which the text wraps or shrinks; 0: none
    float narrowest = 0.0f;
    float lowest = 0.0f; // minimum height, for texts with several lines; 0: the height isn't changed

    void Fit();
    void OnEnabled() override { Fit(); }
    void OnFrame() override;

    FIELDS(FitText, room, widest, narrowest, lowest)

private:
    std::string fitted;
};
