// Shows a different object in some languages.
#pragma once

#include "engine/object/Template.h"

class ObjectLocalization : public Component {
public:
    struct LocalizedObject {
        std::string language; // name of the language, such as "English"
        Ref<GameObject> object;

        FIELDS(LocalizedObject, language, object)
    };

    Ref<GameObject> defaultObject;
    std::vector<LocalizedObject> overrides;

    void UpdateLanguage();
    void OnCreated() override;

    FIELDS(ObjectLocalization, defaultObject, overrides)
};
