// Sprites by name. In content:
//
//     sprite Splat file=pictures/splat.svg pixels=256 width=2.5 border=24
//
// The builder draws the SVG file, `pixels` wide, into the entry; tools and tests that read the sources have a
// drawer of their own.
#pragma once

#include "engine/data/Fields.h"
#include "engine/render/Atlas.h"

#include <future>
#include <unordered_set>

// As content writes one.
struct SpriteEntry {
    std::string file;
    int pixels = 128;
    float width = 1.0f;        // in the world, in units
    float border = 0.0f;       // of one that stretches, in canvas units
    float borderShare = -1.0f; // of the picture's width; below 0: a third, if it has a border
    bool stays = false;        // it makes way for none: most screens show it

    FIELDS(SpriteEntry, file, pixels, width, border, borderShare, stays)
};

struct Sprite {
    Spot spot;
    Vec2 pixels{1.0f};
    Vec2 size{1.0f};          // in the world, in units
    float border = 0.0f;      // of a sliced one, in canvas units; keeps its width
    float borderShare = 0.0f; // of the picture's width
    bool isKnown = false;
    bool stays = false;
    bool wantsRoom = false; // its picture has found none yet

    // The part that is not clear, all that needs drawing in a match: from the middle, 1 is the picture's
    // edge.
    Spot seen;
    Vec2 seenAt{0.0f}, seenHalf{1.0f};

    uint32_t lastUse = 0; // in milliseconds
};

class Sprites {
public:
    explicit Sprites(Atlas& into) : atlas(into) {}

    void BeginFrame(double seconds); // since the last one
    // A plain one for an unknown name, logged once. Ask for it in each frame: a sprite that nobody has shown
    // for a while makes room for others.
    const Sprite& Named(const std::string& name);
    bool LackRoom() const { return isFull; } // so far in this frame
    // At a frame's end. True: some of its pictures found no room among the others. Now that a few of these
    // are arranged anew with them, the largest first, they have it, and the frame is to be drawn again.
    bool ArrangeAnew();
    // Unpacking a picture may take longer than a frame. So another thread unpacks one after the other, before
    // anything shows them: those that will be seen soon, then all large ones.
    void PrepareOne(std::vector<std::string>& soon);
    unsigned Pattern(const std::string& name); // as a texture of its own that repeats

    // One that was made while the game runs. It is kept as long as somebody else keeps the picture. 0: it has
    // yet to be taken.
    unsigned Live(const SharedPicture& picture);
    void AddLive(const SharedPicture& picture, unsigned texture) { live.emplace_back(picture, texture); }

    // The pixels of an entry; empty when there are none.
    static std::optional<Picture> Pixels(const std::string& name);
    // Draws the file that an entry names, for those who read content from its sources.
    static inline std::function<std::optional<Picture>(const Value& entry)> draw;

private:
    struct Unpacked {
        explicit Unpacked(AtlasPicture picture);

        AtlasPicture picture;
        glm::ivec2 low, high; // of what isn't clear
    };
    static std::optional<Unpacked> Unpack(const std::optional<Picture>& picture);
    std::optional<Spot> MakeRoomFor(const AtlasPicture& picture);
    using Moving = std::tuple<bool, float, std::string>; // whether it has to stay, its size and name
    // For those that want room, and these themselves; the largest first.
    std::vector<Moving> WhoMakesWay();

    Atlas& atlas;
    uint32_t now = 0; // milliseconds, as all moments here
    bool isFull = false;
    uint32_t arrangedAt = 0, fullUntil = 0;
    std::unordered_set<std::string> gaveWay; // of late: whoever is back already blinks
    std::unordered_map<std::string, Sprite> known;
    std::vector<std::string> unprepared;
    uint32_t unpreparedIn = 0;
    std::string next; // is being unpacked
    std::future<std::optional<Unpacked>> pictureOfNext;
    std::unordered_map<std::string, Unpacked> homeless; // have found no room yet
    std::unordered_map<std::string, unsigned> patterns;
    KeptVector<std::pair<std::weak_ptr<const Picture>, unsigned>> live; // with their textures
};
