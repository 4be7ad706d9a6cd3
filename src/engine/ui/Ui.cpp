#include "engine/ui/Ui.h"

#include <algorithm>
#include <limits>

#include "engine/object/ComponentList.h"
#include "engine/render/Screen.h"
#include "engine/ui/CanvasView.h"
#include "engine/ui/GlyphAtlas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/PointerInput.h"
#include "engine/ui/RawImage.h"

namespace engine {

Ui::Ui() {
    Runtime& runtime = Runtime::Current();
    // The screen may have another size since the last frame, and the cameras may have moved.
    runtime.OnPhase(Phase::Events, 20, [this] { Sort(); });
    runtime.OnPhase(Phase::Present, 0, [this] { Prepare(); });
    runtime.Shared<PointerInput>();
}

Ui::~Ui() = default;

void Ui::Add(Canvas& canvas) { canvases_.push_back({&canvas, nullptr}); }
void Ui::Remove(Canvas& canvas) {
    for (Entry& entry : canvases_) {
        if (entry.canvas == &canvas) entry.canvas = nullptr;
    }
}

void Ui::BringToFront(const Canvas& canvas) {
    auto entry = std::ranges::find(canvases_, &canvas, &Entry::canvas);
    if (entry != canvases_.end()) std::rotate(entry, entry + 1, canvases_.end());
}

void Ui::NoteGraphic(Graphic& graphic) {
    bool known = std::ranges::any_of(loose_, [&](const Loose& l) { return l.graphic == &graphic; });
    if (known || graphic.Owner().FindAbove<Canvas>()) return;
    loose_.push_back({&graphic, {}});
}

void Ui::Sort() {
    if (walks_ > 0) return;
    places_.clear();
    for (const Entry& entry : canvases_) {
        if (!entry.canvas && entry.content) entry.content->LetGo();
    }
    std::erase_if(canvases_, [](const Entry& entry) { return !entry.canvas; });
    for (Entry& entry : canvases_) {
        Canvas& canvas = *entry.canvas;
        if (!canvas.IsOutermost()) {
            entry.content.reset();
            continue;
        }
        RectTransform::Of(canvas.Owner()).Size();  // updates the canvas if the screen or the camera has changed
        Camera* camera = canvas.GetCamera();
        if (camera && !camera->Running()) continue;
        if (!entry.content) entry.content = std::make_unique<CanvasContent>(canvas);
        entry.content->Refresh();
        float cameraOrder = camera ? camera->order : std::numeric_limits<float>::infinity();
        const auto& parts = entry.content->Parts();
        for (size_t i = 0; i < parts.size(); ++i) {
            const auto& scope = entry.content->GetScope(parts[i].scope);
            if (scope.shown)
                places_.push_back(
                    {entry.content.get(), i, cameraOrder, scope.order, canvas.PlaneDistance(), places_.size()});
        }
    }
    std::ranges::sort(places_, [](const Place& a, const Place& b) {
        if (a.cameraOrder != b.cameraOrder) return a.cameraOrder < b.cameraOrder;
        if (a.order != b.order) return a.order < b.order;
        return a.distance != b.distance ? a.distance > b.distance : a.found < b.found;
    });
}

std::vector<Ui::Hit> Ui::HitTest(Vec2 screen) {
    Sort();
    Walk walk(*this);
    std::vector<Hit> hits;
    const CanvasContent* seen = nullptr;
    std::optional<CanvasView> view;
    for (size_t i = places_.size(); i-- > 0;) {
        const Place& place = places_[i];
        if (place.content != seen) view.emplace((seen = place.content)->Root());
        const auto& part = place.content->Parts()[place.part];
        for (size_t k = part.first + part.count; k-- > part.first;) {
            const auto& [graphic, scope] = place.content->GetItem(k);
            if (!graphic->Running() || !graphic->takesHits || !view->Sees(graphic->Owner().Layer())) continue;
            const RectTransform& rectangle = graphic->Rectangle();
            if (!view->Reaches(rectangle.Position())) continue;
            if (!rectangle.ContainsScreenPoint(screen, view->GetCamera())) continue;
            if (place.content->LetsPointerThrough(scope, screen, view->GetCamera()))
                hits.push_back({&graphic->Owner(), view->GetCamera()});
        }
    }
    return hits;
}

void Ui::Prepare() {
    Shared<ComponentList<Layout>>().ForEach([](Layout& layout) { layout.Arrange(); });
    Sort();
    // A new glyph may have moved all others in the atlas; then the meshes built before have to be built again.
    auto& atlas = Shared<GlyphAtlas>();
    for (int attempt = 0; attempt < 3; ++attempt) {
        uint32_t generation = atlas.Generation();
        PrepareMeshes();
        if (generation == atlas.Generation()) break;
    }
}

void Ui::PrepareMeshes() {
    Walk walk(*this);
    auto prepare = [](Graphic& graphic, float pixelsPerWorldUnit) {
        Guard(graphic.GetType().Name(), [&] {
            graphic.OnShow(pixelsPerWorldUnit);
            graphic.Mesh();
            if (!graphic.GetType().Is(TypeOf<RawImage>())) return;
            const auto* screen = dynamic_cast<const Screen*>(static_cast<RawImage&>(graphic).GetTexture().Get());
            if (screen) screen->NoteShown();
        });
    };
    const CanvasContent* seen = nullptr;
    std::optional<CanvasView> view;
    for (const Place& place : places_) {
        if (place.content != seen) view.emplace((seen = place.content)->Root());
        const auto& part = place.content->Parts()[place.part];
        for (size_t k = part.first; k < part.first + part.count; ++k) {
            Graphic& graphic = *place.content->GetItem(k).graphic;
            if (graphic.Running() && view->Sees(graphic.Owner().Layer())) prepare(graphic, view->PixelsPerWorldUnit());
        }
    }
    std::erase_if(loose_, [](const Loose& loose) {
        return !loose.graphic || !loose.graphic->Running() || loose.graphic->Owner().FindAbove<Canvas>();
    });
    const Camera* eye = Camera::Main();
    for (size_t i = 0, count = loose_.size(); i < count; ++i) {
        Graphic& graphic = *loose_[i].graphic;
        float depth = eye ? eye->WorldToScreen(graphic.GetTransform().Position()).z : 0;
        prepare(graphic, eye ? eye->PixelsPerUnit(std::max(depth, eye->nearPlane)) : 100);
    }
}

}  // namespace engine
