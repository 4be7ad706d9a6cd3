// The fog of a scene, which lies low and thickens with the distance. Doors of fog find it by its tag and change it.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace QEND {

class RenderManager : public engine::Component {
public:
    static void Describe(engine::Type<RenderManager>& type);

    bool bFog = true;
    engine::Color heightFogColor{1, 1, 1, 1}, distanceFogColor{1, 1, 1, 1};
    float top = 10, bottom = 0;  // the heights between which it thickens,
    float near = 10, far = 100;  // and the distances

    void OnCreated() override;
    void OnFrame() override;
    // The next scene has its own air.
    void OnDisabled() override;
};

}  // namespace QEND
