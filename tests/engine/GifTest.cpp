#include "engine/render/Gif.h"

#include <gtest/gtest.h>

namespace {

// Decodes the pictures of a GIF, as any viewer would.
std::vector<std::vector<uint8_t>> PixelsOf(std::string_view gif)
{
    std::vector<std::vector<uint8_t>> pictures;
    size_t at = 13 + 768;
    auto skipBlocks = [&] {
        while (gif[at])
            at += uint8_t(gif[at]) + 1u;
        ++at;
    };
    while (gif.at(at) != 0x3b) {
        if (gif[at] == 0x21) {
            at += 2;
            skipBlocks();
            continue;
        }
        at += 11;
        std::string bytes;
        for (; gif[at]; at += uint8_t(gif[at]) + 1u)
            bytes += gif.substr(at + 1, uint8_t(gif[at]));
        ++at;

        std::vector<uint8_t>& pixels = pictures.emplace_back();
        std::vector<std::vector<uint8_t>> runs;
        std::vector<uint8_t> last;
        int width = 9;
        for (size_t bit = 0;;) {
            int code = 0;
            for (int i = 0; i < width; ++i, ++bit)
                code |= (uint8_t(bytes.at(bit / 8)) >> bit % 8 & 1) << i;
            if (code == 257)
                break;
            if (code == 256) {
                runs.clear();
                for (int i = 0; i < 258; ++i)
                    runs.push_back({uint8_t(i)});
                last.clear();
                width = 9;
                continue;
            }
            std::vector<uint8_t> run = size_t(code) < runs.size() ? runs[size_t(code)] : last;
            if (size_t(code) >= runs.size())
                run.push_back(last.front());
            if (!last.empty() && runs.size() < 4096) {
                last.push_back(run.front());
                runs.push_back(last);
            }
            if (runs.size() == size_t(1) << width && width < 12)
                ++width;
            pixels.insert(pixels.end(), run.begin(), run.end());
            last = std::move(run);
        }
    }
    return pictures;
}

} // namespace

TEST(Gif, DecodesToTheSamePictures)
{
    std::vector<SharedPicture> pictures;
    uint32_t noise = 1;
    for (int k = 0; k < 2; ++k) {
        Picture picture(160, 90);
        for (int y = 0; y < 90; ++y) {
            for (int x = 0; x < 160; ++x) {
                noise = noise * 1664525 + 1013904223;
                uint8_t* pixel = picture.At(x, y);
                pixel[0] = uint8_t(x < 80 ? 200 : noise >> 24); // plain on the left, noise on the right
                pixel[1] = uint8_t(y * 2);
                pixel[2] = uint8_t(k * 100);
            }
        }
        pictures.push_back(std::make_shared<const Picture>(std::move(picture)));
    }
    GifPalette palette(pictures);
    std::string gif = WriteGif(pictures, palette, 0.1f);
    auto read = PixelsOf(gif);
    ASSERT_EQ(read.size(), 2u);
    for (size_t k = 0; k < 2; ++k) {
        ASSERT_EQ(read[k].size(), 160u * 90u);
        for (size_t i = 0; i < read[k].size(); ++i)
            ASSERT_EQ(read[k][i], palette.Nearest(&pictures[k]->rgba[i * 4])) << i;
    }
    const auto& calm = palette.colours[read[0][0]];
    EXPECT_NEAR(calm[0], 200, 16);
}
