#include "input/InputJoyStick.h"

#include "engine/data/Log.h"
#include "engine/data/StoredSettings.h"
#include "engine/device/Screen.h"
#include "engine/Maths.h"

COMPONENT(InputJoyStick)

namespace {

constexpr float DesignWidth = 1136.0f;

// Eight directions, with angles in degrees. The first match counts, so straight directions win where two
// meet.
struct Direction {
    float from, to;
    Vec2 stick;
};
constexpr float FullTurn = 360.0f;
const Direction Directions[] = {{60, 120, {0, 1}},   {0, 30, {1, 0}},      {330, FullTurn, {1, 0}},
                                {150, 210, {-1, 0}}, {240, 300, {0, -1}},  {30, 60, {1, 1}},
                                {300, 330, {1, -1}}, {210, 240, {-1, -1}}, {120, 150, {-1, 1}}};

} // namespace

void InputJoyStick::OnCreated()
{
    if (instance) {
        gameObject().DestroyNow();
        return;
    }
    instance = this;
    SyncFromSettings();
}

void InputJoyStick::SyncFromSettings()
{
    setMode(StoredSettings::GetInt("OperationSetting") == 1 ? 1 : 2);
}

void InputJoyStick::setMode(int mode)
{
    if (mode == 1 || mode == 2)
        isUsingStick = mode == 2;
    for (Image* image : {mImgBg.Get(), mImgCenter.Get()})
        if (image)
            image->isVisible = isUsingStick;
}

void InputJoyStick::OnStart()
{
    templateRadius = mRadius;
    ScaleToScreen();
    World::Current().Get<Screen>().onResized.Add(*this, [this] { ScaleToScreen(); });
}

void InputJoyStick::ScaleToScreen()
{
    mRadius = templateRadius * World::Current().Get<Screen>().Size().x / DesignWidth;
}

Vec2 InputJoyStick::Centre() const
{
    return mImgBg ? mImgBg->Rect().LocalToScreen(Vec2(0.0f)) : Vec2(0.0f);
}

void InputJoyStick::OnTouchDown(const Touch& touch)
{
    Follow(touch);
}
void InputJoyStick::OnTouchDrag(const Touch& touch)
{
    Follow(touch);
}
void InputJoyStick::OnTouchUp(const Touch& touch)
{
    if (finger == touch.finger)
        Release();
}
void InputJoyStick::OnDisabled()
{
    Release();
}

void InputJoyStick::Release()
{
    finger.reset();
    mStickX = mStickY = 0.0f;
    PlaceKnob(Vec2(0.0f));
}

void InputJoyStick::PlaceKnob(Vec2 pixels)
{
    if (!mImgCenter || !mImgBg)
        return;
    UIRect& ring = mImgBg->Rect();
    mImgCenter->Rect().position = ring.ScreenToLocal(Centre() + pixels);
}

void InputJoyStick::Follow(const Touch& touch)
{
    if (!finger) {
        finger = touch.finger;
        mPosMapping = touch.start;
    }
    if (finger != touch.finger)
        return;
    Vec2 offset = touch.position - mPosMapping;
    mAngle = Wrap360(std::atan2(offset.y, offset.x) * RadiansToDegrees);
    float distance = std::clamp(glm::length(offset), 0.0f, mRadius);
    Vec2 knob = Normalized(offset) * distance;
    PlaceKnob(knob);

    mStickX = mStickY = 0.0f;
    if (mRadius <= 0.0f || distance / mRadius <= criticalValue)
        return;
    if (EnableRotation360Mode) {
        mStickX = knob.x / mRadius;
        mStickY = knob.y / mRadius;
        return;
    }
    for (const Direction& direction : Directions) {
        if (mAngle >= direction.from && mAngle <= direction.to) {
            mStickX = direction.stick.x;
            mStickY = direction.stick.y;
            return;
        }
    }
    Log::Error("stick angle error {0}", mAngle);
}
