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
#include <unordered_set>

// A sprite in content.
struct SpriteEntry {
    std::string file;
    int pixels = 128;
    float width = 1.0f;        // in the world, in units
    float border = 0.0f;       // width of the border that isn't stretched, in canvas units
    float borderShare = -1.0f; // of the picture's width; below 0: a third, if it has a border
    bool stays = false;        // is never removed from the atlas, since most screens show it

    FIELDS(SpriteEntry, file, pixels, width, border, borderShare, stays)
};

struct Sprite {
    AtlasArea spot;
    Vec2 pixels{1.0f};
    Vec2 size{1.0f};          // in the world, in units
    float border = 0.0f;      // width of the border that isn't stretched, in canvas units
    float borderShare = 0.0f; // of the picture's width
    bool isKnown = false;
    bool stays = false;
    bool wantsRoom = false; // its picture isn't in the atlas yet

    // The part that isn't transparent, which is all that needs drawing in a match. Measured from the middle;
    // 1 is the picture's edge.
    AtlasArea seen;
    Vec2 seenAt{0.0f}, seenHalf{1.0f};

    uint64_t lastUse = 0; // in milliseconds
};

class Sprites {
public:
    explicit Sprites(Atlas& into) : atlas(into) {}

    void BeginFrame(double seconds); // `seconds`: since the last frame
    // Returns a sprite. For an unknown name, logs it once and returns a plain one. Call this in each frame:
    // sprites that haven't been used for a while make room for others.
    const Sprite& Named(const std::string& name);
    bool LacksRoom() const { return isFull; } // in this frame so far
    // Returns the number of pictures that weren't prepared, so that frames had to decode them, since the last
    // call.
    int TakeDecoded() { return std::exchange(decoded, 0); }
    // Called at the end of a frame. Returns true if some pictures didn't fit into the atlas. It has then
    // rearranged a part of the atlas, so that they fit, and the frame must be drawn again.
    bool Rearrange();
    // Decodes a picture in advance on another thread, since that may take longer than a frame, and puts it
    // into the atlas. Begins with all large ones, while there is room for them, and goes on with those that
    // are needed soon. Those that may be needed later are only decoded.
    void PrepareOne(std::vector<std::string>& soon, const std::vector<std::string>& later);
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
    struct Unpacked {
        explicit Unpacked(AtlasPicture picture);

        AtlasPicture picture;
        glm::ivec2 low, high; // of the part that isn't transparent
    };
    static std::optional<Unpacked> Unpack(const std::optional<Picture>& picture);
    std::optional<AtlasArea> MakeRoomFor(const AtlasPicture& picture);
    void PutIntoAtlas(std::vector<std::string>& names);
    void DecodeOneOf(const std::vector<std::string>& soon, const std::vector<std::string>& later);
    void MoveSprites();
    using Moving = std::pair<float, std::string>; // a sprite's area and name
    // Returns the sprites to move so that all fit, including those that aren't in the atlas yet;
    // largest first.
    std::vector<Moving> ChooseSpritesToMove();

    Atlas& atlas;
    uint64_t now = 0; // in milliseconds, like all times here; 32 bits would last for only 50 days
    int decoded = 0;
    bool isFull = false;
    uint64_t arrangedAt = 0, fullUntil = 0;
    std::unordered_set<std::string> recentlyRemoved; // if they are needed again so soon, they stay
    std::unordered_map<std::string, Sprite> known;
    std::vector<std::string> unprepared;
    uint32_t contentVersion = 0;
    std::string next; // is being decoded
    std::future<std::optional<Unpacked>> pictureOfNext;
    std::unordered_map<std::string, Unpacked> notInAtlas; // decoded pictures
    std::unordered_map<std::string, unsigned> patterns;
    PoolVector<std::pair<std::weak_ptr<const Picture>, unsigned>> live; // with their textures
};
