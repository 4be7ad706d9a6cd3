// Another name for the client settings, which scripts and the second updater use.
#pragma once

#include "config/ClientSetting.h"

namespace QEND {

class ResSetting {
public:
    static void Describe(engine::Type<ResSetting>& type) { type.StaticProperties<&ResSetting::Instance>(); }

    static ClientSetting& Instance() { return ClientSetting::Instance(); }
};

}  // namespace QEND
