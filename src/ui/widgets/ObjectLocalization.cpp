#include "ui/widgets/ObjectLocalization.h"

#include "engine/data/Localization.h"
#include "settings/SettingsManager.h"

COMPONENT(ObjectLocalization)

void ObjectLocalization::OnCreated()
{
    if (SettingsManager::Exists())
        SettingsManager::Instance().RegisterObjectLocalization(*this);
}

void ObjectLocalization::UpdateLanguage()
{
    if (overrides.empty())
        return;
    std::string current = Localization::CurrentLanguage();
    bool isOverridden = false;
    for (LocalizedObject& each : overrides) {
        isOverridden |= each.language == current;
        if (each.object)
            each.object->SetActive(each.language == current);
    }
    if (defaultObject)
        defaultObject->SetActive(!isOverridden);
}
