/*
 * Gathers what a camera sees into sortable items, sorts them by 64-bit keys and then writes them
 * out as draws, where neighbours with the same mesh, part, material and mirroring become instances
 * of one draw. Collect runs the steps, and they depend on their order: matrices and bounds first,
 * then items, sorting, draws and finally projections, which reuse the sorted solid items. Solid,
 * transparent, shadow and projector draws lie one after another in one vector and are told apart
 * by stored offsets. Meshes, materials, pictures and projectors are held by plain pointers, so
 * they must outlive the use of the list.
 */
#include "engine/window/DrawList.h"

#include <algorithm>
#include <bit>
#include <tuple>

#include "engine/physics/Layers.h"

namespace engine {
namespace {

// The queue fills the upper half, so it outweighs any order. Flipping the sign bit makes signed
// orders compare correctly as unsigned: -1 becomes 0x7FFFFFFF and 0 becomes 0x80000000, so -1 is
// drawn first.
uint64_t SortRank(int32_t queue, int32_t order) {
    return uint64_t{static_cast<uint32_t>(std::clamp(queue, 0, 0xFFFF))} << 32 |
           (static_cast<uint32_t>(order) ^ 0x80000000u);
}

// Sorts farther items first; equally far ones keep their order.
uint64_t BackToFrontKey(float distance, size_t index) {
    // The bits of floats that are not negative grow with their value, so inverting them puts far
    // before near: 2.0 gives 0xBFFFFFFF, 1.0 gives 0xC07FFFFF. Things behind the eye count as
    // distance 0.
    auto bits = std::bit_cast<uint32_t>(std::max(distance, 0.0f));
    return uint64_t{~bits} << 32 | static_cast<uint32_t>(index);
}

// Sorts equal looks side by side. Large things such as the ground come last, so that the parts which others hide are
// not painted.
uint64_t BatchKey(const Material* material, const Mesh* mesh, uint32_t part, bool large) {
    auto mix = [](const void* address) { return static_cast<uint64_t>(reinterpret_cast<uintptr_t>(address) >> 4); };
    // The material fills the upper bits, so it groups before the mesh; the shift by one frees the
    // top bit for `large`. Addresses are cut short, but if two looks get the same key this costs
    // joins at worst, since AddDraw compares the real pointers.
    return (mix(material) << 32 ^ (mix(mesh) & 0xFFFFFFF) << 4 ^ part) >> 1 | uint64_t{large} << 63;
}

// A mesh without a list of parts counts as one part that spans all its triangles, and the index is
// ignored. Otherwise the index must be in range; AddParts also uses it on the coarser mesh for
// shadows, so that one needs matching parts.
Mesh::Part PartOf(const Mesh& mesh, size_t index) {
    return mesh.parts.empty() ? Mesh::Part{0, static_cast<uint32_t>(mesh.triangles.size())} : mesh.parts[index];
}

// Relies on the order of the Blend values: those after Cutout throw no shadow.
bool CastsShadow(const Material& material) {
    const Ptr<Shader>& shader = material.GetShader();
    return shader && shader->program == "lit" && shader->blend <= Shader::Blend::Cutout;
}

// Pictures are queued here. It must not be below firstTransparentQueue, because AddProjection
// looks up a renderer for each solid item and a picture has none.
constexpr int32_t transparentQueue = 3000;

// How rough a mesh may look: by how many pixels it may be off, and how many times it may be replaced by its coarser
// one.
struct MeshTolerance {
    float pixels;
    int32_t levels;
};
MeshTolerance MaxMeshTolerance() {
    constexpr MeshTolerance fine{1.5f, 1}, cheap{4, 2};
    return Shader::IsHighDetailAllowed() ? fine : cheap;
}

}  // namespace

DrawList::DrawList()
    : plainSolid_(New<Material>(Shader::Find("Diffuse"))),
      plainTransparent_(New<Material>(Shader::Find("VertexColor"))) {
    // Gives pictures their instance 0 even before the first Collect, which builds it again.
    firstRows_.push_back(AddMatrixRows({}));
}

uint32_t DrawList::AddMatrixRows(const Renderer::DrawData& drawData) {
    size_t firstRow = matrixRows_.size();
    std::span<const Matrix4> matrices = drawData.pose.empty() ? std::span(&drawData.toWorld, 1) : drawData.pose;
    matrixRows_.resize(firstRow + matrices.size() * 3);
    // Taken after the resize, which may move the rows. The fourth row of each matrix is dropped.
    // For example, the first single matrix fills rows 0 to 2 and returns 0 with the flag; a pose
    // of two matrices then fills rows 3 to 8 and returns plain 3.
    Vec4* row = &matrixRows_[firstRow];
    for (const Matrix4& m : matrices) {
        *row++ = {m.x.x, m.y.x, m.z.x, m.w.x};
        *row++ = {m.x.y, m.y.y, m.z.y, m.w.y};
        *row++ = {m.x.z, m.y.z, m.z.z, m.w.z};
    }
    return static_cast<uint32_t>(firstRow) | (drawData.pose.empty() ? unskinnedFlag : 0);
}

const Material& DrawList::MaterialFor(const Renderer& renderer, const Mesh& mesh, size_t part) const {
    const auto& materials = renderer.SharedMaterials();
    if (!materials.empty()) {
        // Parts beyond the end of the list share the last material: with two materials, part 2
        // uses materials[1]. An empty entry falls through to the plain ones.
        if (const auto& material = materials[std::min(part, materials.size() - 1)]) return *material;
    }
    return mesh.normals.empty() ? *plainTransparent_ : *plainSolid_;
}

void DrawList::AddParts(const Renderer& renderer, const Renderer::DrawData& drawData, uint32_t rendererIndex,
                        float distance, bool visible, bool inShadowSpace) {
    Mesh& coarser = drawData.mesh->coarser ? *drawData.mesh->coarser : *drawData.mesh;
    Mesh* mesh = drawData.mesh;
    // With a detailDistance_ of 600 and a coarser mesh whose shapeTolerance is 0.05, that mesh is
    // taken beyond a distance of 30. Shadows ignore this and use the first coarser mesh, if there
    // is one, at any distance.
    for (int32_t i = 0;
         i < coarserLevels_ && mesh->coarser && distance > detailDistance_ * mesh->coarser->shapeTolerance; ++i)
        mesh = mesh->coarser.Get();
    bool mirrored = IsMirrored(drawData.pose.empty() ? drawData.toWorld : drawData.pose.front());
    size_t parts = std::max<size_t>(mesh->parts.size(), 1);
    // Needs the renderer's entry in drawnRenderers_, so Collect adds that before it calls this.
    // Height does not count towards being large.
    const Vec3& extent = drawnRenderers_[rendererIndex].bounds.extent;
    const bool large = std::max(extent.x, extent.z) > 10;
    for (size_t i = 0; i < parts; ++i) {
        const Material& material = MaterialFor(renderer, *mesh, i);
        int32_t queue = material.Queue();
        // Shadow items keep rank and distance 0, so they sort by this key alone. As those without
        // holes share plainSolid_, they can join even if their visible materials differ.
        auto makeItem = [&](Mesh& mesh, const Material& material) {
            return Item{.secondRank = BatchKey(&material, &mesh, static_cast<uint32_t>(i), large),
                        .mesh = &mesh,
                        .material = &material,
                        .part = PartOf(mesh, i),
                        .rendererIndex = rendererIndex,
                        .mirrored = mirrored};
        };
        // A shadow needs the material only for its holes.
        if (inShadowSpace && CastsShadow(material))
            shadowItems_.push_back(
                makeItem(coarser, material.GetShader()->blend == Shader::Blend::Cutout ? material : *plainSolid_));
        if (!visible) continue;
        Item& item = items_.emplace_back(makeItem(*mesh, material));
        item.rank = SortRank(queue, renderer.sortingOrder);
        if (queue >= firstTransparentQueue)
            item.secondRank = BackToFrontKey(distance, items_.size());
        else
            item.distance = distance;
    }
}

void DrawList::AddPictureIfSeen(const UiPicture& picture, const Camera& camera) {
    if (picture.corners.empty()) return;
    float distance = picture.distance;
    if (picture.inWorld) {
        if (!camera.Sees(picture.layer)) return;
        const Transform& eye = camera.GetTransform();
        // Measured along the view direction to the first corner, which exists because empty
        // pictures were turned away above.
        distance = Dot(picture.corners.front().position - eye.Position(), eye.ForwardAxis());
    } else if (!camera.ShowsCanvasesOf(picture.camera.Get(), picture.layer)) {
        return;
    }
    items_.push_back({.rank = SortRank(transparentQueue, picture.order),
                      .secondRank = BackToFrontKey(distance, items_.size()),
                      .picture = &picture});
}

void DrawList::AddDraw(const Item& item, bool mayJoinLast) {
    if (item.picture) {
        draws_.push_back({.picture = item.picture});
        return;
    }
    auto instance = static_cast<uint32_t>(firstRows_.size());
    // Added even when the item joins the last draw, so that the instances of a draw stay
    // consecutive: with firstInstance 5 and two joined items, entries 5 and 6 belong to it.
    firstRows_.push_back(drawnRenderers_[item.rendererIndex].firstRow);
    if (mayJoinLast) {
        Draw& last = draws_.back();
        if (last.mesh == item.mesh && last.material == item.material && last.part.first == item.part.first &&
            last.mirrored == item.mirrored) {
            ++last.instances;
            return;
        }
    }
    draws_.push_back({.mesh = item.mesh,
                      .material = item.material,
                      .part = item.part,
                      .firstInstance = instance,
                      .mirrored = item.mirrored});
}

size_t DrawList::AddDrawsAndGetEnd(std::span<const Item> items) {
    // The first item never joins, as the last draw belongs to the range before and would otherwise
    // take it across the border.
    for (const Item& item : items) AddDraw(item, &item != items.data());
    return draws_.size();
}

void DrawList::Collect(const Camera& camera, std::span<const UiPicture* const> pictures, const Frustum* shadowSpace) {
    items_.clear();
    shadowItems_.clear();
    drawnRenderers_.clear();
    draws_.clear();
    matrixRows_.clear();
    firstRows_.clear();
    firstRows_.push_back(AddMatrixRows({}));

    Frustum space = camera.ViewedSpace();
    Vec3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().ForwardAxis();
    const MeshTolerance tolerance = MaxMeshTolerance();
    coarserLevels_ = camera.orthographic ? 0 : tolerance.levels;
    // The distance at which an error of one unit shrinks to the allowed number of pixels: 900
    // pixels per unit at distance 1 and a tolerance of 1.5 give 600.
    detailDistance_ = camera.PixelsPerUnit(1) / tolerance.pixels;
    // Players throw shadows even if the camera does not see their layers, since an effect draws them separately.
    const int32_t shadowLayers = camera.orthographic || camera.target ? 0 : LayerMask({"player", "mainplayer"});
    for (Renderer* renderer : Renderer::AllEnabled()) {
        int32_t layer = renderer->Owner().Layer();
        bool sees = camera.Sees(layer);
        // A renderer on a shadow layer that the camera does not see goes on, but `visible` stays
        // false, so it can add shadow items only.
        if (!sees && !(shadowLayers >> (layer & 31) & 1)) continue;
        Bounds bounds = renderer->GetBounds();
        bool visible = sees && space.Touches(bounds), inShadowSpace = shadowSpace && shadowSpace->Touches(bounds);
        // Tested before DrawDataFor, so that things out of sight cost no more than their bounds.
        if (!visible && !inShadowSpace) continue;
        Renderer::DrawData drawData = renderer->DrawDataFor(camera);
        if (!drawData.mesh || drawData.mesh->triangles.empty()) continue;
        drawnRenderers_.push_back({bounds, layer, AddMatrixRows(drawData)});
        AddParts(*renderer, drawData, static_cast<uint32_t>(drawnRenderers_.size() - 1),
                 Dot(bounds.center - eye, forward), visible, inShadowSpace);
    }
    for (const UiPicture* picture : pictures) AddPictureIfSeen(*picture, camera);

    auto isDrawnBefore = [](const Item& a, const Item& b) {
        return std::tie(a.rank, a.secondRank, a.distance) < std::tie(b.rank, b.secondRank, b.distance);
    };
    // Often sorted already, as things of one kind are made together.
    for (auto* items : {&items_, &shadowItems_}) {
        if (!std::ranges::is_sorted(*items, isDrawnBefore)) std::ranges::sort(*items, isDrawnBefore);
    }
    // The lowest rank that the queue can have, as the smallest order maps to 0. Queue 2500 stays
    // below it with even the largest order.
    constexpr uint64_t firstTransparentRank = uint64_t{firstTransparentQueue} << 32;
    const auto firstTransparent = std::ranges::lower_bound(items_, firstTransparentRank, {}, &Item::rank);
    solidItemCount_ = static_cast<size_t>(firstTransparent - items_.begin());
    firstTransparent_ = AddDrawsAndGetEnd({items_.begin(), firstTransparent});
    firstShadow_ = AddDrawsAndGetEnd({firstTransparent, items_.end()});
    endOfShadows_ = AddDrawsAndGetEnd(shadowItems_);

    projections_.clear();
    for (const Projector* projector : Projector::AllEnabled()) {
        if (camera.Sees(projector->Owner().Layer())) AddProjection(*projector);
    }
}

void DrawList::AddProjection(const Projector& projector) {
    if (!projector.material) return;
    Frustum space(projector.ViewProjection());
    size_t first = draws_.size();
    // Reads the front of the sorted items_, so it must run after solidItemCount_ is set and before
    // items_ changes. The draws are new, but their instances point to the matrix rows that are
    // already there.
    for (size_t i = 0; i < solidItemCount_; ++i) {
        const DrawnRenderer& renderer = drawnRenderers_[items_[i].rendererIndex];
        if (projector.ignoredLayers >> (renderer.layer & 31) & 1 || !space.Touches(renderer.bounds)) continue;
        // The first hit starts a new draw, so that it is not joined to one of the shadows or of
        // the previous projector.
        AddDraw(items_[i], draws_.size() > first);
    }
    // Stored as offsets, since draws_ may move in memory while later projectors add to it.
    if (draws_.size() > first) projections_.push_back({&projector, first, draws_.size() - first});
}

}  // namespace engine
