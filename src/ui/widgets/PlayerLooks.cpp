#include "ui/widgets/PlayerLooks.h"

#include "core/Roster.h"
#include "core/Utils.h"
#include "engine/ui/Graphic.h"
#include "online/PlayerManager.h"
#include "online/SocialTexts.h"
#include "protocol/messages/SocialMessages.h"
#include "ui/widgets/UISelectButton.h"

namespace {

std::string TimeSince(int64_t milliseconds)
{
    const int64_t hours = std::max<int64_t>(Utils::GetTimestampSeconds() - milliseconds / 1000, 0) / 3600;
    return hours == 0   ? Localization::Text("刚刚")
           : hours < 24 ? std::to_string(hours) + Localization::Text("小时前")
                        : std::to_string(hours / 24) + Localization::Text("天前");
}

} // namespace

void PlayerLooks::ShowHead(Image* picture, int avatarId)
{
    if (picture)
        picture->sprite = Roster::HeadOf(avatarId);
}

void PlayerLooks::ShowName(Text* text, std::string_view name)
{
    if (!text)
        return;
    text->readsTags = false;
    text->text = SocialTexts::Name(name);
}

void PlayerLooks::ShowState(UISelectText& text, const C_FriendData& person)
{
    enum ColorState { Offline, Online, InMatch };
    if (person.PlayerState == PlayerManager::Online)
        text.SetColorState(Localization::Text("在线"), Online);
    else if (person.PlayerState >= 0)
        text.SetColorState(Localization::Text("游戏中"), InMatch);
    else
        text.SetColorState(TimeSince(person.LastLoginTime), Offline);
}
