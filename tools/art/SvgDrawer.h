// Converts the content's SVG files to pixels. PNG files are used as they are.
#pragma once

#include "engine/data/Value.h"
#include "engine/render/Picture.h"

#include <filesystem>

// Draws a file `width` pixels wide, with the height that its proportions give. If that fails, returns nothing
// and sets `error`.
std::optional<Picture> DrawSvg(const std::filesystem::path& file, int width, std::string& error);

// Draws the file that a sprite's entry names and stores the picture in the entry, where the game finds it. If
// that fails, returns false and sets `error`.
bool BakeSprite(Value& entry, const std::filesystem::path& contentFolder, std::string& error);

// Makes the engine draw sprites directly from the content's sources, without built archives.
void DrawSpritesFrom(const std::filesystem::path& contentFolder);
