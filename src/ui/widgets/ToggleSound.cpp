#include "ui/widgets/ToggleSound.h"

#include "arena/AudioManager.h"
#include "engine/ui/Toggle.h"

COMPONENT(ToggleSound)

void ToggleSound::OnSelect(By by)
{
    if (by != By::Code)
        AudioManager::PlayOneShot("event:/ui/select");
}

void ToggleSound::OnSubmit(By)
{
    const auto* toggle = Get<Toggle>();
    if (!toggle)
        return;
    // OnSubmit is called before the toggle changes, so isOn is still the old state.
    AudioManager::PlayOneShot(!toggle->isInteractable            ? "event:/ui/shake"
                              : toggle->isOn && !toggle->Group() ? "event:/ui/off"
                                                                 : "event:/ui/on");
}
