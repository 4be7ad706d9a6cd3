/*
 * Keeps the canvases and the graphics that stand in the world, and derives `canvasParts_` from the
 * canvases: the shown parts of the outermost ones, sorted from back to front. This list is
 * refreshed in the event phase and again before hit tests and mesh building, unless a `ListLock`
 * is held. `HitTest` walks it from the front, `PrepareMeshes` from the back and then goes on to
 * the world graphics.
 */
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
    runtime.OnPhase(Phase::Events, 20, [this] { UpdateCanvasParts(); });
    runtime.OnPhase(Phase::Present, 0, [this] { UpdateLayoutsAndMeshes(); });
    runtime.Shared<PointerInput>();
}

Ui::~Ui() = default;

void Ui::Add(Canvas& canvas) { canvases_.push_back({&canvas, nullptr}); }
void Ui::Remove(Canvas& canvas) {
    for (Entry& entry : canvases_) {
        // The entry itself stays until the next `UpdateCanvasParts`, because a loop may be running
        // over the list and the content may still hold graphics that have to move to the world.
        if (entry.canvas == &canvas) entry.canvas = nullptr;
    }
}

void Ui::BringToFrontWithinOrder(const Canvas& canvas) {
    auto entry = std::ranges::find(canvases_, &canvas, &Entry::canvas);
    // Moves the entry to the end and keeps the order of the others: A, B, C becomes B, C, A. This
    // decides only between parts whose camera order, order and distance are equal.
    if (entry != canvases_.end()) std::rotate(entry, entry + 1, canvases_.end());
}

void Ui::AddIfWithoutCanvas(Graphic& graphic) {
    bool isListed =
        std::ranges::any_of(worldGraphics_, [&](const WorldGraphic& listed) { return listed.graphic == &graphic; });
    if (isListed || graphic.Owner().FindAbove<Canvas>()) return;
    worldGraphics_.push_back({&graphic, {}});
}

void Ui::UpdateCanvasParts() {
    if (listLocks_ > 0) return;
    // Has to come before the steps below: the parts point to contents that these may destroy.
    canvasParts_.clear();
    // Has to happen before the entries are erased, since their contents go with them.
    for (const Entry& entry : canvases_) {
        if (!entry.canvas && entry.content) entry.content->MoveLostGraphicsToWorld();
    }
    std::erase_if(canvases_, [](const Entry& entry) { return !entry.canvas; });
    for (Entry& entry : canvases_) {
        Canvas& canvas = *entry.canvas;
        if (!canvas.IsOutermost()) {
            entry.content.reset();
            continue;
        }
        // Updates the canvas if the screen or the camera has changed.
        RectTransform::GetOrConvert(canvas.Owner()).Size();
        Camera* camera = canvas.GetCamera();
        if (camera && !camera->Running()) continue;
        if (!entry.content) entry.content = std::make_unique<CanvasContent>(canvas);
        entry.content->Refresh();
        // Canvases without a camera sort behind all finite camera orders, and so are drawn last,
        // in front of the others.
        float cameraOrder = camera ? camera->order : std::numeric_limits<float>::infinity();
        const auto& parts = entry.content->Parts();
        for (size_t i = 0; i < parts.size(); ++i) {
            const auto& scope = entry.content->GetScope(parts[i].scope);
            if (scope.shown)
                canvasParts_.push_back(
                    {entry.content.get(), i, cameraOrder, scope.order, canvas.PlaneDistance(), canvasParts_.size()});
        }
    }
    // A greater distance comes first: with equal orders, a canvas at distance 10 is drawn before
    // one at 2. The index makes the result definite, as this sort doesn't keep the order of equal
    // elements.
    std::ranges::sort(canvasParts_, [](const CanvasPart& a, const CanvasPart& b) {
        if (a.cameraOrder != b.cameraOrder) return a.cameraOrder < b.cameraOrder;
        if (a.order != b.order) return a.order < b.order;
        return a.distance != b.distance ? a.distance > b.distance : a.unsortedIndex < b.unsortedIndex;
    });
}

std::vector<Ui::Hit> Ui::HitTest(Vec2 screenPoint) {
    UpdateCanvasParts();
    ListLock lock(*this);
    std::vector<Hit> hits;
    const CanvasContent* viewedContent = nullptr;
    std::optional<CanvasView> view;
    // Runs backwards through the parts and through the graphics in each, which puts the hits in
    // order from front to back. The view is only made anew when the content changes.
    for (size_t i = canvasParts_.size(); i-- > 0;) {
        const CanvasPart& canvasPart = canvasParts_[i];
        if (canvasPart.content != viewedContent) view.emplace((viewedContent = canvasPart.content)->Root());
        const auto& part = canvasPart.content->Parts()[canvasPart.part];
        for (size_t k = part.first + part.count; k-- > part.first;) {
            const auto& [graphic, scope] = canvasPart.content->GetItem(k);
            if (!graphic->Running() || !graphic->takesHits || !view->Sees(graphic->Owner().Layer())) continue;
            const RectTransform& rectangle = graphic->Rectangle();
            if (!view->IsInDepthRange(rectangle.Position())) continue;
            if (!rectangle.ContainsScreenPoint(screenPoint, view->GetCamera())) continue;
            if (canvasPart.content->AllowsHitAt(scope, screenPoint, view->GetCamera()))
                hits.push_back({&graphic->Owner(), view->GetCamera()});
        }
    }
    return hits;
}

void Ui::UpdateLayoutsAndMeshes() {
    // Comes first so that the parts and meshes are made from the arranged rectangles.
    Shared<ComponentList<Layout>>().ForEach([](Layout& layout) { layout.Arrange(); });
    UpdateCanvasParts();
    // A new glyph may have moved all others in the atlas; then the meshes built before have to be built again.
    auto& atlas = Shared<GlyphAtlas>();
    // Example: the first pass adds a glyph and the generation goes from 4 to 5, so a second pass
    // follows; if it stays 5, the loop ends. The limit keeps a frame from hanging when the atlas
    // changes in each pass.
    for (int attempt = 0; attempt < 3; ++attempt) {
        uint32_t generation = atlas.Generation();
        PrepareMeshes();
        if (generation == atlas.Generation()) break;
    }
}

void Ui::PrepareMeshes() {
    ListLock lock(*this);
    auto prepare = [](Graphic& graphic, float pixelsPerWorldUnit) {
        RunAndLogFailure(graphic.GetType().Name(), [&] {
            graphic.OnBeforeDrawing(pixelsPerWorldUnit);
            graphic.GetOrBuildMesh();
            if (!graphic.GetType().Is(TypeOf<RawImage>())) return;
            const auto* screen = dynamic_cast<const Screen*>(static_cast<RawImage&>(graphic).GetTexture().Get());
            if (screen) screen->MarkShownThisFrame();
        });
    };
    const CanvasContent* viewedContent = nullptr;
    std::optional<CanvasView> view;
    for (const CanvasPart& canvasPart : canvasParts_) {
        if (canvasPart.content != viewedContent) view.emplace((viewedContent = canvasPart.content)->Root());
        const auto& part = canvasPart.content->Parts()[canvasPart.part];
        for (size_t k = part.first; k < part.first + part.count; ++k) {
            Graphic& graphic = *canvasPart.content->GetItem(k).graphic;
            if (graphic.Running() && view->Sees(graphic.Owner().Layer())) prepare(graphic, view->PixelsPerWorldUnit());
        }
    }
    std::erase_if(worldGraphics_, [](const WorldGraphic& worldGraphic) {
        return !worldGraphic.graphic || !worldGraphic.graphic->Running() ||
               worldGraphic.graphic->Owner().FindAbove<Canvas>();
    });
    const Camera* camera = Camera::Main();
    // Uses an index and a fixed count because preparing a graphic may add others to the list;
    // those are left for a later pass.
    for (size_t i = 0, count = worldGraphics_.size(); i < count; ++i) {
        Graphic& graphic = *worldGraphics_[i].graphic;
        float depth = camera ? camera->WorldToScreen(graphic.GetTransform().Position()).z : 0;
        // The near plane is the least depth used, so a graphic at depth 0 or behind the camera
        // still gets a usable scale.
        prepare(graphic, camera ? camera->PixelsPerUnit(std::max(depth, camera->nearPlane)) : 100);
    }
}

}  // namespace engine
