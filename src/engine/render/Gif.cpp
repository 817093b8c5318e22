#include "engine/render/Gif.h"

#include <numeric>

// Median cut: begins with one box round all colours, and divides the box with the most pixels at its median,
// until there are enough boxes.
GifPalette::GifPalette(std::span<const SharedPicture> pictures) : nearest(32 * 32 * 32)
{
    std::vector<uint32_t> counts(nearest.size());
    for (const SharedPicture& picture : pictures)
        for (size_t i = 0; i + 3 < picture->rgba.size(); i += 4 * 7) // every seventh pixel is enough
            ++counts[Cell(&picture->rgba[i])];

    std::vector<uint16_t> used;
    for (size_t i = 0; i < counts.size(); ++i)
        if (counts[i])
            used.push_back(uint16_t(i));
    auto part = [](uint16_t cell, int channel) { return cell >> (10 - 5 * channel) & 31; };

    struct Box {
        size_t from, to;
        uint64_t pixels;
    };
    auto pixelsIn = [&](size_t from, size_t to) {
        uint64_t sum = 0;
        for (size_t i = from; i < to; ++i)
            sum += counts[used[i]];
        return sum;
    };
    std::vector<Box> boxes{{0, used.size(), pixelsIn(0, used.size())}};
    while (boxes.size() < 255) {
        auto largest = std::max_element(boxes.begin(), boxes.end(), [](const Box& a, const Box& b) {
            return (a.to - a.from > 1 ? a.pixels : 0) < (b.to - b.from > 1 ? b.pixels : 0);
        });
        if (largest->to - largest->from < 2)
            break;
        Box box = *largest;
        int widest = 0, width = -1;
        for (int channel = 0; channel < 3; ++channel) {
            int low = 31, high = 0;
            for (size_t i = box.from; i < box.to; ++i) {
                low = std::min(low, int(part(used[i], channel)));
                high = std::max(high, int(part(used[i], channel)));
            }
            if (high - low > width) {
                width = high - low;
                widest = channel;
            }
        }
        std::sort(used.begin() + std::ptrdiff_t(box.from), used.begin() + std::ptrdiff_t(box.to),
                  [&](uint16_t a, uint16_t b) { return part(a, widest) < part(b, widest); });
        size_t middle = box.from;
        for (uint64_t sum = 0; middle + 1 < box.to && (sum += counts[used[middle]]) < box.pixels / 2;)
            ++middle;
        middle = std::clamp(middle, box.from + 1, box.to - 1);
        *largest = {box.from, middle, pixelsIn(box.from, middle)};
        boxes.push_back({middle, box.to, pixelsIn(middle, box.to)});
    }

    size_t found = 0;
    for (const Box& box : boxes) {
        uint64_t sum[3] = {}, pixels = std::max<uint64_t>(box.pixels, 1);
        for (size_t i = box.from; i < box.to; ++i)
            for (int channel = 0; channel < 3; ++channel)
                sum[channel] += uint64_t(part(used[i], channel)) * counts[used[i]];
        for (size_t channel = 0; channel < 3; ++channel)
            colours[found][channel] = uint8_t(std::min<uint64_t>(sum[channel] * 255 / (pixels * 31), 255));
        ++found;
    }
    for (size_t cell = 0; cell < nearest.size(); ++cell) {
        int best = std::numeric_limits<int>::max();
        for (size_t i = 0; i < found; ++i) {
            int away = 0;
            for (int channel = 0; channel < 3; ++channel) {
                int step = part(uint16_t(cell), channel) * 255 / 31 - colours[i][size_t(channel)];
                away += step * step * (channel == 1 ? 2 : 1); // the eye sees green best
            }
            if (away < best) {
                best = away;
                nearest[cell] = uint8_t(i);
            }
        }
    }
}

namespace {

void AddShort(std::string& to, int number)
{
    to += char(number & 255);
    to += char(number >> 8 & 255);
}

// LZW with codes of 9 to 12 bits, in blocks of at most 255 bytes.
void AddPixels(std::string& to, const std::vector<uint8_t>& pixels)
{
    constexpr int Clear = 256, End = 257, Most = 4096;
    std::string bytes;
    uint32_t held = 0;
    int bits = 0, width = 9, next = End + 1;
    auto put = [&](int code) {
        held |= uint32_t(code) << bits;
        for (bits += width; bits >= 8; bits -= 8, held >>= 8)
            bytes += char(held & 255);
    };
    std::vector<int16_t> after(size_t(Most) * 256, -1); // code of a known run plus one pixel; -1: none
    put(Clear);
    int run = pixels.front();
    for (size_t i = 1; i < pixels.size(); ++i) {
        int16_t& longer = after[size_t(run) * 256 + pixels[i]];
        if (longer >= 0) {
            run = longer;
            continue;
        }
        put(run);
        longer = int16_t(next++);
        if (next - 1 == 1 << width && width < 12)
            ++width;
        if (next == Most) {
            put(Clear);
            std::fill(after.begin(), after.end(), int16_t(-1));
            width = 9;
            next = End + 1;
        }
        run = pixels[i];
    }
    put(run);
    put(End);
    if (bits > 0)
        bytes += char(held & 255);

    to += char(8);
    for (size_t at = 0; at < bytes.size(); at += 255) {
        std::string_view block = std::string_view(bytes).substr(at, 255);
        to += char(block.size());
        to += block;
    }
    to += char(0);
}

} // namespace

std::string WriteGif(std::span<const SharedPicture> pictures, const GifPalette& palette, float secondsEach,
                     const std::function<void(float)>& onProgress)
{
    if (pictures.empty() || pictures.front()->rgba.empty())
        return {};
    int width = pictures.front()->width, height = pictures.front()->height;
    std::string gif = "GIF89a";
    AddShort(gif, width);
    AddShort(gif, height);
    gif += std::string("\xf7\0\0", 3); // one palette of 256 colours
    for (const auto& colour : palette.colours)
        for (uint8_t channel : colour)
            gif += char(channel);
    gif += std::string("\x21\xff\x0bNETSCAPE2.0\x03\x01\0\0\0", 19); // repeats endlessly

    std::vector<uint8_t> pixels(size_t(width) * size_t(height));
    for (size_t i = 0; i < pictures.size(); ++i) {
        const Picture& picture = *pictures[i];
        if (picture.width != width || picture.height != height)
            continue;
        for (size_t k = 0; k < pixels.size(); ++k)
            pixels[k] = palette.Nearest(&picture.rgba[k * 4]);
        gif += std::string("\x21\xf9\x04\0", 4);
        AddShort(gif, std::max(int(std::lround(secondsEach * 100.0f)), 2));
        gif += std::string("\0\0\x2c\0\0\0\0", 7);
        AddShort(gif, width);
        AddShort(gif, height);
        gif += char(0);
        AddPixels(gif, pixels);
        if (onProgress)
            onProgress(float(i + 1) / float(pictures.size()));
    }
    gif += char(0x3b);
    return gif;
}
