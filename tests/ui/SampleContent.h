// The panels of the sample world, without a server.
#pragma once

#include "PanelWorld.h"
#include "packer/Packer.h"
#include "ui/MyLocalizeMgr.h"

namespace QEND {

class SampleContent : public PanelWorld {
protected:
    void SetUp() override {
        // Packed once for all tests, which only read it.
        static const engine::TempFolder packed;
        static const auto errors = packer::Pack("sample/content", packed.Path(), &AddGameTypes).errors;
        ASSERT_THAT(errors, testing::IsEmpty());
        engine::Shared<engine::Folders>().packaged = packed.Path();
        engine::Shared<engine::Folders>().applicationData = packed.Path();
        Start();
        MyLocalizeMgr::InitLocalize();
        scripts = LuaMgr::Instance()->Globals();
        while (!scripts->Get<engine::Callback<bool()>>("InitGame")()) {
        }
        panels = MainPanelMgr::Instance();
    }

    engine::Ptr<engine::ScriptTable> scripts;
};

}  // namespace QEND
