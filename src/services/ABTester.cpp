#include "services/ABTester.h"

#include "core/Chance.h"
#include "engine/object/Template.h"

COMPONENT(ABTester)

void ABTester::OnStart()
{
    const bool isA = Chance::PercentageTrue(50, Random::Effects());
    for (GameObject* object : AObjects)
        if (object)
            object->SetActive(isA);
    for (GameObject* object : BObjects)
        if (object)
            object->SetActive(!isA);
}
