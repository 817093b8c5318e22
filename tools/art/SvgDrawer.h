// Draws SVG files as pixels; PNG files are taken as they are.
#pragma once

#include "engine/data/Value.h"
#include "engine/render/Picture.h"

#include <filesystem>

// As many pixels wide; as high as its shape asks. Answers with nothing and the reason when it can't be drawn.
std::optional<Picture> DrawSvg(const std::filesystem::path& file, int width, std::string& error);

// Draws the file that a sprite's entry names, from this folder, into the entry: then the game can show it.
bool BakeSprite(Value& entry, const std::filesystem::path& contentFolder, std::string& error);

// Lets the engine draw sprites straight from the sources.
void DrawSpritesFrom(const std::filesystem::path& contentFolder);
