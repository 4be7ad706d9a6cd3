// What hangs on an outermost canvas, flat and in drawing order, so that drawing and hit tests need not walk the tree.
// Internal to the UI.
#pragma once

#include <optional>

#include "engine/ui/Canvas.h"
#include "engine/ui/UiPicture.h"

namespace engine {

class Graphic;
class HitFilter;

class CanvasContent {
public:
    // What holds for the graphics below a component in this frame.
    struct Effect {
        int32_t order = 0;
        float alpha = 1;
        bool shown = true;
        bool takesHits = false;
        std::optional<Rect> clip = {};  // in pixels
    };
    // A component that matters to all graphics below it.
    struct Scope : Effect {
        enum class Kind : uint8_t { Canvas, Group, Button, Clip, Raycaster, Filter };
        Kind kind;
        int32_t above;  // -1 at the top
        Component* component;
        HitFilter* filter;
    };
    struct Item {
        Graphic* graphic;
        int32_t scope;
    };
    // Items in a row that belong to the same canvas, nested ones counted on their own.
    struct Part {
        int32_t scope;
        size_t first, count;
    };

    explicit CanvasContent(Canvas& root) : root_(&root) {}
    // Graphics that were on the canvas when it was last looked through and hang on none now become part of the scene.
    void LetGo() const;

    Canvas& Root() const { return *root_; }
    // Brings everything in line with the present state of the objects. Cheap when nothing has changed.
    void Refresh();

    const std::vector<Part>& Parts() const { return parts_; }
    const Item& GetItem(size_t index) const { return items_[index]; }
    const Scope& GetScope(int32_t index) const { return scopes_[index]; }

    // What was last drawn of each part, and the graphics in it; for the painter.
    struct Painted {
        size_t item;
        uint64_t look;                // all that its batch follows from
        uint64_t state;               // the same and all that its corners follow from
        size_t first = 0, count = 0;  // corners
    };
    std::vector<UiPicture> pictures;
    std::vector<std::vector<Painted>> painted;

    // Whether a pointer at this point meets the graphic, as far as the things above it are concerned.
    bool LetsPointerThrough(int32_t scope, Vec2 screen, Camera* camera) const;

private:
    void Collect(SceneObject& object, int32_t scope, int32_t canvas);
    void Evaluate();

    Canvas* root_;
    uint32_t treeVersion_ = 0;
    std::vector<Scope> scopes_;
    std::vector<Item> items_;
    std::vector<Ref<Graphic>> members_;  // the same; they may have ended or gone elsewhere since
    std::vector<Part> parts_;
};

}  // namespace engine
