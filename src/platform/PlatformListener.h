// For scripts: gets the results of payments that the host application makes by itself. Only one exists; a second one is
// destroyed with its object.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class PlatformListener : public engine::Component {
public:
    static void Describe(engine::Type<PlatformListener>& type);

    static engine::Ref<PlatformListener> Instance();

    void OnCreated() override;
    // The host calls this with a number. The game only logs it.
    void OnWobekPayResult(const std::string& result);
};

}  // namespace QEND
