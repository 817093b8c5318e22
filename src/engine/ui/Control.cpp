#include "engine/ui/Control.h"

#include "engine/ui/Selection.h"

namespace {

constexpr Vec2 Ways[] = {{-1.0f, 0.0f}, {0.0f, 1.0f}, {1.0f, 0.0f}, {0.0f, -1.0f}};

template <class Call>
void TellParts(const Control& control, Call&& call)
{
    // A part may destroy the object.
    Ref<GameObject> object = control.gameObject();
    for (size_t i = 0; object && i < object->Components().size(); ++i)
        if (auto* part = As<ControlPart>(object->Components()[i]); part && part->IsActiveAndEnabled())
            call(*part);
}

Vec2 LowerLeft(const GameObject& object)
{
    const UIRect* rect = object.Get<UIRect>();
    return rect ? rect->LocalToScreen(rect->LocalArea().low) : object.Position2D();
}

} // namespace

Control* ControlPart::GetControl() const
{
    return Get<Control>();
}

bool Control::IsSelected() const
{
    return World::Current().Get<Selection>().Selected() == &gameObject();
}

bool Control::IsUsable() const
{
    if (!isInteractable || !IsActiveAndEnabled())
        return false;
    for (const GameObject* at = &gameObject(); at; at = at->Parent())
        if (const CanvasGroup* group = at->Get<CanvasGroup>();
            group && group->IsEnabled() && !group->isInteractable)
            return false;
    return true;
}

Control::State Control::GetState() const
{
    if (!isInteractable)
        return State::Off;
    if (IsPressed())
        return State::Pressed;
    return IsSelected() && World::Current().Get<Selection>().ShowsFocus() ? State::Focus : State::Rest;
}

Control* Control::FindNext(Way way) const
{
    if (way == Way::None || navigation == Navigation::None)
        return nullptr;
    constexpr Ref<Control> Control::* Links[] = {&Control::left, &Control::up, &Control::right,
                                                 &Control::down};
    const auto ahead = Links[size_t(way)];
    Control* link = this->*ahead;
    if (navigation == Navigation::Explicit)
        return link;
    if (link && !link->IsUsable())
        link = link->*ahead;
    if (link && link->IsUsable())
        return link;
    bool isAcross = way == Way::Left || way == Way::Right;
    if (navigation == (isAcross ? Navigation::Vertical : Navigation::Horizontal))
        return nullptr;
    return FindSelectable(Flat(gameObject().Rotation() * ToVec3(Ways[size_t(way)])));
}

Control* Control::FindSelectable(Vec2 way) const
{
    World& world = World::Current();
    Vec2 from = LowerLeft(gameObject());
    Control* best = nullptr;
    float bestScore = 0.0f;
    for (Control* other : world.FindAll<Control>()) {
        if (other == this || other->navigation == Navigation::None || !other->IsUsable() ||
            !world.Get<Selection>().Reaches(other->gameObject()))
            continue;
        Vec2 to = LowerLeft(other->gameObject()) - from;
        float along = glm::dot(way, to);
        if (along <= 0.05f * glm::length(to)) // it lies beside, not ahead; sizes may differ a little
            continue;
        if (2.0f * along * along < glm::dot(to, to) && world.Get<Selection>().IsBeside(other->gameObject()))
            continue;
        float score = along / glm::dot(to, to);
        if (score > bestScore) {
            bestScore = score;
            best = other;
        }
    }
    return best;
}

void Control::OnSelect(By by)
{
    Refresh();
    TellParts(*this, [by](ControlPart& part) { part.OnSelect(by); });
}

void Control::OnDeselect()
{
    Refresh();
    TellParts(*this, [](ControlPart& part) { part.OnDeselect(); });
}

void Control::OnSubmit(By by)
{
    TellParts(*this, [by](ControlPart& part) { part.OnSubmit(by); });
}

void Control::OnTouchDown(const Touch&)
{
    ++fingers;
    // Selected before it is pressed, since menus ask which control is selected.
    World::Current().Get<Selection>().Select(&gameObject(), By::Touch);
    Refresh();
    TellParts(*this, [](ControlPart& part) { part.OnPress(true); });
}

void Control::OnTouchUp(const Touch&)
{
    fingers = std::max(fingers - 1, 0);
    Refresh();
    TellParts(*this, [](ControlPart& part) { part.OnPress(false); });
}

void Control::OnTouchClick(const Touch&)
{
    OnSubmit(By::Touch);
}

void Control::OnDisabled()
{
    fingers = 0;
}

void Control::Refresh()
{
    if (focusRing)
        focusRing->SetActive(GetState() == State::Focus || (!isInteractable && IsSelected() &&
                                                            World::Current().Get<Selection>().ShowsFocus()));
    TellParts(*this, [](ControlPart& part) { part.OnRefresh(); });
}
