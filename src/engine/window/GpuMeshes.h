// The graphics card's copies of meshes and of the pictures of the UI; made anew only when those have changed. Internal
// to the window.
#pragma once

#include <memory>
#include <unordered_map>

#include "engine/render/Mesh.h"
#include "engine/ui/UiPicture.h"
#include "engine/window/GlObject.h"

namespace engine {

class GpuMeshes {
public:
    GpuMeshes();

    // Make the next draws take their corners from this mesh or picture. It is copied to the card first if it has
    // changed.
    void Bind(Mesh& mesh);
    void Bind(const UiPicture& picture);

    // Drops the copies of meshes and pictures that are gone.
    void DropUnusedCopies();

private:
    struct Copy {
        // The original, which is one of the two. While this is held, no other one can get its address.
        Ptr<Mesh> mesh;
        std::weak_ptr<const UiPicture::LifetimeToken> picture;
        uint32_t version = 0;
        GlVertexArray layout;
        GlBuffer corners, triangles;
    };
    struct Corner {
        Vec3 position, normal;
        Vec2 coordinate;
        std::array<uint8_t, 4> color, bones, weights;
    };

    void UploadMesh(Copy& copy);

    std::unordered_map<const Mesh*, Copy> meshes_;
    std::unordered_map<const UiPicture::LifetimeToken*, Copy> pictures_;
    std::vector<Corner> corners_;
};

}  // namespace engine
