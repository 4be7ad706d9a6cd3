// Plays the host application where there is none: on a developer's desktop, in the sample world. Its answers are a
// content file (engine/host/ScriptedHost.h). Stands in the program's first scene; a real host comes first.
#pragma once

#include "engine/assets/TextAsset.h"
#include "engine/object/Component.h"

namespace QEND {

class StandInHost : public engine::Component {
public:
    static void Describe(engine::Type<StandInHost>& type);

    engine::Ptr<engine::TextAsset> answers;

    void OnCreated() override;
};

}  // namespace QEND
