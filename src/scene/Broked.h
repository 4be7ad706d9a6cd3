// A thing in the world that skills break.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class Broked : public engine::Component {
public:
    static void Describe(engine::Type<Broked>& type) {
        type.Base<engine::Component>().Method("DoBroked", &Broked::DoBroked);
    }

    void DoBroked(engine::SceneObject* attacker, int32_t skillWeight) { (void)attacker, (void)skillWeight; }
};

}  // namespace QEND
