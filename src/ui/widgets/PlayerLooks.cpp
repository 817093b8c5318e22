#include "ui/widgets/PlayerLooks.h"

#include "core/GameManager.h"
#include "engine/ui/Graphic.h"
#include "online/SocialTexts.h"

void PlayerLooks::ShowHead(Image* picture, int avatarId)
{
    const std::vector<std::string>& heads = GameManager::Instance().heads;
    const size_t index = avatarId >= 0 && size_t(avatarId) < heads.size() ? size_t(avatarId) : 0;
    if (picture && index < heads.size())
        picture->sprite = heads[index];
}

void PlayerLooks::ShowName(Text* text, std::string_view name)
{
    if (!text)
        return;
    text->readsTags = false;
    text->text = SocialTexts::Name(name);
}
