// Fingers on widgets. The device tells of fingers (a mouse is one), and so do tests and whoever turns keys
// into fingers. Each finger belongs to the widget that it pressed, wherever it goes, until it is lifted.
//
// A thumb needs 9 mm. A Control that is smaller answers beside its picture too, where nothing else is
// pressed.
//
// Places are pixels from the lower left corner.
#pragma once

#include "engine/ui/UIRect.h"

struct Touch {
    int finger = 0;
    Vec2 position{0.0f};
    Vec2 start{0.0f};
    Vec2 moved{0.0f};       // since it was last told
    bool isUnheard = false; // it came while nobody listened
};

// A widget under fingers; derive from it. A plain one keeps touches from what lies behind.
class Touchable : public Component {
public:
    bool isTouchable = true;

    virtual void OnTouchDown(const Touch&) {}
    virtual void OnTouchDrag(const Touch&) {}
    virtual void OnTouchUp(const Touch&) {}                              // wherever it is lifted
    virtual void OnTouchCancel(const Touch& touch) { OnTouchUp(touch); } // taken away, not lifted
    virtual void OnTouchClick(const Touch&) {} // lifted over the widget that it pressed; after OnTouchUp
    // A finger comes over this widget or leaves it, whichever widget it pressed.
    virtual void OnTouchEnter(const Touch&) {}
    virtual void OnTouchLeave(const Touch&) {}

    // A finger that pressed a widget inside this one is dragged. True takes it over: that widget hears of its
    // lifting, but of no click.
    virtual bool TakesDrag(const Touch&) { return false; }
    virtual bool KeepsDrag() const { return false; } // nobody above may take its fingers
    virtual bool TakesHeld() const { return false; } // also a finger that came while nothing was heard

    // A mouse's wheel was turned over it or what lies in it. False leaves it to those above.
    virtual bool TakesWheel(float /*notchesUp*/) { return false; }

    std::vector<std::function<void()>> onClick;     // others who want to hear of clicks
    virtual bool CanAnswer() const { return true; } // no: nobody else hears of its clicks

    FIELDS(Touchable, isTouchable)
};

class Touches : public Service {
public:
    static constexpr float Thumb = 145.0f; // 9 mm, in units of a canvas

    explicit Touches(World& world);

    // Told to the widgets at the next frame's input stage, in order.
    void Down(int finger, Vec2 position);
    void Move(int finger, Vec2 position);
    void Up(int finger, Vec2 position);
    void Wheel(Vec2 position, float notchesUp); // at once
    void CancelAll(); // the app lost its window: all fingers are taken away, nothing is clicked

    double restsUntil = 0.0; // in real time: widgets hear nothing of new fingers before
    const std::vector<Touch>& Held() const { return held; }
    Touchable* FindAt(Vec2 position) const; // the foremost one, or the nearest within a thumb's reach

private:
    enum class Kind { Down, Move, Up, Cancel };
    struct Event {
        Kind kind;
        int finger;
        Vec2 position;
    };
    struct Owner {
        Ref<Touchable> pressed, over;
        bool wasAway; // the pressed one was hidden a frame ago
    };

    bool Hears() const;
    void HandOver(size_t index, Touchable& pressed);
    void RemindWidgets();
    void Tell(const Event& event);
    void Hover(size_t index, Touchable* now);

    std::vector<Event> events;
    std::vector<Touch> held;
    std::vector<Owner> owners; // of `held`, by place
};
