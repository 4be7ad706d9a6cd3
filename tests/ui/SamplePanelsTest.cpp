// Every panel of the sample world, opened as players see it.
#include "PanelWorld.h"
#include "packer/Packer.h"
#include "ui/MyLoc.h"
#include "ui/MyLocalizeMgr.h"
#include "ui/uUILocalize.h"

namespace QEND {
namespace {

using testing::IsEmpty;

TEST_F(PanelWorld, SamplePanelsOpenWithoutAFaultAndInBothLanguages) {
    ASSERT_THAT(packer::Pack("sample/content", folder.Path(), &AddGameTypes).errors, IsEmpty());
    Start();
    MyLocalizeMgr::InitLocalize();
    auto scripts = LuaMgr::Instance()->Globals();
    while (!scripts->Get<engine::Callback<bool()>>("InitGame")()) {
    }
    panels = MainPanelMgr::Instance();
    MainPanelMgr::gotoPanel("LoginPanel");
    panels->Init();
    EXPECT_THAT(Problems(), IsEmpty());

    LuaMgr::Instance()->DoString(
        "names = {} for _, row in pairs(t_MainPanelUI) do names[#names + 1] = row.panelName end");
    for (const std::string& name : scripts->Get<std::vector<std::string>>("names")) {
        SCOPED_TRACE(name);
        if (name == "PanelLoadingWindow") continue;  // it would load a map
        PanelBase* panel = panels->Open(name);
        ASSERT_NE(panel, nullptr);
        Step(0.01);
        EXPECT_TRUE(panels->IsShow(name));
        EXPECT_THAT(Problems(), IsEmpty());
        for (const char* language : {"Chinese", "English"}) {
            MyLoc::SetCurrentLanguage(language);
            for (const uUILocalize* text : panel->Owner().FindAllBelow<uUILocalize>(true))
                EXPECT_NE(MyLoc::Get(text->key), text->key) << language;
        }
        panels->Close(name);
    }
}

}  // namespace
}  // namespace QEND
