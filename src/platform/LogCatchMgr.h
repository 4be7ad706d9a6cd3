// Hands the log to the crash reporter of a channel.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class LogCatchMgr : public engine::Component {
public:
    static void Describe(engine::Type<LogCatchMgr>& type) { type.Base<engine::Component>(); }
};

}  // namespace QEND
