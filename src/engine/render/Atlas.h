// One large picture of all sprites and letters, in layers: whatever is flat is drawn in one go. In it,
// colours are multiplied by alpha.
#pragma once

#include "engine/object/KeptMemory.h"
#include "engine/render/Picture.h"

class Gpu;

// A place in the atlas.
struct Spot {
    uint16_t left = 0, top = 0, right = 0, bottom = 0; // 65536 parts of a layer
    uint8_t layer = 0;

    Spot Part(Vec2 low, Vec2 high) const; // a share of it, 0 to 1 from the upper left
};

// A sprite as the atlas keeps it: in its border, multiplied by alpha, and in smaller sizes for when it is far
// away. Making one may take longer than a frame; any thread can.
struct AtlasPicture {
    explicit AtlasPicture(const Picture& picture);
    AtlasPicture(Picture kept, int width, int height); // as the atlas had it

    int width, height; // without the border
    std::vector<Picture> levels;
};

class Atlas {
public:
    static constexpr int Side = 1024;
    static constexpr int Grid = 16;  // on which sprites lie
    static constexpr int Border = 4; // keeps neighbours out when a sprite is drawn small
    static constexpr int Largest = Side - 2 * Border;

    explicit Atlas(Gpu& gpu);
    ~Atlas();

    // Keeps a sprite; none if there is no room for it: then Drop others, or Widen.
    std::optional<Spot> Add(const AtlasPicture& picture);
    void Drop(const Spot& sprite);
    // Whether sprites of these sizes, one after the other, would find room if those had left.
    bool HasRoom(const std::vector<Vec2>& sizes, const std::vector<Spot>& left);
    AtlasPicture Read(const Spot& sprite); // to add it again: quicker than to unpack it
    // Keeps a letter as it is; none when letters have filled their layer: then DropLetters and start again.
    std::optional<Spot> AddLetter(const uint32_t* pixels, int width, int height);
    void DropLetters();

    // One layer more for them. Without a graphics card this stops the game for a moment.
    void Widen() { ++mostSheets; }
    void WidenLetters() { ++letters.most; }

    // Makes room for what a match and its menus show, once. Before that there is enough for a logo: without a
    // graphics card the room alone takes longer than a frame.
    void Prepare();

    Spot White() const { return white; } // a plain spot
    void Bind();

private:
    struct Place {
        int layer, x, y, width, height;
    };
    // A layer of sprites.
    struct Sheet {
        void Turn(int x, int y, int width, int height); // taken, or free again

        int layer;
        std::array<uint64_t, Side / Grid> taken{}; // a bit for each place of a row
    };
    static Place PlaceOf(const Spot& sprite); // with its border
    std::optional<Place> PlaceSprite(int width, int height);
    std::optional<Place> PlaceLetter(int width, int height);
    Place Cleared(int layer); // all of it
    int NextLayer();
    void Grow(int more);
    void BindToFill();

    Gpu& gpu;
    unsigned texture = 0;
    int layers = 0, used = 0;
    size_t mostSheets = 3;
    std::vector<Sheet> sheets;
    struct {
        size_t most = 1; // layers
        std::vector<int> layers;
        KeptVector<Place> free;
    } letters;
    Spot white;
};
