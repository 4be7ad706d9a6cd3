// The fog of a scene, which lies low and thickens with the distance. A FogDoor finds it by its tag and changes it.
#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Component.h"

namespace QEND {

class RenderManager : public engine::Component {
public:
    static void Describe(engine::Type<RenderManager>& type);

    bool bFog = true;
    engine::Color heightFogColor{1, 1, 1, 1}, distanceFogColor{1, 1, 1, 1};
    float top = 10, bottom = 0;  // the heights between which the fog thickens
    float near = 10, far = 100;  // the distances between which it thickens

    void OnCreated() override;
    void OnFrame() override;
    // Switches the fog off: the next scene has its own.
    void OnDisabled() override;
};

}  // namespace QEND
