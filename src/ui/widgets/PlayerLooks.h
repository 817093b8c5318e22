// How menus show a player: in lists, on cards, beside what he says.
#pragma once

#include "engine/Common.h"

class Image;
class Text;
class UISelectText;
struct C_FriendData;

struct PlayerLooks {
    static void ShowHead(Image* picture, int avatarId); // nobody's, for a number that isn't there
    static void ShowName(Text* text, std::string_view name);
    static void ShowState(UISelectText& text,
                          const C_FriendData& person); // online, playing, or since when not
};
