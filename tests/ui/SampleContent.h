// The panels of the sample world, without a server.
#pragma once

#include "PanelWorld.h"
#include "packer/Packer.h"
#include "ui/MyLocalizeMgr.h"

namespace QEND {

class SampleContent : public PanelWorld {
protected:
    void SetUp() override {
        ASSERT_THAT(packer::Pack("sample/content", folder.Path(), &AddGameTypes).errors, testing::IsEmpty());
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
