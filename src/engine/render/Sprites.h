// Sprites by name. In content:
//
//     sprite Splat file=pictures/splat.svg pixels=256 width=2.5 border=24
//
// The content builder renders the SVG file, `pixels` wide, into the entry. Tools and tests that read the
// sources set Sprites::draw for that.
#pragma once

#include "engine/data/Fields.h"
#include "engine/render/Atlas.h"

#include <future>

// A sprite in content.
struct SpriteEntry {
    std::string file;
    int pixels = 128;
    float width = 1.0f;        // in the world, in units
    float border = 0.0f;       // width of the border that isn't stretched, in canvas units
    float borderShare = -1.0f; // of the picture's width; below 0: a third, if it has a border

    FIELDS(SpriteEntry, file, pixels, width, border, borderShare)
};

struct Sprite {
    AtlasArea spot;
    Vec2 pixels{1.0f};
    Vec2 size{1.0f};          // in the world, in units
    float border = 0.0f;      // width of the border that isn't stretched, in canvas units
    float borderShare = 0.0f; // of the picture's width
    bool isKnown = false;

    // The part that isn't transparent, which is all that needs drawing in a match. Measured from the middle;
    // 1 is the picture's edge.
    AtlasArea seen;
    Vec2 seenAt{0.0f}, seenHalf{1.0f};

    uint64_t lastUse = 0; // number of the frame
};

class Sprites {
public:
    explicit Sprites(Atlas& into) : atlas(into) {}

    void BeginFrame();
    // Returns a sprite. For an unknown name, logs it once and returns a plain one. Call this in each frame:
    // when the atlas is full, sprites that haven't been used for a while make room for others.
    const Sprite& Named(const std::string& name);
    // Returns the number of pictures that weren't prepared, so that frames had to decode them, since the last
    // call.
    int TakeDecoded() { return std::exchange(decoded, 0); }
    // Decodes one of these pictures on another thread, since that may take longer than a frame, and puts it
    // into the atlas in a later call. Begins at the end of the list, and removes the names that are done.
    void PrepareOne(std::vector<std::string>& names);
    unsigned Pattern(const std::string& name); // as a texture of its own that repeats

    // Returns the texture of a picture that was created at run time; 0 if it isn't captured yet. It exists as
    // long as something else keeps the picture.
    unsigned Live(const SharedPicture& picture);
    void AddLive(const SharedPicture& picture, unsigned texture) { live.emplace_back(picture, texture); }

    // Returns the pixels of an entry, or nothing if it has none.
    static std::optional<Picture> Pixels(const std::string& name);
    // Renders the file that an entry names. Set by programs that read content from its sources.
    static inline std::function<std::optional<Picture>(const Value& entry)> draw;

private:
    const Sprite& Add(const std::string& name, const std::optional<AtlasPicture>& picture);
    AtlasArea PutIntoAtlas(const AtlasPicture& picture);

    Atlas& atlas;
    uint64_t frame = 0;
    int decoded = 0;
    std::unordered_map<std::string, Sprite> known;
    uint32_t contentVersion = 0;
    std::string next; // is being decoded
    std::future<std::optional<AtlasPicture>> pictureOfNext;
    std::unordered_map<std::string, unsigned> patterns;
    PoolVector<std::pair<std::weak_ptr<const Picture>, unsigned>> live; // with their textures
};
