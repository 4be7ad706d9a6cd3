// Leaves fading likenesses of a body behind while an effect shows.
#pragma once

#include "engine/render/SkinnedMeshRenderer.h"

namespace QEND {

class ghostMesh : public engine::Component {
public:
    static void Describe(engine::Type<ghostMesh>& type) {
        type.Base<engine::Component>().State("characterMesh", &ghostMesh::characterMesh);
    }

    std::vector<engine::Ref<engine::SkinnedMeshRenderer>> characterMesh;
};

}  // namespace QEND
