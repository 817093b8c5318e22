#include "ui/widgets/ObjectLocalization.h"

#include "engine/data/Localization.h"
#include "online/ClientMsgListener.h"

COMPONENT(ObjectLocalization)

void ObjectLocalization::OnCreated()
{
    ClientMsgListener::AddListener(ClientListenerType::ChangeLanguage, this,
                                   &ObjectLocalization::UpdateLanguage);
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
