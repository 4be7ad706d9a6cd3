// The panels of the sample world, without a server.
#pragma once

#include "PackedSample.h"
#include "PanelWorld.h"
#include "ui/MyLocalizeMgr.h"

namespace QEND {

class SampleContent : public PanelWorld {
protected:
    void SetUp() override {
        engine::Shared<engine::Folders>().packaged = PackedSample();
        engine::Shared<engine::Folders>().applicationData = PackedSample();
        Start();
        MyLocalizeMgr::InitLocalize();
        scripts = LuaMgr::Instance()->Globals();
        // InitGame is called until it returns true, so a start that never finishes hangs here.
        // Localization is set up before it, and tests get their panels only after it.
        while (!scripts->Get<engine::Callback<bool()>>("InitGame")()) {
        }
        panels = MainPanelMgr::Instance();
    }

    engine::Ptr<engine::ScriptTable> scripts;
};

}  // namespace QEND
