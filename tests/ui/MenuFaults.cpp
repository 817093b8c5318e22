#include "tests/ui/MenuFaults.h"

#include "engine/device/Screen.h"
#include "engine/render/Sprites.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Clip.h"
#include "engine/ui/Control.h"
#include "engine/ui/Selection.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextLayout.h"
#include "ui/widgets/PageView.h"
#include "ui/widgets/UISliderButton.h"

#include <map>

namespace {

// In canvas units. The screen is 1080 units high: about 67 mm on a phone.
constexpr float SmallestLetter = 30.0f;
constexpr float Rounding = 0.01f; // tolerance for the conversion to canvas units
constexpr float Contrast = 4.5f;

struct Element {
    const GameObject* object;
    Area area; // in canvas units, from the screen's lower left corner
    const Text* text = nullptr;
    const Control* control = nullptr;
    const Image* image = nullptr;
    bool isClipped = false;    // in a scrolling area, so it may be cut off
    bool isPlainTouch = false; // reacts to touches, but isn't a Control
};

bool Overlap(const Area& a, const Area& b, float slack)
{
    return a.low.x + slack < b.high.x && b.low.x + slack < a.high.x && a.low.y + slack < b.high.y &&
           b.low.y + slack < a.high.y;
}

bool Contains(const Area& around, const Area& inner, float slack)
{
    return inner.low.x >= around.low.x - slack && inner.high.x <= around.high.x + slack &&
           inner.low.y >= around.low.y - slack && inner.high.y <= around.high.y + slack;
}

std::string PathOf(const GameObject& object, const GameObject& menu)
{
    std::string path = object.Name();
    for (const GameObject* at = object.Parent(); at && at != &menu; at = at->Parent())
        path = at->Name() + "/" + path;
    return path;
}

Area OnCanvas(const UIRect& rect, Area local)
{
    float unit = rect.GetCanvas()->PixelsPerUnit();
    Vec2 a = rect.LocalToScreen(local.low) / unit, b = rect.LocalToScreen(local.high) / unit;
    return {glm::min(a, b), glm::max(a, b)};
}

// Returns the area that the text itself covers within its rectangle.
Area TextAreaOf(const Text& text, const UIRect& rect)
{
    Area room = rect.LocalArea();
    Vec2 size = text.GetLayout().size;
    float left = text.align == Align::Left    ? room.low.x
                 : text.align == Align::Right ? room.high.x - size.x
                                              : room.Middle().x - size.x * 0.5f;
    float low = text.alignUp == AlignUp::Top      ? room.high.y - size.y
                : text.alignUp == AlignUp::Bottom ? room.low.y
                                                  : room.Middle().y - size.y * 0.5f;
    return {{left, low}, Vec2(left, low) + size};
}

void Collect(const GameObject& at, bool isClipped, std::vector<Element>& elements)
{
    if (!at.IsActive())
        return;
    if (const auto* group = at.Get<CanvasGroup>(); group && group->alpha <= 0.01f)
        return;
    if (const auto* canvas = at.Get<Canvas>(); canvas && !canvas->IsEnabled())
        return;
    isClipped = isClipped || at.Get<Clip>();
    if (const UIRect* rect = at.Get<UIRect>()) {
        const Image* image = at.Get<Image>();
        if (image && image->IsEnabled() && image->isVisible && image->color.a > 0.01f)
            elements.push_back({&at, OnCanvas(*rect, rect->LocalArea()), nullptr, nullptr, image, isClipped});
        const Text* text = at.Get<Text>();
        if (text && text->IsEnabled() && text->isVisible && text->color.a > 0.01f && !text->text.empty())
            elements.push_back(
                {&at, OnCanvas(*rect, TextAreaOf(*text, *rect)), text, nullptr, nullptr, isClipped});
        const Control* control = at.Get<Control>();
        if (control && control->IsEnabled() && control->isTouchable)
            elements.push_back(
                {&at, OnCanvas(*rect, rect->LocalArea()), nullptr, control, nullptr, isClipped});
        // The dots below pages may be small, as players can also swipe the pages.
        const Touchable* touched = control || at.Get<UIActiveBtn>() ? nullptr : at.Get<Touchable>();
        if (touched && touched->IsEnabled() && touched->isTouchable)
            elements.push_back(
                {&at, OnCanvas(*rect, rect->LocalArea()), nullptr, nullptr, nullptr, isClipped, true});
    }
    for (int i = 0; i < at.ChildCount(); ++i)
        Collect(at.Child(i), isClipped, elements);
}

// Returns the width or height (`axis`) of the area in which a touch hits the control. A small control also
// reacts to touches beside it, up to the middle between it and its neighbour.
float RoomForThumb(const std::vector<Element>& elements, const Element& one, const GameObject& part, int axis,
                   Vec2 screen)
{
    auto margin = [&](const Element& touched, int way) {
        return touched.control ? std::max(WidgetSnapshot::Thumb - touched.area.Size()[way], 0.0f) * 0.5f
                               : 0.0f;
    };
    auto limitToScreen = [&](float gap) {
        return one.isClipped ? margin(one, axis) : std::min(margin(one, axis), std::max(gap, 0.0f));
    };
    const float untilLow = limitToScreen(one.area.low[axis]);
    const float untilHigh = limitToScreen(screen[axis] - one.area.high[axis]);
    float below = untilLow, above = untilHigh;
    for (const Element& other : elements) {
        int across = 1 - axis;
        if (other.isPlainTouch && Contains(other.area, one.area, 0.0f)) { // covers everything drawn before it
            if (&other > &one)
                return WidgetSnapshot::Thumb;
            below = untilLow;
            above = untilHigh;
        }
        if (!other.control || !other.object->IsUnder(part) || other.isClipped != one.isClipped ||
            other.object->IsUnder(*one.object) || one.object->IsUnder(*other.object) ||
            other.area.low[across] >= one.area.high[across] ||
            other.area.high[across] <= one.area.low[across])
            continue;
        auto share = [&](float gap) { return std::max(gap - margin(other, axis), gap * 0.5f); };
        if (float gap = one.area.low[axis] - other.area.high[axis]; gap >= 0.0f)
            below = std::min(below, share(gap));
        if (float gap = other.area.low[axis] - one.area.high[axis]; gap >= 0.0f)
            above = std::min(above, share(gap));
    }
    return one.area.Size()[axis] + below + above;
}

float Brightness(Color colour)
{
    auto linear = [](float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); };
    return 0.2126f * linear(colour.r) + 0.7152f * linear(colour.g) + 0.0722f * linear(colour.b);
}

float ContrastOf(Color a, Color b)
{
    float one = Brightness(a), other = Brightness(b);
    return (std::max(one, other) + 0.05f) / (std::min(one, other) + 0.05f);
}

// Returns the colour in the middle of a picture, where text is placed.
Color MiddleColour(const std::string& sprite)
{
    static std::map<std::string, Color> known;
    auto [found, isNew] = known.try_emplace(sprite, Color());
    if (isNew && !sprite.empty()) {
        if (std::optional<Picture> picture = Sprites::Pixels(sprite)) {
            const uint8_t* pixel = picture->At(picture->width / 2, picture->height / 2);
            found->second = {float(pixel[0]) / 255.0f, float(pixel[1]) / 255.0f, float(pixel[2]) / 255.0f,
                             float(pixel[3]) / 255.0f};
        }
    }
    return found->second;
}

Color ColourBehind(const std::vector<Element>& elements, size_t text)
{
    Color colour{0.0f, 0.0f, 0.0f};
    for (size_t i = 0; i < text; ++i) {
        const Image* image = elements[i].image;
        // Scrolled pictures aren't the background of text that doesn't scroll.
        if (!image || (elements[i].isClipped && !elements[text].isClipped) ||
            !Contains(elements[i].area, {elements[text].area.Middle(), elements[text].area.Middle()}, 0.0f))
            continue;
        Color middle = MiddleColour(image->sprite);
        float alpha = image->color.a * middle.a;
        colour = {glm::mix(colour.r, image->color.r * middle.r, alpha),
                  glm::mix(colour.g, image->color.g * middle.g, alpha),
                  glm::mix(colour.b, image->color.b * middle.b, alpha)};
    }
    return colour;
}

// Whether something in front of the element blocks all touches, such as the dark layer behind a dialog. Then
// it is no fault if the element is covered.
bool IsBlocked(const std::vector<Element>& elements, const Element& one)
{
    return std::any_of(elements.begin() + (&one - elements.data()), elements.end(),
                       [&](const Element& later) {
                           return later.isPlainTouch && !later.object->IsUnder(*one.object) &&
                                  Contains(later.area, one.area, 0.0f);
                       });
}

// Whether the control uses this direction itself: left and right change a slider's value.
bool UsesItself(const Control& control, Way way)
{
    const bool isSlider =
        dynamic_cast<const Slider*>(&control) || dynamic_cast<const UISliderButton*>(&control);
    return isSlider && (way == Way::Left || way == Way::Right);
}

// Reports the controls that can't be reached with the arrow keys, starting from the first one.
void FindUnreachable(GameObject& menu, const std::vector<Element>& elements,
                     const std::function<void(const Element&, std::string)>& report)
{
    World::Current().Get<Selection>().NavigateIn(&menu);
    std::vector<const Control*> reached;
    for (const Element& each : elements) {
        if (each.control && each.control->navigation != Navigation::None && each.control->IsUsable()) {
            reached.push_back(each.control);
            break;
        }
    }
    for (size_t i = 0; i < reached.size(); ++i)
        for (Way way : {Way::Left, Way::Up, Way::Right, Way::Down})
            if (const Control* next = UsesItself(*reached[i], way) ? nullptr : reached[i]->FindNext(way);
                next && std::find(reached.begin(), reached.end(), next) == reached.end())
                reached.push_back(next);
    for (const Element& each : elements)
        if (each.control && each.control->navigation != Navigation::None && each.control->IsUsable() &&
            std::find(reached.begin(), reached.end(), each.control) == reached.end() &&
            !IsBlocked(elements, each))
            report(each, "can't be reached by keys");
}

bool IsScrolledAway(const Element& one)
{
    const Clip* clip = one.isClipped ? one.object->GetInParents<Clip>() : nullptr;
    const UIRect* rect = clip ? clip->Get<UIRect>() : nullptr;
    return rect && !Overlap(OnCanvas(*rect, rect->LocalArea()), one.area, 0.0f);
}

// Returns the faults of the whole menu, or only those of `part` if it isn't null.
std::vector<std::string> FaultsIn(GameObject& menu, const GameObject* part)
{
    std::vector<Element> elements;
    Collect(menu, false, elements);
    std::vector<std::string> faults;
    auto report = [&](const Element& what, std::string fault) {
        faults.push_back(fmt::format("{} {}", PathOf(*what.object, menu), fault));
    };

    const Screen& screen = World::Current().Get<Screen>();
    float unit = menu.Get<UIRect>()->GetCanvas()->PixelsPerUnit();
    Vec4 free = screen.SafeArea() / unit;
    Area safe{{free.x, free.y}, {free.z, free.w}};

    for (size_t i = 0; i < elements.size(); ++i) {
        const Element& one = elements[i];
        if (one.image || (part && one.object != part && !one.object->IsUnder(*part)))
            continue;
        if (one.control || one.isPlainTouch) {
            const Vec2 screenSize = screen.Size() / unit;
            Vec2 room(RoomForThumb(elements, one, part ? *part : menu, 0, screenSize),
                      RoomForThumb(elements, one, part ? *part : menu, 1, screenSize));
            if (std::min(room.x, room.y) < WidgetSnapshot::Thumb - Rounding)
                report(one, fmt::format("is too small for a thumb: {:.0f} by {:.0f}", room.x, room.y));
        }
        if (one.isPlainTouch)
            continue;
        if (!one.isClipped && !Contains(safe, one.area, 1.0f))
            report(one, "lies outside the safe area");
        if (one.text) {
            const UIRect& rect = *one.object->Get<UIRect>();
            if (!Contains(OnCanvas(rect, rect.LocalArea()), one.area, 6.0f))
                report(one, fmt::format("is cut off: \"{}\"", one.text->text));
            float smallest = 1000.0f;
            for (const TextLayout::Letter& letter : one.text->GetLayout().letters)
                smallest = std::min(smallest, letter.size);
            if (smallest * rect.gameObject().Scale().x < SmallestLetter)
                report(one, fmt::format("is too small to read: {:.0f}, \"{}\"", smallest, one.text->text));
            const Color behind =
                one.text->outline >= 3.0f ? one.text->outlineColor : ColourBehind(elements, i);
            float contrast = ContrastOf(one.text->color, behind);
            for (const TextLayout::Letter& letter : one.text->GetLayout().letters)
                if (letter.hasColour)
                    contrast = std::min(contrast, ContrastOf(letter.colour, behind));
            if (contrast < Contrast && !IsScrolledAway(one))
                report(one,
                       fmt::format("has too little contrast: {:.1f} to 1, \"{}\"", contrast, one.text->text));
        }
        for (size_t j = i + 1; !part && j < elements.size(); ++j) {
            const Element& other = elements[j];
            bool isRelated = other.object->IsUnder(*one.object) || one.object->IsUnder(*other.object);
            if (!other.image && !other.isPlainTouch && !isRelated && Overlap(one.area, other.area, 2.0f) &&
                one.isClipped == other.isClipped && !IsScrolledAway(one) && !IsScrolledAway(other) &&
                !IsBlocked(elements, one))
                report(one, fmt::format("lies over {}", PathOf(*other.object, menu)));
        }
    }
    if (!part)
        FindUnreachable(menu, elements, report);
    return faults;
}

void FindHidden(GameObject& at, std::vector<GameObject*>& found)
{
    if (!at.IsSelfActive())
        found.push_back(&at);
    for (int i = 0; i < at.ChildCount(); ++i)
        FindHidden(at.Child(i), found);
}

} // namespace

std::vector<std::string> MenuFaults(GameObject& menu)
{
    return FaultsIn(menu, nullptr);
}

std::vector<std::string> HiddenFaults(GameObject& menu)
{
    std::vector<GameObject*> hidden;
    FindHidden(menu, hidden);
    std::vector<std::string> faults;
    for (GameObject* part : hidden) {
        part->SetActive(true);
        World::Current().Run(1.0 / 60.0);
        if (part->IsActive())
            for (std::string& fault : FaultsIn(menu, part))
                faults.push_back(std::move(fault));
        part->SetActive(false);
    }
    return faults;
}
