// Knows all canvases of the game: finds the graphics under a point of the screen, and collects what a window has to
// draw. `Shared<Ui>()` exists from the first canvas on.
#pragma once

#include <memory>

#include "engine/ui/CanvasContent.h"

namespace engine {

class CanvasView;

class Ui {
public:
    Ui();
    ~Ui();

    struct Hit {
        Ref<SceneObject> object;
        Ref<Camera> camera;  // that draws the canvas; null without one
    };
    // Returns all graphics under a point of the screen that take hits, front to back.
    std::vector<Hit> HitTest(Vec2 screenPoint);

    // Updates the layouts, and the meshes of all visible graphics. Runs in each frame.
    void UpdateLayoutsAndMeshes();
    // Returns the pictures to draw, from back to front; they are valid until the next frame. Only a window needs them.
    const std::vector<const UiPicture*>& PaintPictures();

    void Add(Canvas& canvas);
    void Remove(Canvas& canvas);
    void BringToFrontWithinOrder(const Canvas& canvas);
    // Called when a graphic is enabled or has left its canvas. A graphic that is on no canvas stands in the world.
    void AddIfWithoutCanvas(Graphic& graphic);
    // Returns a new number for the mesh of a graphic. A new graphic may get the address of a destroyed one, so only
    // this number tells their meshes apart.
    uint32_t NextMeshVersion() { return ++lastMeshVersion_; }

private:
    struct Entry {
        Canvas* canvas;                          // null = disabled since the last `UpdateCanvasParts`
        std::unique_ptr<CanvasContent> content;  // only for outermost canvases
    };
    struct CanvasPart {
        CanvasContent* content;
        size_t part;
        float cameraOrder;
        int32_t order;
        float distance;
        size_t unsortedIndex;  // index before the sorting, which decides between equal places
    };
    struct WorldGraphic {
        Ref<Graphic> graphic;
        UiPicture picture;
        uint64_t paintedHash = 0;
    };

    // Keeps `UpdateCanvasParts` from changing the lists while one of these exists: graphics and filters, which may be
    // game code, are called from loops over the lists.
    class ListLock {
    public:
        explicit ListLock(Ui& ui) : ui_(ui) { ++ui_.listLocks_; }
        ~ListLock() { --ui_.listLocks_; }

    private:
        Ui& ui_;
    };

    // Brings all lists up to date and sorts the parts of all canvases from back to front.
    void UpdateCanvasParts();
    void PrepareMeshes();
    void UpdatePartPicture(CanvasContent& content, size_t partIndex);
    // Fills `partGraphics_` with the visible graphics of a part.
    void CollectVisible(const CanvasContent& content, const CanvasContent::Part& part, const CanvasView& view);
    // Paints only the graphics that have changed, over their old corners. Returns false when they don't fit there: then
    // the whole part has to be painted.
    bool TryRepaintOnlyChanged(CanvasContent& content, size_t partIndex, const CanvasView& view);
    void UpdateGraphicPicture(WorldGraphic& worldGraphic);

    std::vector<Entry> canvases_;
    std::vector<CanvasPart> canvasParts_;
    std::vector<WorldGraphic> worldGraphics_;
    std::vector<const UiPicture*> framePictures_;
    // The graphics of the part that is being painted, and its previous corners.
    std::vector<CanvasContent::PaintedGraphic> partGraphics_;
    std::vector<UiPicture::Corner> oldCorners_;
    uint32_t lastMeshVersion_ = 0;
    int listLocks_ = 0;
};

}  // namespace engine
