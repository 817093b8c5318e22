// A picture in memory, which can be converted from and to PNG.
#pragma once

#include "engine/Common.h"

struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> rgba; // from the upper left; alpha isn't premultiplied

    Picture() = default;
    Picture(int w, int h) : width(w), height(h), rgba(size_t(w) * size_t(h) * 4) {}

    uint8_t* At(int x, int y) { return &rgba[(size_t(y) * size_t(width) + size_t(x)) * 4]; }
    const uint8_t* At(int x, int y) const { return &rgba[(size_t(y) * size_t(width) + size_t(x)) * 4]; }

    // Returns the picture in half its size. Alpha must be premultiplied, or everything opaque.
    Picture Halved() const;
    void Paste(const Picture& other, int x, int y); // blends it over this one; parts outside are cut off

    std::string ToPng() const;
    static std::optional<Picture> FromPng(std::string_view bytes);
    bool Save(const std::string& path) const; // logs a failure
};

using SharedPicture = std::shared_ptr<const Picture>;

// These convert bytes to text and back, for content entries.
std::string ToBase64(std::string_view bytes);
std::string FromBase64(std::string_view text); // empty if the text is invalid
