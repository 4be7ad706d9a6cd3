#include "engine/window/DrawList.h"

#include <algorithm>
#include <bit>
#include <tuple>

#include "engine/physics/Layers.h"

namespace engine {
namespace {

uint64_t Rank(int32_t queue, int32_t order) {
    return uint64_t{static_cast<uint32_t>(std::clamp(queue, 0, 0xFFFF))} << 32 |
           (static_cast<uint32_t>(order) ^ 0x80000000u);
}

// Sorts farther items first; equally far ones keep their order.
uint64_t BackToFrontKey(float distance, size_t place) {
    auto bits = std::bit_cast<uint32_t>(std::max(distance, 0.0f));
    return uint64_t{~bits} << 32 | static_cast<uint32_t>(place);
}

// Sorts equal looks side by side. Large things such as the ground come last, so that the parts which others hide are
// not painted.
uint64_t BatchKey(const Material* material, const Mesh* mesh, uint32_t part, bool large) {
    auto mix = [](const void* address) { return static_cast<uint64_t>(reinterpret_cast<uintptr_t>(address) >> 4); };
    return (mix(material) << 32 ^ (mix(mesh) & 0xFFFFFFF) << 4 ^ part) >> 1 | uint64_t{large} << 63;
}

Mesh::Part PartOf(const Mesh& mesh, size_t place) {
    return mesh.parts.empty() ? Mesh::Part{0, static_cast<uint32_t>(mesh.triangles.size())} : mesh.parts[place];
}

bool CastsShadow(const Material& material) {
    const Ptr<Shader>& shader = material.GetShader();
    return shader && shader->program == "lit" && shader->blend <= Shader::Blend::Cutout;
}

constexpr int32_t transparentQueue = 3000;

// How rough a mesh may look: by how many pixels it may be off, and how many times it may be replaced by its coarser
// one.
struct MeshTolerance {
    float pixels;
    int32_t levels;
};
MeshTolerance GreatestMeshTolerance() {
    constexpr MeshTolerance fine{1.5f, 1}, cheap{4, 2};
    return Shader::DrawsFinely() ? fine : cheap;
}

}  // namespace

DrawList::DrawList()
    : plainSolid_(New<Material>(Shader::Find("Diffuse"))),
      plainTransparent_(New<Material>(Shader::Find("VertexColor"))) {
    instances_.push_back(AddPose({}));
}

uint32_t DrawList::AddPose(const Renderer::DrawData& look) {
    size_t place = poses_.size();
    std::span<const Matrix4> matrices = look.pose.empty() ? std::span(&look.toWorld, 1) : look.pose;
    poses_.resize(place + matrices.size() * 3);
    Vec4* row = &poses_[place];
    for (const Matrix4& m : matrices) {
        *row++ = {m.x.x, m.y.x, m.z.x, m.w.x};
        *row++ = {m.x.y, m.y.y, m.z.y, m.w.y};
        *row++ = {m.x.z, m.y.z, m.z.z, m.w.z};
    }
    return static_cast<uint32_t>(place) | (look.pose.empty() ? unskinned : 0);
}

const Material& DrawList::MaterialFor(const Renderer& renderer, const Mesh& mesh, size_t part) const {
    const auto& materials = renderer.SharedMaterials();
    if (!materials.empty()) {
        if (const auto& material = materials[std::min(part, materials.size() - 1)]) return *material;
    }
    return mesh.normals.empty() ? *plainTransparent_ : *plainSolid_;
}

void DrawList::AddParts(const Renderer& renderer, const Renderer::DrawData& look, uint32_t seen, float distance,
                        bool visible, bool inShadowSpace) {
    Mesh& coarser = look.mesh->coarser ? *look.mesh->coarser : *look.mesh;
    Mesh* mesh = look.mesh;
    for (int32_t i = 0;
         i < coarserLevels_ && mesh->coarser && distance > detailDistance_ * mesh->coarser->shapeTolerance; ++i)
        mesh = mesh->coarser.Get();
    bool mirrored = IsMirrored(look.pose.empty() ? look.toWorld : look.pose.front());
    size_t parts = std::max<size_t>(mesh->parts.size(), 1);
    const Vec3& reach = drawnRenderers_[seen].bounds.extent;
    const bool large = std::max(reach.x, reach.z) > 10;
    for (size_t i = 0; i < parts; ++i) {
        const Material& material = MaterialFor(renderer, *mesh, i);
        int32_t queue = material.Queue();
        auto make = [&](Mesh& mesh, const Material& material) {
            return Item{.secondRank = BatchKey(&material, &mesh, static_cast<uint32_t>(i), large),
                        .mesh = &mesh,
                        .material = &material,
                        .part = PartOf(mesh, i),
                        .seen = seen,
                        .mirrored = mirrored};
        };
        // A shadow needs the material only for its holes.
        if (inShadowSpace && CastsShadow(material))
            shadowItems_.push_back(
                make(coarser, material.GetShader()->blend == Shader::Blend::Cutout ? material : *plainSolid_));
        if (!visible) continue;
        Item& item = items_.emplace_back(make(*mesh, material));
        item.rank = Rank(queue, renderer.sortingOrder);
        if (queue >= firstTransparentQueue)
            item.secondRank = BackToFrontKey(distance, items_.size());
        else
            item.distance = distance;
    }
}

void DrawList::AddPicture(const UiPicture& picture, const Camera& camera) {
    if (picture.corners.empty()) return;
    float distance = picture.distance;
    if (picture.inWorld) {
        if (!camera.Sees(picture.layer)) return;
        const Transform& eye = camera.GetTransform();
        distance = Dot(picture.corners.front().position - eye.Position(), eye.ForwardAxis());
    } else if (!camera.Shows(picture.camera.Get(), picture.layer)) {
        return;
    }
    items_.push_back({.rank = Rank(transparentQueue, picture.order),
                      .secondRank = BackToFrontKey(distance, items_.size()),
                      .picture = &picture});
}

void DrawList::AddDraw(const Item& item, bool joins) {
    if (item.picture) {
        draws_.push_back({.picture = item.picture});
        return;
    }
    auto instance = static_cast<uint32_t>(instances_.size());
    instances_.push_back(drawnRenderers_[item.seen].pose);
    if (joins) {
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

size_t DrawList::AddDraws(std::span<const Item> items) {
    for (const Item& item : items) AddDraw(item, &item != items.data());
    return draws_.size();
}

void DrawList::Collect(const Camera& camera, std::span<const UiPicture* const> pictures, const Frustum* shadowSpace) {
    items_.clear();
    shadowItems_.clear();
    drawnRenderers_.clear();
    draws_.clear();
    poses_.clear();
    instances_.clear();
    instances_.push_back(AddPose({}));

    Frustum space = camera.ViewedSpace();
    Vec3 eye = camera.GetTransform().Position(), forward = camera.GetTransform().ForwardAxis();
    const MeshTolerance roughness = GreatestMeshTolerance();
    coarserLevels_ = camera.orthographic ? 0 : roughness.levels;
    detailDistance_ = camera.PixelsPerUnit(1) / roughness.pixels;
    // Players throw shadows even if the camera does not see their layers, since an effect draws them separately.
    const int32_t shadowLayers = camera.orthographic || camera.target ? 0 : LayerMask({"player", "mainplayer"});
    for (Renderer* renderer : Renderer::AllEnabled()) {
        int32_t layer = renderer->Owner().Layer();
        bool sees = camera.Sees(layer);
        if (!sees && !(shadowLayers >> (layer & 31) & 1)) continue;
        Bounds bounds = renderer->GetBounds();
        bool visible = sees && space.Touches(bounds), inShadowSpace = shadowSpace && shadowSpace->Touches(bounds);
        if (!visible && !inShadowSpace) continue;
        Renderer::DrawData look = renderer->DrawDataFor(camera);
        if (!look.mesh || look.mesh->triangles.empty()) continue;
        drawnRenderers_.push_back({bounds, layer, AddPose(look)});
        AddParts(*renderer, look, static_cast<uint32_t>(drawnRenderers_.size() - 1), Dot(bounds.center - eye, forward),
                 visible, inShadowSpace);
    }
    for (const UiPicture* picture : pictures) AddPicture(*picture, camera);

    auto before = [](const Item& a, const Item& b) {
        return std::tie(a.rank, a.secondRank, a.distance) < std::tie(b.rank, b.secondRank, b.distance);
    };
    // Often sorted already, as things of one kind are made together.
    for (auto* items : {&items_, &shadowItems_}) {
        if (!std::ranges::is_sorted(*items, before)) std::ranges::sort(*items, before);
    }
    constexpr uint64_t firstTransparentRank = uint64_t{firstTransparentQueue} << 32;
    const auto firstTransparent = std::ranges::lower_bound(items_, firstTransparentRank, {}, &Item::rank);
    solidItems_ = static_cast<size_t>(firstTransparent - items_.begin());
    firstTransparent_ = AddDraws({items_.begin(), firstTransparent});
    firstShadow_ = AddDraws({firstTransparent, items_.end()});
    endOfShadows_ = AddDraws(shadowItems_);

    projections_.clear();
    for (const Projector* projector : Projector::AllEnabled()) {
        if (camera.Sees(projector->Owner().Layer())) AddProjection(*projector);
    }
}

void DrawList::AddProjection(const Projector& projector) {
    if (!projector.material) return;
    Frustum space(projector.Projection());
    size_t first = draws_.size();
    for (size_t i = 0; i < solidItems_; ++i) {
        const DrawnRenderer& seen = drawnRenderers_[items_[i].seen];
        if (projector.ignoredLayers >> (seen.layer & 31) & 1 || !space.Touches(seen.bounds)) continue;
        AddDraw(items_[i], draws_.size() > first);
    }
    if (draws_.size() > first) projections_.push_back({&projector, first, draws_.size() - first});
}

}  // namespace engine
