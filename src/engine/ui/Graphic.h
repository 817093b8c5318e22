// What a rectangle shows: a picture or a text.
#pragma once

#include "engine/ui/UIRect.h"

struct TextLayout;

class Graphic : public Component {
public:
    Color color;
    EntryName<"material"> material; // an own look, by name in content
    bool isVisible = true;

    // Values for this one only, "_Data".
    void SetVector(std::string_view property, Vec4 value);
    void SetFloat(std::string_view property, float value) { SetVector(property, Vec4(value)); }
    const Vec4* FindOwn(std::string_view property) const;

    UIRect& Rect() const; // of this object; made when missing

    FIELDS(Graphic, color, material, isVisible)

private:
    std::vector<std::pair<uint32_t, Vec4>> own;
};

enum class Fill : uint8_t { None, Right, Left, Up, Down, Clockwise, Anticlockwise };
ENUM_NAMES(Fill, None, Right, Left, Up, Down, Clockwise, Anticlockwise)

class Image : public Graphic {
public:
    EntryName<"sprite"> sprite; // empty: plain colour
    Fill fill = Fill::None;     // which way it fills up
    float fillAmount = 1.0f;    // 0 to 1
    bool keepsShape = false;    // as large as fits, undistorted
    bool isSliced = false;      // its border keeps its width, as the sprite says

    FIELDS_AFTER(Graphic, Image, sprite, fill, fillAmount, keepsShape, isSliced)
};

enum class Align : uint8_t { Left, Middle, Right };
ENUM_NAMES(Align, Left, Middle, Right)
enum class AlignUp : uint8_t { Top, Middle, Bottom };
ENUM_NAMES(AlignUp, Top, Middle, Bottom)

// Chinese and Latin text. <color=#rrggbb>...</color>, <size=30>...</size> and <b>...</b> change parts of it,
// unless that is switched off, as for names that players give themselves.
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
    float smallest = 0.0f; // it shrinks no further: what doesn't fit then is cut off and ends in dots
    bool readsTags = true;
    float outline = 0.0f; // width
    Color outlineColor{0.18f, 0.12f, 0.20f};
    Vec2 shadow{0.0f}; // offset; none at 0
    Color shadowColor{0.0f, 0.0f, 0.0f, 0.35f};

    float PreferredWidth() const;  // of its longest line, unwrapped
    float PreferredHeight() const; // at the rectangle's width

    FIELDS_AFTER(Graphic, Text, text, font, fontSize, align, alignUp, lineHeight, wraps, shrinksToFit,
                 smallest, readsTags, outline, outlineColor, shadow, shadowColor)

    const TextLayout& Laid() const; // as it fits its rectangle now; remembered

private:
    // What the layout was made for.
    struct Wording {
        std::string text, font;
        Vec2 room{0.0f};
        float size = 0.0f, smallest = 0.0f, lineHeight = 0.0f;
        bool wraps = true, shrinks = false, readsTags = true;
    };
    mutable std::shared_ptr<const TextLayout> laid;
    mutable Wording laidFor;

    friend class Painter;
    mutable float drawnScale = 0.0f; // when it was last drawn
};
