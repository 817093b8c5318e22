// Pixels in memory, and PNG files of them.
#pragma once

#include "engine/Common.h"

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba; // from the upper left; colours not multiplied by alpha

    Picture() = default;
    Picture(int w, int h) : width(w), height(h), rgba(size_t(w) * size_t(h) * 4) {}

    uint8_t* At(int x, int y) { return &rgba[(size_t(y) * size_t(width) + size_t(x)) * 4]; }
    const uint8_t* At(int x, int y) const { return &rgba[(size_t(y) * size_t(width) + size_t(x)) * 4]; }

    // Each pixel the mean of four. Its colours are multiplied by alpha, or nothing in it is see-through.
    Picture Halved() const;
    void Paste(const Picture& other, int x, int y); // over what is there; what sticks out is cut off

    std::string ToPng() const;
    static std::optional<Picture> FromPng(std::string_view bytes);
    bool Save(const std::string& path) const; // logs a failure
};

using SharedPicture = std::shared_ptr<const Picture>;

// Bytes as text, as content entries carry them.
std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text); // nothing for what is none
