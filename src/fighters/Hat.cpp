#include "fighters/Hat.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"

namespace {

const ContentKind<Hat> hats("hat");

}

Hat Hat::Named(const std::string& name)
{
    Hat hat;
    hat.name = name;
    ReadValue(*Library::Find("hat", name), hat);
    if (hat.hatTemplateName.empty() && hat.number != HatType::None)
        hat.hatTemplateName = name + "Hat";
    if (hat.hatDebrisTemplateName.empty())
        hat.hatDebrisTemplateName = "HatDebris";
    return hat;
}
