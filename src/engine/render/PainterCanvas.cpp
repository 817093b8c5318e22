// Images, texts and figures on canvases. A canvas is drawn in tree order: what comes later is in front.
#include "engine/render/Effect.h"
#include "engine/render/Painter.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Clip.h"
#include "engine/ui/LivePicture.h"
#include "engine/ui/TextLayout.h"

namespace {

Vec3 At(const Mat4& place, Vec2 point)
{
    return Vec3(place * Vec4(point, 0.0f, 1.0f));
}

void SetCorner(Vertex& corner, Vec3 place, uint16_t u, uint16_t v, uint8_t layer, uint32_t colour)
{
    corner = {};
    corner.position = place;
    corner.normal[2] = -127;
    corner.colour = colour;
    corner.u = u;
    corner.v = v;
    corner.layer = layer;
}

void SetQuad(Vertex* corners, const Mat4& place, Vec2 low, Vec2 high, const AtlasArea& spot, uint32_t colour)
{
    SetCorner(corners[0], At(place, low), spot.left, spot.bottom, spot.layer, colour);
    SetCorner(corners[1], At(place, {high.x, low.y}), spot.right, spot.bottom, spot.layer, colour);
    SetCorner(corners[2], At(place, high), spot.right, spot.top, spot.layer, colour);
    SetCorner(corners[3], At(place, {low.x, high.y}), spot.left, spot.top, spot.layer, colour);
}

} // namespace

void Painter::CollectCanvas(const GameObject& at, const Mat4& toCanvas, float alpha)
{
    if (!at.IsActive())
        return;
    const UIRect* rect = nullptr;
    bool clips = false;
    const PoolVector<Component*>& components = at.Components();
    for (Component* component : components) {
        if (!component || !component->IsEnabled()) {
            if (component && As<Canvas>(component))
                return;
            continue;
        }
        if (auto* group = As<CanvasGroup>(component)) {
            alpha *= Clamp01(group->alpha);
            stream.coversAll = true; // a menu also covers figures of the one behind it
        } else if (auto* own = As<UIRect>(component))
            rect = own;
        else
            clips = clips || As<Clip>(component);
    }
    if (alpha <= 0.002f)
        return;
    if (rect)
        rect->UpdateOwnPosition();
    const Vec4 clipAbove = stream.clip;
    if (rect && (clips || clipAbove != Stream::Unclipped)) {
        Area seen = OnScreen(*rect, toCanvas * at.WorldPose().Matrix());
        if (seen.high.x <= clipAbove.x || seen.low.x >= clipAbove.z || seen.high.y <= clipAbove.y ||
            seen.low.y >= clipAbove.w)
            return;
        if (clips)
            stream.clip = {glm::max(seen.low, Vec2(clipAbove)),
                           glm::min(seen.high, Vec2(clipAbove.z, clipAbove.w))};
    }
    for (size_t i = 0; i < components.size(); ++i) {
        Component* component = components[i];
        if (!component || !component->IsEnabled())
            continue;
        if (auto* graphic = As<Graphic>(component)) {
            if (!rect || !graphic->isVisible || graphic->color.a <= 0.0f)
                continue;
            Mat4 place = toCanvas * at.WorldPose().Matrix();
            if (auto* image = As<Image>(graphic))
                AddImage(*image, *rect, place, alpha);
            else if (auto* text = As<Text>(graphic))
                AddText(*text, *rect, place, alpha);
            else if (auto* live = As<LivePicture>(graphic))
                AddLive(*live, *rect, place, alpha);
        } else if (auto* renderer = As<Renderer>(component); renderer && renderer->isVisible) {
            if (auto* mesh = As<MeshRenderer>(renderer)) {
                if (!mesh->drawn)
                    mesh->drawn = std::make_unique<Drawn>();
                if (mesh->isTouched || mesh->drawn->meshName != std::string_view(mesh->mesh) ||
                    mesh->drawn->materialName != std::string_view(mesh->material))
                    Refresh(*mesh, *mesh->drawn);
                const size_t first = stream.vertices.size(), firstIndex = stream.indices.size();
                const Pose& pose = at.WorldPose();
                const float unit = std::abs(pose.scale.x) * glm::length(Vec3(toCanvas[0])) * pixelsPerUnit;
                AddMesh(*mesh, pose, unit < NearUnit());
                for (size_t k = first; k < stream.vertices.size(); ++k)
                    stream.vertices[k].position = Vec3(toCanvas * Vec4(stream.vertices[k].position, 1.0f));
                if (mesh->drawn->isSolid && mesh->drawn->kinds.isOutlined)
                    AddOutline(first, firstIndex, std::abs(pose.scale.x) * glm::length(Vec3(toCanvas[0])));
            } else if (auto* sprite = As<SpriteRenderer>(renderer)) {
                size_t first = stream.vertices.size();
                AddSprite(*sprite, at.WorldPose());
                for (size_t k = first; k < stream.vertices.size(); ++k)
                    stream.vertices[k].position = Vec3(toCanvas * Vec4(stream.vertices[k].position, 1.0f));
            }
        } else if (auto* system = As<Particles>(component)) {
            if (ParticleWorld::StateOf(*system).particles.empty())
                continue;
            size_t first = stream.vertices.size();
            std::swap(viewRight, canvasRight);
            std::swap(viewUp, canvasUp);
            AddParticles(*system);
            std::swap(viewRight, canvasRight);
            std::swap(viewUp, canvasUp);
            for (size_t k = first; k < stream.vertices.size(); ++k)
                stream.vertices[k].position = Vec3(toCanvas * Vec4(stream.vertices[k].position, 1.0f));
        }
    }
    for (int i = 0; i < at.ChildCount(); ++i)
        CollectCanvas(at.Child(i), toCanvas, alpha);
    stream.clip = clipAbove;
}

// Returns the rectangle's area in pixels. The middle of a canvas is the middle of the screen.
Area Painter::OnScreen(const UIRect& rect, const Mat4& place) const
{
    Area inside = rect.LocalArea();
    Vec2 a = Vec2(At(place, inside.low)), b = Vec2(At(place, inside.high));
    Vec2 middle = Vec2(frame.slant.z, frame.slant.w) * 0.5f;
    return {glm::min(a, b) * pixelsPerUnit + middle, glm::max(a, b) * pixelsPerUnit + middle};
}

// Adds the dark outline of a figure: the back of a slightly wider body, as in a match. It is part of the
// figure's run. All its normals face the sun, so that light doesn't change its colour.
void Painter::AddOutline(size_t firstCorner, size_t firstIndex, float unit)
{
    const Vec3 sunny = menuSun * 127.0f;
    const size_t lastCorner = stream.vertices.size(), lastIndex = stream.indices.size();
    for (size_t i = firstCorner; i < lastCorner; ++i) {
        Vertex line = stream.vertices[i];
        const Vec3 away = Vec3(line.away[0], line.away[1], line.away[2]) / 127.0f;
        const float width = float(line.outline) / 127.0f * 0.55f * unit;
        line.position += Vec3(away.x, away.y, -0.6f) * width;
        for (int k = 0; k < 3; ++k)
            line.normal[k] = int8_t(sunny[k]);
        line.colour = Mixed(line.colour, 0xff52384du);
        line.light = 0;
        line.gloss = line.rim = 0;
        stream.vertices.push_back(line);
    }
    const uint32_t toLine = uint32_t(lastCorner - firstCorner);
    for (size_t i = firstIndex; i + 2 < lastIndex; i += 3) {
        const uint32_t a = stream.indices[i], b = stream.indices[i + 1], c = stream.indices[i + 2];
        const Vec3 corner = stream.vertices[a].position;
        const Vec3 face =
            glm::cross(stream.vertices[b].position - corner, stream.vertices[c].position - corner);
        if (face.z > 0.0f && (stream.vertices[a].outline || stream.vertices[b].outline))
            stream.Triangle(a + toLine, b + toLine, c + toLine);
    }
}

void Painter::AddLive(const LivePicture& image, const UIRect& rect, const Mat4& place, float alpha)
{
    const GLuint texture = image.picture ? sprites.Live(image.picture) : 0;
    if (!texture)
        return;
    const Area area = rect.LocalArea();
    const Vec2 there(float(image.picture->width), float(image.picture->height)), wanted = area.Size() / there;
    // The share of the picture's width and height that is visible.
    const Vec2 seen = wanted / std::max(wanted.x, wanted.y);
    const Vec2 low = (0.5f - 0.5f * seen) * 65535.0f, high = (0.5f + 0.5f * seen) * 65535.0f;
    stream.Use(Program::Live, texture);
    SetQuad(stream.Quad(), place, area.low, area.high,
            {uint16_t(low.x), uint16_t(low.y), uint16_t(high.x), uint16_t(high.y), 0},
            Packed(image.color.WithAlpha(image.color.a * alpha)));
}

void Painter::AddImage(const Image& image, const UIRect& rect, const Mat4& place, float alpha)
{
    const Sprite& sprite = sprites.Named(image.sprite);
    Area area = rect.LocalArea();
    uint32_t colour = Packed(image.color.WithAlpha(image.color.a * alpha));
    if (!image.material.empty()) {
        const Material& material = Material::Named(image.material);
        if (material.shading == Shading::Wipe || material.shading == Shading::WipeInverse) {
            const Vec4* data = image.FindOverride("_Data");
            const float way = material.shading == Shading::Wipe ? 1.0f : -1.0f;
            stream.Use(Program::Wipe, 0, Vec4(data ? Vec3(*data) : Vec3(0.0f), way));
            SetQuad(stream.Quad(), place, area.low, area.high, sprite.spot, colour);
            return;
        }
    }
    stream.Use(Program::Flat);
    if (image.keepsShape && sprite.isKnown) {
        Vec2 whole = area.Size();
        float fit = std::min(whole.x / sprite.pixels.x, whole.y / sprite.pixels.y);
        Vec2 half = sprite.pixels * (fit * 0.5f), middle = area.Middle();
        area = {middle - half, middle + half};
    }

    if (image.isSliced && sprite.border > 0.0f) {
        if (image.fill == Fill::Right) // the whole image grows, with its corners
            area.high.x = glm::mix(area.low.x, area.high.x, Clamp01(image.fillAmount));
        // Nine parts: corners keep their size, sides are stretched in one direction.
        float border = std::min({sprite.border, area.Size().x * 0.5f, area.Size().y * 0.5f});
        float shareX = sprite.borderShare, shareY = shareX * sprite.pixels.x / sprite.pixels.y;
        float x[] = {area.low.x, area.low.x + border, area.high.x - border, area.high.x};
        float y[] = {area.high.y, area.high.y - border, area.low.y + border, area.low.y};
        // Shows only as much of the picture's middle as there is room for: if it were squeezed, it would be
        // drawn from a blurred mipmap.
        float whole = border / sprite.borderShare;
        auto middle = [](float share, float wholeSide, float room) {
            float there = wholeSide * (1.0f - 2.0f * share);
            return (0.5f - share) * (there > 0.0f ? std::min(room / there, 1.0f) : 1.0f);
        };
        float halfX = middle(shareX, whole, x[2] - x[1]);
        float halfY = middle(shareY, whole * sprite.pixels.y / sprite.pixels.x, y[1] - y[2]);
        float u[][2] = {{0.0f, shareX}, {0.5f - halfX, 0.5f + halfX}, {1.0f - shareX, 1.0f}};
        float v[][2] = {{0.0f, shareY}, {0.5f - halfY, 0.5f + halfY}, {1.0f - shareY, 1.0f}};
        for (int j = 0; j < 3; ++j)
            for (int i = 0; i < 3; ++i)
                SetQuad(stream.Quad(), place, {x[i], y[j + 1]}, {x[i + 1], y[j]},
                        sprite.spot.Part({u[i][0], v[j][0]}, {u[i][1], v[j][1]}), colour);
        return;
    }

    float amount = image.fill == Fill::None ? 1.0f : Clamp01(image.fillAmount);
    if (amount <= 0.0f)
        return;
    Vec2 low(0.0f), high(1.0f); // the part that is filled, from the lower left
    switch (image.fill) {
    case Fill::Right:
        high.x = amount;
        break;
    case Fill::Left:
        low.x = 1.0f - amount;
        break;
    case Fill::Up:
        high.y = amount;
        break;
    case Fill::Down:
        low.y = 1.0f - amount;
        break;
    case Fill::Clockwise:
    case Fill::Anticlockwise:
        if (amount < 1.0f) {
            // A triangle fan round the middle, from the top through the corners that it passes.
            float side = image.fill == Fill::Clockwise ? 1.0f : -1.0f;
            uint32_t middle = uint32_t(stream.vertices.size());
            auto add = [&](Vec2 from, uint32_t seen) {
                Vec2 share = glm::clamp(from * 0.5f + 0.5f, 0.0f, 1.0f);
                AtlasArea spot = sprite.spot.Part({share.x, 1.0f - share.y}, {1.0f, 1.0f});
                SetCorner(stream.vertices.emplace_back(), At(place, area.low + share * area.Size()),
                          spot.left, spot.top, spot.layer, seen);
            };
            auto onEdge = [side](float round) {
                float t = round * 2.0f * Pi;
                Vec2 way(std::sin(t) * side, std::cos(t));
                return way / std::max(std::abs(way.x), std::abs(way.y));
            };
            add({0.0f, 0.0f}, colour);
            constexpr float Corners[] = {0.0f, 0.125f, 0.375f, 0.625f, 0.875f, 1.0f};
            for (int i = 0; i < 6; ++i) {
                add(onEdge(std::min(Corners[i], amount)), colour);
                if (i > 0)
                    stream.Triangle(middle, middle + uint32_t(i), middle + uint32_t(i) + 1);
                if (Corners[i] >= amount)
                    break;
            }
            // Its two straight sides fade out over a pixel, so that they are smooth without antialiasing.
            const Vec2 pixel = 2.0f / (area.Size() * glm::length(Vec3(place[0])) * pixelsPerUnit);
            auto fade = [&](uint32_t corner, Vec2 end, float way) {
                uint32_t outer = uint32_t(stream.vertices.size());
                Vec2 out = Normalized(Vec2(end.y, -end.x)) * way * pixel;
                add(out, colour & 0xffffffu);
                add(end + out, colour & 0xffffffu);
                stream.Triangle(middle, corner, outer + 1);
                stream.Triangle(middle, outer + 1, outer);
            };
            uint32_t last = uint32_t(stream.vertices.size()) - 1;
            fade(middle + 1, onEdge(0.0f), -side);
            fade(last, onEdge(amount), side);
            return;
        }
        break;
    case Fill::None:
        break;
    }
    Vec2 whole = area.Size();
    SetQuad(stream.Quad(), place, area.low + low * whole, area.low + high * whole,
            sprite.spot.Part({low.x, 1.0f - high.y}, {high.x, 1.0f - low.y}), colour);
}

const Painter::Letter& Painter::LetterOf(uint32_t code, Font& font, int pixels, int outline)
{
    uint64_t key =
        uint64_t(code) | uint64_t(pixels) << 24 | uint64_t(outline) << 40 | uint64_t(font.index) << 56;
    auto [found, isNew] = tools->letters.try_emplace(key);
    Letter& letter = found->second;
    if (!isNew)
        return letter;
    LetterPicture drawn = font.Draw(code, float(pixels), float(outline) * 0.25f);
    letter.isEmpty = drawn.width <= 2;
    if (letter.isEmpty)
        return letter;
    letter.corner = drawn.corner;
    letter.size = {float(drawn.width), float(drawn.height)};
    if (std::optional<AtlasArea> spot = atlas.AddLetter(drawn.pixels.data(), drawn.width, drawn.height))
        letter.spot = *spot;
    else
        letter.isEmpty = tools->lettersFull = true; // the frame is drawn again
    return letter;
}

void Painter::AddText(const Text& text, const UIRect& rect, const Mat4& place, float alpha)
{
    if (text.text.empty())
        return;
    const TextLayout& layout = text.GetLayout();
    Font& font = Font::Named(text.font);
    stream.Use(Program::Flat);

    // Letters are rendered in the size in which they are seen. While a text is being scaled, two sizes for
    // each doubling are enough, since each size of a letter takes room in the atlas.
    float scale = glm::length(Vec3(place[0])) * pixelsPerUnit;
    float before = std::exchange(text.drawnScale, scale);
    bool isStill = before == 0.0f || std::abs(scale - before) < 1e-4f * scale;
    float steps = isStill ? 8.0f : 2.0f;
    bool isUpright =
        std::abs(place[0].y) < 1e-4f * std::abs(place[0].x) && place[0].x > 0.0f && frame.view[3][3] == 1.0f;
    Area area = rect.LocalArea();
    float top = text.alignUp == AlignUp::Top      ? area.high.y
                : text.alignUp == AlignUp::Bottom ? area.low.y + layout.size.y
                                                  : area.Middle().y + layout.size.y * 0.5f;

    auto draw = [&](float outline, Color colour, Vec2 offset, bool keepsTags) {
        for (const TextLayout::Letter& letter : layout.letters) {
            float wanted = letter.size * scale;
            if (letter.code == ' ' || wanted < 1.0f)
                continue;
            float width = layout.widths[size_t(letter.line)];
            float left = text.align == Align::Left    ? area.low.x
                         : text.align == Align::Right ? area.high.x - width
                                                      : area.Middle().x - width * 0.5f;
            Vec2 start = Vec2(left + letter.place.x, top - letter.place.y) + offset;
            if (IsEmoji(letter.code)) {
                if (!keepsTags)
                    continue; // its picture has an outline
                // An emoji keeps its colours, and is a little lower than letters.
                const Sprite& emoji = sprites.Named(fmt::format("emoji-{}", letter.code - FirstEmoji));
                Vec2 low = start + Vec2(0.04f, -0.27f) * letter.size;
                SetQuad(stream.Quad(), place, low, low + Vec2(1.22f * letter.size), emoji.spot,
                        Packed(Color(1.0f, 1.0f, 1.0f, colour.a * alpha)));
                continue;
            }
            float near = std::exp2(std::round(std::log2(wanted) * steps) / steps);
            int pixels = std::clamp(int(std::lround(isStill && wanted < 48.0f ? wanted : near)), 4, 220);
            float unit = letter.size / float(pixels); // canvas units per pixel of the letter
            float thick = outline + (letter.isBold ? letter.size * 0.035f : 0.0f);
            int quarters = std::min(int(std::lround(thick / unit * 4.0f)), 255);
            const Letter& drawn = LetterOf(letter.code, font, pixels, quarters);
            if (drawn.isEmpty)
                continue;
            Vec2 high = start + drawn.corner * unit, low = {high.x, high.y - drawn.size.y * unit};
            bool isExact = isUpright && isStill && std::abs(float(pixels) - wanted) < 0.5f;
            if (isExact) {
                // Small letters are sharpest when they are aligned to whole pixels.
                Vec3 seen = At(place, {high.x, high.y});
                Vec2 screen = Vec2(seen) * pixelsPerUnit + Vec2(frame.slant.z, frame.slant.w) * 0.5f;
                Vec2 shift = (glm::round(screen) - screen) / scale;
                high += shift;
                low += shift;
            }
            Color own =
                keepsTags && letter.hasColour ? letter.colour.WithAlpha(letter.colour.a * colour.a) : colour;
            SetQuad(stream.Quad(), place, low, {high.x + drawn.size.x * unit, high.y}, drawn.spot,
                    Packed(own.WithAlpha(own.a * alpha)));
        }
    };
    float seen = text.color.a;
    if (text.shadow != Vec2(0.0f))
        draw(text.outline, text.shadowColor.WithAlpha(text.shadowColor.a * seen), text.shadow, false);
    if (text.outline > 0.0f)
        draw(text.outline, text.outlineColor.WithAlpha(text.outlineColor.a * seen), Vec2(0.0f), false);
    draw(0.0f, text.color, Vec2(0.0f), true);
}
