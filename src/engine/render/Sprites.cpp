#include "engine/render/Sprites.h"

#include "engine/data/ContentRecord.h"
#include "engine/data/Library.h"
#include "engine/data/Log.h"
#include "engine/time/Clock.h"

#include <epoxy/gl.h>
#include <map>

namespace {

const ContentKind<SpriteEntry> sprites("sprite");

constexpr uint32_t KeepFor = 500; // milliseconds for which a sprite stays in the atlas after its last use
constexpr size_t EnoughDecoded = 8 << 20; // bytes of pictures outside the atlas at which decoding pauses

bool IsEncoded(const std::string& name)
{
    const Value* entry = Library::Find("sprite", name);
    return entry && !(*entry)["png"].AsText().empty();
}

} // namespace

Sprites::Unpacked::Unpacked(AtlasPicture from)
    : picture(std::move(from)), low(picture.width, picture.height), high(0)
{
    const auto isClear = [&](int x, int y) {
        return picture.levels[0].At(x + Atlas::Border, y + Atlas::Border)[3] == 0;
    };
    for (int y = 0; y < picture.height; ++y) {
        int left = 0, right = picture.width;
        while (left < right && isClear(left, y))
            ++left;
        if (left == right)
            continue;
        while (isClear(right - 1, y))
            --right;
        low = glm::min(low, glm::ivec2(left, y));
        high = glm::max(high, glm::ivec2(right, y + 1));
    }
}

std::optional<Sprites::Unpacked> Sprites::Unpack(const std::optional<Picture>& picture)
{
    return picture ? std::optional<Unpacked>(AtlasPicture(*picture)) : std::nullopt;
}

std::optional<Picture> Sprites::Pixels(const std::string& name)
{
    const Value* entry = Library::Find("sprite", name);
    if (!entry)
        return std::nullopt;
    if (const std::string& png = (*entry)["png"].AsText(); !png.empty())
        return Picture::FromPng(FromBase64(png));
    return draw ? draw(*entry) : std::nullopt;
}

void Sprites::BeginFrame(double seconds)
{
    // Each frame gets a time of its own. A very long frame counts less, so that sprites don't
    // seem unused after it.
    now += uint32_t(std::clamp(seconds, 0.001, Clock::LongestFrame) * 1000.0 + 0.5);
    std::erase_if(live, [](const auto& one) {
        if (!one.first.expired())
            return false;
        glDeleteTextures(1, &one.second);
        return true;
    });
}

std::optional<AtlasArea> Sprites::MakeRoomFor(const AtlasPicture& picture)
{
    const bool isRearranging = arrangedAt == now;
    const auto canBeDropped = [&](const std::string& name, const Sprite& sprite) {
        const uint64_t unusedFor = now - sprite.lastUse;
        return sprite.isKnown && !sprite.stays &&
               (unusedFor > KeepFor || (isRearranging && unusedFor > 0 && !recentlyRemoved.contains(name)));
    };
    for (;;) {
        if (std::optional<AtlasArea> spot = atlas.Add(picture))
            return spot;
        auto oldest = known.end();
        for (auto each = known.begin(); each != known.end(); ++each)
            if (canBeDropped(each->first, each->second) &&
                (oldest == known.end() || each->second.lastUse < oldest->second.lastUse))
                oldest = each;
        if (oldest == known.end())
            return std::nullopt;
        atlas.Drop(oldest->second.spot);
        if (isRearranging)
            recentlyRemoved.insert(oldest->first);
        known.erase(oldest);
    }
}

// Moving sprites takes time, so only those of the emptiest layer are moved, and those of the next one if that
// isn't enough.
std::vector<Sprites::Moving> Sprites::ChooseSpritesToMove()
{
    std::map<int, float> staying; // layers, with the area that is used
    for (const auto& [name, sprite] : known)
        if (sprite.isKnown)
            staying[sprite.spot.layer] += sprite.pixels.x * sprite.pixels.y;
    for (;;) {
        staying.erase(std::ranges::min_element(staying, {}, [](const auto& layer) { return layer.second; }));
        std::vector<Moving> moving;
        for (const auto& [name, sprite] : known)
            if (sprite.isKnown ? !staying.contains(sprite.spot.layer) : sprite.wantsRoom)
                moving.emplace_back(sprite.pixels.x * sprite.pixels.y, name);
        std::ranges::sort(moving, std::greater());
        std::vector<Vec2> sizes;
        std::vector<AtlasArea> left;
        for (const auto& [size, name] : moving) {
            const Sprite& sprite = known.at(name);
            sizes.push_back(sprite.pixels);
            if (sprite.isKnown)
                left.push_back(sprite.spot);
        }
        if (staying.empty() || atlas.HasRoom(sizes, left))
            return moving;
    }
}

// Joins small free areas of the atlas. If they aren't enough, the atlas grows.
void Sprites::MoveSprites()
{
    const std::vector<Moving> moving = ChooseSpritesToMove();
    for (const auto& [size, name] : moving)
        if (const Sprite sprite = known.extract(name).mapped(); sprite.isKnown) {
            notInAtlas.emplace(name, atlas.Read(sprite.spot));
            atlas.Drop(sprite.spot);
        }
    for (const auto& [size, name] : moving)
        while (Named(name).wantsRoom) {
            known.erase(name);
            atlas.Widen();
        }
    isFull = false;
}

// Sprites that this frame doesn't use are dropped, unless they were dropped only recently: a larger atlas is
// better than decoding them again and again. Usually that makes enough room, and none has to be moved.
bool Sprites::Rearrange()
{
    if (!std::exchange(isFull, false))
        return false;
    if (now - std::exchange(arrangedAt, now) > KeepFor)
        recentlyRemoved.clear();
    std::vector<std::string> missing;
    for (const auto& [name, sprite] : known)
        if (sprite.wantsRoom)
            missing.push_back(name);
    for (const std::string& name : missing) {
        known.erase(name);
        Named(name);
    }
    if (isFull)
        MoveSprites();
    return true;
}

const Sprite& Sprites::Named(const std::string& name)
{
    auto [found, isNew] = known.try_emplace(name);
    Sprite& sprite = found->second;
    sprite.lastUse = now;
    if (!isNew)
        return sprite;
    sprite.spot = sprite.seen = atlas.White();
    if (name.empty())
        return sprite;
    const Value* content = Library::Find("sprite", name); // may be gone since decoding began
    std::optional<Unpacked> unpacked;
    if (auto waiting = notInAtlas.extract(name)) {
        unpacked = std::move(waiting.mapped());
    } else {
        ++decoded;
        unpacked = pictureOfNext.valid() && name == next ? pictureOfNext.get() : Unpack(Pixels(name));
    }
    if (!content || !unpacked || unpacked->picture.levels.empty() ||
        std::max(unpacked->picture.width, unpacked->picture.height) > Atlas::Largest) {
        Log::Warning("There is no picture for the sprite {0}", name);
        return sprite;
    }
    sprite.pixels = {float(unpacked->picture.width), float(unpacked->picture.height)};
    const std::optional<AtlasArea> spot = MakeRoomFor(unpacked->picture);
    sprite.wantsRoom = !spot;
    if (!spot) {
        notInAtlas.emplace(name, std::move(*unpacked));
        isFull = true;
        return sprite;
    }
    SpriteEntry entry;
    ReadFields(*content, entry);
    sprite.isKnown = true;
    sprite.stays = entry.stays;
    sprite.spot = sprite.seen = *spot;
    if (unpacked->low.x < unpacked->high.x) {
        // With a small margin, since mipmaps blur the edge.
        const Vec2 edge(0.03f);
        const Vec2 from = glm::max(Vec2(unpacked->low) / sprite.pixels - edge, Vec2(0.0f));
        const Vec2 to = glm::min(Vec2(unpacked->high) / sprite.pixels + edge, Vec2(1.0f));
        sprite.seen = sprite.spot.Part(from, to);
        sprite.seenAt = (from + to - 1.0f) * Vec2(1.0f, -1.0f); // rows of a picture begin at the top
        sprite.seenHalf = to - from;
    }
    sprite.size = {entry.width, entry.width * sprite.pixels.y / sprite.pixels.x};
    sprite.border = entry.border;
    sprite.borderShare = entry.borderShare >= 0.0f ? entry.borderShare : entry.border > 0.0f ? 0.33f : 0.0f;
    return sprite;
}

void Sprites::PrepareOne(std::vector<std::string>& soon, const std::vector<std::string>& later)
{
    constexpr int Large = 704; // pixels: the fighters' faces
    if (contentVersion != Library::Changes("sprite")) {
        contentVersion = Library::Changes("sprite");
        // Content may have the missing ones now.
        std::erase_if(known, [](const auto& entry) { return !entry.second.isKnown; });
        notInAtlas.clear();
        unprepared = Library::Names("sprite");
        std::erase_if(unprepared, [](const std::string& name) {
            return (*Library::Find("sprite", name))["pixels"].AsNumber() < Large;
        });
    }
    auto& names = unprepared.empty() ? soon : unprepared;
    const auto isReady = [this](const std::string& name) {
        auto at = known.find(name);
        if (at != known.end())
            at->second.lastUse = now; // otherwise it might be removed before it is shown
        return at != known.end();
    };
    while (!names.empty() && isReady(names.back()))
        names.pop_back();
    // Sprites that are needed soon must not be removed for others, unless a frame needs more than fits.
    for (const auto* needed : {&std::as_const(names), &later})
        for (const std::string& name : *needed)
            if (auto at = known.find(name); at != known.end() && now - at->second.lastUse > KeepFor)
                at->second.lastUse = now - KeepFor;
    const bool isDecoded =
        pictureOfNext.valid() && pictureOfNext.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    if (names.empty() && later.empty()) {
        notInAtlas.clear();
        if (isDecoded)
            pictureOfNext = {};
        return;
    }
    if (pictureOfNext.valid() && !isDecoded)
        return;
    if (isDecoded) {
        if (std::optional<Unpacked> picture = pictureOfNext.get())
            notInAtlas.insert_or_assign(next, std::move(*picture));
        else
            Named(next); // logs that it has no picture
    }
    if (!names.empty() && now >= fullUntil)
        PutIntoAtlas(names);
    DecodeOneOf(names, later);
}

// Puts the last of these sprites into the atlas if there is room. An encoded one must have been decoded
// before.
void Sprites::PutIntoAtlas(std::vector<std::string>& names)
{
    const std::string& name = names.back();
    if (IsEncoded(name) && !notInAtlas.contains(name))
        return;
    if (!Named(name).wantsRoom)
        return;
    // It must not replace sprites that are visible, so try again later, after the others.
    known.erase(name);
    std::ranges::rotate(names, names.end() - 1);
    isFull = false;
    fullUntil = now + KeepFor;
}

// Begins to decode the next sprite, even if the atlas has no room for it yet: then the frame that shows it
// needn't decode it.
void Sprites::DecodeOneOf(const std::vector<std::string>& soon, const std::vector<std::string>& later)
{
    size_t waiting = 0;
    for (const auto& [name, unpacked] : notInAtlas)
        for (const Picture& level : unpacked.picture.levels)
            waiting += level.rgba.size();
    const auto isDue = [this](const std::string& name) {
        return !known.contains(name) && !notInAtlas.contains(name) && IsEncoded(name);
    };
    // Always decodes the one that PutIntoAtlas waits for. Otherwise preparation would stop for good.
    if (waiting >= EnoughDecoded && (soon.empty() || !isDue(soon.back())))
        return;
    if (auto last = std::find_if(soon.rbegin(), soon.rend(), isDue); last != soon.rend())
        next = *last;
    else if (auto first = std::ranges::find_if(later, isDue); first != later.end())
        next = *first;
    else
        return;
    pictureOfNext = std::async(std::launch::async, [png = (*Library::Find("sprite", next))["png"].AsText()] {
        return Unpack(Picture::FromPng(FromBase64(png)));
    });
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
