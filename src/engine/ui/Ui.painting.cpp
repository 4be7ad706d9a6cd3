// Turns the meshes of graphics into batches for the window.
#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/object/SceneObject.h"
#include "engine/ui/CanvasView.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Ui.h"

namespace engine {
namespace {

// Tells whether anything has changed since the last time, without keeping it all.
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

uint8_t ToByte(float channel) { return static_cast<uint8_t>(std::clamp(channel, 0.0f, 1.0f) * 255 + 0.5f); }

bool Nothing(const UiVertex* triangle) {
    return (triangle[0].color.a <= 0 && triangle[1].color.a <= 0 && triangle[2].color.a <= 0) ||
           (triangle[0].position == triangle[1].position && triangle[1].position == triangle[2].position);
}

bool Apart(const Rect& a, const Rect& b) {
    return a.x > b.x + b.width || b.x > a.x + a.width || a.y > b.y + b.height || b.y > a.y + a.height;
}

void AddMesh(UiPicture& picture, Graphic& graphic, float alpha, const std::optional<Rect>& clip, const Vec3& shift) {
    const UiMesh& mesh = graphic.Mesh();
    const Matrix4& toWorld = graphic.Rectangle().ToWorld();
    auto first = static_cast<uint32_t>(picture.corners.size());
    for (size_t i = 0; i + 3 <= mesh.size(); i += 3) {
        if (Nothing(&mesh[i])) continue;
        for (size_t k = i; k < i + 3; ++k) {
            const auto& [position, uv, color] = mesh[k];
            picture.corners.push_back({TransformPoint(toWorld, position) + shift,
                                       uv,
                                       {ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a * alpha)}});
        }
    }
    uint32_t count = static_cast<uint32_t>(picture.corners.size()) - first;
    if (count == 0) return;
    UiPicture::Batch batch{graphic.MainTexture(), graphic.ShowsGlyphs(), graphic.material, clip, first, count};
    if (!picture.batches.empty()) {
        UiPicture::Batch& last = picture.batches.back();
        if (last.texture == batch.texture && last.glyphs == batch.glyphs && last.material == batch.material &&
            last.clip == batch.clip) {
            last.count += count;
            return;
        }
    }
    picture.batches.push_back(std::move(batch));
}

void AddState(Fingerprint& state, Graphic& graphic) {
    state.Add(&graphic);
    state.Add(uint64_t{graphic.MeshVersion()} << 32 | graphic.Rectangle().Version());
    state.Add(graphic.material.Get());
    state.Add(graphic.MainTexture().Get());
}

}  // namespace

const std::vector<const UiPicture*>& Ui::Draw() {
    Sort();  // what was destroyed since the frame was prepared is gone
    Walk walk(*this);
    drawing_.clear();
    for (Loose& loose : loose_) {
        if (!loose.graphic || !loose.graphic->Running()) continue;
        PaintLoose(loose);
        drawing_.push_back(&loose.picture);
    }
    for (const Place& place : places_) PaintPart(*place.content, place.part);
    for (const Place& place : places_) drawing_.push_back(&place.content->pictures[place.part]);
    return drawing_;
}

void Ui::PaintPart(CanvasContent& content, size_t index) {
    CanvasView view(content.Root());
    while (content.pictures.size() <= index) {
        content.pictures.emplace_back().id = nextPicture_++;
        content.painted.push_back(0);
    }
    const auto& part = content.Parts()[index];
    auto shown = [&](const CanvasContent::Item& item) {
        return item.graphic->Running() && content.GetScope(item.scope).alpha > 0 &&
               view.Sees(item.graphic->Owner().Layer()) && view.Reaches(item.graphic->Rectangle().Position());
    };
    Fingerprint state;
    for (size_t i = part.first; i < part.first + part.count; ++i) {
        const auto& item = content.GetItem(i);
        if (!shown(item)) continue;
        AddState(state, *item.graphic);
        state.Add(content.GetScope(item.scope).alpha);
        state.Add(content.GetScope(item.scope).clip);
    }
    UiPicture& picture = content.pictures[index];
    picture.camera = view.GetCamera();
    picture.order = content.GetScope(part.scope).order;
    picture.distance = content.Root().PlaneDistance();
    if (state.Sum() == content.painted[index]) return;
    content.painted[index] = state.Sum();
    ++picture.version;
    picture.corners.clear();
    picture.batches.clear();
    for (size_t i = part.first; i < part.first + part.count; ++i) {
        const auto& item = content.GetItem(i);
        if (!shown(item)) continue;
        const auto& scope = content.GetScope(item.scope);
        if (scope.clip) {
            item.graphic->Mesh();
            if (Apart(view.Around(item.graphic->Rectangle().ToWorldCorners(item.graphic->MeshBounds())), *scope.clip))
                continue;
        }
        Vec3 shift;
        if (item.graphic->ShowsGlyphs()) {
            // Glyphs are sharp where their pixels meet those of the screen.
            Vec3 place = view.ToScreen(item.graphic->Rectangle().Position());
            shift = view.WayOf({std::round(place.x) - place.x, std::round(place.y) - place.y});
        }
        AddMesh(picture, *item.graphic, scope.alpha, scope.clip, shift);
    }
}

void Ui::PaintLoose(Loose& loose) {
    Graphic& graphic = *loose.graphic;
    loose.picture.inWorld = true;
    loose.picture.layer = graphic.Owner().Layer();
    Fingerprint state;
    AddState(state, graphic);
    if (state.Sum() == loose.painted) return;
    loose.painted = state.Sum();
    ++loose.picture.version;
    loose.picture.corners.clear();
    loose.picture.batches.clear();
    AddMesh(loose.picture, graphic, 1, std::nullopt, {});
}

}  // namespace engine
