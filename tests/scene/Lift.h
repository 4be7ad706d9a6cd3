// A lift with a floor to stand on. Tests set its curves and times.
#pragma once

#include "engine/object/Runtime.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "scene/Elevator.h"

namespace QEND {

struct Lift {
    engine::SceneObject* floor;
    Elevator* elevator;
};

inline Lift AddLift(engine::Runtime& runtime) {
    auto* lift = runtime.Create("lift");
    auto* floor = runtime.Create("floor");
    floor->SetLayer(engine::LayerNumber("ground"));
    floor->AddComponent<engine::BoxCollider>()->SetSize({4, 0.2f, 4});
    floor->GetTransform().SetParent(&lift->GetTransform(), false);
    return {floor, lift->AddComponent<Elevator>()};
}

}  // namespace QEND
