// Marks a boss who can be hit, for scripts.
#pragma once

#include "engine/object/SceneObject.h"

namespace QEND {

class ActorObj;

class BossBloodShow : public engine::Component {
public:
    static void Describe(engine::Type<BossBloodShow>& type);

    engine::Ref<ActorObj> m_actor;
};

}  // namespace QEND
