/*
 * Turns the active sprite into quads, in the way the image's type asks for. The setters store a
 * value and mark what has to be rebuilt; OnPopulateMesh later fits the rectangle with DrawnRect
 * and hands it to AddFilled, to AddGrid or to a single quad. AddFilled passes round fills on to
 * AddWedge. These helpers read the active sprite without asking whether there is one, so they rely
 * on the check in OnPopulateMesh.
 */
#include "ui/graphics/Image.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/FieldVisitor.h"

using engine::Rect;
using engine::Vector2;
using engine::Vector4;

void Image::Fields(engine::FieldVisitor& v) {
    MaskableGraphic::Fields(v);
    v("sprite", sprite);
    v("imageType", type);
    v("preserveAspect", preserveAspect);
    v("fillCenter", fillCenter);
    v("fillMethod", fillMethod);
    v("fillAmount", fillAmount);
    v("fillClockwise", fillClockwise);
    v("fillOrigin", fillOrigin);
}

engine::Ref<engine::Texture> Image::MainTexture() {
    const auto& shown = ActiveSprite();
    return shown ? shown->texture : nullptr;
}

void Image::SetSprite(const engine::Ref<engine::Sprite>& value) {
    if (sprite == value) return;
    sprite = value;
    SetAllDirty(GraphicDirtyType::sprite);
}
void Image::SetOverrideSprite(const engine::Ref<engine::Sprite>& value) {
    if (overrideSprite == value) return;
    overrideSprite = value;
    SetAllDirty(GraphicDirtyType::sprite);
}
void Image::SetFillAmount(float value) {
    // Clamped before it is compared, so 1.5 on a full image changes nothing and causes no rebuild.
    Change(fillAmount, std::clamp(value, 0.0f, 1.0f), GraphicDirtyType::meshModifie);
}

void Image::SetNativeSize() {
    if (const auto& shown = ActiveSprite()) SetSize(shown->rect.width, shown->rect.height);
}
Vector2 Image::PreferredSize() const {
    const auto& shown = ActiveSprite();
    if (!shown) return {};
    const Vector4 border = shown->border;
    // The middle can shrink to nothing, so only the borders count: 10 left and 20 right give a
    // width of 30.
    if (type == ImageType::Sliced || type == ImageType::Tiled)
        return {border.x + border.z, border.y + border.w};
    return {shown->rect.width, shown->rect.height};
}

bool Image::IsNeedRecalcMesh() const {
    // Any one of these changes calls for a new mesh, even when the base sees no need for it.
    constexpr int32_t Changes = Bit(GraphicDirtyType::imageType) | Bit(GraphicDirtyType::preserveAspect) |
                                Bit(GraphicDirtyType::sprite);
    return Graphic::IsNeedRecalcMesh() || m_VertexDirtyFlag & Changes;
}

// ---- its mesh -----------------------------------------------------------------------------------

void Image::OnPopulateMesh(VertexBuilder& builder) {
    const auto& shown = ActiveSprite();
    if (!shown) return Graphic::OnPopulateMesh(builder);
    const Rect in = DrawnRect();
    const Color32 tint = ToColor32(Color());
    const bool hasBorder = shown->border != Vector4{};
    // Sliced without a border becomes one whole quad, where fillCenter has no say; Tiled goes
    // through the grid even without one.
    if (type == ImageType::Filled)
        AddFilled(builder, in, tint);
    else if (type == ImageType::Tiled || (type == ImageType::Sliced && hasBorder))
        AddGrid(builder, in, tint);
    else
        AddRect(builder, in, shown->OuterUV(), tint);
}

Rect Image::DrawnRect() const {
    Rect r = GetPixelAdjustedRect();
    const auto& shown = ActiveSprite();
    const bool isWhole = type == ImageType::Simple || type == ImageType::Filled;
    // Keeps zero sizes out of the divisions below; sliced and tiled images fill their rectangle
    // whatever preserveAspect says.
    if (!preserveAspect || !isWhole || !(shown->rect.width > 0 && shown->rect.height > 0 && r.height != 0))
        return r;
    const float wanted = shown->rect.width / shown->rect.height;
    const engine::RectTransform* place = Transform().AsRect();
    const Vector2 pivot = place ? place->Pivot() : Vector2{0.5f, 0.5f};
    // The sprite is wider than the rectangle, so height gives way: 200x100 in 100x100 becomes
    // 100x50, and a pivot of 0.5 moves it up by 25.
    if (wanted > r.width / r.height) {
        const float height = r.width / wanted;
        r.y += (r.height - height) * pivot.y;
        r.height = height;
    } else {
        const float width = r.height * wanted;
        r.x += (r.width - width) * pivot.x;
        r.width = width;
    }
    return r;
}

namespace {

// A piece of one axis: where it lies, and what of the texture it shows.
struct Piece {
    float from, to, uvFrom, uvTo;
    bool isCentre;
};

// No more tiles than a mesh can hold: the larger they are then.
constexpr float MostTiles = 100;  // each way

// The border before, what lies between the borders once or in tiles, and the border behind.
std::vector<Piece> Cut(float from, float length, float before, float behind, float uvFrom, float uvLength,
                       float pixels, float tile) {
    const float borders = before + behind;
    // Borders too big for the length shrink alike: 10 and 20 in a length of 15 become 5 and 10,
    // with no centre left.
    const float shrink = borders > length && borders > 0 ? length / borders : 1;
    // Borders are in sprite pixels, so of 50 pixels a border of 10 takes 0.2 of the texture's
    // range, also when it is drawn shrunk.
    const float uvUnit = pixels > 0 ? uvLength / pixels : 0;
    const float start = from + before * shrink, end = from + length - behind * shrink;
    const float uvStart = uvFrom + before * uvUnit, uvEnd = uvFrom + uvLength - behind * uvUnit;
    std::vector<Piece> pieces;
    if (start > from) pieces.push_back({from, start, uvFrom, uvStart, false});
    if (!(tile > 0)) {
        if (end > start) pieces.push_back({start, end, uvStart, uvEnd, true});
    } else {
        // A centre of 1000 with tiles of 5 would need 200 of them; they grow to 10 instead.
        tile = std::max(tile, (end - start) / MostTiles);
        for (int i = 0; start + float(i) * tile < end; ++i) {
            const float at = start + float(i) * tile, to = std::min(at + tile, end);
            // The last tile is cut, not squeezed: with tiles of 20 in a centre of 70, the fourth
            // is 10 long and shows half of the texture's centre.
            pieces.push_back({at, to, uvStart, uvStart + (uvEnd - uvStart) * (to - at) / tile, true});
        }
    }
    if (from + length > end) pieces.push_back({end, from + length, uvEnd, uvFrom + uvLength, false});
    return pieces;
}

}  // namespace

void Image::AddGrid(VertexBuilder& builder, const Rect& in, Color32 tint) const {
    const engine::Sprite& shown = *ActiveSprite();
    const Vector4 border = shown.border;  // left, bottom, right, top
    const Rect uv = shown.OuterUV();
    // 0 makes Cut draw the centre once. A tiled sprite that is all border gets 0.001 instead, to
    // stay in the tiling branch until MostTiles enlarges it.
    auto tileOf = [&](float pixels, float borders) {
        return type == ImageType::Tiled ? std::max(pixels - borders, 0.001f) : 0;
    };
    const auto columns = Cut(in.x, in.width, border.x, border.z, uv.x, uv.width, shown.rect.width,
                             tileOf(shown.rect.width, border.x + border.z));
    const auto rows = Cut(in.y, in.height, border.y, border.w, uv.y, uv.height, shown.rect.height,
                          tileOf(shown.rect.height, border.y + border.w));
    for (const Piece& row : rows)
        for (const Piece& column : columns) {
            // Edge pieces are centre on one axis only, so they stay.
            if (row.isCentre && column.isCentre && !fillCenter) continue;
            AddRect(builder, {column.from, row.from, column.to - column.from, row.to - row.from},
                    {column.uvFrom, row.uvFrom, column.uvTo - column.uvFrom, row.uvTo - row.uvFrom}, tint);
        }
}

void Image::AddFilled(VertexBuilder& builder, const Rect& in, Color32 tint) const {
    const float amount = std::min(fillAmount, 1.0f);  // as authored, it may be any
    // Put this way round, it also turns away negative amounts and NaN.
    if (!(amount > 0.001f)) return;
    // Relies on the order of FillMethod: all that follows Vertical is round.
    if (fillMethod > FillMethod::Vertical) return AddWedge(builder, in, tint, amount);
    // From the side of its origin: left or bottom, right or top.
    const float start = fillOrigin == 1 ? 1 - amount : 0;
    // Cuts place and texture by the same fractions, so the picture isn't squeezed: 0.25 from the
    // right of a width of 200 is its last 50, with the last quarter of the texture.
    auto part = [&](Rect whole) -> Rect {
        if (fillMethod == FillMethod::Horizontal)
            return {whole.x + whole.width * start, whole.y, whole.width * amount, whole.height};
        return {whole.x, whole.y + whole.height * start, whole.width, whole.height * amount};
    };
    AddRect(builder, part(in), part(ActiveSprite()->OuterUV()), tint);
}

// The middle of the turn and its first angle, in degrees, for each origin; the turn covers as many quarters
// as the rectangle has around that middle.
void Image::AddWedge(VertexBuilder& builder, const Rect& in, Color32 tint, float amount) const {
    struct Turn {
        Vector2 middle;
        float first;
    };
    static constexpr Turn Turns[3][4] = {
        {{{0, 0}, 0}, {{0, 1}, -90}, {{1, 1}, 180}, {{1, 0}, 90}},
        {{{0.5f, 0}, 0}, {{0, 0.5f}, -90}, {{0.5f, 1}, 180}, {{1, 0.5f}, 90}},
        {{{0.5f, 0.5f}, -90}, {{0.5f, 0.5f}, 0}, {{0.5f, 0.5f}, 90}, {{0.5f, 0.5f}, 180}},
    };
    static constexpr float Spans[] = {90, 180, 360};
    // Clamping the method and masking the origin keep both indexes inside the table, whatever
    // number was loaded.
    const size_t kind = size_t(std::clamp(int(fillMethod) - int(FillMethod::Radial90), 0, 2));
    const auto [middle, first] = Turns[kind][fillOrigin & 3];
    const float span = Spans[kind] * amount;
    // Clockwise fills grow back from the far end of the turn: a quarter of Radial360 at origin 0
    // covers 180 to 270 degrees, otherwise -90 to 0.
    const float begin = fillClockwise ? first + Spans[kind] - span : first, end = begin + span;

    const Rect uv = ActiveSprite()->OuterUV();
    auto vertex = [&](Vector2 at) {
        return UIVertex{{in.x + in.width * at.x, in.y + in.height * at.y, 0},
                        tint,
                        {uv.x + uv.width * at.x, uv.y + uv.height * at.y, 0, 0},
                        {}};
    };
    // Quarters are squares here, half the rectangle wide where two of them share it.
    auto onEdge = [&](float degrees) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const Vector2 way{std::cos(angle), std::sin(angle)};
        // Dividing by the longer side puts the point on the square's edge instead of a circle: 45
        // degrees gives (1, 1), a corner.
        const float reach = std::max(std::fabs(way.x), std::fabs(way.y));
        return middle + Vector2{way.x / reach * (middle.x == 0.5f ? 0.5f : 1),
                                way.y / reach * (middle.y == 0.5f ? 0.5f : 1)};
    };
    for (float at = begin; at < end;) {
        // The next diagonal after this angle, where the edge turns a corner: 0 gives 45, and 45
        // gives 135. Stopping there keeps each triangle's outer side on the edge, and being past
        // the angle keeps the loop moving.
        const float corner = (std::floor((at + 45) / 90) + 1) * 90 - 45;
        const float to = std::min(corner, end);
        // The middle stands twice, so the quad's other half has no area.
        const UIVertex triangle[4] = {vertex(middle), vertex(onEdge(at)), vertex(onEdge(to)), vertex(middle)};
        builder.AddUIVertexQuad(triangle);
        at = to;
    }
}
