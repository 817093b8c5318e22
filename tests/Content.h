// Loads the game's content, for tests that need it.
#pragma once

#include "engine/data/Archive.h"
#include "engine/data/ContentSources.h"
#include "engine/data/Library.h"

// Makes all of the game's content available, and sets which physics layers collide, as in the game. The
// content is read once per program, and again only after a test has closed its archives.
inline void UseGameContent()
{
    if (Archive::OpenNames().empty())
        LoadContentSources(); // errors in the content are only logged here: the build refuses them
    for (const std::string& layer : Library::Names("layer"))
        UseContent("layer", layer, *Library::Find("layer", layer));
}
