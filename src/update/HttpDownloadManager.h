// Downloads that go on while the game runs.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class HttpDownloadManager : public engine::Component {
public:
    static void Describe(engine::Type<HttpDownloadManager>& type) { type.Base<engine::Component>(); }

    // The game ends: whatever is being loaded stops.
    void SetExit() {}
    void SetABProcessorExit() {}
};

}  // namespace QEND
