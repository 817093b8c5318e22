// A texture in layers with all sprites and letters, so that everything flat can be drawn together. Its
// colours have premultiplied alpha.
#pragma once

#include "engine/object/MemoryPool.h"
#include "engine/render/Picture.h"

class Gpu;

// The area of a sprite or letter in the atlas.
struct AtlasArea {
    uint16_t left = 0, top = 0, right = 0, bottom = 0; // 0 to 65535 across a layer
    uint8_t layer = 0;

    AtlasArea Part(Vec2 low, Vec2 high) const; // a part of it, 0 to 1 from the upper left
};

// A sprite in the format of the atlas: with a border, premultiplied alpha and mipmaps. Creating one may take
// longer than a frame, but can be done by any thread.
struct AtlasPicture {
    explicit AtlasPicture(const Picture& picture);

    int width, height;    // without the border
    glm::ivec2 low, high; // of the part that isn't transparent
    std::vector<Picture> levels;
};

class Atlas {
public:
    static constexpr int Side = 1024;
    static constexpr int Grid = 16;  // sprites begin at multiples of this
    static constexpr int Border = 4; // pixels; keeps neighbours out when a sprite is scaled down
    static constexpr int Largest = Side - 2 * Border;

    explicit Atlas(Gpu& gpu);
    ~Atlas();

    // Adds a sprite. Returns nothing if there is no room: then Drop others, or Widen.
    std::optional<AtlasArea> Add(const AtlasPicture& picture);
    void Drop(const AtlasArea& sprite);
    // Adds a letter without a border. Returns nothing if the layers for letters are full: then DropLetters
    // and start again.
    std::optional<AtlasArea> AddLetter(const uint32_t* pixels, int width, int height);
    void DropLetters();

    // These allow one more layer. Without a graphics card, this stops the game for a moment.
    void Widen() { ++mostSheets; }
    void WidenLetters() { ++letters.most; }

    // Allocates what a match and its menus need; only the first call does anything. Until then there is one
    // layer, which is enough for a logo: without a graphics card, the allocation takes longer than a frame.
    void Prepare();

    AtlasArea White() const { return white; } // a white area, for plain colours
    void Bind();

private:
    struct Place {
        int layer, x, y, width, height;
    };
    // A layer of sprites, divided into square cells.
    struct Sheet {
        std::optional<Place> FindRoom(int width, int height) const; // the uppermost free area of this size
        void Mark(const Place& area, bool isTaken);

        int layer;
        std::array<std::array<bool, Side / Grid>, Side / Grid> taken{}; // the cells, by row
    };
    std::optional<Place> PlaceSprite(int width, int height);
    std::optional<Place> PlaceLetter(int width, int height);
    Place Cleared(int layer); // clears a layer, and returns all of it
    int NextLayer();
    void Grow(int more);
    void BindToFill();

    Gpu& gpu;
    unsigned texture = 0;
    int layers = 0, used = 0;
    size_t mostSheets = 5;
    std::vector<Sheet> sheets;
    struct {
        size_t most = 1; // maximum number of layers
        std::vector<int> layers;
        PoolVector<Place> free;
    } letters;
    AtlasArea white;
};
