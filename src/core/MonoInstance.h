// Runs the tasks of plain objects, which have no component of their own to start them on.
#pragma once

#include "engine/object/Component.h"

namespace QEND {

class MonoInstance : public engine::Component {
public:
    static void Describe(engine::Type<MonoInstance>& type);

    static MonoInstance& Instance();

    void OnCreated() override;
};

}  // namespace QEND
