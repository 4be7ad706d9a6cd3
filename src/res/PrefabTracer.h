// Marks objects in templates; it does nothing itself.
#pragma once

#include "engine/object/Component.h"

class PrefabTracer : public engine::Component {
public:
    static void Describe(engine::Type<PrefabTracer>& type) { type.Base<engine::Component>(); }
};
