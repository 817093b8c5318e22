// Puts an object's children in a row, a column or a grid. It looks once a frame whether anything has changed
// its size or its place in the line; in between, children may move as they like.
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
    bool fits = false;      // grows and shrinks with what is in it, along the line
    bool stretches = false; // children fill its breadth, across the line

    void Rebuild(); // at once, for those who read places in the same frame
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

// What a child says to the layout above it.
class LayoutItem : public Component {
public:
    bool isIgnored = false; // it goes its own ways
    float share = 0.0f;     // of the room that is left along the line

    FIELDS(LayoutItem, isIgnored, share)
};

// A rectangle as large as the text beside it, and so much more.
class FitText : public Component {
public:
    Vec2 room{0.0f};     // around the text
    float widest = 0.0f; // then it wraps, or shrinks; 0: as wide as it likes
    float narrowest = 0.0f;
    bool isHighToo = false; // follows the number of lines

    void Fit();
    void OnEnabled() override { Fit(); }
    void OnFrame() override;

    FIELDS(FitText, room, widest, narrowest, isHighToo)

private:
    std::string fitted;
};
