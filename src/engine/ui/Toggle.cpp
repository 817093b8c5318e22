#include "engine/ui/Toggle.h"

COMPONENT(Toggle)
COMPONENT(ToggleGroup)

std::vector<Toggle*> ToggleGroup::Toggles() const
{
    std::vector<Toggle*> toggles = gameObject().GetAllInChildren<Toggle>(true);
    std::erase_if(toggles, [this](Toggle* toggle) { return toggle->Group() != this; });
    return toggles;
}

void ToggleGroup::ShowChosen()
{
    int index = 0;
    for (Toggle* toggle : Toggles())
        toggle->Set(index++ == chosen, false);
}

void ToggleGroup::Choose(int index, bool notifies)
{
    bool isNew = std::exchange(chosen, index) != index;
    ShowChosen();
    if (!isNew || !notifies)
        return;
    Ref<ToggleGroup> self = this;
    if (onChanged)
        onChanged(index);
    if (self)
        does.Do(gameObject(), index);
}

void Toggle::Set(bool on, bool notifies)
{
    bool isNew = std::exchange(isOn, on) != on;
    if (mark)
        mark->SetActive(on);
    if (offMark)
        offMark->SetActive(!on);
    Refresh();
    if (!isNew || !notifies)
        return;
    Ref<Toggle> self = this;
    if (onChanged)
        onChanged(on);
    if (self)
        does.Do(gameObject(), on);
}

void Toggle::OnEnabled()
{
    Set(isOn, false);
}

void Toggle::OnSubmit(By by)
{
    Ref<Toggle> self = this;
    Control::OnSubmit(by);
    if (!self || !IsUsable())
        return;
    ToggleGroup* group = Group();
    if (!group)
        return Set(!isOn);
    std::vector<Toggle*> all = group->Toggles();
    int index = int(std::find(all.begin(), all.end(), this) - all.begin());
    if (!isOn || group->mayBeNone)
        group->Choose(isOn ? -1 : index);
}
