#include "engine/scene/Sprite.h"

#include "engine/base/Log.h"
#include "engine/scene/Node.h"

namespace engine {

namespace {

constexpr int MostTiles = 4096;

class PieceWriter {
public:
    PieceWriter(VertexWriter writer, const Transform3& place, uint32_t color)
        : m_writer(writer), m_place(place), m_color(color) {}

    void Put(const Quad& piece) { m_writer.Put(piece, m_place, m_color, m_color); }
    void Put(float x, float y, float u, float v) { m_writer.Put(m_place.Apply({x, y}), u, v, m_color); }

private:
    VertexWriter m_writer;
    const Transform3& m_place;
    uint32_t m_color;
};

// What a bar filled to `amount` leaves of the piece.
Quad Cut(Quad piece, FillDirection direction, float amount, bool invert) {
    if (direction == FillDirection::Horizontal) {
        const float x = Lerp(piece.left, piece.right, invert ? 1 - amount : amount);
        const float u = Lerp(piece.u0, piece.u1, invert ? 1 - amount : amount);
        (invert ? piece.left : piece.right) = x;
        (invert ? piece.u0 : piece.u1) = u;
    } else {
        const float y = Lerp(piece.bottom, piece.top, invert ? 1 - amount : amount);
        const float v = Lerp(piece.v1, piece.v0, invert ? 1 - amount : amount);
        (invert ? piece.bottom : piece.top) = y;
        (invert ? piece.v1 : piece.v0) = v;
    }
    return piece;
}

// A slice of a pie, as a fan around the piece's middle. It begins at the top; each corner on its way is a point.
void PutPie(PieceWriter& out, const Quad& piece, float amount, bool invert) {
    const auto put = [&](Vector2 p) {  // -1 to 1
        out.Put(Lerp(piece.left, piece.right, (p.x + 1) / 2), Lerp(piece.bottom, piece.top, (p.y + 1) / 2),
                Lerp(piece.u0, piece.u1, (p.x + 1) / 2), Lerp(piece.v1, piece.v0, (p.y + 1) / 2));
    };
    const auto edge = [&](float turn) {  // where a ray at that part of a full turn leaves the square
        const float angle = turn * 2 * Pi * (invert ? -1 : 1);
        const Vector2 ray{std::sin(angle), std::cos(angle)};
        return ray / std::max(std::abs(ray.x), std::abs(ray.y));
    };
    constexpr float Stops[] = {0, 0.125f, 0.375f, 0.625f, 0.875f, 1};
    for (int i = 0; i < 5; ++i) {
        const Vector2 from = edge(std::min(Stops[i], amount)), to = edge(std::min(Stops[i + 1], amount));
        put({0, 0});
        put(from);
        put(to);
        put(to);
    }
}

// The borders keep their size; a widget smaller than both of them squeezes them.
void PutSliced(PieceWriter& out, const Quad& whole, const AtlasSprite& sprite) {
    const float width = whole.right - whole.left, height = whole.top - whole.bottom;
    const float squeezeX = std::min(1.0f, width / std::max(sprite.Left + sprite.Right, 1e-3f));
    const float squeezeY = std::min(1.0f, height / std::max(sprite.Top + sprite.Bottom, 1e-3f));
    const auto u = [&](float x) { return Lerp(whole.u0, whole.u1, x / sprite.Width); };
    const auto v = [&](float y) { return Lerp(whole.v0, whole.v1, y / sprite.Height); };
    const float xs[] = {whole.left, whole.left + sprite.Left * squeezeX, whole.right - sprite.Right * squeezeX,
                        whole.right};
    const float ys[] = {whole.top, whole.top - sprite.Top * squeezeY, whole.bottom + sprite.Bottom * squeezeY,
                        whole.bottom};
    const float us[] = {whole.u0, u(sprite.Left), u(sprite.Width - sprite.Right), whole.u1};
    const float vs[] = {whole.v0, v(sprite.Top), v(sprite.Height - sprite.Bottom), whole.v1};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            out.Put(
                {xs[column], ys[row + 1], xs[column + 1], ys[row], us[column], vs[row], us[column + 1], vs[row + 1]});
}

// From the bottom left; the last tiles are cut.
void PutTiles(PieceWriter& out, const Quad& whole, Vector2 tile, int columns, int rows) {
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const float x = whole.left + column * tile.x, y = whole.bottom + row * tile.y;
            const Quad one{x, y, x + tile.x, y + tile.y, whole.u0, whole.v0, whole.u1, whole.v1};
            out.Put(Cut(Cut(one, FillDirection::Horizontal, std::min(1.0f, (whole.right - x) / tile.x), false),
                        FillDirection::Vertical, std::min(1.0f, (whole.top - y) / tile.y), false));
        }
}

}  // namespace

void BasicSprite::Describe(Fields& fields) {
    Widget::Describe(fields);
    fields.Add("type", &BasicSprite::Type, {"Simple", "Sliced", "Tiled", "Filled"})
        .Add("fillDirection", &BasicSprite::Direction, {"Horizontal", "Vertical", "Radial360"})
        .Add("fillAmount", &BasicSprite::FillAmount)
        .Add("fillInvert", &BasicSprite::FillInvert)
        .Add("flip", &BasicSprite::Flipped, {"None", "Horizontal", "Vertical", "Both"})
        .Add("additive", &BasicSprite::Additive);
}

void BasicSprite::DrawSprite(DrawList& list, float alpha, const AtlasSprite& sprite) const {
    const Rect rect = LocalRect();
    Quad whole{rect.x, rect.y, rect.x + rect.width, rect.y + rect.height, sprite.U0, sprite.V0, sprite.U1, sprite.V1};
    if (Flipped == Flip::Horizontal || Flipped == Flip::Both) std::swap(whole.u0, whole.u1);
    if (Flipped == Flip::Vertical || Flipped == Flip::Both) std::swap(whole.v0, whole.v1);

    const Transform3& place = OwnerNode()->World();
    const uint32_t color = PackColor((m_color * Tint).WithAlpha(alpha));
    const Blend blend = Additive ? Blend::Additive : Blend::Normal;
    if (Type == FillType::Simple) return list.AddQuads(*sprite.Page, 1, blend).Put(whole, place, color, color);

    const auto write = [&](int quads) { return PieceWriter(list.AddQuads(*sprite.Page, quads, blend), place, color); };
    switch (Type) {
        case FillType::Simple:
            break;
        case FillType::Sliced: {
            PieceWriter out = write(9);
            PutSliced(out, whole, sprite);
            break;
        }
        case FillType::Tiled: {
            const Vector2 tile{sprite.Width, sprite.Height};
            if (tile.x <= 0 || tile.y <= 0 || rect.width <= 0 || rect.height <= 0) break;
            const float columns = std::ceil(rect.width / tile.x), rows = std::ceil(rect.height / tile.y);
            if (columns * rows > MostTiles) break;
            PieceWriter out = write(static_cast<int>(columns * rows));
            PutTiles(out, whole, tile, static_cast<int>(columns), static_cast<int>(rows));
            break;
        }
        case FillType::Filled: {
            // An empty one is written, too, so that its picture is there when it begins to fill.
            const float amount = std::clamp(FillAmount, 0.0f, 1.0f);
            if (Direction == FillDirection::Radial360) {
                PieceWriter out = write(5);
                PutPie(out, whole, amount, FillInvert);
            } else {
                write(1).Put(Cut(whole, Direction, amount, FillInvert));
            }
            break;
        }
    }
}

void Sprite::SetSprite(std::string_view name) {
    if (m_spriteName == name) return;
    m_spriteName = name;
    m_lookedUp = false;
}

void Sprite::SetSprite(const std::string& family, std::string_view name) {
    SetAtlas(family);
    SetSprite(name);
}

void Sprite::SetAtlas(std::shared_ptr<Atlas> atlas) {
    m_atlas = std::move(atlas);
    m_lookedUp = false;
}

void Sprite::LookUp() const {
    m_lookedUp = true;
    m_shown = m_atlas == nullptr || m_spriteName.empty() ? nullptr : m_atlas->Find(m_spriteName);
    if (m_shown == nullptr && m_atlas != nullptr && !m_spriteName.empty() && !m_atlas->Sprites().empty())
        Log::Missing("no sprite " + m_spriteName + " in " + m_atlas->Family());
}

void Sprite::UseNaturalSize() {
    if (const AtlasSprite* sprite = Shown()) SetSize({sprite->Width, sprite->Height});
}

void Sprite::Describe(Fields& fields) {
    BasicSprite::Describe(fields);
    fields.Add("atlas", &Sprite::m_atlas).Add("sprite", &Sprite::m_spriteName);
}

void Sprite::Draw(DrawList& list, float alpha) {
    const AtlasSprite* next = Shown();
    if (next != m_drawn.get()) {
        const bool waits = m_drawn != nullptr && next != nullptr && !next->Page->ReadAhead();
        if (!waits) m_drawn = {m_atlas, next};
    }
    if (m_drawn) DrawSprite(list, alpha, *m_drawn);
}

void Sprite::KeepTexturesAtHand() const {
    // A hidden one may still wait for its name.
    if (const AtlasSprite* sprite = m_atlas ? m_atlas->Find(m_spriteName) : nullptr) sprite->Page->KeepAtHand();
}

void Picture::UseNaturalSize() {
    if (GetTexture() != nullptr) SetSize({GetTexture()->Width() * Part.width, GetTexture()->Height() * Part.height});
}

void Picture::Describe(Fields& fields) {
    BasicSprite::Describe(fields);
    fields.Add("part", &Picture::Part).Keep(&Picture::m_shown);
}

void Picture::Draw(DrawList& list, float alpha) {
    if (GetTexture() == nullptr) return;
    m_shown.U0 = Part.x;
    m_shown.V0 = 1 - Part.y - Part.height;
    m_shown.U1 = Part.x + Part.width;
    m_shown.V1 = 1 - Part.y;
    m_shown.Width = GetTexture()->Width() * Part.width;
    m_shown.Height = GetTexture()->Height() * Part.height;
    DrawSprite(list, alpha, m_shown);
}

}  // namespace engine
