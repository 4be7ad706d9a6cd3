// Where an actor can walk: made from the ground and the walls of a scene, in square pieces that can be cut anew when
// something blocks the way. The packer stores it beside the scene (".navmesh"); a scene without one makes it at load.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/math/Vector.h"

struct dtTileCacheCompressor;

namespace engine {

class SceneObject;
struct NavigationWorld;

class NavigationMesh : public Asset {
public:
    // The actor that has to fit.
    static constexpr float actorRadius = 0.4f, actorHeight = 2, highestStep = 0.4f, steepestSlope = 50;

    NavigationMesh();
    ~NavigationMesh() override;

    static void Describe(Type<NavigationMesh>& type) { type.Base<Asset>(); }
    static void AddReaders(AssetReaders& readers);

    // From the colliders on the layers "ground" and "wall" in these trees, whether they are in the game or not. None
    // where nobody can stand.
    static Ptr<NavigationMesh> Build(std::span<SceneObject* const> roots);

    // Calls for each small square, seen from above, in which an actor can stand: x and z, and its sides. A place with
    // floors above each other comes more than once.
    void ForEachFloor(const std::function<void(const Rect& square)>& use) const;

    // The content of a ".navmesh" file, and back; damaged bytes throw CodecError.
    std::string Write() const;
    static Ptr<NavigationMesh> Read(std::string_view bytes);

    // The ways on it: those that were made with the file, else new ones.
    std::unique_ptr<NavigationWorld> TakeWorld();

    void Release() override;

private:
    friend struct NavigationWorld;

    // How the pieces are packed.
    static dtTileCacheCompressor& Compressor();

    // What the surface was measured with.
    struct Raster {
        static constexpr int cells = 64;  // along each side of a piece

        Vec3 origin;
        float cell = 0.25f;
        float step = 0.1f;  // upwards
    };

    Raster raster_;
    std::vector<std::vector<uint8_t>> pieces_;
    std::unique_ptr<NavigationWorld> ready_;
};

}  // namespace engine
