// For scripts: hears of payments that the host application makes by itself. There is one; a second takes its object
// away again.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class PlatformListener : public engine::Component {
public:
    static void Describe(engine::Type<PlatformListener>& type);

    static engine::Ref<PlatformListener> Instance();

    void OnCreated() override;
    // The host's answer, a number; nothing in the game depends on it.
    void OnWobekPayResult(const std::string& result);
};

}  // namespace QEND
