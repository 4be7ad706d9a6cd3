// Turns the meshes of graphics into batches for the window.
#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/object/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasView.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Ui.h"

namespace engine {
namespace {

// A hash that tells whether anything has changed since the last time, without a copy of all values.
class Fingerprint {
public:
    // The rotation and the multiplication make the order of the values count, so both sides of a
    // comparison have to add theirs in the same order.
    void Add(uint64_t value) { hash_ = std::rotl(hash_ ^ value, 29) * 0x9E3779B97F4A7C15u; }
    void Add(const void* address) { Add(reinterpret_cast<uintptr_t>(address)); }
    // Takes the bits and not the value: 0 and -0 count as different, which costs no more than a
    // repaint, and an unchanged NaN counts as equal.
    void Add(float value) { Add(uint64_t{std::bit_cast<uint32_t>(value)}); }
    void Add(const std::optional<Rect>& area) {
        // Added first so that no area and an area of four zeros give different sequences.
        Add(uint64_t{area.has_value()});
        if (!area) return;
        for (float value : {area->x, area->y, area->width, area->height}) Add(value);
    }
    uint64_t Hash() const { return hash_; }

private:
    // Not 0, because from there adding zeros would leave the hash as it is.
    uint64_t hash_ = 1;
};

// Expects three corners. One visible corner is enough to keep a triangle, since its colour fades
// towards the others. The second test drops triangles without size, such as those of text units
// that show nothing.
bool IsInvisible(const UiVertex* triangle) {
    return (triangle[0].color.a <= 0 && triangle[1].color.a <= 0 && triangle[2].color.a <= 0) ||
           (triangle[0].position == triangle[1].position && triangle[1].position == triangle[2].position);
}

// Areas that only touch are not separate: if one ends at 10 and the other starts at 10, 10 > 10 is
// false.
bool AreSeparate(const Rect& a, const Rect& b) {
    return a.x > b.x + b.width || b.x > a.x + a.width || a.y > b.y + b.height || b.y > a.y + a.height;
}

// Converts colours to bytes. Keeps the last result, since neighbouring corners mostly have the same colour.
class ColorWriter {
public:
    // Fills `bytes_` for the default colour, so that the first call finds a valid result even if
    // it asks for just that colour.
    explicit ColorWriter(float alpha) : alpha_(alpha) { Write({}); }
    const std::array<uint8_t, 4>& operator()(const Color& color) {
        if (color != last_) Write(color);
        return bytes_;
    }

private:
    void Write(const Color& color) {
        last_ = color;
        bytes_ = {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a * alpha_)};
    }

    float alpha_;
    Color last_;
    std::array<uint8_t, 4> bytes_;
};

void AddCorners(UiPicture& picture, Graphic& graphic, float alpha, const Vec3& offset) {
    const UiMesh& mesh = graphic.GetOrBuildMesh();
    Matrix4 toWorld = graphic.Rectangle().ToWorld();
    // `w` holds the translation, so this moves all corners alike.
    toWorld.w += Vec4{offset.x, offset.y, offset.z, 0};
    ColorWriter bytes(alpha);
    size_t first = picture.corners.size();
    // Makes room for the whole mesh, and the last line cuts off what was not written. Of 12
    // corners with two invisible triangles, 6 remain; corners that don't make up a full triangle
    // are dropped.
    picture.corners.resize(first + mesh.size());
    UiPicture::Corner* corner = picture.corners.data() + first;
    for (size_t i = 0; i + 3 <= mesh.size(); i += 3) {
        if (IsInvisible(&mesh[i])) continue;
        for (size_t k = i; k < i + 3; ++k)
            *corner++ = {TransformPoint(toWorld, mesh[k].position), mesh[k].uv, bytes(mesh[k].color)};
    }
    picture.corners.resize(static_cast<size_t>(corner - picture.corners.data()));
}

// Adds a batch for the corners from `first` on, or adds them to the last batch if that is drawn in the same way.
void AddBatch(UiPicture& picture, const Graphic& graphic, const std::optional<Rect>& clip, size_t first) {
    auto count = static_cast<uint32_t>(picture.corners.size() - first);
    if (count == 0) return;
    Ptr<Texture> texture = graphic.MainTexture();
    // Only the last batch is compared, because joining an earlier one would change the order of
    // drawing: the textures A, A, B, A give three batches. Callers add corners in order, so the
    // last batch ends where the new corners start.
    if (!picture.batches.empty()) {
        UiPicture::Batch& last = picture.batches.back();
        if (last.texture == texture && last.usesGlyphAtlas == graphic.UsesGlyphAtlas() &&
            last.material == graphic.material && last.clip == clip) {
            last.count += count;
            return;
        }
    }
    picture.batches.push_back(
        {std::move(texture), graphic.UsesGlyphAtlas(), graphic.material, clip, static_cast<uint32_t>(first), count});
}

// Returns the product of the alphas of all groups above a graphic. For graphics that are on no canvas.
float GroupAlpha(const SceneObject& object) {
    float alpha = 1;
    // Starts at the object itself. Each alpha is limited before it is multiplied: groups with 2
    // and 0.5 give 0.5, not 1.
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        const auto* group = at->GetComponent<CanvasGroup>();
        if (group && group->Running()) alpha *= std::clamp(group->alpha, 0.0f, 1.0f);
    }
    return alpha;
}

// Together with the clip area, this has to cover all that `AddBatch` compares. If a value were
// missing here, `TryRepaintOnlyChanged` would keep batches that no longer match their graphics.
void HashBatchState(Fingerprint& fingerprint, const Graphic& graphic) {
    fingerprint.Add(uint64_t{graphic.UsesGlyphAtlas()});
    fingerprint.Add(graphic.material.Get());
    fingerprint.Add(graphic.MainTexture().Get());
}

// Version numbers stand for the mesh and the pose, so no corner has to be read to find out whether
// they changed.
void HashShape(Fingerprint& fingerprint, const Graphic& graphic) {
    fingerprint.Add(uint64_t{graphic.MeshVersion()} << 32 | graphic.Rectangle().PoseVersion());
}

void PaintGraphic(UiPicture& picture, Graphic& graphic, const CanvasContent::Scope& scope, const CanvasView& view) {
    if (scope.clip) {
        // Brings the mesh up to date before its bounds are read. A graphic wholly outside the clip
        // area then adds no corners, and so no batch either.
        graphic.GetOrBuildMesh();
        if (AreSeparate(view.ScreenBounds(graphic.Rectangle().ToWorldCorners(graphic.MeshBounds())), *scope.clip))
            return;
    }
    Vec3 offset;
    if (graphic.UsesGlyphAtlas()) {
        // Glyphs are only sharp when their pixels lie exactly on those of the screen.
        Vec3 screenPosition = view.ToScreen(graphic.Rectangle().Position());
        // Example: a rectangle at the screen position 10.3 is moved by -0.3 pixels, converted to a
        // movement in the world. The whole graphic shifts, so its glyphs keep their distances.
        offset = view.ToWorldMovement(
            {std::round(screenPosition.x) - screenPosition.x, std::round(screenPosition.y) - screenPosition.y});
    }
    AddCorners(picture, graphic, scope.alpha, offset);
}

}  // namespace

const std::vector<const UiPicture*>& Ui::PaintPictures() {
    UpdateCanvasParts();  // drops everything that was destroyed since `UpdateLayoutsAndMeshes`
    ListLock lock(*this);
    framePictures_.clear();
    for (WorldGraphic& worldGraphic : worldGraphics_) {
        if (!worldGraphic.graphic || !worldGraphic.graphic->Running()) continue;
        UpdateGraphicPicture(worldGraphic);
        framePictures_.push_back(&worldGraphic.picture);
    }
    for (const CanvasPart& canvasPart : canvasParts_) UpdatePartPicture(*canvasPart.content, canvasPart.part);
    // A loop of its own, since `UpdatePartPicture` may enlarge `pictures` and so move pictures
    // that were already pointed to.
    for (const CanvasPart& canvasPart : canvasParts_)
        framePictures_.push_back(&canvasPart.content->pictures[canvasPart.part]);
    return framePictures_;
}

void Ui::CollectVisible(const CanvasContent& content, const CanvasContent::Part& part, const CanvasView& view) {
    partGraphics_.clear();
    for (size_t i = part.first; i < part.first + part.count; ++i) {
        const Graphic& graphic = *content.GetItem(i).graphic;
        const auto& scope = content.GetScope(content.GetItem(i).scope);
        if (!graphic.Running() || !(scope.alpha > 0)) continue;
        if (!view.Sees(graphic.Owner().Layer()) || !view.IsInDepthRange(graphic.Rectangle().Position())) continue;
        Fingerprint fingerprint;
        HashBatchState(fingerprint, graphic);
        fingerprint.Add(scope.clip);
        // The same fingerprint goes on from here to the full hash. So each graphic has two: one
        // for what decides its batch, and one that also changes with its shape and alpha.
        const uint64_t batchHash = fingerprint.Hash();
        HashShape(fingerprint, graphic);
        fingerprint.Add(scope.alpha);
        partGraphics_.push_back({.item = i, .batchHash = batchHash, .fullHash = fingerprint.Hash()});
    }
}

void Ui::UpdatePartPicture(CanvasContent& content, size_t partIndex) {
    CanvasView view(content.Root());
    if (content.pictures.size() <= partIndex) {
        content.pictures.resize(partIndex + 1);
        content.paintedGraphics.resize(partIndex + 1);
    }
    const auto& part = content.Parts()[partIndex];
    CollectVisible(content, part, view);
    UiPicture& picture = content.pictures[partIndex];
    // These are set even if nothing is painted again. They are not part of the hashes, as they
    // leave corners and batches untouched.
    picture.camera = view.GetCamera();
    picture.layer = content.Root().Owner().Layer();
    picture.order = content.GetScope(part.scope).order;
    picture.distance = content.Root().PlaneDistance();
    using Painted = CanvasContent::PaintedGraphic;
    std::vector<Painted>& before = content.paintedGraphics[partIndex];
    if (std::ranges::equal(partGraphics_, before, {}, &Painted::fullHash, &Painted::fullHash)) return;
    ++picture.version;
    if (TryRepaintOnlyChanged(content, partIndex, view)) return;
    oldCorners_.swap(picture.corners);
    picture.corners.clear();
    picture.batches.clear();
    for (size_t i = 0; i < partGraphics_.size(); ++i) {
        Painted& now = partGraphics_[i];
        const auto& item = content.GetItem(now.item);
        const auto& scope = content.GetScope(item.scope);
        now.first = picture.corners.size();
        // Compares by place in the list. If X is inserted into A, B, C behind A, only A is copied,
        // while X, B and C are painted.
        if (i < before.size() && before[i].fullHash == now.fullHash) {
            auto old = oldCorners_.begin() + static_cast<ptrdiff_t>(before[i].first);
            picture.corners.insert(picture.corners.end(), old, old + static_cast<ptrdiff_t>(before[i].count));
        } else {
            PaintGraphic(picture, *item.graphic, scope, view);
        }
        now.count = picture.corners.size() - now.first;
        AddBatch(picture, *item.graphic, scope.clip, now.first);
    }
    before.swap(partGraphics_);
}

// Works when the graphics still form the same batches in the same order. Each changed one is
// painted behind the existing corners, copied over its old ones, and the end is cut off again. The
// number of corners must be the same, or the ranges of all later graphics and the counts of the
// batches would be wrong.
bool Ui::TryRepaintOnlyChanged(CanvasContent& content, size_t partIndex, const CanvasView& view) {
    auto& before = content.paintedGraphics[partIndex];
    auto& corners = content.pictures[partIndex].corners;
    if (!std::ranges::equal(partGraphics_, before, {}, &CanvasContent::PaintedGraphic::batchHash,
                            &CanvasContent::PaintedGraphic::batchHash))
        return false;
    for (size_t i = 0; i < before.size(); ++i) {
        if (before[i].fullHash == partGraphics_[i].fullHash) continue;
        const auto& item = content.GetItem(partGraphics_[i].item);
        // Kept as an index, because painting may move the corners in memory.
        const auto end = static_cast<ptrdiff_t>(corners.size());
        PaintGraphic(content.pictures[partIndex], *item.graphic, content.GetScope(item.scope), view);
        const bool fits = corners.size() - static_cast<size_t>(end) == before[i].count;
        if (fits) {
            std::copy(corners.begin() + end, corners.end(), corners.begin() + static_cast<ptrdiff_t>(before[i].first));
            // If a later graphic doesn't fit, `UpdatePartPicture` paints the part again; with this
            // hash it can copy the corners that are already new.
            before[i].fullHash = partGraphics_[i].fullHash;
        }
        corners.resize(static_cast<size_t>(end));
        if (!fits) return false;
    }
    return true;
}

void Ui::UpdateGraphicPicture(WorldGraphic& worldGraphic) {
    Graphic& graphic = *worldGraphic.graphic;
    worldGraphic.picture.inWorld = true;
    worldGraphic.picture.layer = graphic.Owner().Layer();
    Fingerprint fingerprint;
    HashBatchState(fingerprint, graphic);
    HashShape(fingerprint, graphic);
    const float alpha = GroupAlpha(graphic.Owner());
    fingerprint.Add(alpha);
    if (fingerprint.Hash() == worldGraphic.paintedHash) return;
    worldGraphic.paintedHash = fingerprint.Hash();
    ++worldGraphic.picture.version;
    worldGraphic.picture.corners.clear();
    worldGraphic.picture.batches.clear();
    // In the world there is neither a clip area nor a shift onto screen pixels, so the alpha is
    // the only addition to the hash of state and shape.
    AddCorners(worldGraphic.picture, graphic, alpha, {});
    AddBatch(worldGraphic.picture, graphic, std::nullopt, 0);
}

}  // namespace engine
