// Writes animated GIF files.
#pragma once

#include "engine/render/Picture.h"

// The 255 colours that fit the pictures best, and the nearest of them for any colour.
class GifPalette {
public:
    explicit GifPalette(std::span<const SharedPicture> pictures);

    uint8_t Nearest(const uint8_t* rgb) const { return nearest[Cell(rgb)]; }
    std::array<std::array<uint8_t, 3>, 256> colours{};

private:
    static size_t Cell(const uint8_t* rgb)
    {
        return size_t(rgb[0] >> 3) << 10 | size_t(rgb[1] >> 3) << 5 | size_t(rgb[2] >> 3);
    }
    std::vector<uint8_t> nearest; // for each of 32 x 32 x 32 cells of colour
};

// Returns the bytes of the file. Leaves out pictures that don't have the size of the first. `onProgress` gets
// the progress, 0 to 1.
std::string WriteGif(std::span<const SharedPicture> pictures, const GifPalette& palette, float secondsEach,
                     const std::function<void(float share)>& onProgress = nullptr);
