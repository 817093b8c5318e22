// Sends touches to widgets. They come from the device (a mouse is a finger, too), from tests, and
// from code that turns keys into touches. A finger belongs to the widget that it pressed until it
// is lifted, wherever it moves.
//
// Players need some time (ReactionTime) to notice that the screen has changed. If there were other presses
// within that time before a press, it only counts for a widget that was already there at the first of them.
// It doesn't matter who pressed, since all players see the same screen.
//
// Positions are in pixels from the lower left corner.
#pragma once

#include "engine/ui/WidgetSnapshot.h"

struct Touch {
    int finger = 0;
    Vec2 position{0.0f};
    Vec2 start{0.0f};
    Vec2 moved{0.0f};       // since the last event of this finger
    bool isIgnored = false; // the widget there appeared too late to react to it
};

// Base class of widgets that react to touches. On its own it only keeps touches from widgets behind it.
class Touchable : public Component {
public:
    bool isTouchable = true;

    virtual void OnTouchDown(const Touch&) {}
    virtual void OnTouchDrag(const Touch&) {}
    virtual void OnTouchUp(const Touch&) {}                              // wherever it is lifted
    virtual void OnTouchCancel(const Touch& touch) { OnTouchUp(touch); } // cancelled, not lifted
    virtual void OnTouchClick(const Touch&) {} // lifted over the widget that it pressed; after OnTouchUp
    // A finger moves onto this widget or off it, whichever widget it pressed.
    virtual void OnTouchEnter(const Touch&) {}
    virtual void OnTouchLeave(const Touch&) {}

    // Called when a finger that pressed a widget inside this one is dragged. If it returns true, this widget
    // takes over the finger, and the other one gets OnTouchUp but no click.
    virtual bool TakesDrag(const Touch&) { return false; }
    virtual bool KeepsDrag() const { return false; } // true: parents can't take over its fingers
    // Whether it also reacts to fingers that were there before it.
    virtual bool TakesHeldFingers() const { return false; }

    // Called when the mouse wheel is turned over this widget or one inside it. False passes it on
    // to the parents.
    virtual bool TakesWheel(float /*notchesUp*/) { return false; }

    std::vector<std::function<void()>> onClick;    // also called on clicks
    virtual bool IsUsable() const { return true; } // false: onClick isn't called

    bool OnlyBlocksTouches() const; // whether it only keeps touches from widgets behind it

    FIELDS(Touchable, isTouchable)
};

class Touches : public Service {
public:
    static constexpr float ReactionTime = 0.26f; // seconds that players need to notice a change

    explicit Touches(World& world);

    // These are passed on to the widgets in the next frame's input stage, in order.
    void Down(int finger, Vec2 position);
    void Move(int finger, Vec2 position);
    void Up(int finger, Vec2 position);
    void Cancel(int finger, Vec2 position);     // cancelled, not lifted
    void Wheel(Vec2 position, float notchesUp); // passed on at once
    void CancelAll(); // ends all touches without clicks, as when the window loses the focus

    const PoolVector<Touch>& Held() const { return held; }
    Touchable* FindAt(Vec2 position) const;
    // Whether the screen has changed since a press that is less than ReactionTime ago. Players who press now
    // mean what was there before.
    bool HasScreenChanged() const;
    Touchable* FindIntended(Vec2 position) const;   // the widget for which a press there now counts, or null
    bool IsIntended(const Touchable& widget) const; // whether a press of a key now would count for it
    void RecordScreen();                            // records what players see at a press or release
    // Ignores all presses for this many seconds. Call it when the screen changes by itself, or after a press
    // that this class doesn't know of.
    void IgnorePresses(float seconds = ReactionTime);
    bool IgnoresPresses() const;            // whether presses are ignored now
    static bool HadTimeToSee(double since); // whether players have had time to see what appeared then
    // Call this when widgets in this part have got another meaning, such as a row that now shows another
    // player. Touches that have begun there are cancelled, and presses are ignored for ReactionTime.
    void CancelTouchesOn(GameObject& part);

private:
    enum class Kind { Down, Move, Up, Cancel };
    struct Event {
        Kind kind;
        int finger;
        Vec2 position;
    };
    struct Owner {
        Ref<Touchable> pressed, over;
        bool wasAway; // the pressed widget was inactive in the last frame
    };

    template <class What>
    struct Stamped {
        What what;
        double at;
    };

    const WidgetSnapshot* ScreenSeen() const;
    bool HasChanged(const Touchable& widget) const;
    void HandOver(size_t index, Touchable& pressed);
    void ReturnFingers();
    void Dispatch(const Event& event);
    void Hover(size_t index, Touchable* now);

    PoolVector<Event> events, due; // to be handled in the next frame, and in this one
    PoolVector<int> newFingers;    // fingers that came down in this frame
    PoolVector<Touch> held;
    PoolVector<Owner> owners; // of `held`, with the same indices
    mutable WidgetSnapshot now;
    // The screen at each press that is less than ReactionTime ago, oldest first.
    PoolVector<Stamped<WidgetSnapshot>> screens;
    PoolVector<Stamped<Ref<GameObject>>> changedParts;
};
