// How menus show a player: in lists, on cards, beside what he says.
#pragma once

#include "engine/Common.h"

class Image;
class Text;

struct PlayerLooks {
    static void ShowHead(Image* picture, int avatarId); // nobody's, for a number that isn't there
    static void ShowName(Text* text, std::string_view name);
};
