// A hat as defined in content: the object that is worn, and the one that flies off when the hat is knocked
// from the head.
#pragma once

#include "core/CharacterType.h"
#include "core/HatType.h"
#include "engine/object/Template.h"

struct Hat {
    enum class HatAttachment { HatJoint, Faceplate };

    // Reads a hat from content. By default, the hat "Chef" uses the templates "ChefHat" and "HatDebris".
    static Hat Named(const std::string& name);

    bool Suits(CharacterType type) const
    {
        return std::find(bannedCharacters.begin(), bannedCharacters.end(), type) == bannedCharacters.end();
    }

    // Moves a worn hat to its place relative to the joint that it hangs on.
    void Place(GameObject& worn) const
    {
        const bool isOnFace = hatAttachment == HatAttachment::Faceplate;
        worn.SetLocalPosition({isOnFace ? -1.0f : 0.0f, 0.0f, 0.0f});
        worn.SetLocalEuler(isOnFace ? Vec3(180.0f, 270.0f, 0.0f) : Vec3(0.0f));
    }

    std::string name;
    HatType number = HatType::None;
    TemplateRef hatTemplate; // loaded by name on first use
    EntryName<"template"> hatTemplateName;
    TemplateRef hatDebrisTemplate;
    EntryName<"template"> hatDebrisTemplateName;
    bool isTall = false; // squashed while its wearer hides in plants
    bool hideHair = false;
    HatAttachment hatAttachment = HatAttachment::HatJoint;
    std::vector<CharacterType> bannedCharacters;

    FIELDS(Hat, number, hatTemplate, hatTemplateName, hatDebrisTemplate, hatDebrisTemplateName, isTall,
           hideHair, hatAttachment, bannedCharacters)
};
ENUM_NAMES(Hat::HatAttachment, HatJoint, Faceplate)
