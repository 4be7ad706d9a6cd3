// Loads scenes in the background and tells when they are there.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class SceneMgr : public engine::Component {
public:
    static void Describe(engine::Type<SceneMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
