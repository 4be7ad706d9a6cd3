/*
 * Keeps a flat list of the graphics below a root canvas, and of the scopes that affect them:
 * canvases, groups, buttons, clip areas, raycasters and hit filters. Refresh gathers both anew
 * when the structure below the root has changed, and then updates the state of each scope in any
 * case. Scopes refer to their parents by index, and a parent always stands before its children.
 * AllowsHitAt reads the states that the last Refresh left, so Refresh has to come first.
 */
#include "engine/ui/CanvasContent.h"

#include <algorithm>
#include <cmath>

#include "engine/object/Runtime.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasView.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/HitFilter.h"
#include "engine/ui/Raycaster.h"
#include "engine/ui/Ui.h"

namespace engine {
namespace {

// Rounds to whole pixels, since a window can only clip along those.
Rect RoundToPixels(const Rect& area) {
    // The edges are rounded, not the size, so areas that share an edge still meet. With x = 10.4
    // and width = 20.3 the edges become 10 and 31, so the width is 21, where rounding it alone
    // would give 20.
    float left = std::round(area.x), bottom = std::round(area.y);
    return {left, bottom, std::round(area.x + area.width) - left, std::round(area.y + area.height) - bottom};
}

Rect Overlap(const Rect& a, const Rect& b) {
    float left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
    float right = std::min(a.x + a.width, b.x + b.width), top = std::min(a.y + a.height, b.y + b.height);
    // Areas that don't touch give a size of 0, not a negative one. The result is still a clip, one
    // that leaves nothing visible.
    return {left, bottom, std::max(right - left, 0.0f), std::max(top - bottom, 0.0f)};
}

}  // namespace

void CanvasContent::Refresh() {
    uint32_t version = root_->GetTransform().StructureVersion();
    if (version != structureVersion_) {
        structureVersion_ = version;
        // This has to run before graphicRefs_ is filled anew, since it looks through the graphics
        // of the previous gathering for those that no longer have a canvas above them.
        MoveLostGraphicsToWorld();
        scopes_.clear();
        items_.clear();
        parts_.clear();
        AddGraphicsAndScopes(root_->Owner(), -1, -1);
        graphicRefs_.clear();
        for (const Item& item : items_) graphicRefs_.push_back(item.graphic);
    }
    // Alpha, rest, sorting order and whether a component runs can change while the structure stays
    // the same, so these are read at each call.
    UpdateScopeStates();
}

void CanvasContent::MoveLostGraphicsToWorld() const {
    for (const auto& member : graphicRefs_) {
        Graphic* graphic = member.Get();
        // A graphic that has moved below another canvas is left alone here, as are those that are
        // gone or not running.
        if (graphic && graphic->Running() && !graphic->Owner().FindAbove<Canvas>())
            Shared<Ui>().AddIfWithoutCanvas(*graphic);
    }
}

void CanvasContent::AddGraphicsAndScopes(SceneObject& object, int32_t scopeIndex, int32_t canvasScopeIndex) {
    size_t first = items_.size();
    for (Component* component : object.Components()) {
        const TypeInfo& type = component->GetType();
        // The new scope becomes the parent of the next one on the same object: a Canvas and then a
        // CanvasGroup on the root get the indices 0 and 1, with the parents -1 and 0. As
        // scopeIndex is passed by value, the change reaches this object's children but not its
        // siblings.
        auto enter = [&](Scope::Kind kind, HitFilter* filter = nullptr) {
            scopes_.push_back({{}, kind, scopeIndex, component, filter});
            scopeIndex = static_cast<int32_t>(scopes_.size()) - 1;
        };
        if (type.Is(TypeOf<Graphic>())) {
            items_.push_back({static_cast<Graphic*>(component), scopeIndex});
        } else if (type.Is(TypeOf<Canvas>())) {
            enter(Scope::Kind::Canvas);
            canvasScopeIndex = scopeIndex;
        } else if (type.Is(TypeOf<CanvasGroup>())) {
            enter(Scope::Kind::Group);
        } else if (type.Is(TypeOf<Button>())) {
            enter(Scope::Kind::Button);
        } else if (type.Is(TypeOf<ClipArea>())) {
            enter(Scope::Kind::Clip);
        } else if (type.Is(TypeOf<Raycaster>())) {
            enter(Scope::Kind::Raycaster);
        }
        // This stands outside the chain above, since a component can be a filter besides being one
        // of those types. A ClipArea that is also a HitFilter opens two scopes.
        if (auto* filter = dynamic_cast<HitFilter*>(component)) enter(Scope::Kind::Filter, filter);
    }
    // The scopes of an object also affect its own graphics, whatever the order of its components.
    for (size_t i = first; i < items_.size(); ++i) {
        items_[i].scope = scopeIndex;
        // A part is a run of neighbouring items with the same canvas. If the second of three
        // graphics is on a nested canvas, there are three parts of one item each, because the
        // third can't join the first without changing the order.
        if (parts_.empty() || parts_.back().scope != canvasScopeIndex) parts_.push_back({canvasScopeIndex, i, 0});
        ++parts_.back().count;
    }
    for (Transform* child : object.GetTransform().Children())
        AddGraphicsAndScopes(child->Owner(), scopeIndex, canvasScopeIndex);
}

void CanvasContent::UpdateScopeStates() {
    std::optional<CanvasView> view;
    // One pass is enough: parents stand before their children, so a parent's state is already up
    // to date when it is copied. The lines below then change only what this scope adds.
    for (Scope& scope : scopes_) {
        bool running = scope.component->Running();
        static_cast<InheritedState&>(scope) = scope.parentIndex < 0 ? InheritedState() : scopes_[scope.parentIndex];
        switch (scope.kind) {
            case Scope::Kind::Canvas: {
                auto* canvas = static_cast<Canvas*>(scope.component);
                // A nested canvas without overrideSorting keeps the order that it inherited.
                if (canvas == root_ || canvas->overrideSorting) scope.order = canvas->sortingOrder;
                scope.shown &= running;
                break;
            }
            case Scope::Kind::Group:
                // Factors multiply down the hierarchy: a group with alpha 0.5 inside a resting
                // button gives 0.45 * 0.5 = 0.225.
                if (running) scope.alpha *= std::clamp(static_cast<CanvasGroup*>(scope.component)->alpha, 0.0f, 1.0f);
                break;
            case Scope::Kind::Button:
                if (static_cast<Button*>(scope.component)->IsResting()) scope.alpha *= Button::restingAlpha;
                break;
            case Scope::Kind::Clip:
                if (running) {
                    // The view is built at the first running clip area and then serves the others
                    // in this pass.
                    if (!view) view.emplace(*root_);
                    Rect area = RoundToPixels(
                        view->ScreenBounds(RectTransform::GetOrConvert(scope.component->Owner()).Corners()));
                    scope.clip = scope.clip ? Overlap(*scope.clip, area) : area;
                }
                break;
            case Scope::Kind::Raycaster:
                // This replaces the inherited value, so the nearest raycaster above a graphic
                // decides, even if one further up differs.
                scope.takesHits = running;
                break;
            case Scope::Kind::Filter:
                break;
        }
    }
}

bool CanvasContent::AllowsHitAt(int32_t scopeIndex, Vec2 screenPoint, Camera* camera) const {
    // An index of -1 means no scope at all, so nothing there can be hit.
    if (scopeIndex < 0 || !scopes_[scopeIndex].takesHits || !scopes_[scopeIndex].shown) return false;
    // Each running scope up to the root can refuse the point. Clip areas are tested by their
    // actual rectangle, not by the rounded scope.clip.
    for (; scopeIndex >= 0; scopeIndex = scopes_[scopeIndex].parentIndex) {
        const Scope& scope = scopes_[scopeIndex];
        if (!scope.component->Running()) continue;
        if (scope.kind == Scope::Kind::Clip &&
            !RectTransform::GetOrConvert(scope.component->Owner()).ContainsScreenPoint(screenPoint, camera))
            return false;
        // A filter that fails before it answers leaves this at true, so the scopes above it
        // decide.
        bool allowsHit = true;
        if (scope.filter) {
            RunAndLogFailure(scope.component->GetType().Name(),
                             [&] { allowsHit = scope.filter->IsRaycastLocationValid(screenPoint, camera); });
        }
        if (!allowsHit) return false;
    }
    return true;
}

}  // namespace engine
