#include "engine/render/Picture.h"

#include "engine/data/Log.h"

#include <cstring>
#include <fstream>
#include <zlib.h>

Picture Picture::Halved() const
{
    Picture half(width / 2, height / 2);
    for (int y = 0; y < half.height; ++y)
        for (int x = 0; x < half.width; ++x)
            for (int c = 0; c < 4; ++c)
                half.At(x, y)[c] = uint8_t((At(x * 2, y * 2)[c] + At(x * 2 + 1, y * 2)[c] +
                                            At(x * 2, y * 2 + 1)[c] + At(x * 2 + 1, y * 2 + 1)[c] + 2) /
                                           4);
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

namespace {

void AddNumber(std::string& to, uint32_t number)
{
    for (int shift = 24; shift >= 0; shift -= 8)
        to += char(number >> shift);
}

void AddChunk(std::string& to, std::string_view kind, std::string_view data)
{
    AddNumber(to, uint32_t(data.size()));
    size_t from = to.size();
    to += kind;
    to += data;
    AddNumber(to,
              uint32_t(crc32(0, reinterpret_cast<const Bytef*>(to.data() + from), uInt(to.size() - from))));
}

uint32_t NumberAt(std::string_view bytes, size_t at)
{
    uint32_t number = 0;
    for (size_t i = 0; i < 4; ++i)
        number = number << 8 | uint8_t(bytes[at + i]);
    return number;
}

constexpr std::string_view Signature("\x89PNG\r\n\x1a\n", 8);

int Paeth(int a, int b, int c)
{
    int p = a + b - c, pa = std::abs(p - a), pb = std::abs(p - b), pc = std::abs(p - c);
    return pa <= pb && pa <= pc ? a : pb <= pc ? b : c;
}

} // namespace

std::string Picture::ToPng() const
{
    // Each row as its difference from the one above: flat colours shrink to almost nothing.
    size_t stride = size_t(width) * 4;
    std::string raw;
    raw.reserve((stride + 1) * size_t(height));
    for (int y = 0; y < height; ++y) {
        raw += char(2);
        for (size_t i = 0; i < stride; ++i)
            raw += char(rgba[size_t(y) * stride + i] - (y ? rgba[size_t(y - 1) * stride + i] : 0));
    }
    uLongf size = compressBound(uLong(raw.size()));
    std::string packed(size, '\0');
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(raw.data()),
              uLong(raw.size()), 6);
    packed.resize(size);

    std::string png(Signature), header;
    AddNumber(header, uint32_t(width));
    AddNumber(header, uint32_t(height));
    header += std::string("\x08\x06\0\0\0", 5); // 8 bits of red, green, blue and alpha
    AddChunk(png, "IHDR", header);
    AddChunk(png, "IDAT", packed);
    AddChunk(png, "IEND", "");
    return png;
}

std::optional<Picture> Picture::FromPng(std::string_view bytes)
{
    // Only what ToPng writes, with any row filter: other files go through the builder.
    if (bytes.size() < 33 || bytes.substr(0, 8) != Signature ||
        bytes.substr(24, 5) != std::string_view("\x08\x06\0\0\0", 5))
        return std::nullopt;
    uint32_t width = NumberAt(bytes, 16), height = NumberAt(bytes, 20);
    if (width == 0 || height == 0 || width > 8192 || height > 8192)
        return std::nullopt;
    std::string packed;
    for (size_t at = 8; at + 12 <= bytes.size();) {
        size_t length = NumberAt(bytes, at);
        if (length > bytes.size() - at - 12)
            return std::nullopt;
        if (bytes.substr(at + 4, 4) == "IDAT")
            packed += bytes.substr(at + 8, length);
        at += length + 12;
    }
    size_t stride = size_t(width) * 4;
    std::string raw((stride + 1) * height, '\0');
    uLongf size = uLongf(raw.size());
    if (uncompress(reinterpret_cast<Bytef*>(raw.data()), &size, reinterpret_cast<const Bytef*>(packed.data()),
                   uLong(packed.size())) != Z_OK ||
        size != raw.size())
        return std::nullopt;

    Picture picture{int(width), int(height)};
    for (size_t y = 0; y < height; ++y) {
        const auto* from = reinterpret_cast<const uint8_t*>(raw.data()) + y * (stride + 1);
        uint8_t* to = &picture.rgba[y * stride];
        const uint8_t* above = y ? to - stride : nullptr;
        for (size_t i = 0; i < stride; ++i) {
            int a = i >= 4 ? to[i - 4] : 0, b = above ? above[i] : 0, c = above && i >= 4 ? above[i - 4] : 0;
            int guess[] = {0, a, b, (a + b) / 2, Paeth(a, b, c)};
            if (from[0] > 4)
                return std::nullopt;
            to[i] = uint8_t(from[1 + i] + guess[from[0]]);
        }
    }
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

static constexpr std::string_view Letters =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string ToBase64(std::string_view bytes)
{
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        uint32_t group = 0;
        for (size_t k = 0; k < 3; ++k)
            group = group << 8 | (i + k < bytes.size() ? uint8_t(bytes[i + k]) : 0);
        for (size_t k = 0; k < 4; ++k)
            text += i + k <= bytes.size() ? Letters[group >> (18 - 6 * k) & 63] : '=';
    }
    return text;
}

std::string FromBase64(std::string_view text)
{
    static const auto values = [] {
        std::array<int8_t, 256> table;
        table.fill(-1);
        for (size_t i = 0; i < Letters.size(); ++i)
            table[uint8_t(Letters[i])] = int8_t(i);
        return table;
    }();
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t group = 0;
    int bits = 0;
    for (char letter : text) {
        int value = values[uint8_t(letter)];
        if (value < 0)
            break;
        group = group << 6 | uint32_t(value);
        bits += 6;
        if (bits >= 8) {
            bits -= 8;
            bytes += char(group >> bits);
        }
    }
    return bytes;
}
