// The panels of the game: which exist, which are shown, and the way back.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class MainPanelMgr : public engine::Component {
public:
    static void Describe(engine::Type<MainPanelMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
