// Shows a player's picture, name and state in menus, such as lists, cards and the chat.
#pragma once

#include "engine/Common.h"

class Image;
class Text;
class UISelectText;
struct C_FriendData;

struct PlayerLooks {
    static void ShowHead(Image* picture, int avatarId); // shows a neutral picture for an unknown number
    static void ShowName(Text* text, std::string_view name);
    // Shows whether the player is online or in a match, or how long they have been offline.
    static void ShowState(UISelectText& text, const C_FriendData& person);
};
