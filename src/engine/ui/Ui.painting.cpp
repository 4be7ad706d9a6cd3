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
    void Add(uint64_t value) { sum_ = std::rotl(sum_ ^ value, 29) * 0x9E3779B97F4A7C15u; }
    void Add(const void* address) { Add(reinterpret_cast<uintptr_t>(address)); }
    void Add(float value) { Add(uint64_t{std::bit_cast<uint32_t>(value)}); }
    void Add(const std::optional<Rect>& area) {
        Add(uint64_t{area.has_value()});
        if (!area) return;
        for (float value : {area->x, area->y, area->width, area->height}) Add(value);
    }
    uint64_t Sum() const { return sum_; }

private:
    uint64_t sum_ = 1;
};

bool IsInvisible(const UiVertex* triangle) {
    return (triangle[0].color.a <= 0 && triangle[1].color.a <= 0 && triangle[2].color.a <= 0) ||
           (triangle[0].position == triangle[1].position && triangle[1].position == triangle[2].position);
}

bool AreSeparate(const Rect& a, const Rect& b) {
    return a.x > b.x + b.width || b.x > a.x + a.width || a.y > b.y + b.height || b.y > a.y + a.height;
}

// Converts colours to bytes. Keeps the last result, since neighbouring corners mostly have the same colour.
class ColorWriter {
public:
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

void AddCorners(UiPicture& picture, Graphic& graphic, float alpha, const Vec3& shift) {
    const UiMesh& mesh = graphic.Mesh();
    Matrix4 toWorld = graphic.Rectangle().ToWorld();
    toWorld.w += Vec4{shift.x, shift.y, shift.z, 0};
    ColorWriter bytes(alpha);
    size_t first = picture.corners.size();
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
    if (!picture.batches.empty()) {
        UiPicture::Batch& last = picture.batches.back();
        if (last.texture == texture && last.glyphs == graphic.ShowsGlyphs() && last.material == graphic.material &&
            last.clip == clip) {
            last.count += count;
            return;
        }
    }
    picture.batches.push_back(
        {std::move(texture), graphic.ShowsGlyphs(), graphic.material, clip, static_cast<uint32_t>(first), count});
}

// Returns the product of the alphas of all groups above a graphic. For graphics that are on no canvas.
float GroupAlpha(const SceneObject& object) {
    float alpha = 1;
    for (const SceneObject* at = &object; at; at = at->Parent()) {
        const auto* group = at->GetComponent<CanvasGroup>();
        if (group && group->Running()) alpha *= std::clamp(group->alpha, 0.0f, 1.0f);
    }
    return alpha;
}

void HashBatchState(Fingerprint& state, const Graphic& graphic) {
    state.Add(uint64_t{graphic.ShowsGlyphs()});
    state.Add(graphic.material.Get());
    state.Add(graphic.MainTexture().Get());
}

void HashShape(Fingerprint& state, const Graphic& graphic) {
    state.Add(uint64_t{graphic.MeshVersion()} << 32 | graphic.Rectangle().Version());
}

void PaintGraphic(UiPicture& picture, Graphic& graphic, const CanvasContent::Scope& scope, const CanvasView& view) {
    if (scope.clip) {
        graphic.Mesh();
        if (AreSeparate(view.ScreenBounds(graphic.Rectangle().ToWorldCorners(graphic.MeshBounds())), *scope.clip))
            return;
    }
    Vec3 shift;
    if (graphic.ShowsGlyphs()) {
        // Glyphs are only sharp when their pixels lie exactly on those of the screen.
        Vec3 place = view.ToScreen(graphic.Rectangle().Position());
        shift = view.ToWorldMovement({std::round(place.x) - place.x, std::round(place.y) - place.y});
    }
    AddCorners(picture, graphic, scope.alpha, shift);
}

}  // namespace

const std::vector<const UiPicture*>& Ui::PaintPictures() {
    UpdateAndSort();  // drops everything that was destroyed since `UpdateLayoutsAndMeshes`
    ListLock walk(*this);
    framePictures_.clear();
    for (SceneGraphic& loose : sceneGraphics_) {
        if (!loose.graphic || !loose.graphic->Running()) continue;
        PaintSceneGraphic(loose);
        framePictures_.push_back(&loose.picture);
    }
    for (const CanvasPart& place : canvasParts_) PaintPart(*place.content, place.part);
    for (const CanvasPart& place : canvasParts_) framePictures_.push_back(&place.content->pictures[place.part]);
    return framePictures_;
}

void Ui::CollectVisible(const CanvasContent& content, const CanvasContent::Part& part, const CanvasView& view) {
    partGraphics_.clear();
    for (size_t i = part.first; i < part.first + part.count; ++i) {
        const Graphic& graphic = *content.GetItem(i).graphic;
        const auto& scope = content.GetScope(content.GetItem(i).scope);
        if (!graphic.Running() || !(scope.alpha > 0)) continue;
        if (!view.Sees(graphic.Owner().Layer()) || !view.IsInDepthRange(graphic.Rectangle().Position())) continue;
        Fingerprint state;
        HashBatchState(state, graphic);
        state.Add(scope.clip);
        const uint64_t look = state.Sum();
        HashShape(state, graphic);
        state.Add(scope.alpha);
        partGraphics_.push_back({.item = i, .batchHash = look, .fullHash = state.Sum()});
    }
}

void Ui::PaintPart(CanvasContent& content, size_t index) {
    CanvasView view(content.Root());
    if (content.pictures.size() <= index) {
        content.pictures.resize(index + 1);
        content.paintedGraphics.resize(index + 1);
    }
    const auto& part = content.Parts()[index];
    CollectVisible(content, part, view);
    UiPicture& picture = content.pictures[index];
    picture.camera = view.GetCamera();
    picture.layer = content.Root().Owner().Layer();
    picture.order = content.GetScope(part.scope).order;
    picture.distance = content.Root().PlaneDistance();
    using Painted = CanvasContent::PaintedGraphic;
    std::vector<Painted>& before = content.paintedGraphics[index];
    if (std::ranges::equal(partGraphics_, before, {}, &Painted::fullHash, &Painted::fullHash)) return;
    ++picture.version;
    if (RepaintChanged(content, index, view)) return;
    oldCorners_.swap(picture.corners);
    picture.corners.clear();
    picture.batches.clear();
    for (size_t i = 0; i < partGraphics_.size(); ++i) {
        Painted& now = partGraphics_[i];
        const auto& item = content.GetItem(now.item);
        const auto& scope = content.GetScope(item.scope);
        now.first = picture.corners.size();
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

bool Ui::RepaintChanged(CanvasContent& content, size_t index, const CanvasView& view) {
    auto& before = content.paintedGraphics[index];
    auto& corners = content.pictures[index].corners;
    if (!std::ranges::equal(partGraphics_, before, {}, &CanvasContent::PaintedGraphic::batchHash,
                            &CanvasContent::PaintedGraphic::batchHash))
        return false;
    for (size_t i = 0; i < before.size(); ++i) {
        if (before[i].fullHash == partGraphics_[i].fullHash) continue;
        const auto& item = content.GetItem(partGraphics_[i].item);
        const auto end = static_cast<ptrdiff_t>(corners.size());
        PaintGraphic(content.pictures[index], *item.graphic, content.GetScope(item.scope), view);
        const bool fits = corners.size() - static_cast<size_t>(end) == before[i].count;
        if (fits) {
            std::copy(corners.begin() + end, corners.end(), corners.begin() + static_cast<ptrdiff_t>(before[i].first));
            before[i].fullHash = partGraphics_[i].fullHash;
        }
        corners.resize(static_cast<size_t>(end));
        if (!fits) return false;
    }
    return true;
}

void Ui::PaintSceneGraphic(SceneGraphic& loose) {
    Graphic& graphic = *loose.graphic;
    loose.picture.inWorld = true;
    loose.picture.layer = graphic.Owner().Layer();
    Fingerprint state;
    HashBatchState(state, graphic);
    HashShape(state, graphic);
    const float alpha = GroupAlpha(graphic.Owner());
    state.Add(alpha);
    if (state.Sum() == loose.painted) return;
    loose.painted = state.Sum();
    ++loose.picture.version;
    loose.picture.corners.clear();
    loose.picture.batches.clear();
    AddCorners(loose.picture, graphic, alpha, {});
    AddBatch(loose.picture, graphic, std::nullopt, 0);
}

}  // namespace engine
