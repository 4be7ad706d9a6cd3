/*
 * Turns colliders into a walkable surface, stored as compressed tile cache layers, and reads and
 * writes it as a file. Build collects the solids, lays a grid of square pieces over the ground,
 * and has BuildPiece rasterize, filter and pack each of them. Read restores the same pieces from
 * bytes and prepares the pathfinding data as well, which CreatePathfindingData then hands out
 * once. The raster and the pieces belong together, since the size of a cell is needed to place a
 * piece's cells in the world.
 */
#include "engine/navigation/NavigationMesh.h"

#include <DetourAlloc.h>
#include <DetourTileCache.h>
#include <DetourTileCacheBuilder.h>
#include <Recast.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "engine/codec/CodecError.h"
#include "engine/codec/Lz4.h"
#include "engine/codec/Md5.h"
#include "engine/math/Bounds.h"
#include "engine/navigation/PathfindingData.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"
#include "engine/render/Mesh.h"

namespace engine {
namespace {

// The triangles of a collider, for the raster.
struct Solid {
    std::vector<Vec3> corners;
    std::vector<int> triangles;
    std::vector<unsigned char> areas;  // for each triangle: whether an actor can stand on it
    Bounds bounds;
    bool filled = false;
};

std::vector<Solid> CollectSolids(std::span<SceneObject* const> roots) {
    std::vector<Solid> solids;
    for (SceneObject* root : roots) {
        if (!root->ActiveSelf()) continue;
        for (Collider* collider : root->FindAllBelow<Collider>()) {
            bool ground = collider->Owner().Layer() == LayerNumber("ground");
            bool wall = collider->Owner().Layer() == LayerNumber("wall");
            // Triggers and disabled colliders block nobody, and other layers have no part in the
            // mesh.
            if ((!ground && !wall) || collider->IsTrigger() || !collider->Enabled()) continue;
            Mesh mesh;
            collider->AddShapeToMesh(mesh);
            Solid solid;
            solid.filled = collider->IsFilled();
            solid.corners = std::move(mesh.positions);
            solid.triangles.assign(mesh.triangles.begin(), mesh.triangles.end());
            if (solid.triangles.empty()) continue;
            solid.bounds = BoundsOf(solid.corners);
            // All triangles start as unwalkable, and only those of the ground that are flat enough
            // are marked. Walls stay unwalkable even where they are level, so they take up room
            // but offer no floor.
            solid.areas.resize(solid.triangles.size() / 3, RC_NULL_AREA);
            rcContext context(false);
            if (ground)
                rcMarkWalkableTriangles(&context, NavigationMesh::maxSlopeDegrees, &solid.corners[0].x,
                                        static_cast<int>(solid.corners.size()), solid.triangles.data(),
                                        static_cast<int>(solid.areas.size()), solid.areas.data());
            solids.push_back(std::move(solid));
        }
    }
    return solids;
}

// Adds all triangles of a solid to the raster. Nobody can stand inside a filled one, so it becomes one span from its
// lowest to its highest point in each column.
void Rasterize(rcContext& context, const Solid& solid, rcHeightfield& heights, int highestStep) {
    auto rasterize = [&](rcHeightfield& target) {
        rcRasterizeTriangles(&context, &solid.corners[0].x, static_cast<int>(solid.corners.size()),
                             solid.triangles.data(), solid.areas.data(), static_cast<int>(solid.areas.size()), target,
                             highestStep);
    };
    if (!solid.filled) return rasterize(heights);
    // A raster of its own, with the same grid, keeps the spans of this solid apart from those of
    // others. In the shared one, the lowest and highest span of a column could belong to different
    // solids.
    rcHeightfield solidHeights;
    rcCreateHeightfield(&context, solidHeights, heights.width, heights.height, heights.bmin, heights.bmax, heights.cs,
                        heights.ch);
    rasterize(solidHeights);
    // A hollow box from 0 to 3 may leave a thin span at its floor and one at its top; together
    // they become one span from 0 to 3. The area of the highest span decides whether one can stand
    // on it.
    for (int cellIndex = 0; cellIndex < solidHeights.width * solidHeights.height; ++cellIndex) {
        const rcSpan* lowest = solidHeights.spans[cellIndex];
        if (!lowest) continue;
        const rcSpan* highest = lowest;
        while (highest->next) highest = highest->next;
        rcAddSpan(&context, heights, cellIndex % solidHeights.width, cellIndex / solidHeights.width,
                  static_cast<unsigned short>(lowest->smin), static_cast<unsigned short>(highest->smax),
                  static_cast<unsigned char>(highest->area), highestStep);
    }
}

// Packs the pieces with LZ4, like the rest of the content.
struct PieceCompressor : dtTileCacheCompressor {
    // The library allocates the output buffer by this number, so it has to be the worst case, not
    // an estimate.
    int maxCompressedSize(int size) override {
        return static_cast<int>(MaxCompressedLz4Size(static_cast<size_t>(size)));
    }
    dtStatus compress(const unsigned char* from, int size, unsigned char* to, int room, int* made) override {
        *made = static_cast<int>(CompressLz4({from, static_cast<size_t>(size)}, {to, static_cast<size_t>(room)}));
        return DT_SUCCESS;
    }
    dtStatus decompress(const unsigned char* from, int size, unsigned char* to, int room, int* made) override {
        *made = static_cast<int>(DecompressLz4({from, static_cast<size_t>(size)}, {to, static_cast<size_t>(room)}));
        return DT_SUCCESS;
    }
};

// Adds the piece at one place of the raster: several if floors lie above each other, none if there is no ground.
void BuildPiece(const std::vector<Solid>& solids, const Bounds& piece, float cellSize, float heightStep, int x, int z,
                std::vector<std::vector<uint8_t>>& pieces) {
    using Actor = NavigationMesh;
    // The room that an actor needs is rounded up and the step it can climb is rounded down, so the
    // grid never promises more than fits. With cells of 0.25 and height steps of 0.1, the radius
    // is 2 cells, the height 20 steps and the climb 4 steps.
    const int radius = static_cast<int>(std::ceil(Actor::actorRadius / cellSize));
    const int height = static_cast<int>(std::ceil(Actor::actorHeight / heightStep));
    const int maxClimb = static_cast<int>(Actor::maxStepHeight / heightStep);
    // Things just outside of the piece count, too.
    const int border = radius + 3;
    // Usually 64 cells and a border of 5 on both sides, so 74. The quotient is rounded because
    // float division may come out slightly below the whole number.
    const int cells = static_cast<int>(std::lround(piece.extent.x * 2 / cellSize)) + border * 2;
    Bounds pieceWithBorder = piece;
    // Grows only sideways; the height range stays that of the whole world.
    pieceWithBorder.extent += Vec3{1, 0, 1} * (static_cast<float>(border) * cellSize);
    Vec3 minCorner = pieceWithBorder.MinCorner(), maxCorner = pieceWithBorder.MaxCorner();

    rcContext context(false);
    rcHeightfield heights;
    rcCompactHeightfield floors;
    rcHeightfieldLayerSet layers;
    bool succeeded =
        rcCreateHeightfield(&context, heights, cells, cells, &minCorner.x, &maxCorner.x, cellSize, heightStep);
    bool hasSolids = false;
    for (const Solid& solid : solids) {
        // Tested against the piece with its border, since a wall just outside still narrows the
        // floor inside.
        if (!solid.bounds.Touches(pieceWithBorder)) continue;
        Rasterize(context, solid, heights, maxClimb);
        hasSolids = true;
    }
    if (!hasSolids) return;
    // This filter makes low obstacles that an actor can step onto walkable, while the next two
    // only take floors away: those beside a drop and those with too little room above. So it has
    // to come first.
    rcFilterLowHangingWalkableObstacles(&context, maxClimb, heights);
    rcFilterLedgeSpans(&context, height, maxClimb, heights);
    rcFilterWalkableLowHeightSpans(&context, height, heights);
    // The erosion takes the actor's radius off all edges, so that a path for the actor's middle
    // keeps its body clear of walls. The layers are then cut without the border and split where
    // floors lie above each other.
    succeeded = succeeded && rcBuildCompactHeightfield(&context, height, maxClimb, heights, floors) &&
                rcErodeWalkableArea(&context, radius, floors) &&
                rcBuildHeightfieldLayers(&context, floors, border, height, layers);
    if (!succeeded)
        throw std::runtime_error("the navigation mesh is too complicated near " + ToValue(piece.center).ToText());

    for (int i = 0; i < layers.nlayers; ++i) {
        const rcHeightfieldLayer& layer = layers.layers[i];
        dtTileCacheLayerHeader header{};
        header.magic = DT_TILECACHE_MAGIC;
        header.version = DT_TILECACHE_VERSION;
        // The place in the grid and the number of the layer tell the pieces apart. What the
        // library calls y here is z in the world.
        header.tx = x;
        header.ty = z;
        header.tlayer = i;
        std::copy_n(layer.bmin, 3, header.bmin);
        std::copy_n(layer.bmax, 3, header.bmax);
        // Without the border, a layer has 64 cells on each side, so its sizes and limits fit into
        // a byte.
        header.width = static_cast<unsigned char>(layer.width);
        header.height = static_cast<unsigned char>(layer.height);
        header.minx = static_cast<unsigned char>(layer.minx);
        header.maxx = static_cast<unsigned char>(layer.maxx);
        header.miny = static_cast<unsigned char>(layer.miny);
        header.maxy = static_cast<unsigned char>(layer.maxy);
        header.hmin = static_cast<unsigned short>(layer.hmin);
        header.hmax = static_cast<unsigned short>(layer.hmax);
        unsigned char* bytes = nullptr;
        int size = 0;
        PieceCompressor compressor;
        if (dtStatusFailed(
                dtBuildTileCacheLayer(&compressor, &header, layer.heights, layer.areas, layer.cons, &bytes, &size)))
            throw std::bad_alloc();
        // The library allocated the bytes, so they are copied and then given back with its own
        // dtFree.
        pieces.emplace_back(bytes, bytes + size);
        dtFree(bytes);
    }
}

}  // namespace

dtTileCacheCompressor& NavigationMesh::Compressor() {
    // It has no fields, so one instance can serve all meshes.
    static PieceCompressor compressor;
    return compressor;
}

// Both stand here, where PathfindingData is complete, as the unique_ptr member requires.
NavigationMesh::NavigationMesh() = default;
NavigationMesh::~NavigationMesh() = default;

void NavigationMesh::AddReaders(AssetReaders& readers) {
    readers.Add(
        ".navmesh", [](const AssetSource& source) -> Ptr<Asset> { return Read(source.bytes); },
        AssetReaders::ReaderThread::AnyThread);
}

void NavigationMesh::Release() {
    pieces_.clear();
    preparedPathfindingData_.reset();
    Asset::Release();
}

Ptr<NavigationMesh> NavigationMesh::Build(std::span<SceneObject* const> roots) {
    std::vector<Solid> solids = CollectSolids(roots);
    std::vector<Vec3> groundCorners;  // the corners of all ground; walls beyond it do not matter
    for (const Solid& solid : solids) {
        // Ground that is too steep everywhere doesn't widen the world, as nobody can stand on it.
        if (std::ranges::count(solid.areas, RC_WALKABLE_AREA) == 0) continue;
        groundCorners.push_back(solid.bounds.MinCorner());
        groundCorners.push_back(solid.bounds.MaxCorner());
    }
    if (groundCorners.empty()) return nullptr;
    // Adds some room above the highest ground, so that low ceilings and walls count there.
    groundCorners.push_back(BoundsOf(groundCorners).MaxCorner() + axis::Up * (actorHeight * 2));
    Bounds world = BoundsOf(groundCorners);

    auto mesh = New<NavigationMesh>();
    // The origin is the lowest corner of the world, from which the pieces are counted. Cells of
    // 0.25 suffice for 128 pieces of 64 cells along a side, which is 2048 units; a world 4096 wide
    // gets cells of 0.5.
    Raster& raster = mesh->raster_;
    raster.origin = world.MinCorner();
    // Very wide worlds get larger cells, and very high ones higher steps.
    raster.cellSize =
        std::max(raster.cellSize, std::max(world.extent.x, world.extent.z) * 2 / (128 * Raster::cellsPerSide));
    // A span can count no more than RC_SPAN_MAX_HEIGHT steps, so the whole height of the world has
    // to fit into that many.
    raster.heightStep = std::max(raster.heightStep, world.extent.y * 2 / RC_SPAN_MAX_HEIGHT);
    float side = raster.cellSize * Raster::cellsPerSide;
    // The last piece may reach beyond the world: with sides of 16, a world 40 wide gets pieces at
    // 0, 16 and 32.
    for (float z = 0; z * side < world.extent.z * 2; ++z) {
        for (float x = 0; x * side < world.extent.x * 2; ++x) {
            Bounds piece =
                BoundsOf(std::array{world.MinCorner() + Vec3{x * side, 0, z * side},
                                    world.MinCorner() + Vec3{(x + 1) * side, world.extent.y * 2, (z + 1) * side}});
            BuildPiece(solids, piece, raster.cellSize, raster.heightStep, static_cast<int>(x), static_cast<int>(z),
                       mesh->pieces_);
        }
    }
    // Even with ground there may be no piece, for example when it is so narrow that the erosion
    // leaves nothing.
    return mesh->pieces_.empty() ? nullptr : mesh;
}

void NavigationMesh::ForEachWalkableCell(const std::function<void(const Rect& square)>& visit) const {
    dtTileCacheAlloc memory;
    // Copies each piece, because the library wants bytes it may write to, and this method must not
    // change the mesh.
    for (std::vector<uint8_t> piece : pieces_) {
        dtTileCacheLayer* layer = nullptr;
        if (dtStatusFailed(dtDecompressTileCacheLayer(&memory, &Compressor(), piece.data(),
                                                      static_cast<int>(piece.size()), &layer)))
            throw CodecError("a piece of the navigation mesh is damaged");
        // Frees the layer even if `visit` throws. The deleter is a plain function that can't reach
        // `memory`, but the default allocator keeps no blocks of its own, so another instance can
        // free them.
        std::unique_ptr<dtTileCacheLayer, void (*)(dtTileCacheLayer*)> layerOwner(layer, [](dtTileCacheLayer* done) {
            dtTileCacheAlloc whole;
            dtFreeTileCacheLayer(&whole, done);
        });
        const dtTileCacheLayerHeader& header = *layer->header;
        for (int cellIndex = 0; cellIndex < header.width * header.height; ++cellIndex) {
            if (layer->areas[cellIndex] == DT_TILECACHE_NULL_AREA) continue;
            // Cells lie row by row along x: in a layer 64 wide, cell 130 is the third in the third
            // row, 0.5 units from the corner in x and z with cells of 0.25.
            visit({header.bmin[0] + static_cast<float>(cellIndex % header.width) * raster_.cellSize,
                   header.bmin[2] + static_cast<float>(cellIndex / header.width) * raster_.cellSize, raster_.cellSize,
                   raster_.cellSize});
        }
    }
}

// --- The file

namespace {

// Numbers are written as they lie in memory: all machines that the game runs on have the same byte order. The digest
// finds damaged files.
struct FileHeader {
    // Read compares the mark before it interprets anything else, so a change in the layout of the
    // file needs another mark.
    char mark[8] = {'N', 'A', 'V', 'M', 'E', 'S', 'H', '1'};
    std::array<uint8_t, 16> digest{};  // of all that follows
};

// Only for types without pointers or other owned data, because the bytes are copied as they are.
template <class T>
void AppendBytes(std::string& to, const T& value) {
    to.append(reinterpret_cast<const char*>(&value), sizeof(T));
}

std::string_view ReadNext(std::string_view& from, size_t size) {
    // Checked before every read, so a length that is larger than the rest of the file ends in an
    // error and not in a read past its end.
    if (from.size() < size) throw CodecError("the navigation mesh is cut off");
    std::string_view taken = from.substr(0, size);
    from.remove_prefix(size);
    return taken;
}
template <class T>
T ReadNext(std::string_view& from) {
    T value;
    // Copied, not cast, since the value may lie at an address that isn't aligned for its type.
    std::memcpy(static_cast<void*>(&value), ReadNext(from, sizeof(T)).data(), sizeof(T));
    return value;
}

}  // namespace

std::string NavigationMesh::ToBytes() const {
    std::string content;
    AppendBytes(content, raster_);
    for (const auto& piece : pieces_) {
        // The pieces differ in size, so each is preceded by its length, by which Read finds the
        // next one.
        AppendBytes(content, static_cast<uint32_t>(piece.size()));
        content.append(reinterpret_cast<const char*>(piece.data()), piece.size());
    }
    FileHeader start;
    // The digest covers the raster and all pieces, so the content has to be finished before the
    // header is made.
    start.digest = Md5::Of(content).Bytes();
    std::string file;
    AppendBytes(file, start);
    return file + content;
}

Ptr<NavigationMesh> NavigationMesh::Read(std::string_view bytes) {
    auto start = ReadNext<FileHeader>(bytes);
    if (std::memcmp(start.mark, FileHeader().mark, sizeof(start.mark)) != 0)
        throw CodecError("this is no navigation mesh of this version");
    // The header has been taken off by now, so the digest is made of exactly the bytes that
    // ToBytes used.
    if (start.digest != Md5::Of(bytes).Bytes()) throw CodecError("the navigation mesh is damaged");
    auto mesh = New<NavigationMesh>();
    mesh->raster_ = ReadNext<Raster>(bytes);
    while (!bytes.empty()) {
        // The inner call takes the length off first; the outer one gets the view by reference and
        // so begins right after it.
        std::string_view piece = ReadNext(bytes, ReadNext<uint32_t>(bytes));
        mesh->pieces_.emplace_back(piece.begin(), piece.end());
    }
    // Done while reading, which may happen on any thread, so that SetMesh doesn't have to do this
    // work later.
    mesh->preparedPathfindingData_ = std::make_unique<PathfindingData>(*mesh);
    return mesh;
}

std::unique_ptr<PathfindingData> NavigationMesh::CreatePathfindingData() {
    // The move leaves the member empty, so a second call makes new data. Each caller owns what it
    // gets and can cut holes into it without changing the stored pieces.
    return preparedPathfindingData_ ? std::move(preparedPathfindingData_) : std::make_unique<PathfindingData>(*this);
}

}  // namespace engine
