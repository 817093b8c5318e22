#include "engine/render/Atlas.h"

#include "engine/data/Log.h"
#include "engine/render/Gpu.h"

namespace {

constexpr int Levels = 4; // number of mipmaps
constexpr int Grid = Atlas::Grid;
static_assert(Grid == 1 << Levels); // so that mipmaps begin at whole pixels
constexpr int UsualLayers = 6;      // of 6 MB each

uint16_t ToCoordinate(float pixels)
{
    return uint16_t(std::clamp(pixels / Atlas::Side * 65535.0f, 0.0f, 65535.0f));
}

int Pixels(uint16_t coordinate)
{
    return int(std::lround(float(coordinate) / 65535.0f * Atlas::Side));
}

// Returns the length that a sprite takes in the atlas, including its border.
int Framed(int length)
{
    return (length + 2 * Atlas::Border + Grid - 1) / Grid * Grid;
}

// Premultiplies colours by alpha, so that they can be blended and scaled down without dark or bright edges.
void PremultiplyAlpha(Picture& picture)
{
    for (size_t i = 0; i < picture.rgba.size(); i += 4)
        if (const int alpha = picture.rgba[i + 3]; alpha < 255)
            for (size_t c = 0; c < 3; ++c)
                picture.rgba[i + c] = uint8_t((picture.rgba[i + c] * alpha + 127) / 255);
}

} // namespace

AtlasArea AtlasArea::Part(Vec2 low, Vec2 high) const
{
    auto along = [](uint16_t a, uint16_t b, float t) {
        return uint16_t(float(a) + (float(b) - float(a)) * t + 0.5f);
    };
    return {along(left, right, low.x), along(top, bottom, low.y), along(left, right, high.x),
            along(top, bottom, high.y), layer};
}

Atlas::Atlas(Gpu& drawnBy) : gpu(drawnBy)
{
    Grow(1);
    Picture plain(8, 8);
    std::fill(plain.rgba.begin(), plain.rgba.end(), uint8_t(255));
    white = Add(AtlasPicture(plain)).value_or(AtlasArea()).Part({0.5f, 0.5f}, {0.5f, 0.5f});
}

Atlas::~Atlas()
{
    glDeleteTextures(1, &texture);
}

void Atlas::Bind()
{
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D_ARRAY, texture);
}

// Binds the texture for writing. What was drawn with it must be finished before.
void Atlas::BindToFill()
{
    gpu.EndPass();
    Bind();
}

void Atlas::Prepare()
{
    if (layers < UsualLayers)
        Grow(UsualLayers);
}

void Atlas::Grow(int more)
{
    GLuint larger = 0;
    glGenTextures(1, &larger);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D_ARRAY, larger);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, Levels + 1, GL_RGBA8, Side, Side, more);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    if (texture) {
        // OpenGL ES 3.0 can only read textures through a framebuffer.
        GLint before = 0;
        glGetIntegerv(GL_READ_FRAMEBUFFER_BINDING, &before);
        GLuint frame = 0;
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
        for (int layer = 0; layer < layers; ++layer) {
            for (int level = 0; level <= Levels; ++level) {
                glFramebufferTextureLayer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, texture, level, layer);
                glCopyTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, 0, 0, layer, 0, 0, Side >> level,
                                    Side >> level);
            }
        }
        glBindFramebuffer(GL_READ_FRAMEBUFFER, GLuint(before));
        glDeleteFramebuffers(1, &frame);
        glDeleteTextures(1, &texture);
    }
    texture = larger;
    layers = more;
}

int Atlas::NextLayer()
{
    if (used == layers)
        Grow(layers + 1);
    return used++;
}

// The space between letters must be transparent, since it is visible when a letter is enlarged or rotated.
Atlas::Place Atlas::Cleared(int layer)
{
    constexpr int Rows = 8; // as many as fit into a block of MemoryPool
    const PoolVector<uint32_t> clear(size_t(Side * Rows));
    BindToFill();
    for (int y = 0; y < Side; y += Rows)
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, 0, y, layer, Side, Rows, 1, GL_RGBA, GL_UNSIGNED_BYTE,
                        clear.data());
    return {layer, 0, 0, Side, Side};
}

// Uses the free area that the letter fills best. The rest of it is divided in two, one of them as
// large as possible.
std::optional<Atlas::Place> Atlas::PlaceLetter(int width, int height)
{
    if (width > Side || height > Side)
        return std::nullopt;
    auto rest = [&](const Place& place) {
        int narrower = std::min(place.width - width, place.height - height);
        return narrower < 0 ? Side : narrower;
    };
    auto best = std::ranges::min_element(letters.free, {}, rest);
    if (best == letters.free.end() || rest(*best) == Side) {
        if (letters.layers.size() == letters.most)
            return std::nullopt;
        letters.layers.push_back(NextLayer());
        best = letters.free.insert(letters.free.end(), Cleared(letters.layers.back()));
    }
    const Place taken = *best;
    letters.free.erase(best);
    Place beside{taken.layer, taken.x + width, taken.y, taken.width - width, taken.height};
    Place below{taken.layer, taken.x, taken.y + height, taken.width, taken.height - height};
    if (beside.width < below.height)
        beside.height = height;
    else
        below.width = width;
    for (const Place& left : {beside, below})
        if (left.width > 0 && left.height > 0)
            letters.free.push_back(left);
    return taken;
}

std::optional<Atlas::Place> Atlas::Sheet::FindRoom(int width, int height) const
{
    std::array<int, Side / Grid> free{}; // for each column, how many pixels are free from row y upwards
    for (int y = 0; y < Side; y += Grid)
        for (int x = 0, fitting = 0; x < Side; x += Grid) {
            int& above = free[size_t(x / Grid)];
            above = taken[size_t(y / Grid)][size_t(x / Grid)] ? 0 : above + Grid;
            fitting = above >= height ? fitting + Grid : 0;
            if (fitting == width)
                return Place{layer, x + Grid - width, y + Grid - height, width, height};
        }
    return std::nullopt;
}

void Atlas::Sheet::Mark(const Place& area, bool isTaken)
{
    for (int y = area.y; y < area.y + area.height; y += Grid)
        for (int x = area.x; x < area.x + area.width; x += Grid)
            taken[size_t(y / Grid)][size_t(x / Grid)] = isTaken;
}

std::optional<Atlas::Place> Atlas::PlaceSprite(int width, int height)
{
    for (size_t i = 0;; ++i) {
        if (i == sheets.size()) {
            if (i == mostSheets)
                return std::nullopt;
            sheets.push_back({NextLayer()});
        }
        if (const std::optional<Place> place = sheets[i].FindRoom(width, height)) {
            sheets[i].Mark(*place, true);
            return place;
        }
    }
}

void Atlas::Drop(const AtlasArea& sprite)
{
    const int left = Pixels(sprite.left), top = Pixels(sprite.top);
    std::ranges::find(sheets, int(sprite.layer), &Sheet::layer)
        ->Mark({sprite.layer, left - Border, top - Border, Framed(Pixels(sprite.right) - left),
                Framed(Pixels(sprite.bottom) - top)},
               false);
}

AtlasPicture::AtlasPicture(const Picture& picture)
    : width(picture.width), height(picture.height), low(width, height), high(0)
{
    if (width <= 0 || height <= 0)
        return;
    constexpr int Border = Atlas::Border;
    Picture framed(Framed(width), Framed(height));
    for (int y = 0; y < framed.height; ++y) {
        const uint8_t* from = picture.At(0, std::clamp(y - Border, 0, height - 1));
        const uint8_t* last = from + 4 * (width - 1);
        uint8_t* to = framed.At(0, y);
        for (int x = 0; x < Border; ++x)
            to = std::copy_n(from, 4, to);
        to = std::copy(from, last, to);
        while (to < framed.At(0, y) + 4 * framed.width)
            to = std::copy_n(last, 4, to);
    }
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (picture.At(x, y)[3] != 0) {
                low = glm::min(low, glm::ivec2(x, y));
                high = glm::max(high, glm::ivec2(x + 1, y + 1));
            }
    PremultiplyAlpha(framed);
    levels.push_back(std::move(framed));
    while (levels.size() <= Levels)
        levels.push_back(levels.back().Halved());
}

std::optional<AtlasArea> Atlas::Add(const AtlasPicture& picture)
{
    if (picture.levels.empty())
        return std::nullopt;
    auto place = PlaceSprite(picture.levels[0].width, picture.levels[0].height);
    if (!place)
        return std::nullopt;
    auto [layer, x, y, width, height] = *place;
    BindToFill();
    for (int level = 0; level <= Levels; ++level) {
        const Picture& one = picture.levels[size_t(level)];
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, x >> level, y >> level, layer, one.width, one.height, 1,
                        GL_RGBA, GL_UNSIGNED_BYTE, one.rgba.data());
    }
    return AtlasArea{ToCoordinate(float(x + Border)), ToCoordinate(float(y + Border)),
                     ToCoordinate(float(x + Border + picture.width)),
                     ToCoordinate(float(y + Border + picture.height)), uint8_t(layer)};
}

std::optional<AtlasArea> Atlas::AddLetter(const uint32_t* pixels, int wide, int high)
{
    auto place = PlaceLetter(wide + 1, high + 1);
    if (!place)
        return std::nullopt;
    auto [layer, x, y, width, height] = *place;
    BindToFill();
    glTexSubImage3D(GL_TEXTURE_2D_ARRAY, 0, x, y, layer, wide, high, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    return AtlasArea{ToCoordinate(float(x)), ToCoordinate(float(y)), ToCoordinate(float(x + wide)),
                     ToCoordinate(float(y + high)), uint8_t(layer)};
}

void Atlas::DropLetters()
{
    letters.free.clear();
    for (int layer : letters.layers)
        letters.free.push_back(Cleared(layer));
}
