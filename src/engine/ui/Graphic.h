// What a rectangle shows: an image or a text.
#pragma once

#include "engine/ui/UIRect.h"

struct TextLayout;

class Graphic : public Component {
public:
    Color color;
    EntryName<"material"> material; // empty: the default material
    bool isVisible = true;

    // Sets a parameter of the material, such as "_Data", for this graphic only.
    void SetVector(std::string_view property, Vec4 value);
    void SetFloat(std::string_view property, float value) { SetVector(property, Vec4(value)); }
    const Vec4* FindOverride(std::string_view property) const;

    UIRect& Rect() const; // of this object; added if it is missing

    FIELDS(Graphic, color, material, isVisible)

private:
    std::vector<std::pair<uint32_t, Vec4>> overrides;
};

enum class Fill : uint8_t { None, Right, Left, Up, Down, Clockwise, Anticlockwise };
ENUM_NAMES(Fill, None, Right, Left, Up, Down, Clockwise, Anticlockwise)

class Image : public Graphic {
public:
    EntryName<"sprite"> sprite; // empty: plain colour
    Fill fill = Fill::None;     // direction in which it fills up
    float fillAmount = 1.0f;    // 0 to 1
    bool keepsShape = false;    // keeps its aspect ratio, as large as fits
    bool isSliced = false;      // its border isn't scaled; the sprite defines it

    FIELDS_AFTER(Graphic, Image, sprite, fill, fillAmount, keepsShape, isSliced)
};

enum class Align : uint8_t { Left, Middle, Right };
ENUM_NAMES(Align, Left, Middle, Right)
enum class AlignUp : uint8_t { Top, Middle, Bottom };
ENUM_NAMES(AlignUp, Top, Middle, Bottom)

// A text, in which <color=#rrggbb>...</color>, <size=30>...</size> and <b>...</b> format parts. This can be
// switched off, as for names that players give themselves.
class Text : public Graphic {
public:
    std::string text;
    std::string font = "Body"; // or Title
    float fontSize = 32.0f;
    Align align = Align::Middle;
    AlignUp alignUp = AlignUp::Middle;
    float lineHeight = 1.25f;
    bool wraps = true; // into lines as wide as the rectangle
    bool shrinksToFit = false;
    // Font size below which it doesn't shrink: what still doesn't fit is then replaced by dots.
    // 0: nothing is cut off.
    float smallest = 0.0f;
    bool readsTags = true;
    float outline = 0.0f; // width
    Color outlineColor{0.18f, 0.12f, 0.20f};
    Vec2 shadow{0.0f}; // offset; none at 0
    Color shadowColor{0.0f, 0.0f, 0.0f, 0.35f};

    float PreferredWidth() const;  // of its longest line, unwrapped
    float PreferredHeight() const; // at the rectangle's width

    FIELDS_AFTER(Graphic, Text, text, font, fontSize, align, alignUp, lineHeight, wraps, shrinksToFit,
                 smallest, readsTags, outline, outlineColor, shadow, shadowColor)

    const TextLayout& GetLayout() const; // the layout for its current rectangle, cached

private:
    // The values for which the cached layout was made.
    struct LayoutInputs {
        std::string text, font;
        Vec2 room{0.0f};
        float size = 0.0f, smallest = 0.0f, lineHeight = 0.0f;
        bool wraps = true, shrinks = false, readsTags = true;
    };
    mutable std::shared_ptr<const TextLayout> cachedLayout;
    mutable LayoutInputs cachedFor;

    friend class Painter;
    mutable float drawnScale = 0.0f; // scale at which it was last drawn
};
