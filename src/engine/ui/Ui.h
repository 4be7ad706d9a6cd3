// All canvases of the game together: what lies under a point of the screen, and what a window has to draw.
// `Shared<Ui>()` exists from the first canvas on.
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
        Ref<Camera> camera;  // draws the canvas
    };
    // All graphics under a point of the screen that take hits, front to back.
    std::vector<Hit> HitTest(Vec2 screen);

    // Layouts and meshes of everything to be seen; runs in each frame.
    void Prepare();
    // What to draw, from back to front, valid until the next frame. Only a window needs to ask.
    const std::vector<const UiPicture*>& Draw();

    void Add(Canvas& canvas);
    void Remove(Canvas& canvas);
    void BringToFront(const Canvas& canvas);
    // A graphic was enabled: one that hangs on no canvas is a part of the scene.
    void NoteGraphic(Graphic& graphic);
    // The next number for a mesh of a graphic. Graphics that end leave their places in memory to new ones, so only this
    // tells two apart.
    uint32_t NextMesh() { return ++meshes_; }

private:
    struct Entry {
        Canvas* canvas;                          // none = gone since the last sorting
        std::unique_ptr<CanvasContent> content;  // of outermost ones
    };
    struct Place {
        CanvasContent* content;
        size_t part;
        float cameraOrder;
        int32_t order;
        float distance;
        size_t found;  // how many were found before it
    };
    struct Loose {
        Ref<Graphic> graphic;
        UiPicture picture;
        uint64_t painted = 0;
    };

    // Keeps the lists as they are while graphics and filters, which are game code, are called from a walk over them.
    class Walk {
    public:
        explicit Walk(Ui& ui) : ui_(ui) { ++ui_.walks_; }
        ~Walk() { --ui_.walks_; }

    private:
        Ui& ui_;
    };

    // Brings all lists up to date and sorts the parts of all canvases from back to front.
    void Sort();
    void PrepareMeshes();
    void PaintPart(CanvasContent& content, size_t part);
    // Fills `painting_` with the graphics of a part that are to be seen.
    void FindShown(const CanvasContent& content, const CanvasContent::Part& part, const CanvasView& view);
    // Paints only the graphics that have changed, in place of what they were. False when they don't fit there.
    bool PaintOver(CanvasContent& content, size_t part, const CanvasView& view);
    void PaintLoose(Loose& loose);

    std::vector<Entry> canvases_;
    std::vector<Place> places_;
    std::vector<Loose> loose_;
    std::vector<const UiPicture*> drawing_;
    // Of the part that is being painted.
    std::vector<CanvasContent::Painted> painting_;
    std::vector<UiPicture::Corner> oldCorners_;
    uint32_t meshes_ = 0;
    int walks_ = 0;
};

}  // namespace engine
