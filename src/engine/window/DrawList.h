// Collects everything that one camera shows in this frame, in drawing order, with equal things joined so that the
// graphics card is called once for all of them. Works in memory only and needs no window. Internal to the window.
#pragma once

#include <span>

#include "engine/render/Projector.h"
#include "engine/render/Renderer.h"
#include "engine/ui/UiPicture.h"

namespace engine {

class DrawList {
public:
    DrawList();

    struct Draw {
        Mesh* mesh = nullptr;
        const UiPicture* picture = nullptr;  // in place of a mesh
        const Material* material = nullptr;
        Mesh::Part part = {};  // of the mesh
        uint32_t firstInstance = 0, instances = 1;
        bool mirrored = false;  // its triangles run the other way round
    };

    // Collects everything anew. `shadowSpace` is the space that the shadow map covers; null = nothing throws shadows.
    void Collect(const Camera& camera, std::span<const UiPicture* const> pictures, const Frustum* shadowSpace);

    // Solid things. They are drawn before everything that one can see through.
    std::span<const Draw> Solid() const { return {draws_.data(), firstTransparent_}; }
    std::span<const Draw> Transparent() const {
        return {draws_.data() + firstTransparent_, firstShadow_ - firstTransparent_};
    }
    // Things that throw shadows, whether the camera sees them or not.
    std::span<const Draw> ShadowCasters() const { return {draws_.data() + firstShadow_, endOfShadows_ - firstShadow_}; }
    // The solid things that the picture of a projector falls on.
    struct Projection {
        const Projector* projector;
        size_t first, count;
    };
    const std::vector<Projection>& Projections() const { return projections_; }
    std::span<const Draw> DrawsUnder(const Projection& projection) const {
        return {draws_.data() + projection.first, projection.count};
    }

    // The matrices of all instances, each as three rows. The first matrix changes nothing.
    const std::vector<Vec4>& InstanceMatrixRows() const { return matrixRows_; }
    // Returns for each instance the index of the row at which its matrices begin; the highest bit is set when it has
    // only one matrix. The first instance is for pictures.
    const std::vector<uint32_t>& InstanceFirstRows() const { return firstRows_; }

    static constexpr uint32_t unskinnedFlag = 0x80000000;
    static constexpr int32_t firstTransparentQueue = 2501;

private:
    struct DrawnRenderer {
        Bounds bounds;
        int32_t layer;
        uint32_t firstRow;
    };
    struct Item {
        // Items with a lower `rank` are drawn first; among equal ones, those with a lower `secondRank`.
        uint64_t rank = 0, secondRank = 0;
        float distance = 0;  // of solid things: near ones are drawn first, which saves the work on those that they hide
        Mesh* mesh = nullptr;
        const UiPicture* picture = nullptr;
        const Material* material = nullptr;
        Mesh::Part part = {};
        uint32_t rendererIndex = 0;
        bool mirrored = false;
    };

    // Returns the index of the first row as in InstanceFirstRows: with the highest bit for a single matrix.
    uint32_t AddMatrixRows(const Renderer::DrawData& drawData);
    void AddParts(const Renderer& renderer, const Renderer::DrawData& drawData, uint32_t rendererIndex, float distance,
                  bool visible, bool inShadowSpace);
    void AddPictureIfSeen(const UiPicture& picture, const Camera& camera);
    void AddProjection(const Projector& projector);
    // Adds a draw for an item. With `mayJoinLast`, an item that differs from the last draw only in its place is joined
    // with that.
    void AddDraw(const Item& item, bool mayJoinLast);
    // Adds the draws for these items, and returns the size of `draws_` afterwards.
    size_t AddDrawsAndGetEnd(std::span<const Item> items);
    const Material& MaterialFor(const Renderer& renderer, const Mesh& mesh, size_t part) const;

    std::vector<Item> items_, shadowItems_;
    std::vector<DrawnRenderer> drawnRenderers_;
    std::vector<Draw> draws_;
    size_t firstTransparent_ = 0, firstShadow_ = 0, endOfShadows_ = 0;
    size_t solidItemCount_ = 0;
    int32_t coarserLevels_ = 0;  // how many times a mesh may be replaced by its coarser one
    float detailDistance_ = 0;   // distance up to which an error of 1 unit in a mesh can be seen
    std::vector<Projection> projections_;
    std::vector<Vec4> matrixRows_;
    std::vector<uint32_t> firstRows_;
    // The materials of renderers that have none.
    Ptr<Material> plainSolid_, plainTransparent_;
};

}  // namespace engine
