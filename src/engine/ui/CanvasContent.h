// The graphics of an outermost canvas as a flat list in drawing order, so that drawing and hit tests need not walk the
// hierarchy. Internal to the UI.
#pragma once

#include <optional>

#include "engine/ui/Canvas.h"
#include "engine/ui/UiPicture.h"

namespace engine {

class Graphic;
class HitFilter;

class CanvasContent {
public:
    // How the components above a graphic affect it in this frame.
    struct InheritedState {
        int32_t order = 0;
        float alpha = 1;
        bool shown = true;
        bool takesHits = false;
        std::optional<Rect> clip = {};  // in pixels
    };
    // A component that affects all graphics on and below its object.
    struct Scope : InheritedState {
        enum class Kind : uint8_t { Canvas, Group, Button, Clip, Raycaster, Filter };
        Kind kind;
        int32_t parentIndex;  // index of the next scope above; -1 = none
        Component* component;
        HitFilter* filter;
    };
    struct Item {
        Graphic* graphic;
        int32_t scope;
    };
    // Successive items that belong directly to the same canvas. The items of a nested canvas are parts of their own.
    struct Part {
        int32_t scope;
        size_t first, count;
    };

    explicit CanvasContent(Canvas& root) : root_(&root) {}
    // Graphics that have left this canvas since the last `Refresh`, and are on no other one, stand in the world from
    // now on.
    void MoveLostGraphicsToWorld() const;

    Canvas& Root() const { return *root_; }
    // Updates everything to the present state of the objects. Cheap when nothing has changed.
    void Refresh();

    const std::vector<Part>& Parts() const { return parts_; }
    const Item& GetItem(size_t index) const { return items_[index]; }
    const Scope& GetScope(int32_t index) const { return scopes_[index]; }

    // Keeps how a graphic was last painted. `pictures` and `paintedGraphics` have an entry for each part; only
    // Ui.painting.cpp uses them.
    struct PaintedGraphic {
        size_t item;
        uint64_t batchHash;           // hash of everything that its batch depends on
        uint64_t fullHash;            // the same, and everything that its corners depend on
        size_t first = 0, count = 0;  // its corners in the picture
    };
    std::vector<UiPicture> pictures;
    std::vector<std::vector<PaintedGraphic>> paintedGraphics;

    // Returns whether the components above a graphic, from `scopeIndex` upwards, let a pointer at this point of the
    // screen hit it.
    bool AllowsHitAt(int32_t scopeIndex, Vec2 screenPoint, Camera* camera) const;

private:
    void AddGraphicsAndScopes(SceneObject& object, int32_t scopeIndex, int32_t canvasScopeIndex);
    void UpdateScopeStates();

    Canvas* root_;
    uint32_t structureVersion_ = 0;
    std::vector<Scope> scopes_;
    std::vector<Item> items_;
    // The graphics of `items_`, which may be destroyed or moved elsewhere before the next `Refresh`.
    std::vector<Ref<Graphic>> graphicRefs_;
    std::vector<Part> parts_;
};

}  // namespace engine
