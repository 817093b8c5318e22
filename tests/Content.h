// The game's own content, for tests that play with it.
#pragma once

#include "engine/data/Archive.h"
#include "engine/data/ContentSources.h"
#include "engine/data/Library.h"

// Puts all of it into use, read once for the whole program unless somebody closes it, with the layers meeting
// as in the game.
inline void UseGameContent()
{
    if (Archive::OpenNames().empty())
        LoadContentSources(); // the builder refuses unsound content; here its log lines tell
    for (const std::string& layer : Library::Names("layer"))
        UseContent("layer", layer, *Library::Find("layer", layer));
}
