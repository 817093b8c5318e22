#include "engine/render/Picture.h"

#include "engine/data/Log.h"

#include <fstream>
#include <openssl/evp.h>
#include <png.h>

Picture Picture::Halved() const
{
    Picture half(width / 2, height / 2);
    for (int y = 0; half.width > 0 && y < half.height; ++y) {
        const uint8_t *upper = At(0, y * 2), *lower = At(0, y * 2 + 1);
        uint8_t* to = half.At(0, y);
        for (int x = 0; x < half.width; ++x, upper += 8, lower += 8)
            for (int c = 0; c < 4; ++c)
                *to++ = uint8_t((upper[c] + upper[c + 4] + lower[c] + lower[c + 4] + 2) / 4);
    }
    return half;
}

void Picture::Paste(const Picture& other, int left, int top)
{
    for (int y = std::max(0, -top); y < other.height && y + top < height; ++y) {
        for (int x = std::max(0, -left); x < other.width && x + left < width; ++x) {
            const uint8_t* from = other.At(x, y);
            uint8_t* to = At(x + left, y + top);
            int a = from[3];
            for (int c = 0; c < 3; ++c)
                to[c] = uint8_t((from[c] * a + to[c] * (255 - a)) / 255);
            to[3] = uint8_t(a + to[3] * (255 - a) / 255);
        }
    }
}

std::string Picture::ToPng() const
{
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(width);
    image.height = png_uint_32(height);
    image.format = PNG_FORMAT_RGBA;
    image.flags = PNG_IMAGE_FLAG_FAST; // also halves the time for decoding
    std::string png(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
    png_alloc_size_t size = png.size();
    if (!png_image_write_to_memory(&image, png.data(), &size, 0, rgba.data(), 0, nullptr))
        Log::Error("A picture could not be converted to PNG: {0}", image.message);
    png.resize(image.warning_or_error & PNG_IMAGE_ERROR ? 0 : size);
    return png;
}

std::optional<Picture> Picture::FromPng(std::string_view bytes)
{
    constexpr png_uint_32 Most = 8192;
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()))
        return std::nullopt;
    if (image.width > Most || image.height > Most) {
        png_image_free(&image);
        return std::nullopt;
    }
    image.format = PNG_FORMAT_RGBA;
    Picture picture{int(image.width), int(image.height)};
    if (!png_image_finish_read(&image, nullptr, picture.rgba.data(), 0, nullptr))
        return std::nullopt;
    return picture;
}

bool Picture::Save(const std::string& path) const
{
    std::ofstream file(path, std::ios::binary);
    file << ToPng();
    file.close();
    if (!file)
        Log::Error("Could not write the picture {0}", path);
    return bool(file);
}

std::string ToBase64(std::string_view bytes)
{
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // with a terminating zero
    text.resize(size_t(EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()),
                                       reinterpret_cast<const uint8_t*>(bytes.data()), int(bytes.size()))));
    return text;
}

std::string FromBase64(std::string_view text)
{
    std::string bytes(text.size() / 4 * 3 + 3, '\0');
    const int size = EVP_DecodeBlock(reinterpret_cast<uint8_t*>(bytes.data()),
                                     reinterpret_cast<const uint8_t*>(text.data()), int(text.size()));
    const size_t filled = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    bytes.resize(size < int(filled) ? 0 : size_t(size) - filled);
    return bytes;
}
