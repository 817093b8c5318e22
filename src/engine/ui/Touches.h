// Fingers on widgets. The device tells of fingers (a mouse is one), and so do tests and whoever turns keys
// into fingers. Each finger belongs to the widget that it pressed, wherever it goes, until it is lifted.
//
// Who presses twice within a glance means what he saw at first: a press is heard only by what lay there at
// the first one of the last glance. All see the same screen, so it doesn't matter whose that was.
//
// Places are pixels from the lower left corner.
#pragma once

#include "engine/ui/Sight.h"

struct Touch {
    int finger = 0;
    Vec2 position{0.0f};
    Vec2 start{0.0f};
    Vec2 moved{0.0f};       // since it was last told
    bool isUnheard = false; // what lies there has come too late for it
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
    virtual bool TakesHeld() const { return false; } // also a finger that was there before it

    // A mouse's wheel was turned over it or what lies in it. False leaves it to those above.
    virtual bool TakesWheel(float /*notchesUp*/) { return false; }

    std::vector<std::function<void()>> onClick;     // others who want to hear of clicks
    virtual bool CanAnswer() const { return true; } // no: nobody else hears of its clicks

    bool IsShade() const; // it only keeps touches from what lies behind

    FIELDS(Touchable, isTouchable)
};

class Touches : public Service {
public:
    static constexpr float Glance = 0.26f; // seconds

    explicit Touches(World& world);

    // Told to the widgets at the next frame's input stage, in order.
    void Down(int finger, Vec2 position);
    void Move(int finger, Vec2 position);
    void Up(int finger, Vec2 position);
    void Cancel(int finger, Vec2 position);     // taken away, not lifted
    void Wheel(Vec2 position, float notchesUp); // at once
    void CancelAll(); // the app lost its window: all fingers are taken away, nothing is clicked

    const KeptVector<Touch>& Held() const { return held; }
    Touchable* FindAt(Vec2 position) const;
    // The screen has changed within a glance of a press: what is pressed now means what was there.
    bool IsFresh() const;
    Touchable* FindMeant(Vec2 position) const;   // by a press there now; none: it is a second one
    bool IsMeant(const Touchable& widget) const; // by a press now that finds it, wherever it lies
    void Remember(); // a key or a pad was pressed: the next press means what is there now
    // For so many seconds no press means what is there: it has come by itself, or by a press that was not
    // told here.
    void ForgetScreen(float seconds = Glance);
    bool IsForgotten() const;          // still
    static bool HasSeen(double since); // whoever presses now has had time to see what came then
    // What lies in this part stands for something else from now on, such as a row for the next person: no
    // press means it that began before or within a glance.
    void Renew(GameObject& part);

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

    template <class What>
    struct Stamped {
        What what;
        double at;
    };

    const Sight* Seen() const;
    bool IsRenewed(const Touchable& widget) const;
    void HandOver(size_t index, Touchable& pressed);
    void RemindWidgets();
    void Tell(const Event& event);
    void Hover(size_t index, Touchable* now);

    KeptVector<Event> events, due; // told: in the next frame, in this one
    KeptVector<int> fresh;         // fingers that came down in this frame
    KeptVector<Touch> held;
    KeptVector<Owner> owners; // of `held`, by place
    mutable Sight now;
    KeptVector<Stamped<Sight>> looks; // at the presses of the last glance, oldest first
    KeptVector<Stamped<Ref<GameObject>>> renewed;
};
