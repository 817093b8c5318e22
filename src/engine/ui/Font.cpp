#include "engine/ui/Font.h"

#include "engine/data/Log.h"

#include <filesystem>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_MODULE_H
#include FT_STROKER_H

namespace {

// Memory for FreeType, since new letters may appear during a fight. FreeType doesn't pass the size of a block
// that it frees, so each block begins with its size.
constexpr size_t Head = MemoryPool::Alignment;

void* Take(FT_Memory, long size)
{
    const size_t whole = Head + size_t(size);
    return reinterpret_cast<std::byte*>(new (MemoryPool::Allocate(whole)) size_t(whole)) + Head;
}

void GiveBack(FT_Memory, void* block)
{
    auto* whole = reinterpret_cast<size_t*>(static_cast<std::byte*>(block) - Head);
    MemoryPool::Free(whole, *whole);
}

void* Resize(FT_Memory memory, long before, long size, void* block)
{
    void* resized = Take(memory, size);
    std::memcpy(resized, block, size_t(std::min(before, size)));
    GiveBack(memory, block);
    return resized;
}

FT_Library Library()
{
    static FT_MemoryRec_ memory{nullptr, Take, GiveBack, Resize};
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_New_Library(&memory, &made);
        FT_Add_Default_Modules(made);
        return made;
    }();
    return library;
}

// Returns the path of a font file, which is in the "fonts" folder of an installed game or in a folder of the
// system; empty if it is missing.
std::string FileOf(std::string_view file)
{
    for (std::string_view folder :
         {"fonts/", "/usr/share/fonts/truetype/smiley-sans/", "/usr/share/fonts/truetype/wqy/",
          "/usr/share/fonts/truetype/ancient-scripts/", "/usr/share/fonts/truetype/dejavu/"}) {
        std::string path = std::string(folder) + std::string(file);
        std::error_code none;
        if (std::filesystem::exists(path, none))
            return path;
    }
    return {};
}

} // namespace

Font& Font::Named(std::string_view name)
{
    static Font* scripts = new Font(3, "DejaVuSans.ttf", nullptr);
    static Font* signs = new Font(2, "Symbola_hint.ttf", scripts);
    static Font* body = new Font(0, "wqy-microhei.ttc", signs);
    static Font* title = new Font(1, "SmileySans-Oblique.ttf", body);
    return name == "Title" || !body->face ? *title : *body; // if one is missing, the other replaces it
}

Font::Font(int number, std::string_view file, Font* substitute) : index(number), fallback(substitute)
{
    std::string path = FileOf(file);
    if (path.empty() || FT_New_Face(Library(), path.c_str(), 0, &face) != 0) {
        Log::Error("The font {0} is missing or can't be read: install it, or copy it to fonts/", file);
        face = nullptr;
        return;
    }
    ascent = float(face->ascender) / float(face->units_per_EM);
    descent = -float(face->descender) / float(face->units_per_EM);
}

bool Font::HasShape(uint32_t letter) const
{
    const unsigned glyph = face ? FT_Get_Char_Index(face, letter) : 0;
    return glyph && FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) == 0 && face->glyph->outline.n_points > 0;
}

unsigned Font::Find(uint32_t letter) const
{
    for (const Font* font = this; font; font = font->fallback)
        if (font->HasShape(letter))
            return font == this ? FT_Get_Char_Index(face, letter) : 0;
    return face ? FT_Get_Char_Index(face, letter) : 0; // a space, or missing in all fonts
}

float Font::Advance(uint32_t letter)
{
    if (IsEmoji(letter))
        return 1.3f;
    auto known = advances.find(letter);
    if (known != advances.end())
        return known->second;
    float advance = 0.5f;
    unsigned glyph = Find(letter);
    if (!glyph && fallback)
        advance = fallback->Advance(letter);
    else if (face && FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) == 0)
        advance = float(face->glyph->advance.x) / float(face->units_per_EM);
    return advances[letter] = advance;
}

LetterPicture Font::Draw(uint32_t letter, float pixels, float outline)
{
    LetterPicture drawn;
    unsigned glyph = Find(letter);
    if (!glyph && fallback)
        return fallback->Draw(letter, pixels, outline);
    if (!face || FT_Set_Char_Size(face, 0, FT_F26Dot6(pixels * 64.0f), 72, 72) != 0 ||
        FT_Load_Glyph(face, glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0)
        return drawn;

    FT_Glyph shape = nullptr;
    if (FT_Get_Glyph(face->glyph, &shape) != 0)
        return drawn;
    if (outline > 0.0f) {
        FT_Stroker stroker = nullptr;
        FT_Stroker_New(Library(), &stroker);
        FT_Stroker_Set(stroker, FT_Fixed(outline * 64.0f), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        FT_Glyph_StrokeBorder(&shape, stroker, false, true);
        FT_Stroker_Done(stroker);
    }
    if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, nullptr, true) == 0) {
        auto* image = reinterpret_cast<FT_BitmapGlyph>(shape);
        const FT_Bitmap& bitmap = image->bitmap;
        // A transparent border of one pixel, for smooth edges when it is drawn between pixels.
        drawn.width = int(bitmap.width) + 2;
        drawn.height = int(bitmap.rows) + 2;
        drawn.corner = {float(image->left - 1), float(image->top + 1)};
        drawn.pixels.resize(size_t(drawn.width * drawn.height));
        for (int y = 0; y < int(bitmap.rows); ++y)
            for (int x = 0; x < int(bitmap.width); ++x)
                drawn.pixels[size_t((y + 1) * drawn.width + x + 1)] =
                    0x01010101u * bitmap.buffer[y * bitmap.pitch + x];
    }
    FT_Done_Glyph(shape);
    return drawn;
}
