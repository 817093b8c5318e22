#include "tools/art/SvgDrawer.h"

#include "engine/data/Log.h"
#include "engine/render/Sprites.h"

#include <fstream>
#include <librsvg/rsvg.h>

std::optional<Picture> DrawSvg(const std::filesystem::path& file, int width, std::string& error)
{
    GError* trouble = nullptr;
    RsvgHandle* drawing = rsvg_handle_new_from_file(file.c_str(), &trouble);
    if (!drawing) {
        error = fmt::format("can't be read: {}", trouble ? trouble->message : "unknown");
        g_clear_error(&trouble);
        return std::nullopt;
    }
    gdouble across = 0.0, down = 0.0;
    if (!rsvg_handle_get_intrinsic_size_in_pixels(drawing, &across, &down) || across <= 0.0 || down <= 0.0) {
        RsvgRectangle box{};
        gboolean hasWidth = false, hasHeight = false, hasBox = false;
        RsvgLength none{};
        rsvg_handle_get_intrinsic_dimensions(drawing, &hasWidth, &none, &hasHeight, &none, &hasBox, &box);
        across = hasBox ? box.width : 1.0;
        down = hasBox ? box.height : 1.0;
    }
    Picture picture(std::clamp(width, 1, 2000), std::clamp(int(std::lround(width * down / across)), 1, 2000));
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height);
    cairo_t* pen = cairo_create(surface);
    RsvgRectangle whole{0.0, 0.0, double(picture.width), double(picture.height)};
    bool isDrawn = rsvg_handle_render_document(drawing, pen, &whole, &trouble);
    if (isDrawn) {
        // Cairo's colours are premultiplied by alpha, and stored as blue, green, red, alpha.
        cairo_surface_flush(surface);
        const unsigned char* pixels = cairo_image_surface_get_data(surface);
        int stride = cairo_image_surface_get_stride(surface);
        for (int y = 0; y < picture.height; ++y) {
            for (int x = 0; x < picture.width; ++x) {
                const unsigned char* from = pixels + y * stride + x * 4;
                uint8_t* to = picture.At(x, y);
                int alpha = from[3];
                for (int c = 0; c < 3; ++c)
                    to[c] = alpha ? uint8_t(std::min(255, (from[2 - c] * 255 + alpha / 2) / alpha)) : 0;
                to[3] = uint8_t(alpha);
            }
        }
    } else {
        error = fmt::format("can't be drawn: {}", trouble ? trouble->message : "unknown");
        g_clear_error(&trouble);
    }
    cairo_destroy(pen);
    cairo_surface_destroy(surface);
    g_object_unref(drawing);
    if (!isDrawn)
        return std::nullopt;
    return picture;
}

namespace {

std::optional<Picture> DrawEntry(const Value& from, const std::filesystem::path& folder, std::string& error)
{
    SpriteEntry entry;
    ReadFields(from, entry);
    const std::string& file = entry.file;
    if (file.empty()) {
        error = "has no `file`";
        return std::nullopt;
    }
    constexpr int Widest = 2000;
    if (entry.pixels < 1 || entry.pixels > Widest) {
        error = fmt::format("has a width of {} pixels; it must be 1 to {}", entry.pixels, Widest);
        return std::nullopt;
    }
    if (!file.ends_with(".png"))
        return DrawSvg(folder / file, entry.pixels, error);
    std::ifstream bytes(folder / file, std::ios::binary);
    if (!bytes) {
        error = "is missing";
        return std::nullopt;
    }
    std::optional<Picture> picture = Picture::FromPng(
        std::string(std::istreambuf_iterator<char>(bytes), std::istreambuf_iterator<char>()));
    if (!picture)
        error = "isn't a valid PNG file";
    return picture;
}

} // namespace

bool BakeSprite(Value& entry, const std::filesystem::path& contentFolder, std::string& error)
{
    std::optional<Picture> picture = DrawEntry(entry, contentFolder, error);
    if (picture && std::max(picture->width, picture->height) > Atlas::Largest) {
        error = fmt::format("is larger than {} pixels", Atlas::Largest);
        return false;
    }
    if (picture)
        entry.Set("png", Value(ToBase64(picture->ToPng())));
    return picture.has_value();
}

void DrawSpritesFrom(const std::filesystem::path& contentFolder)
{
    Sprites::draw = [contentFolder](const Value& entry) {
        std::string error;
        std::optional<Picture> picture = DrawEntry(entry, contentFolder, error);
        if (!picture)
            Log::Error("The picture {0} {1}", entry["file"].AsText(), error);
        return picture;
    };
}
