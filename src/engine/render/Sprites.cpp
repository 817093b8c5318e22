#include "engine/render/Sprites.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"

#include <epoxy/gl.h>

namespace {

const ContentKind<SpriteEntry> sprites("sprite");

std::optional<AtlasPicture> ForAtlas(const std::optional<Picture>& picture)
{
    return picture ? std::optional<AtlasPicture>(*picture) : std::nullopt;
}

} // namespace

std::optional<Picture> Sprites::Pixels(const std::string& name)
{
    const Value* entry = Library::Find("sprite", name);
    if (!entry)
        return std::nullopt;
    if (const std::string& png = (*entry)["png"].AsText(); !png.empty())
        return Picture::FromPng(FromBase64(png));
    return draw ? draw(*entry) : std::nullopt;
}

void Sprites::BeginFrame()
{
    ++frame;
    std::erase_if(live, [](const auto& one) {
        if (!one.first.expired())
            return false;
        glDeleteTextures(1, &one.second);
        return true;
    });
}

const Sprite& Sprites::Named(const std::string& name)
{
    const auto found = known.find(name);
    if (found == known.end()) {
        decoded += !name.empty();
        return Add(name,
                   pictureOfNext.valid() && name == next ? pictureOfNext.get() : ForAtlas(Pixels(name)));
    }
    found->second.lastUse = frame;
    return found->second;
}

// If the atlas is full, removes the sprites that haven't been used for longest. If this frame and the last
// one have used them all, the atlas grows.
AtlasArea Sprites::PutIntoAtlas(const AtlasPicture& picture)
{
    for (;;) {
        if (const std::optional<AtlasArea> spot = atlas.Add(picture))
            return *spot;
        const auto oldest = std::ranges::min_element(known, {}, [this](const auto& entry) {
            return entry.second.isKnown ? entry.second.lastUse : frame;
        });
        if (oldest->second.isKnown && oldest->second.lastUse + 1 < frame) {
            atlas.Drop(oldest->second.spot);
            known.erase(oldest);
        } else {
            atlas.Widen();
        }
    }
}

const Sprite& Sprites::Add(const std::string& name, const std::optional<AtlasPicture>& picture)
{
    Sprite& sprite = known[name];
    sprite.lastUse = frame;
    sprite.spot = sprite.seen = atlas.White();
    if (name.empty())
        return sprite;
    const Value* content = Library::Find("sprite", name); // may be gone since decoding began
    if (!content || !picture || picture->levels.empty() ||
        std::max(picture->width, picture->height) > Atlas::Largest) {
        Log::Warning("There is no picture for the sprite {0}", name);
        return sprite;
    }
    SpriteEntry entry;
    ReadFields(*content, entry);
    sprite.spot = sprite.seen = PutIntoAtlas(*picture);
    sprite.isKnown = true;
    sprite.pixels = {float(picture->width), float(picture->height)};
    if (picture->low.x < picture->high.x) {
        // With a small margin, since mipmaps blur the edge.
        const Vec2 edge(0.03f);
        const Vec2 from = glm::max(Vec2(picture->low) / sprite.pixels - edge, Vec2(0.0f));
        const Vec2 to = glm::min(Vec2(picture->high) / sprite.pixels + edge, Vec2(1.0f));
        sprite.seen = sprite.spot.Part(from, to);
        sprite.seenAt = (from + to - 1.0f) * Vec2(1.0f, -1.0f); // rows of a picture begin at the top
        sprite.seenHalf = to - from;
    }
    sprite.size = {entry.width, entry.width * sprite.pixels.y / sprite.pixels.x};
    sprite.border = entry.border;
    sprite.borderShare = entry.borderShare >= 0.0f ? entry.borderShare : entry.border > 0.0f ? 0.33f : 0.0f;
    return sprite;
}

void Sprites::PrepareOne(std::vector<std::string>& names)
{
    if (contentVersion != Library::Changes("sprite")) {
        contentVersion = Library::Changes("sprite");
        std::erase_if(known, [](const auto& entry) { return !entry.second.isKnown; }); // it may have them now
    }
    if (pictureOfNext.valid()) {
        if (pictureOfNext.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
            return;
        Add(next, pictureOfNext.get());
    }
    for (; !names.empty() && known.contains(names.back()); names.pop_back()) {
        // As if used two frames ago: others make room first, but the atlas never grows to keep it.
        uint64_t& lastUse = known[names.back()].lastUse;
        lastUse = std::max(lastUse, frame - 2);
    }
    if (names.empty())
        return;
    next = names.back();
    const Value* entry = Library::Find("sprite", next);
    if (entry && !(*entry)["png"].AsText().empty())
        pictureOfNext = std::async(std::launch::async, [png = (*entry)["png"].AsText()] {
            return ForAtlas(Picture::FromPng(FromBase64(png)));
        });
    else
        Add(next, ForAtlas(Pixels(next))); // drawn from the content's sources, or missing
}

unsigned Sprites::Pattern(const std::string& name)
{
    auto [found, isNew] = patterns.try_emplace(name, 0);
    if (!isNew)
        return found->second;
    std::optional<Picture> picture = Pixels(name);
    if (!picture) {
        Log::Warning("There is no picture for the pattern {0}", name);
        picture = Picture(1, 1);
        std::fill(picture->rgba.begin(), picture->rgba.end(), uint8_t(255));
    }
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glActiveTexture(GL_TEXTURE2);
    glBindTexture(GL_TEXTURE_2D, texture);
    // Creates mipmaps here: a driver may have to compile a program for that, which takes longer than a frame.
    GLint level = 0;
    for (Picture halved = std::move(*picture); halved.width > 0 && halved.height > 0;
         halved = halved.Halved())
        glTexImage2D(GL_TEXTURE_2D, level++, GL_RGBA8, halved.width, halved.height, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, halved.rgba.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, level - 1);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_NEAREST);
    return found->second = texture;
}

unsigned Sprites::Live(const SharedPicture& picture)
{
    for (auto& [known, texture] : live)
        if (known.lock() == picture)
            return texture;
    if (picture->rgba.empty())
        return 0;
    GLuint texture = 0;
    glGenTextures(1, &texture);
    AddLive(picture, texture);
    glActiveTexture(GL_TEXTURE2);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, picture->width, picture->height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 picture->rgba.data());
    for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    return texture;
}
